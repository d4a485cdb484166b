/*
 * Encrypts and decrypts messages between two static identities. The presence of the post-quantum
 * argument decides the path: without it the cached classic keys are used, with it a post-quantum
 * envelope supplies the contribution for keys of one message. Reading has to take the path that
 * writing took, since the two derive different keys. ECDH gives both sides the same secret, so the
 * sender can open its own message by naming the other party as peer.
 */
import { type Bytes, base64Decode, utf8Decode } from '@/lib/bytes';
import {
  classicPairKeys,
  hasValidHmac,
  hybridPairKeys,
  openBytes,
  type PairKeys,
  type SealedText,
  sealText,
} from './pairKeys';
import { createPqEnvelope, openPqEnvelope, type PqRole } from './pqEnvelope';

/**
 * Stands for text or media that does not authenticate or decrypt. Failures while the keys are
 * being derived or the post-quantum envelope is opened keep their own error types.
 */
export class DecryptError extends Error {
  override readonly name = 'DecryptError';
}

/** A text between two static identity keys; all fields but `pqEnvelope` in Base64. */
export interface ClassicEnvelope {
  content: string;
  iv: string;
  /** Missing in messages of the earliest versions. */
  hmac?: string | null;
  pqEnvelope?: string;
}

/** The ML-KEM public keys that a hybrid envelope is made for. */
interface PqRecipients {
  senderPublicKeyB64: string;
  peerPublicKeyB64: string;
}

/**
 * `role` picks the box and `secretKeyB64` has to belong to that side: `sender` for rereading one's
 * own message, `peer` for a received one.
 */
export interface PqOpening {
  envelope: string;
  role: PqRole;
  secretKeyB64: string;
}

export async function encryptMessage(
  text: string,
  ownPrivateKey: CryptoKey,
  peerPublicKeyB64: string,
  pq?: PqRecipients | null,
): Promise<SealedText & { pqEnvelope?: string }> {
  if (!pq) return sealText(await classicPairKeys(ownPrivateKey, peerPublicKeyB64), text);
  const { envelope, contribution } = await createPqEnvelope(
    pq.senderPublicKeyB64,
    pq.peerPublicKeyB64,
  );
  const keys = await hybridPairKeys('message', ownPrivateKey, peerPublicKeyB64, contribution);
  // `pqEnvelope` must be stored or sent with the text, because the contribution has been wiped and
  // cannot be had from anywhere else.
  return { ...(await sealText(keys, text)), pqEnvelope: envelope };
}

async function openingKeys(
  ownPrivateKey: CryptoKey,
  peerPublicKeyB64: string,
  pq: PqOpening | null | undefined,
): Promise<PairKeys> {
  if (!pq) return classicPairKeys(ownPrivateKey, peerPublicKeyB64);
  const contribution = await openPqEnvelope(pq.envelope, pq.role, pq.secretKeyB64);
  return hybridPairKeys('message', ownPrivateKey, peerPublicKeyB64, contribution);
}

export async function decryptMessage(
  envelope: Pick<ClassicEnvelope, 'content' | 'iv' | 'hmac'>,
  ownPrivateKey: CryptoKey,
  peerPublicKeyB64: string,
  pq?: PqOpening | null,
): Promise<string> {
  const keys = await openingKeys(ownPrivateKey, peerPublicKeyB64, pq);
  const iv = base64Decode(envelope.iv);
  const content = base64Decode(envelope.content);
  // An envelope without an HMAC goes straight on to AES-GCM, whose own tag still has to fit.
  if (envelope.hmac && !(await hasValidHmac(keys, base64Decode(envelope.hmac), iv, content))) {
    throw new DecryptError('Message authentication failed (HMAC mismatch)');
  }
  try {
    return utf8Decode(await openBytes(keys, iv, content));
  } catch {
    throw new DecryptError('Unable to decrypt message (wrong or rotated key)');
  }
}

/** Media of older messages, which carry no HMAC. */
export async function decryptBytes(
  bytes: Bytes,
  ivB64: string,
  ownPrivateKey: CryptoKey,
  peerPublicKeyB64: string,
  pq?: PqOpening | null,
): Promise<Bytes> {
  const keys = await openingKeys(ownPrivateKey, peerPublicKeyB64, pq);
  try {
    // The `await` is needed: a bare `return` of the promise would let a rejection pass by this
    // `catch`.
    return await openBytes(keys, base64Decode(ivB64), bytes);
  } catch {
    throw new DecryptError('Unable to decrypt media (wrong or rotated key)');
  }
}
