import { clockAhead } from '@/api/serverTime';
import { onCryptoLockAcquired } from '@/crypto/cryptoLock';
import {
  type CapabilityStatement,
  checkCapabilityStatement,
  higherProtocolLevel,
  type ProtocolLevel,
} from '@/crypto/protocol/capabilities';
import { normalizeMlKemKey } from '@/crypto/protocol/mlKem';
import { normalizeP256Key } from '@/crypto/protocol/p256';
import type { PublicIdentity } from '@/crypto/protocol/publicIdentity';
import { CodedError } from '@/lib/codedError';
import { isPositiveId } from '@/lib/ids';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { updateRow } from '@/storage/updateRow';

const KEPT_PREVIOUS_KEYS = 8;

/** Under which keys a peer was first seen, and what has been learnt about them since. */
export interface PeerIdentityPin {
  id: string;
  userId: number;
  peerUserId: number;
  p256PublicKey: string;
  identityKeyVersion: number | null;
  signingPublicKey: string | null;
  mlKem768PublicKey: string | null;
  highestSignedPreKeyId: number | null;
  highestKemPreKeyId: number | null;
  firstSeenAt: number;
  updatedAt: number;
  verifiedAt: number | null;
  /** Pins of older versions have `verifiedAt` alone, which counts as manual. */
  verifiedVia?: 'manual' | 'directory' | null;
  capabilitySeq?: number | null;
  capabilityMinimum?: ProtocolLevel | null;
  /** Keys that the peer used before, newest first. */
  previousP256Keys?: string[];
  previousSigningKeys?: string[];
  previousMlKem768Keys?: string[];
  /** When the present keys were accepted here in the place of the previous ones. */
  replacedAt?: number;
}

export interface ObservedIdentity {
  p256PublicKey: string;
  identityKeyVersion?: number | null;
  signingPublicKey?: string | null;
  mlKem768PublicKey?: string | null;
  signedPreKeyId?: number | null;
  kemPreKeyId?: number | null;
}

type NormalizedIdentity = Required<ObservedIdentity>;

export function observationOf(
  { p256, mlKem, signing }: PublicIdentity,
  identityKeyVersion?: number | null,
): ObservedIdentity {
  return {
    p256PublicKey: p256,
    mlKem768PublicKey: mlKem,
    signingPublicKey: signing,
    identityKeyVersion,
  };
}

/** `retired`: superseded before the message was written. */
type SenderIdentity = 'current' | 'superseded' | 'retired' | 'changed';

/** The peer shows other keys than the pinned ones. */
export class PeerIdentityContinuityError extends CodedError {
  override readonly name = 'PeerIdentityContinuityError';

  constructor(
    readonly previous: PeerIdentityPin,
    readonly observed: NormalizedIdentity,
  ) {
    super('This contact’s security keys have changed.', 'PEER_IDENTITY_CHANGED');
  }
}

/** Somebody offers a signed prekey that the peer has already replaced. */
export class PeerPrekeyRollbackError extends CodedError {
  override readonly name = 'PeerPrekeyRollbackError';

  constructor(
    readonly previous: PeerIdentityPin,
    readonly observed: NormalizedIdentity,
  ) {
    super('The key directory returned an older signed prekey.', 'PEER_PREKEY_ROLLBACK');
  }
}

function requireP256Key(key: string): string {
  const normalized = normalizeP256Key(key);
  if (normalized === null) throw new Error('Invalid P-256 public key');
  return normalized;
}

function requireMlKemKey(key: string): string {
  const normalized = normalizeMlKemKey(key);
  if (normalized === null) throw new Error('Invalid ML-KEM-768 public key');
  return normalized;
}

function requirePrekeyId(id: number): number {
  if (!Number.isSafeInteger(id) || id < 0 || id > 0xffffffff) {
    throw new Error('Invalid signed prekey id');
  }
  return id;
}

function requireVersion(version: number): number {
  if (!isPositiveId(version)) throw new Error('Invalid identity key version');
  return version;
}

function ifGiven<T, R>(value: T | null | undefined, normalize: (value: T) => R): R | null {
  return value == null ? null : normalize(value);
}

function normalizeObservedIdentity(observation: ObservedIdentity): NormalizedIdentity {
  return {
    p256PublicKey: requireP256Key(observation.p256PublicKey),
    identityKeyVersion: ifGiven(observation.identityKeyVersion, requireVersion),
    signingPublicKey: ifGiven(observation.signingPublicKey, requireP256Key),
    mlKem768PublicKey: ifGiven(observation.mlKem768PublicKey, requireMlKemKey),
    signedPreKeyId: ifGiven(observation.signedPreKeyId, requirePrekeyId),
    kemPreKeyId: ifGiven(observation.kemPreKeyId, requirePrekeyId),
  };
}

