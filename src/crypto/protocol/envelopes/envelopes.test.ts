/*
 * Checks the envelopes made from long-term identity keys: static messages, history copies,
 * post-quantum envelopes and texts sealed for oneself. Two identities are made once and shared,
 * with ana as the sender and bo as the receiver. The first test opens envelopes with its own
 * derivation, which pins the labels and the order of the bytes; the others go through the app's
 * functions and alter one thing at a time. The last test also depends on the state of the identity
 * store, so its steps must keep their order.
 */
import { ml_kem768 } from '@noble/post-quantum/ml-kem.js';
import { beforeAll, expect, test } from 'vitest';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { isSelfSealed, openSelfSealed, sealForSelf } from '@/crypto/identity/selfSeal';
import {
  type Bytes,
  base64Decode,
  base64Encode,
  concatBytes,
  utf8Decode,
  utf8Encode,
} from '@/lib/bytes';
import { decryptHistoryCopy, encryptHistoryCopy, type HistoryCopy } from './historyCopy';
import {
  deriveMlKemIdentity,
  type GeneratedIdentity,
  generateIdentity,
  importPeerPublicKey,
  importPrivateKey,
  publicKeyB64FromPrivateJwk,
} from './identityKeys';
import { createPqEnvelope, openPqEnvelope } from './pqEnvelope';
import {
  type ClassicEnvelope,
  decryptBytes,
  decryptMessage,
  encryptMessage,
} from './staticEnvelope';

const TEXT = 'Salut, ça va? سلام 👋';
const BINDING = '0b6d9f4e-3c55-4f0e-8f6b-6a6a0e0c9d11';

let ana: GeneratedIdentity;
let bo: GeneratedIdentity;
let pqKeys: { senderPublicKeyB64: string; peerPublicKeyB64: string };

beforeAll(async () => {
  [ana, bo] = await Promise.all([generateIdentity(), generateIdentity()]);
  // Ana is the sender and bo the peer, which decides whose key each of the two boxes is made for.
  pqKeys = { senderPublicKeyB64: ana.pqPublicKeyB64, peerPublicKeyB64: bo.pqPublicKeyB64 };
});

/** Reads an envelope by the labels of its format alone. */
async function openByFormat(
  envelope: ClassicEnvelope,
  keyPrefix: string,
  label: string,
  binding: Bytes = new Uint8Array(0),
): Promise<string> {
  // Keys from the same material differ by their info label alone, so a changed label gives a
  // different key and the envelope no longer opens.
  const expand = async (material: Bytes, info: string) => {
    const key = await crypto.subtle.importKey('raw', material, 'HKDF', false, ['deriveBits']);
    const salt = new Uint8Array(32);
    const hkdf = { name: 'HKDF', hash: 'SHA-256', salt, info: utf8Encode(info) };
    return new Uint8Array(await crypto.subtle.deriveBits(hkdf, key, 256));
  };
  const decrypt = async (key: Bytes, iv: Bytes, content: Bytes, additionalData: Bytes) => {
    const aes = await crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['decrypt']);
    const cipher = { name: 'AES-GCM', iv, additionalData };
    return new Uint8Array(await crypto.subtle.decrypt(cipher, aes, content));
  };
  // Reads as bo, with his private key and ana's public one; ECDH gives ana the same secret from
  // the opposite halves.
  const peer = await importPeerPublicKey(ana.publicKeyB64);
  const ecdh = new Uint8Array(
    await crypto.subtle.deriveBits({ name: 'ECDH', public: peer }, bo.privateKey, 256),
  );
  // A classic envelope derives its keys from the ECDH secret alone, so keyPrefix has no effect on
  // it.
  let material = ecdh;
  if (envelope.pqEnvelope !== undefined) {
    const { v, a, b } = JSON.parse(envelope.pqEnvelope);
    // With the sender's box proven to be first, the second one is taken as bo's.
    expect([v, a, b[0].r]).toEqual([1, 'ML-KEM-768+P-256+HKDF-SHA-256', 'sender']);
    const box = b[1];
    const secretKey = base64Decode(bo.pqSecretKeyB64);
    // The KEM secret does not enter the message keys itself. It is expanded to a wrapping key,
    // which opens the contribution, and the additional data ties that box to the peer role.
    const shared = ml_kem768.decapsulate(base64Decode(box.c), secretKey);
    const contribution = await decrypt(
      await expand(shared, 'osmire/mlkem768/wrap/v1'),
      base64Decode(box.i),
      base64Decode(box.w),
      utf8Encode('osmire/mlkem768/box/v1:peer'),
    );
    // The keys now need both secrets: without the contribution, the ECDH result alone derives
    // different ones.
    material = concatBytes(utf8Encode(keyPrefix), ecdh, contribution);
  }
  const iv = base64Decode(envelope.iv);
  const content = base64Decode(envelope.content);
  const hmac = { name: 'HMAC', hash: 'SHA-256' };
  const macKey = await expand(material, `${label}/mac`);
  const signer = await crypto.subtle.importKey('raw', macKey, hmac, false, ['sign']);
  // The MAC covers the binding, the IV and the ciphertext, in that order, so it can be checked
  // before anything is decrypted.
  const mac = await crypto.subtle.sign('HMAC', signer, concatBytes(binding, iv, content));
  expect(base64Encode(new Uint8Array(mac))).toBe(envelope.hmac);
  // The binding is used twice, in the MAC above and here as additional data. It is empty for
  // ordinary messages.
  return utf8Decode(await decrypt(await expand(material, `${label}/enc`), iv, content, binding));
}

