/*
 * Checks the group message format against a second reader built from plain Web Crypto calls. It
 * takes the seed and the second envelope, verifies the signature, walks the key chain and
 * decrypts, so a change to labels, field order or derivation fails here. A separate test fixes the
 * text that binds a copied key to its place.
 */
import { expect, test } from 'vitest';
import { createSenderKey, senderKeyEncrypt } from '@/crypto/protocol/group/senderKey';
import { base64Decode, concatBytes, utf8Decode, utf8Encode } from '@/lib/bytes';
import { groupKeyHistoryBinding } from './keyHistory';

const number = (value: number) => {
  const bytes = new Uint8Array(4);
  // Big-endian by default: 3 becomes 0, 0, 0, 3.
  new DataView(bytes.buffer).setUint32(0, value);
  return bytes;
};

async function chainStep(chainKey: Uint8Array<ArrayBuffer>, input: number) {
  const hmac = { name: 'HMAC', hash: 'SHA-256' };
  const key = await crypto.subtle.importKey('raw', chainKey, hmac, false, ['sign']);
  return new Uint8Array(await crypto.subtle.sign('HMAC', key, Uint8Array.of(input)));
}

// Written down anew in plain steps: older versions of the app read the same messages.
test('another implementation verifies and reads a message', async () => {
  const own = await createSenderKey('7', 3);
  expect(Object.keys(own.seed).join()).toBe(
    'v,distributionId,groupId,senderId,chainKey,iteration,signingPublicKey',
  );
  const { key: advanced } = await senderKeyEncrypt(own, utf8Encode('first'));
  // Encrypting with the advanced key gives iteration 1, so the reader has to take a real chain
  // step.
  const { envelope } = await senderKeyEncrypt(advanced, utf8Encode('second'));
  expect(Object.keys(envelope).join()).toBe('v,d,i,c,s');
  expect([envelope.v, envelope.d, envelope.i]).toEqual([1, own.distributionId, 1]);

  // These bytes serve twice, as the signed prefix and as the additional data of AES-GCM.
  const context = concatBytes(
    utf8Encode('osmire/ogs1/sign/v1'),
    utf8Encode('7\0'),
    number(3),
    utf8Encode(`${own.distributionId}\0`),
    number(1),
  );
  const ciphertext = base64Decode(envelope.c);
  const ecdsa = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' };
  const point = base64Decode(own.seed.signingPublicKey);
  const signer = await crypto.subtle.importKey('raw', point, ecdsa, false, ['verify']);
  const signed = concatBytes(context, ciphertext);
  const signature = base64Decode(envelope.s);
  expect(await crypto.subtle.verify(ecdsa, signer, signature, signed)).toBe(true);

  // Input 2 moves the chain on and input 1 derives a message key. The seed stands at iteration 0,
  // so message 1 takes one move first.
  const second = await chainStep(base64Decode(own.seed.chainKey), 2);
  const messageKey = await chainStep(second, 1);
  const material = await crypto.subtle.importKey('raw', messageKey, 'HKDF', false, ['deriveBits']);
  const info = utf8Encode('osmire/ogs1/message/v1');
  const hkdf = { name: 'HKDF', hash: 'SHA-256', salt: new Uint8Array(32), info };
  // 352 bits are 44 bytes: 32 for the AES key and 12 for the IV.
  const output = new Uint8Array(await crypto.subtle.deriveBits(hkdf, material, 352));
  const key = await crypto.subtle.importKey('raw', output.slice(0, 32), 'AES-GCM', false, [
    'decrypt',
  ]);
  const cipher = { name: 'AES-GCM', iv: output.slice(32), additionalData: context };
  const opened = await crypto.subtle.decrypt(cipher, key, ciphertext);
  expect(utf8Decode(new Uint8Array(opened))).toBe('second');
});

test('a copy of a key names its group, its people and its distribution', () => {
  // The distribution appears in URL-safe base64: plus becomes minus, slash becomes underscore, and
  // the padding goes.
  expect(groupKeyHistoryBinding(7, 3, 9, 'a+b/c+d/AAAAAAAAAAAAAA==')).toBe(
    'group-key-history.v1:7:3:9:a-b_c-d_AAAAAAAAAAAAAA',
  );
});
