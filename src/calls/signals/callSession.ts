/*
 * Begins the encrypted session of a call on both ends. The caller draws a random key, seals it
 * together with the offer for the other person's classic and post-quantum keys, and keeps it as a
 * `CallSession`. The receiver parses the envelope, decrypts it, checks the offer against the
 * expected context and builds the matching session. The raw key bytes are wiped on success and
 * failure alike, and what stays in the session is a key that can't be exported.
 */
import { observePeerIdentity } from '@/crypto/direct/peerPins';
import { decryptHistoryCopy, encryptHistoryCopy } from '@/crypto/protocol/envelopes/historyCopy';
import { text } from '@/i18n/text';
import { type Bytes, base64DecodeExactly, base64Encode, randomBytes, wipe } from '@/lib/bytes';
import { isRecord } from '@/lib/isRecord';
import { isSomebodyElse, requireHybridIdentity, requireIdentityKey } from './callIdentity';
import {
  type CallSignalContent,
  isIdentifier,
  requireContext,
  requireSealedLength,
  type SignalContext,
  type SignalOf,
  stampSignal,
  validateCallSignal,
  validateCallSignalShape,
} from './callSignal';
import { authenticated, CallSignalError } from './callSignalError';

/**
 * Imported for AES-GCM, 32 bytes make an AES-256 key.
 */
const KEY_BYTES = 32;

/** A key for one call. It lives in memory, as long as the call does. */
export interface CallSession {
  sessionId: string;
  dialogId: number;
  localUserId: number;
  peerUserId: number;
  key: CryptoKey;
  /** Of the signals that were opened with the key. */
  seenNonces: Set<string>;
}

interface PeerKeys {
  publicKey: string | null;
  pqPublicKey: string | null;
}

interface HybridSessionEnvelope {
  v: 2;
  alg: 'OCS2-HYBRID';
  sessionId: string;
  content: string;
  iv: string;
  hmac: string;
  pqEnvelope: string;
}

/**
 * Not extractable, so Web Crypto won't give the bytes back. One key serves both directions, hence
 * both usages.
 */
function importSessionKey(key: Bytes): Promise<CryptoKey> {
  return crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['encrypt', 'decrypt']);
}

/**
 * A key that is null, empty or blank counts as missing, and calling oneself fails with the same
 * error. The keys come back as they were given, not trimmed.
 */
function requireRecipientKeys(peerUserId: number, userId: number, peer: PeerKeys) {
  const { publicKey, pqPublicKey } = peer;
  if (isSomebodyElse(peerUserId, userId) && publicKey?.trim() && pqPublicKey?.trim()) {
    return { publicKey, pqPublicKey };
  }
  throw new CallSignalError(
    text('The call recipient has no complete encryption identity.'),
    'CALL_IDENTITY_MISSING',
  );
}

/** Begins the session of a call and seals its key together with the offer. */
export async function sealCallSessionOffer(
  peerUserId: number,
  peer: PeerKeys,
  offer: CallSignalContent,
): Promise<{ wire: string; session: CallSession }> {
  validateCallSignalShape(offer);
  if (offer.kind !== 'offer') {
    throw new CallSignalError(text('A secure call session must begin with an offer.'));
  }
  const { userId, keys, pqPublicKeyB64 } = requireHybridIdentity();
  const { publicKey, pqPublicKey } = requireRecipientKeys(peerUserId, userId, peer);
  // Stands outside `authenticated`, so a refusal because of changed keys reaches the caller with
  // its own message.
  await observePeerIdentity(userId, peerUserId, {
    p256PublicKey: publicKey,
    mlKem768PublicKey: pqPublicKey,
  });
  const sessionId = crypto.randomUUID();
  const rawKey = randomBytes(KEY_BYTES);
  try {
    // The `await` is needed: without it `finally` would wipe the bytes before `importSessionKey`
    // reads them, and the session would hold another key than the envelope.
    return await authenticated(text('The call session could not be encrypted.'), async () => {
      const sessionKey = base64Encode(rawKey);
      // Parsed again so that the signal is nested as an object and not as a string within a
      // string, which `validateCallSignal` would refuse on the other side.
      const signal: unknown = JSON.parse(stampSignal(offer, userId, peerUserId));
      // The session id is sealed inside the text and also stands openly in the envelope, so the
      // receiver can compare the two.
      const copy = await encryptHistoryCopy(
        JSON.stringify({ sessionId, sessionKey, signal }),
        keys.privateKey,
        publicKey,
        keys.publicKeyB64,
        publicKey,
        pqPublicKeyB64,
        pqPublicKey,
        sessionId,
      );
      const { content, iv, hmac, pqEnvelope } = copy;
      const envelope: HybridSessionEnvelope = {
        v: 2,
        alg: 'OCS2-HYBRID',
        sessionId,
        content,
        iv,
        hmac,
        pqEnvelope,
      };
      const session: CallSession = {
        sessionId,
        dialogId: offer.dialogId,
        localUserId: userId,
        peerUserId,
        key: await importSessionKey(rawKey),
        seenNonces: new Set(),
      };
      return { wire: JSON.stringify(envelope), session };
    });
  } finally {
    wipe(rawKey);
  }
}