function pinId(userId: number, peerUserId: number): string {
  if (!isPositiveId(userId) || !isPositiveId(peerUserId)) throw new Error('Invalid identity owner');
  return `${userId}:${peerUserId}`;
}

export async function getPeerIdentityPin(
  userId: number,
  peerUserId: number,
): Promise<PeerIdentityPin | undefined> {
  const id = pinId(userId, peerUserId);
  return vaultRequest(vaultStores.peerIdentities, 'readonly', (store) => store.get(id));
}

/** What the holder of a pair's lock has read: many messages of one peer must not cost as many reads. */
const heldPins = new Map<string, Promise<PeerIdentityPin | undefined>>();

onCryptoLockAcquired((key) => {
  // Another tab may have accepted new keys meanwhile.
  if (/^omr1:\d+:\d+$/.test(key)) heldPins.delete(key.slice('omr1:'.length));
});

/** The pin for work under the pair's lock. */
export function getHeldPeerPin(
  userId: number,
  peerUserId: number,
): Promise<PeerIdentityPin | undefined> {
  const id = pinId(userId, peerUserId);
  let pin = heldPins.get(id);
  if (pin === undefined) {
    pin = getPeerIdentityPin(userId, peerUserId);
    heldPins.set(id, pin);
    pin.catch(() => heldPins.delete(id));
  }
  return pin;
}

/** A key that one side does not know is no conflict. */
function differ(pinned: string | null, seen: string | null): boolean {
  return Boolean(pinned && seen && pinned !== seen);
}

function isOtherIdentity(pin: PeerIdentityPin, observed: NormalizedIdentity): boolean {
  return (
    differ(pin.p256PublicKey, observed.p256PublicKey) ||
    differ(pin.signingPublicKey, observed.signingPublicKey) ||
    differ(pin.mlKem768PublicKey, observed.mlKem768PublicKey)
  );
}

function requireContinuity(pin: PeerIdentityPin | undefined, observed: NormalizedIdentity): void {
  if (pin === undefined) return;
  if (isOtherIdentity(pin, observed)) throw new PeerIdentityContinuityError(pin, observed);
  const isOlder = (highest: number | null, seen: number | null) =>
    highest !== null && seen !== null && seen < highest;
  if (
    isOlder(pin.highestSignedPreKeyId, observed.signedPreKeyId) ||
    isOlder(pin.highestKemPreKeyId, observed.kemPreKeyId)
  ) {
    throw new PeerPrekeyRollbackError(pin, observed);
  }
}

export async function checkPeerIdentity(
  userId: number,
  peerUserId: number,
  observation: ObservedIdentity,
): Promise<NormalizedIdentity> {
  const observed = normalizeObservedIdentity(observation);
  requireContinuity(await getPeerIdentityPin(userId, peerUserId), observed);
  return observed;
}

/**
 * The pin is read and written in one transaction: whoever observes at the same moment must not take back
 * a verification, nor the acceptance of new keys.
 */
async function updatePin<T extends PeerIdentityPin | undefined>(
  userId: number,
  peerUserId: number,
  change: (pin: PeerIdentityPin | undefined) => T,
): Promise<T> {
  const id = pinId(userId, peerUserId);
  try {
    return (await updateRow(vaultStores.peerIdentities, id, change)) as T;
  } finally {
    heldPins.delete(id);
  }
}

function seenNow({ signedPreKeyId, kemPreKeyId, ...identity }: NormalizedIdentity) {
  return {
    ...identity,
    highestSignedPreKeyId: signedPreKeyId,
    highestKemPreKeyId: kemPreKeyId,
    updatedAt: Date.now(),
  };
}

function firstPin(
  userId: number,
  peerUserId: number,
  observed: NormalizedIdentity,
): PeerIdentityPin {
  return {
    id: pinId(userId, peerUserId),
    userId,
    peerUserId,
    ...seenNow(observed),
    firstSeenAt: Date.now(),
    verifiedAt: null,
  };
}

const highest = (known: number | null, seen: number | null) =>
  seen === null ? known : Math.max(known ?? seen, seen);