/**
 * History copies in these tests go from ana to bo; only the binding varies.
 */
const copyForBo = (binding = BINDING) =>
  encryptHistoryCopy(
    TEXT,
    ana.privateKey,
    bo.publicKeyB64,
    ana.publicKeyB64,
    bo.publicKeyB64,
    ana.pqPublicKeyB64,
    bo.pqPublicKeyB64,
    binding,
  );

test('envelopes have the format that other versions of the app read', async () => {
  const classic = await encryptMessage(TEXT, ana.privateKey, bo.publicKeyB64);
  // Without post-quantum keys the field is left out altogether, and openByFormat tells the two
  // forms apart by that.
  expect(classic).not.toHaveProperty('pqEnvelope');
  expect(await openByFormat(classic, '', 'osmire/e2ee/v1')).toBe(TEXT);
  const hybrid = await encryptMessage(TEXT, ana.privateKey, bo.publicKeyB64, pqKeys);
  expect(await openByFormat(hybrid, 'osmire/hybrid/v2', 'osmire/e2ee/v2/hybrid')).toBe(TEXT);
  // The bound text joins the label, the message's binding and both public keys with "|", the
  // sender's key first.
  const bound = ['osmire/history-copy/v1', BINDING, ana.publicKeyB64, bo.publicKeyB64].join('|');
  expect(
    await openByFormat(
      await copyForBo(),
      'osmire/history-copy/v1/hybrid',
      'osmire/history-copy/v1',
      utf8Encode(bound),
    ),
  ).toBe(TEXT);
});

test('both sides open a hybrid message, each with its own box', async () => {
  const sealed = await encryptMessage(TEXT, ana.privateKey, bo.publicKeyB64, pqKeys);
  const envelope = sealed.pqEnvelope ?? '';
  const asBo = { envelope, role: 'peer', secretKeyB64: bo.pqSecretKeyB64 } as const;
  const asAna = { envelope, role: 'sender', secretKeyB64: ana.pqSecretKeyB64 } as const;
  // Both reach the same ECDH secret, each from their own private key, but each needs the KEM
  // secret that fits their own box.
  expect(await decryptMessage(sealed, bo.privateKey, ana.publicKeyB64, asBo)).toBe(TEXT);
  expect(await decryptMessage(sealed, ana.privateKey, bo.publicKeyB64, asAna)).toBe(TEXT);
  // Bo's KEM key does not fit the sender's box. ML-KEM reports no error for that but yields an
  // unrelated secret, so it is the unwrapping that fails.
  const wrongRole = { ...asBo, role: 'sender' } as const;
  await expect(
    decryptMessage(sealed, bo.privateKey, ana.publicKeyB64, wrongRole),
  ).rejects.toThrow();
  // Without the post-quantum part the MAC key comes out different, hence the HMAC error.
  await expect(decryptMessage(sealed, bo.privateKey, ana.publicKeyB64)).rejects.toThrow('HMAC');
});

