/*
 * Plays the answering side of a first session with Web Crypto and ML-KEM alone and checks that the
 * app's handshake and ratchet agree with it byte for byte. The app starts a session from a bundle
 * of fresh public keys and writes one message. The test derives the same keys from the private
 * halves, opens the message, then seals a reply that renews both the ECDH ratchet and the
 * post-quantum root. Each derivation takes the result of an earlier one as its salt or input, so
 * their order is fixed.
 */
import { ml_kem768 } from '@noble/post-quantum/ml-kem.js';
import { expect, test } from 'vitest';
import { generateIdentity } from '@/crypto/protocol/envelopes/identityKeys';
import { base64Decode, base64Encode, concatBytes, utf8Decode, utf8Encode } from '@/lib/bytes';
import { SessionEnd } from '@/testing/ratchetSessions';
import { initiateSession } from './handshake';

/*
 * The other end of a conversation, written down anew in plain steps. Older versions of the app hold the same
 * conversation, so whatever breaks this test breaks theirs.
 */

async function hkdf(salt: Uint8Array, input: Uint8Array, info: string, length: number) {
  const key = await crypto.subtle.importKey('raw', Uint8Array.from(input), 'HKDF', false, [
    'deriveBits',
  ]);
  const algorithm = {
    name: 'HKDF',
    hash: 'SHA-256',
    salt: Uint8Array.from(salt),
    info: utf8Encode(info),
  };
  // The length is given in bytes, while deriveBits counts in bits.
  const output = new Uint8Array(await crypto.subtle.deriveBits(algorithm, key, length * 8));
  // The cut at byte 32 serves three uses: 64 bytes give two keys, 44 give an AES key and a 12-byte
  // IV, and 32 leave the second part empty.
  return [output.slice(0, 32), output.slice(32)] as const;
}

/**
 * The message key is the HMAC of the single byte 1 under the chain key. The chain is not moved on,
 * because both messages of this test are number 0 of their chains.
 */
async function firstMessageKey(chainKey: Uint8Array) {
  const hmac = { name: 'HMAC', hash: 'SHA-256' };
  const key = await crypto.subtle.importKey('raw', Uint8Array.from(chainKey), hmac, false, [
    'sign',
  ]);
  return new Uint8Array(await crypto.subtle.sign('HMAC', key, Uint8Array.of(1)));
}

async function cipher(chainKey: Uint8Array, pqRoot: Uint8Array, ad: Uint8Array[]) {
  const messageKey = await firstMessageKey(chainKey);
  // The post-quantum root is the salt and the message key the input, so a wrong value of either
  // changes key and IV together. The IV is derived and therefore not part of the envelope.
  const [key, iv] = await hkdf(pqRoot, messageKey, 'osmire/omr1/message/v1', 44);
  return {
    key: await crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['encrypt', 'decrypt']),
    algorithm: { name: 'AES-GCM', iv, additionalData: concatBytes(...ad), tagLength: 128 },
  };
}

async function createKeyPair() {
  const curve = { name: 'ECDH', namedCurve: 'P-256' };
  const pair = await crypto.subtle.generateKey(curve, true, ['deriveBits']);
  // The raw form of a P-256 point has 65 bytes: the prefix 0x04, then x and y.
  const point = new Uint8Array(await crypto.subtle.exportKey('raw', pair.publicKey));
  return { privateKey: pair.privateKey, publicKeyB64: base64Encode(point) };
}

async function ecdh({ privateKey }: { privateKey: CryptoKey }, publicKeyB64: string) {
  const curve = { name: 'ECDH', namedCurve: 'P-256' };
  const point = base64Decode(publicKeyB64);
  // A public ECDH key has to be imported with no usages; deriveBits belongs to the private key.
  const peer = await crypto.subtle.importKey('raw', point, curve, false, []);
  const algorithm = { name: 'ECDH', public: peer };
  return new Uint8Array(await crypto.subtle.deriveBits(algorithm, privateKey, 256));
}

/**
 * Names a public key by the first 8 bytes of its SHA-256 hash.
 */
const idOf = async (publicKey: Uint8Array<ArrayBuffer>) =>
  base64Encode(new Uint8Array(await crypto.subtle.digest('SHA-256', publicKey)).slice(0, 8));