/** What the observation adds to a pin. */
function learn(pin: PeerIdentityPin, observed: NormalizedIdentity): Partial<PeerIdentityPin> {
  return {
    identityKeyVersion: highest(pin.identityKeyVersion, observed.identityKeyVersion),
    signingPublicKey: pin.signingPublicKey ?? observed.signingPublicKey,
    mlKem768PublicKey: pin.mlKem768PublicKey ?? observed.mlKem768PublicKey,
    highestSignedPreKeyId: highest(pin.highestSignedPreKeyId, observed.signedPreKeyId),
    highestKemPreKeyId: highest(pin.highestKemPreKeyId, observed.kemPreKeyId),
  };
}

/** Pins a peer at first sight; later adds what the pin did not know yet. */
export async function observePeerIdentity(
  userId: number,
  peerUserId: number,
  observation: ObservedIdentity,
): Promise<PeerIdentityPin> {
  const observed = normalizeObservedIdentity(observation);
  // Pins are written one after the other, and a large group shows hundreds of people with nothing new.
  const known = await getPeerIdentityPin(userId, peerUserId);
  if (known !== undefined) {
    requireContinuity(known, observed);
    const isNews = ([field, value]: [string, unknown]) => Reflect.get(known, field) !== value;
    if (!Object.entries(learn(known, observed)).some(isNews)) return known;
  }
  return updatePin(userId, peerUserId, (pin) => {
    requireContinuity(pin, observed);
    if (pin === undefined) return firstPin(userId, peerUserId, observed);
    return { ...pin, ...learn(pin, observed), updatedAt: Date.now() };
  });
}

/**
 * For keys that a list of the server names. They are held against the pin, but teach no signing key: it vouches for
 * the members of groups, and the server could sign anybody in with one of its own.
 */
export async function compareListedIdentity(
  userId: number,
  peerUserId: number,
  listed: ObservedIdentity,
): Promise<PeerIdentityPin> {
  await checkPeerIdentity(userId, peerUserId, listed);
  return observePeerIdentity(userId, peerUserId, { ...listed, signingPublicKey: null });
}

/** `replaced` comes first in the history, which never holds the current key. */
function withPrevious(
  history: readonly string[] | undefined,
  replaced: string | null,
  current: string | null,
): string[] {
  if (!replaced) return [...(history ?? [])];
  const keys = new Set([replaced, ...(history ?? [])]);
  if (current !== null) keys.delete(current);
  return [...keys].slice(0, KEPT_PREVIOUS_KEYS);
}

/** Moves the pin to other keys: only after the user has accepted them, or for the account's own keys. */
export async function replacePeerIdentity(
  userId: number,
  peerUserId: number,
  observation: ObservedIdentity,
): Promise<PeerIdentityPin> {
  const seen = normalizeObservedIdentity(observation);
  return updatePin(userId, peerUserId, (pin) => {
    if (pin === undefined) return firstPin(userId, peerUserId, seen);
    const identityKeyVersion = seen.identityKeyVersion ?? pin.identityKeyVersion;
    if (!isOtherIdentity(pin, seen)) return { ...pin, ...seenNow(seen), identityKeyVersion };
    const { p256PublicKey, signingPublicKey, mlKem768PublicKey } = pin;
    return {
      // Verification and capability watermark belonged to the keys that are gone.
      ...firstPin(userId, peerUserId, seen),
      identityKeyVersion,
      firstSeenAt: pin.firstSeenAt,
      replacedAt: Date.now(),
      previousP256Keys: withPrevious(pin.previousP256Keys, p256PublicKey, seen.p256PublicKey),
      previousSigningKeys: withPrevious(
        pin.previousSigningKeys,
        signingPublicKey,
        seen.signingPublicKey,
      ),
      previousMlKem768Keys: withPrevious(
        pin.previousMlKem768Keys,
        mlKem768PublicKey,
        seen.mlKem768PublicKey,
      ),
    };
  });
}

function includesKey(history: readonly string[] | undefined, key: string | null): boolean {
  return key !== null && (history?.includes(key) ?? false);
}

export function isPreviousP256Key(
  pin: PeerIdentityPin | null | undefined,
  key: string | null | undefined,
): boolean {
  return includesKey(pin?.previousP256Keys, normalizeP256Key(key));
}

