import { isApiError } from '@/api/errors';
import { consumeOneTimePrekeys } from '@/crypto/prekeys/privatePrekeys';
import {
  parseRatchetEnvelope,
  type RatchetEnvelope,
  readEnvelopePrologue,
  type X3dhPrologue,
} from '@/crypto/protocol/direct/envelope';
import {
  IdentityChangedError,
  RatchetDecryptError,
  RatchetError,
  SessionError,
  StaleEpochError,
} from '@/crypto/protocol/direct/errors';
import { isSessionOf, type OwnIdentity } from '@/crypto/protocol/direct/handshake';
import { ratchetDecrypt, ratchetEncrypt } from '@/crypto/protocol/direct/ratchet';
import { normalizeP256Key } from '@/crypto/protocol/p256';
import { type Bytes, utf8Decode, utf8Encode } from '@/lib/bytes';
import {
  classifySenderIdentity,
  getHeldPeerPin,
  getPeerIdentityPin,
  isPreviousP256Key,
  observePeerIdentity,
  type PeerIdentityPin,
} from './peerPins';
import {
  archiveSession,
  loadSession,
  type SessionRecord,
  saveSession,
  saveSessionSoon,
  withPairLock,
} from './sessionStore';
import { acceptIncomingSession, asSessionError, createSession, establishSession } from './sessions';

/** Peers drop the prekeys that a prologue names after two rotations, a week apart. */
const MAX_UNANSWERED_AGE = 5 * 24 * 60 * 60 * 1000;

export interface EncryptOptions {
  /** The peer's identity key as the server lists it: another one than the session's is an error. */
  expectedPeerIdentityKey?: string | null;
  forceNewSession?: boolean;
  omitOneTimePrekeys?: boolean;
  /** With `forceNewSession`: the new session serves this one message and is dropped. */
  preserveExistingSession?: boolean;
  /** The message leaves through the outbox, whose own write takes the step of the session to the disk first. */
  isQueued?: boolean;
}

interface DecryptOptions {
  /** As the server dates the message. */
  writtenAt?: number;
  /** The sender made a session for this one message only and has dropped it. */
  oneShot?: boolean;
  /** Stores the text. The session moves on after that: a page may close at any moment, and it opens only once. */
  keep?: (text: string) => Promise<unknown>;
}

export function isSessionOrRatchetError(error: unknown): error is SessionError | RatchetError {
  return error instanceof SessionError || error instanceof RatchetError;
}

const sessionPeerKey = (session: { peerIdentityKey: string }) =>
  normalizeP256Key(session.peerIdentityKey) ?? session.peerIdentityKey;

/** Whether the peer may be unable to open, or has never shown that it keeps, this session. */
function isDoubtful({ state, createdAt, oneShot }: SessionRecord): boolean {
  return (
    oneShot === true || (state.pending !== null && Date.now() - createdAt >= MAX_UNANSWERED_AGE)
  );
}

/**
 * Whether a saved session is one to write in. Messages begin sessions too, and it is the server that says who
 * wrote them: of the account itself only its own key is believed.
 */
function mayWriteIn(session: SessionRecord, identity: OwnIdentity): boolean {
  const { userId, peerUserId, state, overtaken } = session;
  if (overtaken?.includes(state.dhs.pub)) return false;
  // The account may have replaced its keys while a message in another tab was saving its session.
  if (!isSessionOf(identity, state)) return false;
  return (
    userId !== peerUserId || sessionPeerKey(session) === normalizeP256Key(identity.publicKeyB64)
  );
}

async function sessionToSendWith(
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  options: EncryptOptions,
): Promise<{ session: SessionRecord; dropAfterwards: boolean; isStored: boolean }> {
  const { forceNewSession, preserveExistingSession, omitOneTimePrekeys } = options;
  const saved = await loadSession(userId, peerUserId);
  const existing = saved && mayWriteIn(saved, identity) ? saved : undefined;
  if (forceNewSession && preserveExistingSession) {
    const created = await createSession(identity, userId, peerUserId, { omitOneTimePrekeys });
    const session = archiveSession(created, saved);
    return { session, dropAfterwards: existing !== undefined, isStored: false };
  }
  if (existing !== undefined && !forceNewSession && !isDoubtful(existing)) {
    return { session: existing, dropAfterwards: false, isStored: true };
  }
  try {
    const session = await establishSession(identity, userId, peerUserId, { omitOneTimePrekeys });
    return { session, dropAfterwards: false, isStored: true };
  } catch (error) {
    const mayWait = existing !== undefined && !forceNewSession;
    if (!mayWait || !isApiError(error) || !error.isRetryable) throw error;
    return { session: existing, dropAfterwards: false, isStored: true };
  }
}

async function requireExpectedPeer(session: SessionRecord, expectedKey: string): Promise<void> {
  const { userId, peerUserId } = session;
  const expected = normalizeP256Key(expectedKey);
  const peerKey = sessionPeerKey(session);
  if (expected === null || expected === peerKey) return;
  if (isPreviousP256Key(await getPeerIdentityPin(userId, peerUserId), expected)) return;
  throw new IdentityChangedError(peerUserId, peerKey, expected);
}