test('another implementation reads the first message, answers, and renews the post-quantum keys', async () => {
  const own = await generateIdentity();
  const [identity, signed, oneTime] = [
    await createKeyPair(),
    await createKeyPair(),
    await createKeyPair(),
  ];
  const [kem, oneTimeKem] = [ml_kem768.keygen(), ml_kem768.keygen()];
  // The app gets the public halves only. The four ids differ, so the header check below can tell
  // which one landed in which field.
  const end = new SessionEnd(
    await initiateSession(own, {
      userId: 2,
      identityKeyVersion: 1,
      identityKey: identity.publicKeyB64,
      signingKey: '',
      kemIdentityKey: '',
      signedPreKey: signed.publicKeyB64,
      signedPreKeyId: 11,
      kemPreKey: base64Encode(kem.publicKey),
      kemPreKeyId: 12,
      oneTimePreKey: oneTime.publicKeyB64,
      oneTimePreKeyId: 13,
      kemOneTimePreKey: base64Encode(oneTimeKem.publicKey),
      kemOneTimePreKeyId: 14,
    }),
  );

  const { v, h, c } = await end.write('hello');
  // The bytes are kept as sent because they are authenticated as they stand; a header serialised
  // again from the parsed object could differ.
  const headerBytes = base64Decode(h);
  const header = JSON.parse(utf8Decode(headerBytes));
  expect(v).toBe(1);
  // Comparing the key list as an array fixes the order of the fields too, not just their presence.
  expect(Object.keys(header)).toEqual(['dh', 'pn', 'n', 'pe', 'pa', 'x3']);
  const { ik, ek, kik, spk, kpk, kct, opk, kopk, koct } = header.x3;
  expect(Object.keys(header.x3).join()).toBe('ik,ek,kik,spk,kpk,kct,opk,kopk,koct');
  expect([header.pn, header.n, header.pe, header.pa, spk, kpk, opk, kopk]).toEqual([
    ...[0, 0, 0, 0],
    ...[11, 12, 13, 14],
  ]);
  // The order of the parts is part of the format. Seven pieces of 32 bytes make 224: the filler,
  // four ECDH results and two ML-KEM secrets. Each ECDH pairs a private key of the bundle with a
  // public key from the header.
  const keyMaterial = concatBytes(
    new Uint8Array(32).fill(0xff),
    await ecdh(signed, ik),
    await ecdh(identity, ek),
    await ecdh(signed, ek),
    await ecdh(oneTime, ek),
    ml_kem768.decapsulate(base64Decode(kct), kem.secretKey),
    ml_kem768.decapsulate(base64Decode(koct), oneTimeKem.secretKey),
  );
  const noSalt = new Uint8Array(32);
  const [seed, pqRoot] = await hkdf(noSalt, keyMaterial, 'osmire/omr1/x3dh/v1', 64);
  const rootInfo = 'osmire/omr1/root/v1';
  // The signed prekey stands in as this side's first ratchet key. The result is the next root and
  // the chain that the first message was sealed with.
  const [root, receiving] = await hkdf(seed, await ecdh(signed, header.dh), rootInfo, 64);
  // The initiator's key comes first in both directions; the reply below uses the same order.
  const people = [base64Decode(own.publicKeyB64), base64Decode(identity.publicKeyB64)];
  const first = await cipher(receiving, pqRoot, [...people, headerBytes]);
  const opened = await crypto.subtle.decrypt(first.algorithm, first.key, base64Decode(c));
  expect(utf8Decode(new Uint8Array(opened))).toBe('hello');

  // A fresh pair against the same header key starts the sending chain. The new root is dropped,
  // since no later ratchet step follows here.
  const ratchet = await createKeyPair();
  const [, sending] = await hkdf(root, await ecdh(ratchet, header.dh), rootInfo, 64);
  const target = base64Decode(kik);
  const { cipherText, sharedSecret } = ml_kem768.encapsulate(target);
  // The old root is the salt, so the new one depends on the handshake as well as on the fresh
  // secret.
  const [nextPqRoot] = await hkdf(pqRoot, sharedSecret, 'osmire/omr1/pq-root/v1', 32);
  const pk = base64Encode(ml_kem768.keygen().publicKey);
  // The epoch matches "pe" in the reply header, and "to" tells the app which of its KEM keys has
  // to decapsulate.
  const pq = { epoch: 1, ct: base64Encode(cipherText), pk, to: await idOf(target) };
  const reply = utf8Encode(
    JSON.stringify({ dh: ratchet.publicKeyB64, pn: 0, n: 0, pe: 1, pa: 0, pq }),
  );
  // The reply is already sealed under the new root, so the app has to take in the "pq" part before
  // it can derive the message key.
  const answer = await cipher(sending, nextPqRoot, [...people, reply]);
  const sealed = await crypto.subtle.encrypt(answer.algorithm, answer.key, utf8Encode('hi'));
  const envelope = {
    v: 1,
    h: base64Encode(reply),
    c: base64Encode(new Uint8Array(sealed)),
  } as const;
  expect(await end.read(envelope)).toBe('hi');
});
