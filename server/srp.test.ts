/*
 * Pins the server half of the password proof to fixed numbers: both secrets and the salt are
 * given, so K and M2 must match digit for digit, and unusable public values must be turned away.
 */
import { expect, test } from 'vitest';
import { hexDecode, hexEncode } from '@/lib/bytes';
import * as srp from './srp';

const secret = (value: bigint) => hexDecode(value.toString(16));
const salt = 'ff'.repeat(32);

test('computes the proofs of a worked sample', () => {
  const verifier = srp.makeVerifier('Ali', 'open sesame 12', salt);
  // Registered as 'Ali' and proved as 'ali': the name is put in lower case before each hash.
  const side: srp.ServerSide = {
    identity: 'ali',
    salt,
    verifier,
    ephemeral: srp.makeServerEphemeral(verifier, secret(2n ** 201n + 54321n)),
    A: srp.publicValue(secret(2n ** 200n + 12345n)),
  };
  const clientProof = '51e35172b3fb77054bc3d7dfb115cc784e600b2ebc6147ae678692e8618ec774';
  expect(hexEncode(srp.expectedProofs(side).K)).toBe(
    '1cfe7c8c8ad880e685bd080ee685e3e8837a32886abd2b2efca438b04b6d1617',
  );
  expect(srp.answerProof(side, clientProof.toUpperCase())).toBe(
    '482fbb1440249a952a4a8e000d13a43fa8f6d93d3a62ee7dd591abf32886d634',
  );
  expect(srp.answerProof(side, `${clientProof.slice(0, -1)}5`)).toBeNull();
});

test('refuses a client value that would let anybody in', () => {
  // Twice the prime takes 513 digits and so fails on length, while the prime itself fails on its
  // remainder of 0.
  const twicePrime = (BigInt(`0x${srp.groupPrimeHex}`) * 2n).toString(16);
  for (const value of ['0', '00', srp.groupPrimeHex, twicePrime, 'zz', '']) {
    expect(srp.isUsablePublicValue(value), value).toBe(false);
  }
  expect(srp.isUsablePublicValue('2')).toBe(true);
});
