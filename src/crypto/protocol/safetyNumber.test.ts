/*
 * Pins the safety number to a known result, and checks that neither the order of the two people
 * nor the spelling of a key changes it. Further cases each spoil one field and expect an error
 * instead of digits.
 */
import { expect, test } from 'vitest';
import { base64Encode } from '@/lib/bytes';
import { computeSafetyNumber, type SafetyNumberParty } from './safetyNumber';

const filled = (length: number, byte: number) => new Uint8Array(length).fill(byte);
/**
 * An uncompressed point: the byte 4, then 64 bytes for the two coordinates.
 */
const point = (byte: number) => base64Encode(Uint8Array.of(4, ...filled(64, byte)));

const zubi: SafetyNumberParty = {
  userId: 7,
  p256PublicKeyB64: point(1),
  signingPublicKeyB64: point(2),
  mlKem768PublicKeyB64: base64Encode(filled(1184, 3)),
};
/**
 * The largest safe integer needs more than 32 bits, so the known digits also cover the upper half
 * of the encoded user id.
 */
const peer: SafetyNumberParty = {
  userId: Number.MAX_SAFE_INTEGER,
  p256PublicKeyB64: point(5),
  signingPublicKeyB64: point(6),
  mlKem768PublicKeyB64: base64Encode(filled(1184, 7)),
};

test('both people see the same digits, and they never change for the same keys', async () => {
  // Computed once by an independent program.
  const raw = '750630747611031411632852205968893983878447880781083355148615';
  const mine = await computeSafetyNumber(zubi, peer);
  expect(mine).toEqual({
    raw,
    display: raw.match(/.{5}/g)?.join(' '),
    qrPayload: `osmire-safety-v3:${raw}`,
  });
  // The same key without its leading 4 and with spaces around it. The swapped arguments test the
  // sorting as well.
  const withoutPrefix = { ...zubi, p256PublicKeyB64: ` ${base64Encode(filled(64, 1))} ` };
  expect(await computeSafetyNumber(peer, withoutPrefix)).toEqual(mine);
});

// Each row replaces one field of `peer`; 1183 bytes, for example, is one short of an ML-KEM-768
// key.
test.each<[keyof SafetyNumberParty, SafetyNumberParty[keyof SafetyNumberParty], string]>([
  ['userId', 0, 'Invalid encryption identity owner'],
  ['p256PublicKeyB64', base64Encode(filled(33, 2)), 'Invalid P-256 public key'],
  ['signingPublicKeyB64', 'no Base64!', 'Invalid P-256 public key'],
  ['mlKem768PublicKeyB64', base64Encode(filled(1183, 3)), 'Invalid ML-KEM-768 public key'],
])('there is no number for a wrong %s', async (field, value, message) => {
  await expect(computeSafetyNumber(zubi, { ...peer, [field]: value })).rejects.toThrow(message);
});