export function encryptDirectMessage(
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  text: string,
  options: EncryptOptions = {},
): Promise<{ wire: string }> {
  return withPairLock(userId, peerUserId, async () => {
    const { session, dropAfterwards, isStored } = await sessionToSendWith(
      identity,
      userId,
      peerUserId,
      options,
    );
    const { expectedPeerIdentityKey, isQueued = false } = options;
    if (expectedPeerIdentityKey) await requireExpectedPeer(session, expectedPeerIdentityKey);
    const { state, envelope } = await ratchetEncrypt(session.state, utf8Encode(text));
    // Saved before anybody sees the envelope: a key must never encrypt a second message, not even after a power
    // cut. Where storage knows no state of this session yet, none can come back.
    const mayBeLost = isQueued || !isStored;
    if (!dropAfterwards) await saveSession({ ...session, state }, { mayBeLost });
    return { wire: JSON.stringify(envelope) };
  });
}

/** Tries the current session, then the archived ones; with `only`, those made with that identity key. */
async function tryDecryptWithSessions(
  record: SessionRecord,
  envelope: RatchetEnvelope,
  { only }: { only?: string | null } = {},
): Promise<{ plaintext: Bytes; session: SessionRecord }> {
  const mayOpen = (session: { peerIdentityKey: string }) =>
    !only || sessionPeerKey(session) === only;
  let failure: unknown;
  if (mayOpen(record)) {
    try {
      const { state, plaintext } = await ratchetDecrypt(record.state, envelope);
      return { plaintext, session: { ...record, state } };
    } catch (error) {
      failure = error;
    }
  }
  const archived = record.archived ?? [];
  for (const [i, session] of archived.entries()) {
    if (!mayOpen(session)) continue;
    try {
      const { state, plaintext } = await ratchetDecrypt(session.state, envelope);
      return {
        plaintext,
        session: { ...record, archived: archived.with(i, { ...session, state }) },
      };
    } catch {
      // The failure of the current session says more.
    }
  }
  throw (
    failure ??
    new RatchetDecryptError('No session on this device can open this message', 'RATCHET_NO_SESSION')
  );
}

interface IncomingMessage {
  envelope: RatchetEnvelope;
  prologue: X3dhPrologue | null;
  /** The identity key that the prologue names or, without one, the server. */
  senderKey: string | null;
}

/** A sender's key is believed only as far as the prologue, the server and the pin agree on it. */
function readIncoming(wire: string, expectedSenderKey: string | null | undefined): IncomingMessage {
  const envelope = parseRatchetEnvelope(wire);
  const prologue = readEnvelopePrologue(envelope);
  const claimedKey = normalizeP256Key(expectedSenderKey);
  if (prologue === null) return { envelope, prologue, senderKey: claimedKey };
  const prologueKey = normalizeP256Key(prologue.ik);
  if (prologueKey === null) {
    throw new RatchetDecryptError('Malformed prologue identity', 'RATCHET_BAD_ENVELOPE');
  }
  if (claimedKey !== null && claimedKey !== prologueKey) {
    throw new SessionError(
      'The sender recorded on this message is not the identity that encrypted it.',
      'SESSION_SENDER_MISMATCH',
    );
  }
  return { envelope, prologue, senderKey: prologueKey };
}

/** What this device knows of a peer when a message arrives. */
interface KnownPeer {
  userId: number;
  peerUserId: number;
  record: SessionRecord | undefined;
  pin: PeerIdentityPin | undefined;
}

type Keep = (plaintext: Bytes) => Promise<unknown>;

/** Saves what has opened a message, once its text is stored. Without the text, the message opens once more. */
async function saveAfterText(text: Promise<unknown>, session: SessionRecord): Promise<boolean> {
  const isKept = await text.then(
    () => true,
    () => false,
  );
  // The outbox and the server are not waiting for it, so that a power cut may undo it.
  if (isKept) await saveSession(session, { mayBeLost: true });
  return isKept;
}

/** Pins the sender at first sight; nothing is written when the pin already says so. */
async function pinSender(
  { userId, peerUserId, pin }: KnownPeer,
  p256PublicKey: string,
): Promise<void> {
  if (pin?.p256PublicKey === p256PublicKey) return;
  try {
    await observePeerIdentity(userId, peerUserId, { p256PublicKey });
  } catch (error) {
    throw asSessionError(error, peerUserId);
  }
}

/** Keys that the peer has replaced open what they were used for, and begin nothing new. */
async function openSuperseded(
  { peerUserId, record }: KnownPeer,
  { envelope, senderKey }: IncomingMessage,
  keep: Keep,
): Promise<Bytes> {
  if (record === undefined) throw new StaleEpochError(peerUserId);
  const opened = await tryDecryptWithSessions(record, envelope, { only: senderKey }).catch(() => {
    throw new StaleEpochError(peerUserId);
  });
  await saveAfterText(keep(opened.plaintext), opened.session);
  return opened.plaintext;
}

