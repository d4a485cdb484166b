import { deriveCipher, kdfChain } from '@/crypto/protocol/direct/keyDerivation';
import { createSigningKeyPair } from '@/crypto/protocol/prekeys';
import { importSigningKey, isUint32, signWith, uint32Bytes } from '@/crypto/protocol/signatures';
import {
  type Bytes,
  base64Decode,
  base64DecodeExactly,
  base64Encode,
  concatBytes,
  randomBytes,
  utf8Encode,
  wipe,
} from '@/lib/bytes';
import { CodedError } from '@/lib/codedError';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';

const MAX_SKIP = 2000;
const MAX_SKIPPED_KEYS = 4000;
const MAX_ITERATION = 0xffffff;
const MESSAGES_PER_KEY = 2000;
const KEY_LIFETIME = 7 * 24 * 60 * 60 * 1000;
const CACHED_KEYS = 128;
const MESSAGE_INFO = utf8Encode('osmire/ogs1/message/v1');
const SIGN_LABEL = utf8Encode('osmire/ogs1/sign/v1');
const SEPARATOR = Uint8Array.of(0);
const NO_SALT = new Uint8Array(32);
const ECDSA = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' } as const;

interface SenderKeyFields {
  v: 1;
  /** Names this key. */
  distributionId: string;
  /** The group's dialog id in decimal. */
  groupId: string;
  senderId: number;
  chainKey: string;
  /** Number of the chain's next message. */
  iteration: number;
  signingPublicKey: string;
}

/** The place in a chain from which another member can read on; its JSON text is what they are sent. */
export type SenderKeyDistribution = SenderKeyFields;

export interface OwnSenderKey extends SenderKeyFields {
  signingPrivateJwk: JsonWebKey;
  /** 0 after a change of the membership: the next message needs a new key. */
  createdAt: number;
  /** The beginning of the chain, for members who receive the key later. */
  seed: SenderKeyDistribution;
  /** Whether the key was handed out together with history copies. */
  portableHistory?: boolean;
  /** For whom the key was made. */
  memberIds?: number[];
  /** When the membership had last changed by then. */
  membershipRevision?: number | null;
  /** Who still lacks the key. */
  undelivered?: number[];
  /** For whom the keys before this one were made, newest first: somebody may still ask for them. */
  earlier?: { distributionId: string; memberIds: number[] }[];
}

export interface ReceiverSenderKey extends SenderKeyFields {
  /** Keys of messages that have not arrived yet, by iteration. */
  skipped: Record<string, string>;
  createdAt: number;
  /** Its owner's identity key that it came with. Keys of older versions don't say. */
  sealedBy?: string;
  /** When its owner had replaced that identity key, if they had by then. */
  sealerReplacedAt?: number;
}

/** What travels: its JSON text is the content of the message. */
export interface GroupEnvelope {
  v: 1;
  d: string;
  i: number;
  c: string;
  s: string;
}

export class SenderKeyError extends CodedError {
  override readonly name: string = 'SenderKeyError';
}

export class SenderKeyDecryptError extends SenderKeyError {
  override readonly name = 'SenderKeyDecryptError';

  constructor(message: string, code = 'SENDER_KEY_DECRYPT_FAILED') {
    super(message, code);
  }
}

export function isGroupEnvelope(value: unknown): value is GroupEnvelope {
  return (
    isRecord(value) &&
    value.v === 1 &&
    Number.isSafeInteger(value.i) &&
    [value.d, value.c, value.s].every((field) => typeof field === 'string')
  );
}

export function isSenderKeyDistribution(value: unknown): value is SenderKeyDistribution {
  return (
    isRecord(value) &&
    value.v === 1 &&
    Number.isSafeInteger(value.iteration) &&
    [value.distributionId, value.chainKey, value.signingPublicKey].every(
      (field) => typeof field === 'string',
    )
  );
}

/** Where a message stands: part of what is signed, and authenticated with the ciphertext. */
function senderKeyContext(
  { groupId, senderId, distributionId }: SenderKeyFields,
  iteration: number,
): Bytes {
  if (!isUint32(senderId) || !isUint32(iteration)) {
    throw new SenderKeyError(
      'Value cannot be encoded into the authenticated context',
      'SENDER_KEY_BAD_CONTEXT',
    );
  }
  return concatBytes(
    SIGN_LABEL,
    utf8Encode(groupId),
    SEPARATOR,
    uint32Bytes(senderId),
    utf8Encode(distributionId),
    SEPARATOR,
    uint32Bytes(iteration),
  );
}

/** Takes one step and wipes the key that it leaves behind. */
async function stepChain(chainKey: Bytes): Promise<{ messageKey: Bytes; nextChainKey: Bytes }> {
  try {
    return await kdfChain(chainKey);
  } finally {
    wipe(chainKey);
  }
}