test('a message without HMAC still opens; a changed one never does', async () => {
  const sealed = await encryptMessage(TEXT, ana.privateKey, bo.publicKeyB64);
  // Flips the lowest bit of each IV byte. The length stays the same, so the refusal is about
  // authentication and not about form.
  const iv = base64Encode(base64Decode(sealed.iv).map((byte) => byte ^ 1));
  const open = (changes: object) =>
    decryptMessage({ ...sealed, ...changes }, bo.privateKey, ana.publicKeyB64);
  // With no HMAC to compare, the AES-GCM tag is what guards the message; the changed IV two lines
  // on fails there, with another error.
  expect(await open({ hmac: null })).toBe(TEXT);
  await expect(open({ iv })).rejects.toThrow('Message authentication failed (HMAC mismatch)');
  await expect(open({ iv, hmac: null })).rejects.toThrow('Unable to decrypt message');
  const bytes = base64Decode(sealed.content);
  // The same ciphertext opens as raw bytes. This call takes no HMAC, so a wrong IV shows up as a
  // decryption error.
  const media = await decryptBytes(bytes, sealed.iv, bo.privateKey, ana.publicKeyB64);
  expect(utf8Decode(media)).toBe(TEXT);
  await expect(decryptBytes(bytes, iv, bo.privateKey, ana.publicKeyB64)).rejects.toThrow('media');
});

test('a history copy opens for its message and its two keys only', async () => {
  const copy = await copyForBo();
  // Each call changes one of three things: fields of the copy, the binding, or the receiver's
  // public key.
  const open = (changes: Partial<HistoryCopy>, binding = BINDING, to = bo.publicKeyB64) =>
    decryptHistoryCopy(
      { ...copy, ...changes },
      bo.privateKey,
      ana.publicKeyB64,
      to,
      bo.pqSecretKeyB64,
      binding,
    );
  expect(await open({})).toBe(TEXT);
  await expect(open({}, `${BINDING}x`)).rejects.toThrow('History-copy authentication failed');
  // The private key is still bo's, so the ECDH secret is right; the copy is refused because the
  // bound text names another receiver.
  await expect(open({}, BINDING, ana.publicKeyB64)).rejects.toThrow('authentication failed');
  await expect(open({ hmac: '' })).rejects.toThrow('Invalid history-copy envelope');
  // Seven characters are too few and 129 too many, and a space or a line break is refused at any
  // length. The 36 characters of BINDING pass.
  for (const binding of ['7-chars', 'has a space', 'line\nbreak', 'x'.repeat(129)]) {
    await expect(copyForBo(binding)).rejects.toThrow('Invalid history-copy binding');
  }
});

test('a post-quantum envelope is taken in its exact form only', async () => {
  const { envelope, contribution } = await createPqEnvelope(ana.pqPublicKeyB64, bo.pqPublicKeyB64);
  const open = (text: string) => openPqEnvelope(text, 'peer', bo.pqSecretKeyB64);
  expect(await open(envelope)).toEqual(contribution);

  type Envelope = { v: number; x?: number; b: Record<string, unknown>[] };
  // Parses the envelope anew on each call, so one change does not carry over into the next case.
  const changed = (change: (parsed: Envelope) => void) => {
    const parsed: Envelope = JSON.parse(envelope);
    change(parsed);
    return JSON.stringify(parsed);
  };
  // Edits the second box, the one that the peer role opens.
  const box = (fields: object) =>
    changed(({ b }) => {
      Object.assign(b[1] ?? {}, fields);
    });
  const { c } = JSON.parse(envelope).b[1];
  // The first three cases alter the envelope around the boxes, the next ones a single field of
  // bo's box. The trailing spaces of the last case are legal JSON, so parsing alone would not
  // refuse them.
  const cases: [string, string][] = [
    [changed((parsed) => Object.assign(parsed, { x: 1 })), 'Unsupported post-quantum envelope'],
    [changed((parsed) => Object.assign(parsed, { v: 2 })), 'Unsupported post-quantum envelope'],
    [changed(({ b }) => b.pop()), 'Unsupported post-quantum envelope'],
    [box({ v: 2 }), 'Invalid post-quantum recipient box'],
    [box({ r: 'sender' }), 'Invalid post-quantum recipient box'],
    [box({ c: `${c}\n` }), 'Invalid post-quantum recipient box'],
    [box({ w: base64Encode(new Uint8Array(44)) }), 'Invalid post-quantum recipient box'],
    // The unused bits of the last character set: the same bytes, written otherwise.
    [box({ c: c.replace(/.(=*)$/, '/$1') }), 'Invalid post-quantum recipient box'],
    [`${envelope}${' '.repeat(8192)}`, 'Invalid post-quantum envelope'],
  ];
  for (const [text, message] of cases) await expect(open(text)).rejects.toThrow(message);
  // "AAAA" decodes to 3 bytes, while an ML-KEM-768 public key has 1184.
  await expect(createPqEnvelope(ana.pqPublicKeyB64, 'AAAA')).rejects.toThrow('Unable to create');
});

