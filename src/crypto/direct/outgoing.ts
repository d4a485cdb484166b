/*
 * Seals the text of a direct message and reports trouble as a result with a code and texts to
 * show. The security level picks the path: plain text, a ratchet session with copies for history,
 * or static keys. If the ratchet finds a changed identity, the account's own new keys are accepted
 * and encryption is tried once more, while those of anybody else are recorded as pending. That
 * record is shared with the rest of the app and blocks further ratchet messages to the peer until
 * it is cleared.
 */
import { isApiError } from '@/api/errors';
import type { SecurityLevel } from '@/contract/dialogs';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { IdentityChangedError, SessionError } from '@/crypto/protocol/direct/errors';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import { encryptHistoryCopy } from '@/crypto/protocol/envelopes/historyCopy';
import { encryptMessage } from '@/crypto/protocol/envelopes/staticEnvelope';
import { text } from '@/i18n/text';
import { isStorageFull } from '@/storage/storageFailure';
import { encryptDirectMessage, isSessionOrRatchetError } from './directMessages';
import { healPeerIdentityChange } from './identityChange';
import { classifySenderIdentity, getPeerIdentityPin, isPinnedIdentity } from './peerPins';
import { resetSelfSession } from './sessions';

/**
 * The peer's fields are what the conversation gives, which may be missing or out of date. A gap
 * leads to a failure code or to a missing copy, depending on the level.
 */
export interface OutgoingRequest {
  level: SecurityLevel;
  /** The text, already wrapped as a private payload. */
  body: string;
  userId: number;
  /**
   * The ratchet cannot do without it. The static levels can, but then have no pin to compare the
   * peer's key with.
   */
  peerUserId: number | null;
  peerPublicKey: string | null;
  /**
   * Required for 'hybrid'. With the ratchet its absence costs only the recipient's copy, and
   * 'classic' ignores it.
   */
  peerPqPublicKey: string | null;
  /** Bound into the recipient's copy: the message's operation id. */
  historyBinding?: string | null;
  /** The message leaves through the outbox. */
  isQueued?: boolean;
}

/**
 * One shape for all levels. Plain text fills only the first two fields, the ratchet adds the
 * protocol, both identity keys and the copies, and static keys bring `iv` and `hmac` instead.
 */
interface OutgoingEnvelope {
  content: string;
  encrypted: boolean;
  protocol?: 'OMR1';
  iv?: string;
  hmac?: string;
  pqEnvelope?: string;
  senderPublicKey?: string;
  peerPublicKey?: string;
  /**
   * This and the peer's counterpart are set only for 'hybrid'.
   */
  senderPqPublicKey?: string;
  peerPqPublicKey?: string;
  /** For the account's own devices. */
  selfCopy?: string;
  /** For devices of the peer that have no session. */
  recipientCopy?: string;
}

/** In English; whoever shows them translates. */
const failures = {
  KEYS_LOCKED: {
    title: text('Encryption locked'),
    detail: text('Unlock your keys in Settings → Security to send.'),
  },
  PEER_NOT_READY: {
    title: text('Recipient not ready'),
    detail: text('This contact has not set up encryption yet.'),
  },
  PEER_UNKNOWN: {
    title: text('Conversation not ready'),
    detail: text('Reopen this chat and try again.'),
  },
  SIGNING_KEY_CONFLICT: {
    title: text('Encryption identity conflict'),
    detail: text('Restore your encryption from Settings → Security to send in this chat.'),
  },
  SELF_IDENTITY_MISMATCH: {
    title: text('Saved Messages identity mismatch'),
    detail: text(
      'Your current device keys could not be verified against your account. Open Settings → Security to check encryption on this device.',
    ),
  },
  IDENTITY_CHANGED: {
    title: text('Security code changed'),
    detail: text(
      'Osmire could not reconnect this chat yet — they may still be setting up their new device. It will retry automatically.',
    ),
  },
  PEER_NOT_RATCHET_READY: {
    title: text('This contact has not set up encryption'),
    detail: text(
      'They need to open Osmire once on an up-to-date app before they can receive encrypted messages.',
    ),
  },
  SESSION_FAILED: {
    title: text('Could not start a secure session'),
    detail: text('This contact has not published their keys yet. Try again shortly.'),
  },
  ENCRYPT_FAILED: {
    title: text('Encryption failed'),
    detail: text('Your message was not sent.'),
  },
  STORAGE_FULL: {
    title: text('Message not delivered'),
    detail: text('This device could not store it. Free some space, then try again.'),
  },
  PEER_NOT_PQ_READY: {
    title: text('Post-quantum setup required'),
    detail: text('This contact must open the updated Osmire app before you can send.'),
  },
} as const;

