import type { PrekeyBundle } from '@/contract/encryption';
import { getPrekeyBundle } from '@/crypto/keyServer';
import {
  findKemOneTimePrekey,
  findKemPrekey,
  findOneTimePrekey,
  findSignedPrekey,
  loadPrivatePrekeys,
} from '@/crypto/prekeys/privatePrekeys';
import type { X3dhPrologue } from '@/crypto/protocol/direct/envelope';
import { IdentityChangedError, SessionError } from '@/crypto/protocol/direct/errors';
import {
  acceptSession,
  initiateSession,
  type OwnIdentity,
  type ResponderKeys,
} from '@/crypto/protocol/direct/handshake';
import type { RatchetState } from '@/crypto/protocol/direct/ratchet';
import { normalizeP256Key } from '@/crypto/protocol/p256';
import {
  PrekeyError,
  type VerifiedPrekeyBundle,
  verifyPrekeyBundle,
} from '@/crypto/protocol/prekeys';
import type { PublicIdentity } from '@/crypto/protocol/publicIdentity';
import { auditPeerDirectory, requestDirectoryEntry } from '@/crypto/transparency/directoryAudit';
import { text } from '@/i18n/text';
import { keyTransparencyEnforced } from '@/lib/buildSettings';
import { CodedError } from '@/lib/codedError';
import {
  getPeerIdentityPin,
  markPeerVerifiedByDirectory,
  observePeerIdentity,
  PeerIdentityContinuityError,
  type PeerIdentityPin,
  PeerPrekeyRollbackError,
  replacePeerIdentity,
} from './peerPins';
import {
  archiveSession,
  loadSession,
  type SessionRecord,
  saveSession,
  sessionId,
  withPairLock,
} from './sessionStore';

/** The account's own published keys, which its Saved Messages session must lead to. */
interface SelfIdentity {
  signingKey: string;
  kemIdentityKey: string;
}

interface EstablishOptions {
  /** What the security code on the screen was made of: any other is refused before anything is pinned or saved. */
  compared?: PublicIdentity;
  replacePin?: boolean;
  omitOneTimePrekeys?: boolean;
  selfIdentity?: SelfIdentity;
}

/** What a conflict with the pinned identity means to whoever wanted a session. */
export function asSessionError(error: unknown, peerUserId: number): unknown {
  if (error instanceof PeerIdentityContinuityError) {
    const { previous, observed } = error;
    return new IdentityChangedError(peerUserId, previous.p256PublicKey, observed.p256PublicKey);
  }
  if (error instanceof PeerPrekeyRollbackError) {
    return new SessionError(error.message, 'SESSION_PREKEY_ROLLBACK');
  }
  return error;
}

/** Nobody has to be believed about the account's own keys, not even at first sight. */
function requireOwnBundle(
  { identityKey, signingKey, kemIdentityKey }: PrekeyBundle,
  identity: OwnIdentity,
  own: SelfIdentity | undefined,
): void {
  const ownKey = normalizeP256Key(identity.publicKeyB64);
  if (
    ownKey === null ||
    normalizeP256Key(identityKey) !== ownKey ||
    (own && (signingKey !== own.signingKey || kemIdentityKey !== own.kemIdentityKey))
  ) {
    throw new SessionError(
      'Saved Messages directory identity does not match this device.',
      'SELF_IDENTITY_MISMATCH',
    );
  }
}

async function verifyBundle(
  bundle: PrekeyBundle,
  pin: PeerIdentityPin | undefined,
): Promise<VerifiedPrekeyBundle> {
  if (pin === undefined) return verifyPrekeyBundle(bundle);
  try {
    return await verifyPrekeyBundle(bundle, {
      identityKey: pin.p256PublicKey,
      signingKey: pin.signingPublicKey,
      kemIdentityKey: pin.mlKem768PublicKey,
    });
  } catch (error) {
    if (error instanceof PrekeyError && error.code === 'PREKEY_IDENTITY_CHANGED') {
      throw new IdentityChangedError(pin.peerUserId, pin.p256PublicKey, bundle.identityKey);
    }
    throw error;
  }
}