test('identity keys come back from what is stored of them', async () => {
  // Key generation from a seed is deterministic, so the stored seed is enough to restore both
  // halves.
  const again = await deriveMlKemIdentity(ana.pqSeedB64);
  expect(again).toEqual({
    seedB64: ana.pqSeedB64,
    publicKeyB64: ana.pqPublicKeyB64,
    secretKeyB64: ana.pqSecretKeyB64,
  });
  // One byte short of the 64 that an ML-KEM seed has.
  await expect(deriveMlKemIdentity(base64Encode(new Uint8Array(63)))).rejects.toThrow(
    'Invalid ML-KEM-768 identity seed',
  );
  // A private EC key in JWK form also carries x and y, from which the public point can be written
  // out again.
  expect(await publicKeyB64FromPrivateJwk(ana.privateJwk)).toBe(ana.publicKeyB64);
  // Keys that older versions exported name other uses.
  const stored = await importPrivateKey({ ...ana.privateJwk, key_ops: ['deriveKey'] });
  // The import sets its own usage and makes the key non-extractable, whatever the stored key_ops
  // say.
  expect([stored.extractable, stored.usages]).toEqual([false, ['deriveBits']]);
  // Drops the leading 0x04 of the raw point and leaves the 64 bytes of x and y. That the message
  // below opens shows that such a key is still accepted, and that the imported private key works.
  const withoutPrefix = base64Encode(base64Decode(bo.publicKeyB64).slice(1));
  const sealed = await encryptMessage(TEXT, stored, withoutPrefix);
  expect(await decryptMessage(sealed, bo.privateKey, ana.publicKeyB64)).toBe(TEXT);
});

test('what one seals for oneself needs all keys of the identity that sealed it', async () => {
  const { privateKey, publicKeyB64, pqPublicKeyB64, pqSecretKeyB64 } = ana;
  const { setUnlocked, clear } = useE2eeStore.getState();
  // Has to come before setUnlocked: with no post-quantum keys in the store, the result is the
  // classic form.
  const plain = await sealForSelf(privateKey, publicKeyB64, TEXT);
  expect(Object.keys(JSON.parse(plain))).toEqual(['v', 'self', 'content', 'iv', 'hmac']);
  // From here on sealForSelf finds the post-quantum keys in the store, though its arguments stay
  // the same.
  setUnlocked(privateKey, publicKeyB64, 1, pqPublicKeyB64, pqSecretKeyB64);
  const hybrid = await sealForSelf(privateKey, publicKeyB64, TEXT);
  expect(JSON.parse(hybrid)).toHaveProperty('pqEnvelope');
  // An unlocked store does not get in the way of the classic form; both kinds open.
  for (const sealed of [plain, hybrid]) {
    expect(isSelfSealed(sealed)).toBe(true);
    expect(await openSelfSealed(privateKey, publicKeyB64, sealed)).toBe(TEXT);
  }
  // Takes the post-quantum secret away again. The private key passed in is still right but no
  // longer enough, and the HMAC check fails.
  clear();
  await expect(openSelfSealed(privateKey, publicKeyB64, hybrid)).rejects.toThrow('HMAC');

  // All else stays as sealed, so the "self" flag alone makes the difference.
  const foreign = plain.replace('"self":true', '"self":false');
  // The second text has the "v", "h" and "c" fields of a ratchet message: valid JSON, but not
  // sealed for oneself.
  expect(['not JSON', '{"v":1,"h":"","c":""}', foreign].map(isSelfSealed)).toEqual([
    false,
    false,
    false,
  ]);
  await expect(openSelfSealed(privateKey, publicKeyB64, foreign)).rejects.toThrow(
    'Unrecognised self envelope',
  );
});
