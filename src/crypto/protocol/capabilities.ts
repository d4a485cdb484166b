/*
 * Builds, signs, parses and verifies the statements in which an account says which capabilities it
 * accepts and its lowest protocol level. Signing and verifying both go through
 * `capabilityStatementBytes`, which normalizes the list and checks the ranges, so both sides
 * arrive at the same bytes. A received value is parsed, matched to its account and then checked
 * against the key; `checkCapabilityStatement` is a separate step that compares it with what was
 * recorded earlier. Nothing is stored here: callers keep the record.
 */
import { text } from '@/i18n/text';
import { type Bytes, concatBytes, utf8Encode } from '@/lib/bytes';
import { CodedError } from '@/lib/codedError';
import { isRecord } from '@/lib/isRecord';
import {
  isTimestamp,
  isUint32,
  signBytes,
  uint32Bytes,
  uint64Bytes,
  verifyBytes,
} from './signatures';

/**
 * A name missing from this list makes the whole statement fail to parse, so a client without a new
 * name refuses statements that carry it.
 */
const capabilityNames = ['omp1-ctrl', 'oss1', 'kt1', 'device1', 'omr2', 'ogs2'] as const;
/** Rising. */
const protocolLevels = ['legacy', 'omr1', 'omr2'] as const;

export type CapabilityName = (typeof capabilityNames)[number];
export type ProtocolLevel = (typeof protocolLevels)[number];

/** What an account's devices accept, and the lowest protocol that they speak. */
export interface CapabilityStatement {
  v: 1;
  userId: number;
  /**
   * Counts upwards: `publishCapabilities` signs with the published number plus one, and a lower
   * number than the recorded one is refused.
   */
  seq: number;
  caps: CapabilityName[];
  minimum: ProtocolLevel;
  /**
   * Milliseconds since the epoch. It is signed, but age is judged by `seq`, not by this.
   */
  issuedAt: number;
}

/**
 * `publishCapabilities` compares this list and the minimum below with the published statement, so
 * changing either leads to a new one being signed.
 */
export const ownCapabilities: readonly CapabilityName[] = ['omp1-ctrl'];
/**
 * Lowering this makes peers that recorded the higher level refuse the new statement as a
 * downgrade.
 */
export const ownMinimumLevel: ProtocolLevel = 'omr1';

export class CapabilityError extends CodedError {
  override readonly name = 'CapabilityError';
}

function normalizeCapabilities(value: unknown): CapabilityName[] {
  if (!Array.isArray(value)) {
    throw new CapabilityError('Capability list is malformed', 'CAPABILITY_BAD_LIST');
  }
  const names = value.map((element: unknown) => {
    const known = capabilityNames.find((name) => name === element);
    if (known !== undefined) return known;
    throw new CapabilityError(`Unknown capability: ${String(element)}`, 'CAPABILITY_UNKNOWN');
  });
  // Sorting without a locale gives every device the same order, so `['omr2', 'kt1', 'omr2']`
  // becomes `['kt1', 'omr2']` for signer and verifier alike.
  return [...new Set(names)].sort();
}

const ZERO = Uint8Array.of(0);

/** The bytes that are signed. The key order and spacing of the JSON text do not enter them. */
export function capabilityStatementBytes(statement: CapabilityStatement): Bytes {
  const { v, userId, seq, issuedAt, minimum } = statement;
  if (v !== 1) throw unsupportedVersion();
  const caps = normalizeCapabilities(statement.caps);
  // Fields are tested in this order and the error names the first that fails.
  const outOfRange = Object.entries({
    userId: isUint32(userId),
    seq: isUint32(seq),
    issuedAt: isTimestamp(issuedAt),
  }).find(([, valid]) => !valid);
  if (outOfRange !== undefined) {
    throw new CapabilityError(`Capability ${outOfRange[0]} out of range`, 'CAPABILITY_BAD_FIELD');
  }
  // The numbers have fixed widths and need no separators; the zero bytes set off the texts of
  // varying length. Changing anything in this layout invalidates the signatures already published.
  return concatBytes(
    utf8Encode('osmire/ocap1/statement/v1'),
    ZERO,
    uint32Bytes(v, userId, seq),
    uint64Bytes(issuedAt),
    ZERO,
    utf8Encode(minimum),
    ZERO,
    utf8Encode(caps.join(',')),
  );
}

function unsupportedVersion(): CapabilityError {
  return new CapabilityError('Unsupported capability version', 'CAPABILITY_BAD_VERSION');
}