function requireCompared(bundle: VerifiedPrekeyBundle, compared: PublicIdentity): void {
  if (
    bundle.identityKey !== compared.p256 ||
    bundle.signingKey !== compared.signing ||
    bundle.kemIdentityKey !== compared.mlKem
  ) {
    throw new IdentityChangedError(bundle.userId, compared.p256, bundle.identityKey);
  }
}

/** Whether the key directory vouches for the keys; false only where it names others. */
async function isInDirectory(
  userId: number,
  bundle: VerifiedPrekeyBundle,
  entry: ReturnType<typeof requestDirectoryEntry>,
): Promise<boolean | undefined> {
  let confirmed: boolean | undefined;
  try {
    const expected = {
      userId: bundle.userId,
      identityKey: bundle.identityKey,
      signingKey: bundle.signingKey,
      mlKemKey: bundle.kemIdentityKey,
    };
    const audit = await auditPeerDirectory(userId, expected, { entry });
    if (audit.status === 'confirmed') confirmed = true;
  } catch (error) {
    if (keyTransparencyEnforced) throw error;
    if (error instanceof CodedError && error.code === 'OKT1_WRONG_IDENTITY') confirmed = false;
    console.warn('[OKT1] Directory audit failed; proceeding because enforcement is off.', error);
  }
  if (keyTransparencyEnforced && !confirmed) {
    throw new SessionError(
      text('This contact’s key directory could not be verified. Try again when connected.'),
      'SESSION_DIRECTORY_UNVERIFIED',
    );
  }
  return confirmed;
}

function newRecord(
  userId: number,
  peerUserId: number,
  session: {
    peerIdentityKey: string;
    peerSigningKey: string;
    establishedFromEk: string | null;
    state: RatchetState;
  },
): SessionRecord {
  const now = Date.now();
  const id = sessionId(userId, peerUserId);
  return { id, userId, peerUserId, ...session, createdAt: now, updatedAt: now };
}

/** Makes a session from the peer's published prekeys and pins the peer, without saving the session. */
export async function createSession(
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  { compared, replacePin = false, omitOneTimePrekeys = false, selfIdentity }: EstablishOptions = {},
): Promise<SessionRecord> {
  // Not after the keys: the first message to a large group waits for both once for each member.
  const entry = requestDirectoryEntry(peerUserId);
  let published = await getPrekeyBundle(peerUserId, { omitOneTime: omitOneTimePrekeys });
  if (omitOneTimePrekeys) {
    published = { ...published, oneTimePreKey: undefined, kemOneTimePreKey: undefined };
  }
  if (published.userId !== peerUserId) {
    throw new SessionError(
      'Prekey bundle owner does not match the requested peer.',
      'SESSION_BAD_BUNDLE',
    );
  }
  if (peerUserId === userId) requireOwnBundle(published, identity, selfIdentity);

  const pin = await getPeerIdentityPin(userId, peerUserId);
  if (
    pin?.identityKeyVersion &&
    published.identityKeyVersion &&
    published.identityKeyVersion < pin.identityKeyVersion
  ) {
    throw new SessionError(
      'The key directory returned an older identity version.',
      'SESSION_IDENTITY_ROLLBACK',
    );
  }
  const bundle = await verifyBundle(published, replacePin ? undefined : pin);
  if (compared) requireCompared(bundle, compared);
  const inDirectory = await isInDirectory(userId, bundle, entry);
  const state = await initiateSession(identity, bundle);

  // A signing key that is pinned vouches for the members of groups: the own one is not for the server to name, nor one
  // that its own directory contradicts.
  const isUnconfirmed =
    inDirectory === false || (peerUserId === userId && selfIdentity === undefined);
  const observed = {
    p256PublicKey: bundle.identityKey,
    identityKeyVersion: bundle.identityKeyVersion,
    signingPublicKey: isUnconfirmed ? null : bundle.signingKey,
    mlKem768PublicKey: bundle.kemIdentityKey,
    signedPreKeyId: bundle.signedPreKeyId,
    kemPreKeyId: bundle.kemPreKeyId,
  };
  let pinned: PeerIdentityPin;
  try {
    const pinIdentity = replacePin ? replacePeerIdentity : observePeerIdentity;
    pinned = await pinIdentity(userId, peerUserId, observed);
  } catch (error) {
    throw asSessionError(error, peerUserId);
  }
  if (inDirectory && pinned.verifiedAt === null) {
    await markPeerVerifiedByDirectory(userId, peerUserId).catch(() => undefined);
  }
  return newRecord(userId, peerUserId, {
    peerIdentityKey: bundle.identityKey,
    peerSigningKey: bundle.signingKey,
    establishedFromEk: null,
    state,
  });
}