/**
 * Taken from the table, so a new code cannot be added without its title and detail.
 */
type OutgoingFailureCode = keyof typeof failures;

interface OutgoingFailure {
  ok: false;
  title: string;
  detail: string;
  code: OutgoingFailureCode;
  /** Only the server could have told how to encrypt, and did not answer. */
  isUnanswered?: boolean;
}

type OutgoingResult = { ok: true; envelope: OutgoingEnvelope } | OutgoingFailure;

const failure = (code: OutgoingFailureCode): OutgoingFailure => ({
  ok: false,
  ...failures[code],
  code,
});

/** Turns the text of a direct message into what travels. Never throws. */
export async function encryptOutgoingMessage(request: OutgoingRequest): Promise<OutgoingResult> {
  const { level, body, peerPublicKey } = request;
  // Comes before the check of the keys, so that a locked device can still send to a conversation
  // without encryption.
  if (level === 'off') return { ok: true, envelope: { content: body, encrypted: false } };
  // Read once and handed down, so that the message and its copies are sealed with the same set of
  // keys even if the store changes meanwhile.
  const { privateKey, publicKeyB64, pqPublicKeyB64 } = useE2eeStore.getState();
  if (privateKey === null || publicKeyB64 === null) return failure('KEYS_LOCKED');
  if (!peerPublicKey) return failure('PEER_NOT_READY');
  const keys: SealingKeys = { privateKey, publicKeyB64, pqPublicKeyB64 };
  // Both 'hybrid' and 'classic' take the second branch. The key is spread in again so that the
  // type carries the check made above.
  return level === 'ratchet'
    ? encryptWithRatchet({ ...request, peerPublicKey }, keys)
    : encryptWithStaticKeys({ ...request, peerPublicKey }, keys);
}

/**
 * The post-quantum key may be missing: 'hybrid' then refuses, the own copy is sealed without it,
 * and the recipient's copy is left out.
 */
interface SealingKeys extends OwnIdentity {
  pqPublicKeyB64: string | null;
}

type AddressedRequest = OutgoingRequest & { peerPublicKey: string };

/**
 * Makes at most two attempts. Only an IdentityChangedError leads on to the second, and only if the
 * new identity was accepted. Healing is called here without the user's confirmation, which ends in
 * 'blocked' for another person, so the second attempt is for the account's own keys alone.
 */
async function encryptWithRatchet(
  request: AddressedRequest,
  keys: SealingKeys,
): Promise<OutgoingResult> {
  const { userId, peerUserId } = request;
  if (!peerUserId) return failure('PEER_UNKNOWN');
  if (useE2eeStore.getState().signingKeyConflict) return failure('SIGNING_KEY_CONFLICT');
  // News of them are quicker than the conversation, which may still give the old keys. Nobody could open it.
  if (pendingIdentityChanges.isPending(peerUserId)) return failure('IDENTITY_CHANGED');
  // Builds the whole envelope anew on each call, copies included, because the pin they are checked
  // against may have changed between the attempts.
  const encrypt = () => makeRatchetEnvelope({ ...request, peerUserId }, keys);
  try {
    // The `await` has to stay inside the `try`; a promise returned as it is would reject past the
    // `catch`.
    return { ok: true, envelope: await encrypt() };
  } catch (error) {
    if (!(error instanceof IdentityChangedError)) return failureOf(error);
  }
  try {
    const outcome = await acceptChangedIdentity(userId, peerUserId, keys);
    if (outcome === 'SELF_IDENTITY_MISMATCH') return failure(outcome);
    if (outcome === 'healed') return { ok: true, envelope: await encrypt() };
  } catch (error) {
    // A busy server must not be reported as a change of keys, since the caller can simply send
    // again later.
    if (isUnanswered(error)) return failureOf(error);
    // The keys have changed once more.
  }
  // Also the end for 'blocked' and 'unavailable', where the message waits for the user or the
  // peer.
  return failure('IDENTITY_CHANGED');
}