/** Key and nonce of one message. The message key is wiped. */
async function messageCipher(
  messageKey: Bytes,
  additionalData: Bytes,
): Promise<{ key: CryptoKey; algorithm: AesGcmParams }> {
  try {
    const { key, iv } = await deriveCipher(NO_SALT, messageKey, MESSAGE_INFO);
    return { key, algorithm: { name: 'AES-GCM', iv, additionalData, tagLength: 128 } };
  } finally {
    wipe(messageKey);
  }
}

/** Keys of members that stay imported, by their public key. Least recently used first. */
class ImportedKeys {
  private readonly keys = new Map<string, Promise<CryptoKey>>();

  get(signingPublicKey: string, load: () => Promise<CryptoKey>): Promise<CryptoKey> {
    const key = this.keys.get(signingPublicKey) ?? load();
    key.catch(() => this.keys.delete(signingPublicKey));
    this.keys.delete(signingPublicKey);
    this.keys.set(signingPublicKey, key);
    for (const oldest of this.keys.keys()) {
      if (this.keys.size <= CACHED_KEYS) break;
      this.keys.delete(oldest);
    }
    return key;
  }
}

const verificationKeys = new ImportedKeys();
const signingKeys = new ImportedKeys();

function verificationKey(signingPublicKey: string): Promise<CryptoKey> {
  return verificationKeys.get(signingPublicKey, () =>
    crypto.subtle.importKey('raw', base64Decode(signingPublicKey), ECDSA, false, ['verify']),
  );
}

function signingKey({ signingPublicKey, signingPrivateJwk }: OwnSenderKey): Promise<CryptoKey> {
  return signingKeys.get(signingPublicKey, () => importSigningKey(signingPrivateJwk));
}

export function senderKeyDistributionOf(key: SenderKeyFields): SenderKeyDistribution {
  const { distributionId, groupId, senderId, chainKey, iteration, signingPublicKey } = key;
  return { v: 1, distributionId, groupId, senderId, chainKey, iteration, signingPublicKey };
}

export async function createSenderKey(groupId: string, senderId: number): Promise<OwnSenderKey> {
  const signing = await createSigningKeyPair();
  const fields: SenderKeyFields = {
    v: 1,
    distributionId: base64Encode(randomBytes(16)),
    groupId,
    senderId,
    chainKey: base64Encode(randomBytes(32)),
    iteration: 0,
    signingPublicKey: signing.publicKeyB64,
  };
  return {
    ...fields,
    signingPrivateJwk: signing.privateJwk,
    createdAt: Date.now(),
    seed: senderKeyDistributionOf(fields),
  };
}

/** From the beginning of the chain if that is known, else from where the key stands. */
export function senderKeySeedOf(key: OwnSenderKey): SenderKeyDistribution {
  const { seed } = key;
  const belongs =
    isSenderKeyDistribution(seed) &&
    seed.distributionId === key.distributionId &&
    seed.senderId === key.senderId &&
    seed.groupId === key.groupId &&
    seed.signingPublicKey === key.signingPublicKey;
  return belongs ? seed : senderKeyDistributionOf(key);
}

/** Null when this device cannot give the whole chain of that distribution. */
export function senderKeySeedForRequest(
  key: OwnSenderKey | null | undefined,
  distributionId: string,
): SenderKeyDistribution | null {
  if (key?.distributionId !== distributionId) return null;
  const { seed } = key;
  if (isSenderKeyDistribution(seed) && seed.distributionId === distributionId) return seed;
  return key.iteration === 0 ? senderKeyDistributionOf(key) : null;
}

export function senderKeyNeedsRotation({ iteration, createdAt }: OwnSenderKey): boolean {
  return iteration >= MESSAGES_PER_KEY || Date.now() - createdAt >= KEY_LIFETIME;
}

export async function senderKeyEncrypt(
  key: OwnSenderKey,
  plaintext: Bytes,
): Promise<{ key: OwnSenderKey; envelope: GroupEnvelope }> {
  const { distributionId, iteration } = key;
  const context = senderKeyContext(key, iteration);
  const { messageKey, nextChainKey } = await stepChain(base64Decode(key.chainKey));
  const cipher = await messageCipher(messageKey, context);
  const ciphertext = new Uint8Array(
    await crypto.subtle.encrypt(cipher.algorithm, cipher.key, plaintext),
  );
  const signature = await signWith(await signingKey(key), concatBytes(context, ciphertext));
  const advanced = { ...key, chainKey: base64Encode(nextChainKey), iteration: iteration + 1 };
  wipe(nextChainKey);
  return {
    key: advanced,
    envelope: {
      v: 1,
      d: distributionId,
      i: iteration,
      c: base64Encode(ciphertext),
      s: signature,
    },
  };
}