/** Runs inside the pair's crypto lock, which the caller holds. */
export async function establishSession(
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  options?: EstablishOptions,
): Promise<SessionRecord> {
  const created = await createSession(identity, userId, peerUserId, options);
  const record = archiveSession(created, await loadSession(userId, peerUserId));
  await saveSession(record);
  return record;
}

async function findResponderKeys(userId: number, prologue: X3dhPrologue): Promise<ResponderKeys> {
  const prekeys = await loadPrivatePrekeys(userId);
  if (!prekeys) {
    throw new SessionError(
      'This device has no prekeys to open the session with.',
      'SESSION_NO_PREKEYS',
    );
  }
  const signedPreKey = findSignedPrekey(prekeys, prologue.spk);
  const kemPreKey = findKemPrekey(prekeys, prologue.kpk);
  if (signedPreKey === null || kemPreKey === null) {
    throw new SessionError(
      'The signed prekey this message was sent to is no longer on this device.',
      'SESSION_PREKEY_EXPIRED',
    );
  }
  const { opk, kopk } = prologue;
  const oneTimePreKey = opk === undefined ? undefined : findOneTimePrekey(prekeys, opk);
  const kemOneTimePreKey = kopk === undefined ? undefined : findKemOneTimePrekey(prekeys, kopk);
  if (oneTimePreKey === null || kemOneTimePreKey === null) {
    throw new SessionError(
      'The one-time prekey this message was sent to is no longer on this device.',
      'SESSION_PREKEY_EXPIRED',
    );
  }
  return { signedPreKey, kemPreKey, oneTimePreKey, kemOneTimePreKey };
}

/**
 * Answers a record that is not saved yet. Runs inside the pair's crypto lock, which the caller holds, and after
 * the prologue's identity key has been held against the pin.
 */
export async function acceptIncomingSession(
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  prologue: X3dhPrologue,
): Promise<SessionRecord> {
  const keys = await findResponderKeys(userId, prologue);
  return newRecord(userId, peerUserId, {
    peerIdentityKey: normalizeP256Key(prologue.ik) ?? prologue.ik,
    peerSigningKey: '',
    establishedFromEk: prologue.ek,
    state: await acceptSession(identity, prologue, keys),
  });
}

/** Accepts the peer's new identity and starts over, once the user has agreed. */
export function resetPeerSession(
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  compared?: PublicIdentity,
): Promise<SessionRecord> {
  return withPairLock(userId, peerUserId, () =>
    establishSession(identity, userId, peerUserId, { replacePin: true, compared }),
  );
}

/** Starts the account's session with itself, Saved Messages, over with its present keys. */
export function resetSelfSession(
  identity: OwnIdentity,
  userId: number,
  selfIdentity: SelfIdentity,
): Promise<SessionRecord> {
  return withPairLock(userId, userId, () =>
    establishSession(identity, userId, userId, { replacePin: true, selfIdentity }),
  );
}