export async function signCapabilityStatement(
  signingJwk: JsonWebKey,
  statement: CapabilityStatement,
): Promise<{ statement: CapabilityStatement; signature: string }> {
  // The normalized statement is also what gets returned, so the published list is the one that was
  // signed, without duplicates.
  const normalized = { ...statement, caps: normalizeCapabilities(statement.caps) };
  const signature = await signBytes(signingJwk, capabilityStatementBytes(normalized));
  return { statement: normalized, signature };
}

const statementFields = ['v', 'userId', 'seq', 'caps', 'minimum', 'issuedAt'];

export function parseCapabilityStatement(value: unknown): CapabilityStatement {
  if (!isRecord(value)) {
    throw new CapabilityError('Capability statement is malformed', 'CAPABILITY_MALFORMED');
  }
  // The signature covers just these six fields. An additional one could be altered without
  // breaking it, so it is refused and not ignored.
  if (Object.keys(value).some((key) => !statementFields.includes(key))) {
    throw new CapabilityError('Capability statement has unknown fields', 'CAPABILITY_MALFORMED');
  }
  if (value.v !== 1) throw unsupportedVersion();
  const minimum = protocolLevels.find((level) => level === value.minimum);
  if (minimum === undefined) {
    throw new CapabilityError('Capability minimum is invalid', 'CAPABILITY_BAD_LEVEL');
  }
  // Numbers sent as text are accepted: `'7'` and `7` yield the same statement and therefore the
  // same signed bytes.
  const statement: CapabilityStatement = {
    v: 1,
    userId: Number(value.userId),
    seq: Number(value.seq),
    caps: normalizeCapabilities(value.caps),
    minimum,
    issuedAt: Number(value.issuedAt),
  };
  // Called for its range checks alone; the bytes are dropped.
  capabilityStatementBytes(statement);
  return statement;
}

/**
 * Callers must use the returned statement, which was rebuilt from the checked fields, and not the
 * raw input. A genuine but outdated statement passes here, as `seq` is not compared with anything.
 */
export async function verifyCapabilityStatement(
  signingPublicKeyB64: string,
  userId: number,
  signed: { statement: unknown; signature: string },
): Promise<CapabilityStatement> {
  const statement = parseCapabilityStatement(signed.statement);
  if (statement.userId !== userId) {
    throw new CapabilityError(
      'Capability statement is for a different account',
      'CAPABILITY_WRONG_ACCOUNT',
    );
  }
  const bytes = capabilityStatementBytes(statement);
  if (!(await verifyBytes(signingPublicKeyB64, bytes, signed.signature))) {
    throw new CapabilityError('Capability signature is invalid', 'CAPABILITY_BAD_SIGNATURE');
  }
  return statement;
}

function rankOf(level: ProtocolLevel): number {
  const rank = protocolLevels.indexOf(level);
  // An index of -1 would otherwise rank an unknown level below `legacy` and quietly take part in
  // comparisons.
  if (rank < 0) throw new CapabilityError('Unknown protocol level', 'CAPABILITY_BAD_LEVEL');
  return rank;
}

/** Refuses a statement that is older or weaker than what was seen of this person before. */
export function checkCapabilityStatement(
  recorded: Pick<CapabilityStatement, 'seq' | 'minimum'> | null | undefined,
  statement: CapabilityStatement,
): void {
  // With nothing recorded, the first statement is accepted as it is.
  if (!recorded) return;
  // An equal number passes, so the same statement can be read again.
  if (statement.seq < recorded.seq) {
    throw new CapabilityError(
      text('The capability statement offered for this contact is older than one already seen'),
      'CAPABILITY_ROLLBACK',
    );
  }
  // A newer number does not excuse a lower level: after `omr2` (rank 2), `omr1` (rank 1) is
  // refused even with a higher `seq`.
  if (rankOf(statement.minimum) < rankOf(recorded.minimum)) {
    throw new CapabilityError(
      text('This contact’s security level appears to have been lowered'),
      'CAPABILITY_DOWNGRADE',
    );
  }
}

export function higherProtocolLevel(
  recorded: ProtocolLevel | null | undefined,
  level: ProtocolLevel,
): ProtocolLevel {
  // Ranked before the record is looked at, so an unknown level throws even when nothing is
  // recorded.
  const rank = rankOf(level);
  return recorded && rankOf(recorded) > rank ? recorded : level;
}

export function hasCapability(
  statement: CapabilityStatement | null | undefined,
  name: CapabilityName,
): boolean {
  // Without a statement no capability is assumed.
  return statement?.caps.includes(name) ?? false;
}