/**
 * Checks the length before parsing, so that oversized text never reaches `JSON.parse`. The result
 * may be any JSON value, even `null`, and callers must check its form.
 */
export function parseSealed(sealed: string): unknown {
  requireSealedLength(sealed);
  try {
    return JSON.parse(sealed);
  } catch {
    throw new CallSignalError(text('The encrypted call signal is malformed.'));
  }
}

/**
 * Tells a session offer from a later signal by `alg`, since both carry `v: 2`. The parts need only
 * be non-empty strings here; whether they are genuine shows when they are decrypted.
 */
export function parseHybridSessionEnvelope(sealed: string): HybridSessionEnvelope {
  const envelope = parseSealed(sealed);
  const isWellFormed =
    isRecord(envelope) &&
    envelope.v === 2 &&
    envelope.alg === 'OCS2-HYBRID' &&
    isIdentifier(envelope.sessionId) &&
    [envelope.content, envelope.iv, envelope.hmac, envelope.pqEnvelope].every(
      (part) => typeof part === 'string' && part !== '',
    );
  if (isWellFormed) return envelope as unknown as HybridSessionEnvelope;
  throw new CallSignalError(text('The encrypted call session is malformed.'));
}

/**
 * Takes the key out of the decrypted text, provided that the id sealed inside equals the one in
 * the envelope and the key has its exact length.
 */
function requireSessionKey(opened: unknown, sessionId: string): { rawKey: Bytes; signal: unknown } {
  if (
    !isRecord(opened) ||
    opened.sessionId !== sessionId ||
    typeof opened.sessionKey !== 'string'
  ) {
    throw new CallSignalError(text('The decrypted call session is malformed.'));
  }
  const rawKey = base64DecodeExactly(opened.sessionKey, KEY_BYTES);
  if (rawKey !== null) return { rawKey, signal: opened.signal };
  throw new CallSignalError(text('The decrypted call session key is malformed.'));
}

export async function openCallSessionOffer(
  senderUserId: number,
  sealed: string,
  context: SignalContext<'offer'>,
): Promise<{ signal: SignalOf<'offer'>; session: CallSession }> {
  const { userId, keys, pqSecretKeyB64 } = requireHybridIdentity();
  const senderKey = requireIdentityKey(context.peerIdentityKey);
  const envelope = parseHybridSessionEnvelope(sealed);
  const { sessionId } = envelope;
  const opened = await authenticated(
    text('The call session failed authentication.'),
    async (): Promise<unknown> => {
      // Here, unlike when sealing, the check is inside `authenticated`: an error of another class
      // comes out as `CALL_SIGNAL_AUTH_FAILED` and keeps the original as its cause.
      await observePeerIdentity(userId, senderUserId, { p256PublicKey: senderKey });
      const plaintext = await decryptHistoryCopy(
        envelope,
        keys.privateKey,
        senderKey,
        keys.publicKeyB64,
        pqSecretKeyB64,
        sessionId,
      );
      return JSON.parse(plaintext);
    },
  );
  const { rawKey, signal } = requireSessionKey(opened, sessionId);
  try {
    // The fields are evaluated in order, so the key is imported only after the signal has passed
    // both checks.
    return {
      signal: requireContext(validateCallSignal(signal), context, senderUserId, userId),
      session: {
        sessionId,
        dialogId: context.dialogId,
        localUserId: userId,
        peerUserId: senderUserId,
        key: await importSessionKey(rawKey),
        seenNonces: new Set(),
      },
    };
  } finally {
    wipe(rawKey);
  }
}