/**
 * The first match wins. The server's own codes come first, and the identity mismatch is picked out
 * before the general check for session errors, so that it keeps its more exact text.
 */
function failureCodeOf(error: unknown): OutgoingFailureCode {
  const serverCode = isApiError(error) ? error.serverCode : null;
  if (serverCode === 'PREKEY_IDENTITY_INCOMPLETE' || serverCode === 'PREKEY_NONE_PUBLISHED') {
    return 'PEER_NOT_RATCHET_READY';
  }
  if (isStorageFull(error)) return 'STORAGE_FULL';
  if (error instanceof SessionError && error.code === 'SELF_IDENTITY_MISMATCH') return error.code;
  return isSessionOrRatchetError(error) ? 'SESSION_FAILED' : 'ENCRYPT_FAILED';
}

/** A busy server says nothing about anybody's keys. */
const isUnanswered = (error: unknown) => isApiError(error) && error.isRetryable;

/**
 * Keeps the code but replaces the texts if the server may answer later. A 503 without a known
 * server code gives ENCRYPT_FAILED, titled 'Message not delivered', with `isUnanswered` set.
 */
function failureOf(error: unknown): OutgoingResult {
  const result = failure(failureCodeOf(error));
  if (!isUnanswered(error)) return result;
  return {
    ...result,
    title: text('Message not delivered'),
    detail: text('Your message was not sent. Reconnect and try again.'),
    isUnanswered: true,
  };
}

/** The account's own new keys need nobody's approval; those of anybody else wait for the user's. */
async function acceptChangedIdentity(userId: number, peerUserId: number, keys: OwnIdentity) {
  const { signingPublicKeyB64, pqPublicKeyB64 } = useE2eeStore.getState();
  // Even the account's own change takes the way of a stranger's if this device lacks a signing or
  // post-quantum key to hold the new identity against.
  if (peerUserId !== userId || !signingPublicKeyB64 || !pqPublicKeyB64) {
    return healPeerIdentityChange(keys, userId, peerUserId).catch(() => 'unavailable' as const);
  }
  try {
    // The expected keys come from this device's store, not from the server's answer.
    await resetSelfSession(keys, userId, {
      signingKey: signingPublicKeyB64,
      kemIdentityKey: pqPublicKeyB64,
    });
    return 'healed';
  } catch (error) {
    // Thrown on so that the caller reports a missing answer; any other error counts as a mismatch.
    if (isUnanswered(error)) throw error;
    return 'SELF_IDENTITY_MISMATCH';
  }
}

async function makeRatchetEnvelope(
  request: AddressedRequest & { peerUserId: number },
  keys: SealingKeys,
): Promise<OutgoingEnvelope> {
  const { body, userId, peerUserId, peerPublicKey, isQueued } = request;
  // Runs before the copies. If it throws, none is made, and the recipient's copy depends on the
  // peer's pin, which may not exist before the first message.
  const { wire } = await encryptDirectMessage(keys, userId, peerUserId, body, {
    expectedPeerIdentityKey: peerPublicKey,
    isQueued,
  });
  // The message goes without a copy that could not be made.
  const [selfCopy, recipientCopy] = await Promise.all([
    makeSelfCopy(body, keys).catch(() => undefined),
    makeRecipientCopy(request, keys).catch(() => undefined),
  ]);
  return {
    content: wire,
    protocol: 'OMR1',
    senderPublicKey: keys.publicKeyB64,
    peerPublicKey,
    encrypted: true,
    selfCopy,
    recipientCopy,
  };
}

