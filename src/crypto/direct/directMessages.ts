import { isApiError } from '@/api/errors';
import { consumeOneTimePrekeys } from '@/crypto/prekeys/privatePrekeys';
import { type Bytes, utf8Decode, utf8Encode } from '@/lib/bytes';
import {
  parseRatchetEnvelope,
  type RatchetEnvelope,
  readEnvelopePrologue,
  type X3dhPrologue,
} from './envelope';
import {
  IdentityChangedError,
  RatchetDecryptError,
  RatchetError,
  SessionError,
  StaleEpochError,
} from './errors';
import type { OwnIdentity } from './handshake';
import {
  classifySenderIdentity,
  getPeerIdentityPin,
  isPreviousP256Key,
  normalizeP256Key,
  observePeerIdentity,
  type PeerIdentityPin,
} from './peerPins';
import { ratchetDecrypt, ratchetEncrypt } from './ratchet';
import {
  archiveSession,
  loadSession,
  type SessionRecord,
  saveSession,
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
}

export interface DecryptOptions {
  /** The sender made a session for this one message only and has dropped it. */
  oneShot?: boolean;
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

async function sessionToSendWith(
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  options: EncryptOptions,
): Promise<{ session: SessionRecord; dropAfterwards: boolean }> {
  const { forceNewSession, preserveExistingSession, omitOneTimePrekeys } = options;
  const existing = await loadSession(userId, peerUserId);
  if (existing !== undefined && forceNewSession && preserveExistingSession) {
    const session = await createSession(identity, userId, peerUserId, { omitOneTimePrekeys });
    return { session, dropAfterwards: true };
  }
  if (existing !== undefined && !forceNewSession && !isDoubtful(existing)) {
    return { session: existing, dropAfterwards: false };
  }
  try {
    const session = await establishSession(identity, userId, peerUserId, { omitOneTimePrekeys });
    return { session, dropAfterwards: false };
  } catch (error) {
    const mayWait = existing !== undefined && !forceNewSession;
    if (!mayWait || !isApiError(error) || !error.isRetryable) throw error;
    return { session: existing, dropAfterwards: false };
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
    const { session, dropAfterwards } = await sessionToSendWith(
      identity,
      userId,
      peerUserId,
      options,
    );
    const { expectedPeerIdentityKey } = options;
    if (expectedPeerIdentityKey) await requireExpectedPeer(session, expectedPeerIdentityKey);
    const { state, envelope } = await ratchetEncrypt(session.state, utf8Encode(text));
    // Saved before anybody sees the envelope: a key must never encrypt a second message.
    if (!dropAfterwards) await saveSession({ ...session, state });
    return { wire: JSON.stringify(envelope) };
  });
}

/** Tries the current session, then the archived ones; with `only`, those made with that identity key. */
export async function tryDecryptWithSessions(
  record: SessionRecord,
  envelope: RatchetEnvelope,
  { only }: { only?: string | null } = {},
): Promise<{ plaintext: Bytes; session: SessionRecord }> {
  const mayOpen = (session: { peerIdentityKey: string }) =>
    !only || sessionPeerKey(session) === only;
  let failure: unknown = new RatchetDecryptError(
    'No session on this device can open this message',
    'RATCHET_NO_SESSION',
  );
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
  throw failure;
}

interface IncomingMessage {
  envelope: RatchetEnvelope;
  prologue: X3dhPrologue | null;
  /** The identity key that the prologue or, without one, the server names. */
  senderKey: string | null;
}

/** A sender's key is believed only as far as the prologue, the server and the pin agree on it. */
function readIncoming(
  envelope: RatchetEnvelope,
  expectedSenderKey: string | null | undefined,
): IncomingMessage {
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

/** Whether a session on this device, current or archived, came from this prologue. */
function wasAccepted(record: SessionRecord, { ek }: X3dhPrologue, peerKey: string | null): boolean {
  return [record, ...(record.archived ?? [])].some(
    (session) => session.establishedFromEk === ek && sessionPeerKey(session) === peerKey,
  );
}

async function openSuperseded(
  record: SessionRecord | undefined,
  { envelope, senderKey }: IncomingMessage,
  peerUserId: number,
): Promise<Bytes> {
  if (record === undefined) throw new StaleEpochError(peerUserId);
  const opened = await tryDecryptWithSessions(record, envelope, { only: senderKey }).catch(() => {
    throw new StaleEpochError(peerUserId);
  });
  await saveSession(opened.session);
  return opened.plaintext;
}

/** Nothing is written when the pin already says so. */
async function pinSender(
  userId: number,
  peerUserId: number,
  pin: PeerIdentityPin | undefined,
  p256PublicKey: string,
): Promise<void> {
  if (pin?.p256PublicKey === p256PublicKey) return;
  try {
    await observePeerIdentity(userId, peerUserId, { p256PublicKey });
  } catch (error) {
    throw asSessionError(error, peerUserId);
  }
}

export async function decryptDirectMessage(
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  wire: string,
  expectedSenderKey?: string | null,
  { oneShot = false }: DecryptOptions = {},
): Promise<{ plaintext: string }> {
  // Malformed input never waits for the lock.
  const message = readIncoming(parseRatchetEnvelope(wire), expectedSenderKey);
  const { envelope, prologue, senderKey } = message;

  const plaintext = await withPairLock(userId, peerUserId, async () => {
    const [record, pin] = await Promise.all([
      loadSession(userId, peerUserId),
      getPeerIdentityPin(userId, peerUserId),
    ]);
    const senderIdentity = classifySenderIdentity(pin, senderKey);
    if (senderIdentity === 'superseded') return openSuperseded(record, message, peerUserId);
    if (senderIdentity === 'changed') {
      throw new IdentityChangedError(peerUserId, pin?.p256PublicKey ?? '', senderKey ?? '');
    }

    if (prologue !== null && !(record && wasAccepted(record, prologue, senderKey))) {
      const accepted = await acceptIncomingSession(
        identity,
        userId,
        peerUserId,
        prologue,
        senderKey,
      );
      const opened = await ratchetDecrypt(accepted.state, envelope);
      await pinSender(userId, peerUserId, pin, accepted.peerIdentityKey);
      if (record === undefined || !oneShot) {
        const session = { ...accepted, state: opened.state, oneShot: oneShot || undefined };
        await saveSession(archiveSession(session, record));
      }
      // Only now: until the session is saved, a second try needs them.
      const { opk: oneTime, kopk: kemOneTime } = prologue;
      await consumeOneTimePrekeys(userId, { oneTime, kemOneTime }).catch(() => undefined);
      return opened.plaintext;
    }

    if (record === undefined) {
      throw new SessionError(
        'There is no session for this conversation on this device.',
        'SESSION_MISSING',
      );
    }
    const opened = await tryDecryptWithSessions(record, envelope);
    await pinSender(
      userId,
      peerUserId,
      pin,
      prologue === null ? sessionPeerKey(record) : (senderKey ?? ''),
    );
    const peerGoesOn = opened.session.state !== record.state;
    await saveSession(peerGoesOn ? { ...opened.session, oneShot: undefined } : opened.session);
    return opened.plaintext;
  });
  return { plaintext: utf8Decode(plaintext) };
}