/**
 * Whether a session on this device, current or archived, came from this prologue. Accepting it once more
 * would let anybody replay a first message in the place of the session that followed it.
 */
function wasAccepted({ record }: KnownPeer, { ek }: X3dhPrologue): boolean {
  if (record === undefined) return false;
  return [record, ...(record.archived ?? [])].some((session) => session.establishedFromEk === ek);
}

async function openFirstMessage(
  identity: OwnIdentity,
  peer: KnownPeer,
  envelope: RatchetEnvelope,
  prologue: X3dhPrologue,
  oneShot: boolean,
  keep: Keep,
): Promise<Bytes> {
  const { userId, peerUserId, record } = peer;
  const accepted = await acceptIncomingSession(identity, userId, peerUserId, prologue);
  const { state, plaintext } = await ratchetDecrypt(accepted.state, envelope);
  await pinSender(peer, accepted.peerIdentityKey);
  const text = keep(plaintext);
  if (record === undefined || !oneShot) {
    const session = { ...accepted, state, oneShot: oneShot || undefined };
    if (!(await saveAfterText(text, archiveSession(session, record)))) return plaintext;
  }
  // Only now: until the session is saved, a second try needs them.
  const used = { oneTime: prologue.opk, kemOneTime: prologue.kopk };
  await consumeOneTimePrekeys(userId, used).catch(() => undefined);
  return plaintext;
}

/**
 * Goes on in the session that the peer is using, when an archived one has opened a message. Otherwise two who
 * began at the same moment would each write in a session that never sees an answer, and without answers no
 * new keys are agreed on.
 */
function followPeer(before: SessionRecord, after: SessionRecord): SessionRecord {
  const { archived = [], peerIdentityKey, establishedFromEk, state } = after;
  const i = archived.findIndex((session, at) => session.state !== before.archived?.[at]?.state);
  const used = archived[i];
  // With the chain where it was, a stored key has opened the message: it comes from long ago.
  const isLate = used?.state.ckr === before.archived?.[i]?.state.ckr;
  if (used === undefined || isLate || sessionPeerKey(used) !== sessionPeerKey(after)) return after;
  const replaced = { peerIdentityKey, establishedFromEk, state, archivedAt: Date.now() };
  return {
    ...after,
    establishedFromEk: used.establishedFromEk,
    state: used.state,
    oneShot: undefined,
    archived: [replaced, ...archived.toSpliced(i, 1)],
  };
}

async function openWithSessions(
  peer: KnownPeer,
  { envelope, prologue, senderKey }: IncomingMessage,
  keep: Keep,
): Promise<Bytes> {
  const { record } = peer;
  if (record === undefined) {
    throw new SessionError(
      'There is no session for this conversation on this device.',
      'SESSION_MISSING',
    );
  }
  // A session with keys that the peer has replaced must not speak for the present ones.
  const only = senderKey ?? peer.pin?.p256PublicKey;
  const { session, plaintext } = await tryDecryptWithSessions(record, envelope, { only });
  await pinSender(peer, normalizeP256Key(prologue?.ik) ?? sessionPeerKey(record));
  const peerKeepsIt = session.state !== record.state;
  const next = peerKeepsIt ? { ...session, oneShot: undefined } : followPeer(record, session);
  saveSessionSoon(next, keep(plaintext));
  return plaintext;
}

export async function decryptDirectMessage(
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  wire: string,
  expectedSenderKey?: string | null,
  { writtenAt = 0, oneShot = false, keep: keepText = async () => undefined }: DecryptOptions = {},
): Promise<{ plaintext: string }> {
  // Malformed input never waits for the lock.
  const message = readIncoming(wire, expectedSenderKey);
  const { prologue, senderKey } = message;
  const keep: Keep = (opened) => keepText(utf8Decode(opened));
  const plaintext = await withPairLock(userId, peerUserId, async () => {
    const [record, pin] = await Promise.all([
      loadSession(userId, peerUserId),
      getHeldPeerPin(userId, peerUserId),
    ]);
    const peer: KnownPeer = { userId, peerUserId, record, pin };
    const standing = classifySenderIdentity(pin, senderKey, writtenAt);
    if (standing === 'retired') throw new StaleEpochError(peerUserId);
    if (standing === 'superseded') return openSuperseded(peer, message, keep);
    if (standing === 'changed' && pin !== undefined) {
      throw new IdentityChangedError(peerUserId, pin.p256PublicKey, senderKey ?? '');
    }
    return prologue === null || wasAccepted(peer, prologue)
      ? openWithSessions(peer, message, keep)
      : openFirstMessage(identity, peer, message.envelope, prologue, oneShot, keep);
  });
  return { plaintext: utf8Decode(plaintext) };
}