function requireEnvelope(record: ReceiverSenderKey, { v, d, i }: GroupEnvelope): void {
  if (v !== 1) {
    throw new SenderKeyDecryptError('Unsupported group envelope', 'SENDER_KEY_BAD_VERSION');
  }
  if (d !== record.distributionId) {
    throw new SenderKeyDecryptError(
      'Message was sent under a different sender key',
      'SENDER_KEY_UNKNOWN_DISTRIBUTION',
    );
  }
  if (!Number.isSafeInteger(i) || i < 0) {
    throw new SenderKeyDecryptError('Malformed group envelope', 'SENDER_KEY_BAD_ENVELOPE');
  }
}

export function usedGroupKey(): SenderKeyDecryptError {
  return new SenderKeyDecryptError('Group message key has already been used', 'SENDER_KEY_REPLAY');
}

/** Walks the chain to the message and keeps the keys of those passed over. Changes `record`. */
async function takeMessageKey(record: ReceiverSenderKey, iteration: number): Promise<Bytes> {
  const skipped = record.skipped[iteration];
  if (skipped !== undefined) {
    delete record.skipped[iteration];
    return base64Decode(skipped);
  }
  if (iteration < record.iteration) {
    throw usedGroupKey();
  }
  if (iteration - record.iteration > MAX_SKIP) {
    throw new SenderKeyDecryptError(
      'Group message iteration skips too far ahead',
      'SENDER_KEY_SKIP_LIMIT',
    );
  }
  let step = await stepChain(base64Decode(record.chainKey));
  for (; record.iteration < iteration; record.iteration += 1) {
    record.skipped[record.iteration] = base64Encode(step.messageKey);
    wipe(step.messageKey);
    step = await stepChain(step.nextChainKey);
  }
  record.chainKey = base64Encode(step.nextChainKey);
  record.iteration += 1;
  wipe(step.nextChainKey);
  return step.messageKey;
}

function dropOldestSkipped(skipped: Record<string, string>): void {
  // Whole numbers as names come in rising order.
  const iterations = Object.keys(skipped);
  for (const iteration of iterations.slice(0, -MAX_SKIPPED_KEYS)) delete skipped[iteration];
}

/** The record stays as it was; what it becomes is to be stored. */
export async function senderKeyDecrypt(
  record: ReceiverSenderKey,
  envelope: GroupEnvelope,
): Promise<{ key: ReceiverSenderKey; plaintext: Bytes }> {
  requireEnvelope(record, envelope);
  const ciphertext = base64Decode(envelope.c);
  const context = senderKeyContext(record, envelope.i);
  const isGenuine = await crypto.subtle.verify(
    ECDSA,
    await verificationKey(record.signingPublicKey),
    base64Decode(envelope.s),
    concatBytes(context, ciphertext),
  );
  if (!isGenuine) {
    throw new SenderKeyDecryptError(
      'Group message signature is invalid',
      'SENDER_KEY_BAD_SIGNATURE',
    );
  }
  const next = { ...record, skipped: { ...record.skipped } };
  const cipher = await messageCipher(await takeMessageKey(next, envelope.i), context);
  dropOldestSkipped(next.skipped);
  try {
    const plaintext = await crypto.subtle.decrypt(cipher.algorithm, cipher.key, ciphertext);
    return { key: next, plaintext: new Uint8Array(plaintext) };
  } catch {
    throw new SenderKeyDecryptError('Group message failed authentication');
  }
}

function requireLength(text: string, length: number, field: string): void {
  if (base64DecodeExactly(text, length) === null) {
    throw badDistribution(`Malformed sender key ${field}`);
  }
}

function badDistribution(message: string): SenderKeyError {
  return new SenderKeyError(message, 'SENDER_KEY_BAD_DISTRIBUTION');
}

export function importSenderKeyDistribution(
  distribution: SenderKeyDistribution,
): ReceiverSenderKey {
  if (distribution.v !== 1) {
    throw new SenderKeyError('Unsupported sender key distribution', 'SENDER_KEY_BAD_VERSION');
  }
  const { iteration, groupId, senderId } = distribution;
  if (!isSenderKeyDistribution(distribution) || iteration < 0 || iteration > MAX_ITERATION) {
    throw badDistribution('Malformed sender key distribution');
  }
  if (typeof groupId !== 'string' || !/^\d{1,20}$/.test(groupId)) {
    throw badDistribution('Malformed sender key group id');
  }
  if (!isPositiveId(senderId) || !isUint32(senderId)) {
    throw badDistribution('Malformed sender key sender id');
  }
  requireLength(distribution.chainKey, 32, 'chain key');
  requireLength(distribution.distributionId, 16, 'distribution id');
  requireLength(distribution.signingPublicKey, 65, 'signing key');
  return {
    ...senderKeyDistributionOf(distribution),
    skipped: {},
    createdAt: Date.now(),
  };
}