/**
 * Encrypts from the account to itself: its own key stands in for the peer's, and its post-quantum
 * key fills both roles. Another device needs only the account's private keys to open it, not a
 * session.
 */
async function makeSelfCopy(
  body: string,
  { privateKey, publicKeyB64, pqPublicKeyB64 }: SealingKeys,
): Promise<string> {
  const pq = pqPublicKeyB64
    ? { senderPublicKeyB64: pqPublicKeyB64, peerPublicKeyB64: pqPublicKeyB64 }
    : null;
  const sealed = await encryptMessage(body, privateKey, publicKeyB64, pq);
  const { content, iv, hmac, pqEnvelope } = sealed;
  return JSON.stringify({ v: 1, content, iv, hmac, pqEnvelope });
}

async function makeRecipientCopy(
  request: AddressedRequest & { peerUserId: number },
  { privateKey, publicKeyB64, pqPublicKeyB64 }: SealingKeys,
): Promise<string | undefined> {
  const { body, userId, peerUserId, peerPublicKey, peerPqPublicKey, historyBinding } = request;
  // Leaving out the copy is a normal outcome here and not an error.
  if (!pqPublicKeyB64 || !peerPqPublicKey || !historyBinding) return undefined;
  const named = { p256PublicKey: peerPublicKey, mlKem768PublicKey: peerPqPublicKey };
  // Unlike the session, this copy is sealed directly to the keys named in the request. Both must
  // match the pin, or the text would be readable to whoever holds a key that was merely named.
  if (!(await isPinnedIdentity(userId, peerUserId, named))) return undefined;
  // The keys after the first `peerPublicKey` go in pairs, own before peer. All of them are
  // strings, so a swapped pair would compile and yield a copy that does not open.
  const { content, iv, hmac, pqEnvelope } = await encryptHistoryCopy(
    body,
    privateKey,
    peerPublicKey,
    publicKeyB64,
    peerPublicKey,
    pqPublicKeyB64,
    peerPqPublicKey,
    historyBinding,
  );
  return JSON.stringify({ v: 1, alg: 'OHR1', content, iv, hmac, pqEnvelope });
}

/** For conversations that have not reached the ratchet. */
async function encryptWithStaticKeys(
  { level, body, userId, peerUserId, peerPublicKey, peerPqPublicKey }: AddressedRequest,
  { privateKey, publicKeyB64, pqPublicKeyB64 }: SealingKeys,
): Promise<OutgoingResult> {
  // Stays null for 'classic' even if both sides have post-quantum keys, so such an envelope does
  // not name them.
  let pqKeys: { senderPqPublicKey: string; peerPqPublicKey: string } | null = null;
  // A missing key ends in a failure; 'hybrid' is not quietly lowered to 'classic'.
  if (level === 'hybrid') {
    if (!pqPublicKeyB64) return failure('KEYS_LOCKED');
    if (!peerPqPublicKey) return failure('PEER_NOT_PQ_READY');
    pqKeys = { senderPqPublicKey: pqPublicKeyB64, peerPqPublicKey };
  }
  try {
    const pin = peerUserId ? await getPeerIdentityPin(userId, peerUserId) : null;
    // Anything but the current key is refused, including one that the peer used earlier.
    if (classifySenderIdentity(pin, peerPublicKey) !== 'current') {
      return failure('IDENTITY_CHANGED');
    }
    const sealed = await encryptMessage(
      body,
      privateKey,
      peerPublicKey,
      pqKeys && {
        senderPublicKeyB64: pqKeys.senderPqPublicKey,
        peerPublicKeyB64: pqKeys.peerPqPublicKey,
      },
    );
    // Without this check a message sealed without the post-quantum part would travel as a hybrid
    // one.
    if (pqKeys && !sealed.pqEnvelope) return failure('ENCRYPT_FAILED');
    return {
      ok: true,
      envelope: {
        ...sealed,
        ...pqKeys,
        senderPublicKey: publicKeyB64,
        peerPublicKey,
        encrypted: true,
      },
    };
  } catch {
    // Causes are not told apart here, unlike on the ratchet path.
    return failure('ENCRYPT_FAILED');
  }
}