/** Whether the peer really has other keys, rather than somebody showing ones that the peer has left behind. */
export function hasIdentityChanged(
  pin: PeerIdentityPin | null | undefined,
  observation: Partial<ObservedIdentity>,
): boolean {
  if (!pin || isPreviousP256Key(pin, observation.p256PublicKey)) return false;
  const seenMlKemKey = ifGiven(observation.mlKem768PublicKey, normalizeMlKemKey);
  if (pin.mlKem768PublicKey && observation.mlKem768PublicKey && seenMlKemKey === null) return false;

  const { identityKeyVersion: seenVersion } = observation;
  const { identityKeyVersion: pinnedVersion } = pin;
  const comparable = isPositiveId(seenVersion) && isPositiveId(pinnedVersion);
  if (comparable && seenVersion < pinnedVersion) return false;

  const seenSigningKey = normalizeP256Key(observation.signingPublicKey);
  if (differ(pin.p256PublicKey, normalizeP256Key(observation.p256PublicKey))) return true;
  const signingChanged = differ(pin.signingPublicKey, seenSigningKey);
  const mlKemChanged = differ(pin.mlKem768PublicKey, seenMlKemKey);
  const wasUsedBefore =
    (signingChanged && includesKey(pin.previousSigningKeys, seenSigningKey)) ||
    (mlKemChanged && includesKey(pin.previousMlKem768Keys, seenMlKemKey));
  return comparable && !wasUsedBefore && (signingChanged || mlKemChanged);
}

/**
 * Whether keys that the server names are those of the pinned identity. What is encrypted to them alone must
 * not go out otherwise: whoever named them could read it. An ML-KEM key that nobody has named before is pinned first,
 * or it could be another one with each message.
 */
export async function isPinnedIdentity(
  userId: number,
  peerUserId: number,
  named: { p256PublicKey: string; mlKem768PublicKey: string },
): Promise<boolean> {
  if ((await getPeerIdentityPin(userId, peerUserId)) === undefined) return false;
  return observePeerIdentity(userId, peerUserId, named).then(
    () => true,
    () => false,
  );
}

/** `writtenAt`: as the server dates the message. */
export function classifySenderIdentity(
  pin: PeerIdentityPin | null | undefined,
  key: string | null | undefined,
  writtenAt = 0,
): SenderIdentity {
  if (!pin || !key || normalizeP256Key(key) === pin.p256PublicKey) return 'current';
  if (!isPreviousP256Key(pin, key)) return 'changed';
  // By this device's own clock, as `replacedAt` is: where it is behind, what came before would seem to come after.
  const written = writtenAt + Math.min(clockAhead(), 0);
  return written > (pin.replacedAt ?? written) ? 'retired' : 'superseded';
}

const notObserved = () => new Error('No peer identity has been observed');

export async function markPeerVerified(userId: number, peerUserId: number): Promise<void> {
  await updatePin(userId, peerUserId, (pin) => {
    if (pin === undefined) throw notObserved();
    const now = Date.now();
    return { ...pin, verifiedAt: now, verifiedVia: 'manual', updatedAt: now };
  });
}

/** A comparison by the people themselves counts for more, and stays. */
export async function markPeerVerifiedByDirectory(
  userId: number,
  peerUserId: number,
): Promise<void> {
  await updatePin(userId, peerUserId, (pin) => {
    if (pin === undefined) return undefined;
    if (pin.verifiedAt !== null && pin.verifiedVia !== 'directory') return undefined;
    const now = Date.now();
    return { ...pin, verifiedAt: now, verifiedVia: 'directory', updatedAt: now };
  });
}

function recordedCapability(pin: PeerIdentityPin | undefined) {
  const { capabilitySeq: seq, capabilityMinimum: minimum } = pin ?? {};
  return seq != null && minimum != null ? { seq, minimum } : null;
}

export async function checkPeerCapability(
  userId: number,
  peerUserId: number,
  statement: CapabilityStatement,
): Promise<void> {
  const pin = await getPeerIdentityPin(userId, peerUserId);
  checkCapabilityStatement(recordedCapability(pin), statement);
}

export async function recordPeerCapability(
  userId: number,
  peerUserId: number,
  statement: CapabilityStatement,
): Promise<void> {
  await updatePin(userId, peerUserId, (pin) => {
    if (pin === undefined) throw notObserved();
    const recorded = recordedCapability(pin);
    checkCapabilityStatement(recorded, statement);
    return {
      ...pin,
      capabilitySeq: Math.max(pin.capabilitySeq ?? -1, statement.seq),
      capabilityMinimum: higherProtocolLevel(pin.capabilityMinimum, statement.minimum),
      updatedAt: Date.now(),
    };
  });
}
