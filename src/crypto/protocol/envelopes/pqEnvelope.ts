/*
 * Carries 32 random bytes, the contribution, to both sides of a conversation. Each side gets a
 * box: ML-KEM encapsulation to its public key yields a shared secret, HKDF turns that into an AES
 * key, and this key wraps the contribution. Opening parses the JSON strictly, picks the box of the
 * wanted role and goes the same way back. Both ends then feed the contribution into
 * `hybridPairKeys`, which clears it.
 */
import { loadMlKem768, ML_KEM_CIPHERTEXT_BYTES } from '@/crypto/protocol/mlKem';
import { type Bytes, base64Decode, base64Encode, randomBytes, utf8Encode, wipe } from '@/lib/bytes';
import { isRecord } from '@/lib/isRecord';
import { deriveAesKey, importKeyMaterial } from './pairKeys';

/** Whose ML-KEM key a box is for. */
export type PqRole = 'sender' | 'peer';

interface PqBox {
  r: PqRole;
  /** ML-KEM ciphertext. */
  c: string;
  i: string;
  /** The contribution under the key that the ciphertext carries. */
  w: string;
}

const SUITE = 'ML-KEM-768+P-256+HKDF-SHA-256';
/**
 * Leaves ample room: an ML-KEM-768 ciphertext of 1088 bytes takes 1452 characters, the IV 16 and
 * the wrapped contribution 64, so two boxes need little more than 3000.
 */
const MAX_LENGTH = 8192;
const CONTRIBUTION_BYTES = 32;
const IV_BYTES = 12;
const TAG_BYTES = 16;

function boxCipher(role: PqRole, iv: Bytes): AesGcmParams {
  // The role is authenticated with the box, so a box relabelled from `sender` to `peer` fails to
  // decrypt.
  const additionalData = utf8Encode(`osmire/mlkem768/box/v1:${role}`);
  return { name: 'AES-GCM', iv, additionalData, tagLength: 128 };
}

/** The shared secret is wiped. */
async function deriveBoxKey(sharedSecret: Bytes): Promise<CryptoKey> {
  return deriveAesKey(await importKeyMaterial(sharedSecret), 'osmire/mlkem768/wrap/v1');
}

async function sealBox(role: PqRole, publicKeyB64: string, contribution: Bytes): Promise<PqBox> {
  const mlKem = await loadMlKem768();
  const { cipherText, sharedSecret } = mlKem.encapsulate(base64Decode(publicKeyB64));
  const key = await deriveBoxKey(sharedSecret);
  // The key comes from a fresh encapsulation and wraps one contribution only; the IV is random all
  // the same and travels in `i`.
  const iv = randomBytes(IV_BYTES);
  const wrapped = await crypto.subtle.encrypt(boxCipher(role, iv), key, contribution);
  return {
    r: role,
    c: base64Encode(cipherText),
    i: base64Encode(iv),
    w: base64Encode(new Uint8Array(wrapped)),
  };
}

/** Wraps a fresh contribution for both sides. The caller uses it for the key derivation and wipes it. */
export async function createPqEnvelope(
  senderPqPublicKeyB64: string,
  peerPqPublicKeyB64: string,
): Promise<{ envelope: string; contribution: Bytes }> {
  const contribution = randomBytes(CONTRIBUTION_BYTES);
  // `allSettled` waits for both boxes even if one fails, so neither is still reading the
  // contribution when it is wiped below.
  const [sender, peer] = await Promise.allSettled([
    sealBox('sender', senderPqPublicKeyB64, contribution),
    sealBox('peer', peerPqPublicKeyB64, contribution),
  ]);
  if (sender.status === 'rejected' || peer.status === 'rejected') {
    wipe(contribution);
    throw new Error('Unable to create post-quantum envelope');
  }
  const envelope = JSON.stringify({ v: 1, a: SUITE, b: [sender.value, peer.value] });
  return { envelope, contribution };
}

const hasOnlyKeys = (value: object, keys: readonly string[]) =>
  Object.keys(value).every((key) => keys.includes(key));

/** Whether the text is the one way to write that many bytes in Base64. */
function isCanonicalBase64(text: unknown, length: number): text is string {
  // Base64 writes every 3 bytes as 4 characters, so 12 bytes need 16 and 48 bytes need 64. Text of
  // another length is refused before decoding.
  if (typeof text !== 'string' || text.length !== Math.ceil(length / 3) * 4) return false;
  try {
    const bytes = base64Decode(text);
    // Encoding again catches spellings that decode to the same bytes. With 1088 bytes the last
    // character before the padding has two unused bits, and only the form that leaves them zero
    // passes.
    return bytes.length === length && base64Encode(bytes) === text;
  } catch {
    return false;
  }
}

/**
 * `hasOnlyKeys` refuses extra fields but does not notice absent ones; those fail the check of
 * their own value.
 */
function isBox(value: unknown): value is PqBox {
  return (
    isRecord(value) &&
    (value.r === 'sender' || value.r === 'peer') &&
    hasOnlyKeys(value, ['r', 'c', 'i', 'w']) &&
    isCanonicalBase64(value.c, ML_KEM_CIPHERTEXT_BYTES) &&
    isCanonicalBase64(value.i, IV_BYTES) &&
    isCanonicalBase64(value.w, CONTRIBUTION_BYTES + TAG_BYTES)
  );
}

function parsePqEnvelope(text: string): PqBox[] {
  // The type is tested although it is declared, since the text may come from outside. The limit is
  // applied before `JSON.parse`, which throws its own error for text that is not JSON.
  if (typeof text !== 'string' || text.length > MAX_LENGTH) {
    throw new Error('Invalid post-quantum envelope');
  }
  const envelope: unknown = JSON.parse(text);
  if (
    !isRecord(envelope) ||
    envelope.v !== 1 ||
    envelope.a !== SUITE ||
    !hasOnlyKeys(envelope, ['v', 'a', 'b']) ||
    !Array.isArray(envelope.b) ||
    envelope.b.length !== 2
  ) {
    throw new Error('Unsupported post-quantum envelope');
  }
  // Two boxes with different roles can only be one for `sender` and one for `peer`, in either
  // order, so `openPqEnvelope` finds a box for both roles.
  const boxes: unknown[] = envelope.b;
  if (!boxes.every(isBox) || boxes[0]?.r === boxes[1]?.r) {
    throw new Error('Invalid post-quantum recipient box');
  }
  return boxes;
}

export async function openPqEnvelope(
  text: string,
  role: PqRole,
  ownSecretKeyB64: string,
): Promise<Bytes> {
  const box = parsePqEnvelope(text).find(({ r }) => r === role);
  if (box === undefined) throw new Error('Post-quantum recipient box is missing');
  const mlKem = await loadMlKem768();
  const secretKey = base64Decode(ownSecretKeyB64);
  let sharedSecret: Bytes;
  // ML-KEM does not report a ciphertext made for another key: decapsulation then gives an
  // unrelated secret, and the mistake shows when AES-GCM rejects the box below. Only the decoded
  // copy of the secret key is wiped, not the caller's string.
  try {
    sharedSecret = mlKem.decapsulate(base64Decode(box.c), secretKey);
  } finally {
    wipe(secretKey);
  }
  const key = await deriveBoxKey(sharedSecret);
  const cipher = boxCipher(role, base64Decode(box.i));
  // The length of `w` has been checked, so what authenticates has the length of a contribution.
  return new Uint8Array(await crypto.subtle.decrypt(cipher, key, base64Decode(box.w)));
}
