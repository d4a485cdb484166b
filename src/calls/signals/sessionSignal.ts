/*
 * Seals and opens the signals that follow the offer, with the key both sides hold in their
 * `CallSession`. Sealing stamps the signal from the local user to the peer and encrypts it under a
 * fresh IV. Opening checks the session and the envelope, decrypts, compares the signal with the
 * expected context and finally records its nonce in the session, which is the one thing changed
 * here.
 */
import { text } from '@/i18n/text';
import { base64Decode, base64Encode, randomBytes, utf8DecodeStrict, utf8Encode } from '@/lib/bytes';
import { isRecord } from '@/lib/isRecord';
import { requireCallIdentity } from './callIdentity';
import { type CallSession, parseSealed } from './callSession';
import {
  type CallSignalContent,
  type CallSignalKind,
  isIdentifier,
  requireContext,
  type SignalContext,
  type SignalOf,
  stampSignal,
  validateCallSignal,
  validateCallSignalShape,
} from './callSignal';
import { authenticated, CallSignalError } from './callSignalError';

const IV_BYTES = 12;
const TAG_BYTES = 16;
const MOST_NONCES = 1024;

/**
 * Binds the ciphertext to its session: decryption fails unless both sides build the same
 * additional data, so this text is part of the format. Web Crypto wants the tag length in bits,
 * here 16 * 8 = 128.
 */
function algorithm(sessionId: string, iv: Uint8Array<ArrayBuffer>): AesGcmParams {
  const additionalData = utf8Encode(`osmire/call-session/v2|${sessionId}`);
  return { name: 'AES-GCM', iv, additionalData, tagLength: TAG_BYTES * 8 };
}

/** A session speaks for the account that began it, with one person, in one conversation. */
function requireOwnSession(session: CallSession, dialogId: number): void {
  const { userId } = requireCallIdentity();
  const { localUserId, peerUserId } = session;
  if (localUserId === userId && peerUserId !== userId && session.dialogId === dialogId) return;
  throw new CallSignalError(
    text('The call session context does not match this call.'),
    'CALL_SIGNAL_CONTEXT_MISMATCH',
  );
}

export async function sealCallSignalV2(
  session: CallSession,
  signal: CallSignalContent,
): Promise<string> {
  validateCallSignalShape(signal);
  requireOwnSession(session, signal.dialogId);
  const { sessionId, key, localUserId, peerUserId } = session;
  return authenticated(text('The call signal could not be encrypted.'), async () => {
    // Drawn anew for each signal, because AES-GCM must not use an IV twice with one key, and both
    // devices encrypt with the same one.
    const iv = randomBytes(IV_BYTES);
    const content = await crypto.subtle.encrypt(
      algorithm(sessionId, iv),
      key,
      utf8Encode(stampSignal(signal, localUserId, peerUserId)),
    );
    return JSON.stringify({
      v: 2,
      alg: 'OCS2-A256GCM',
      sessionId,
      iv: base64Encode(iv),
      content: base64Encode(new Uint8Array(content)),
    });
  });
}

interface SessionEnvelope {
  sessionId: string;
  iv: string;
  content: string;
}

function parseSessionEnvelope(sealed: string): SessionEnvelope {
  const envelope = parseSealed(sealed);
  if (
    isRecord(envelope) &&
    envelope.v === 2 &&
    envelope.alg === 'OCS2-A256GCM' &&
    isIdentifier(envelope.sessionId) &&
    [envelope.iv, envelope.content].every((part) => typeof part === 'string' && part !== '')
  ) {
    return envelope as unknown as SessionEnvelope;
  }
  throw new CallSignalError(text('The encrypted call signal is malformed.'));
}

async function decrypt({ sessionId, key }: CallSession, envelope: SessionEnvelope) {
  const iv = base64Decode(envelope.iv);
  const content = base64Decode(envelope.content);
  // Web Crypto appends the tag to the ciphertext, so anything below 16 bytes can't be complete.
  // `authenticated` turns this plain error into `CALL_SIGNAL_AUTH_FAILED`.
  if (iv.length !== IV_BYTES || content.length < TAG_BYTES) throw new Error('Not a sealed signal');
  const plaintext = await crypto.subtle.decrypt(algorithm(sessionId, iv), key, content);
  // An expired or malformed signal keeps its own code, since `authenticated` lets a
  // `CallSignalError` through.
  return validateCallSignal(JSON.parse(utf8DecodeStrict(new Uint8Array(plaintext))));
}

function requireNew({ seenNonces }: CallSession, nonce: string): void {
  if (seenNonces.has(nonce)) {
    throw new CallSignalError(text('The call signal was replayed.'), 'CALL_SIGNAL_REPLAYED');
  }
  if (seenNonces.size >= MOST_NONCES) seenNonces.clear();
  seenNonces.add(nonce);
}

export async function openCallSignalV2<Kind extends CallSignalKind>(
  session: CallSession,
  sealed: string,
  context: SignalContext<Kind>,
): Promise<SignalOf<Kind>> {
  requireOwnSession(session, context.dialogId);
  const envelope = parseSessionEnvelope(sealed);
  // Compared before decrypting, so a signal of another session is reported as a mismatch and not
  // as failed authentication.
  if (envelope.sessionId !== session.sessionId) {
    throw new CallSignalError(
      text('The encrypted signal belongs to another call session.'),
      'CALL_SIGNAL_CONTEXT_MISMATCH',
    );
  }
  const signal = await authenticated(text('The call signal failed authentication.'), () =>
    decrypt(session, envelope),
  );
  // The peer must be the sender. One's own signal sent back would decrypt with the shared key, and
  // it is this comparison that refuses it.
  const meant = requireContext(signal, context, session.peerUserId, session.localUserId);
  // Comes last, so that a signal refused for its context doesn't use up its nonce and still opens
  // in its proper place. Checking and recording happen without an `await` between them, so two
  // copies opened at once can't both pass.
  requireNew(session, signal.nonce);
  return meant;
}
