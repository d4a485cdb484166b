/*
 * Holds the types of a capability statement, the capabilities and minimum level declared as this
 * client's own, and an error class with a code. A statement ties a user id to a list of
 * capabilities and a minimum protocol level.
 */
import type { PublishedCapabilities } from './keyServer';

export type CapabilityName = 'omp1-ctrl' | 'oss1' | 'kt1' | 'device1' | 'omr2' | 'ogs2';
export type ProtocolLevel = 'legacy' | 'omr1' | 'omr2';

export interface CapabilityStatement {
  /**
   * A literal type, so a statement with any other version does not fit without a change here.
   */
  v: 1;
  userId: number;
  seq: number;
  caps: CapabilityName[];
  minimum: ProtocolLevel;
  issuedAt: number;
}

/**
 * Holds one of the six possible names. The array is readonly to the type checker but not frozen at
 * run time.
 */
export const ownCapabilities: readonly CapabilityName[] = ['omp1-ctrl'];
export const ownMinimumLevel: ProtocolLevel = 'omr1';

/**
 * The code lets callers tell causes apart without reading the message; it falls back to
 * CAPABILITY_ERROR when none is passed.
 */
export class CapabilityError extends Error {
  override readonly name = 'CapabilityError';

  constructor(
    message: string,
    readonly code = 'CAPABILITY_ERROR',
  ) {
    super(message);
  }
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const signCapabilityStatement: (
  signingJwk: JsonWebKey,
  statement: CapabilityStatement,
) => Promise<{ statement: CapabilityStatement; signature: string }> = notBuilt;
export const parseCapabilityStatement: (value: unknown) => CapabilityStatement = notBuilt;
export const verifyCapabilityStatement: (
  signingPublicKeyB64: string,
  userId: number,
  signed: { statement: unknown; signature: PublishedCapabilities['signature'] },
) => Promise<CapabilityStatement> = notBuilt;
export const checkCapabilityStatement: (
  recorded: Pick<CapabilityStatement, 'seq' | 'minimum'> | null,
  statement: CapabilityStatement,
) => void = notBuilt;
export const higherProtocolLevel: (
  recorded: ProtocolLevel | null | undefined,
  level: ProtocolLevel,
) => ProtocolLevel = notBuilt;
export const hasCapability: (
  statement: CapabilityStatement | null | undefined,
  name: CapabilityName,
) => boolean = notBuilt;
