/*
 * Pins down the byte layout that a capability statement is signed over, the error code or message
 * of refused input, and the ordering rules between statements. The tests share one minimal valid
 * `statement` and vary it by spreading changes over it. Real key pairs sign and verify, so these
 * checks run through the actual signature code.
 */
import { expect, test } from 'vitest';
import { hexEncode, utf8Decode } from '@/lib/bytes';
import {
  type CapabilityStatement,
  capabilityStatementBytes,
  checkCapabilityStatement,
  hasCapability,
  higherProtocolLevel,
  parseCapabilityStatement,
  signCapabilityStatement,
  verifyCapabilityStatement,
} from './capabilities';
import { createSigningKeyPair } from './prekeys';

const statement: CapabilityStatement = {
  v: 1,
  userId: 7,
  seq: 1,
  caps: [],
  minimum: 'omr1',
  issuedAt: 0,
};

test('a statement is signed over its fields, not over its JSON text', () => {
  // The duplicate and the unsorted order are deliberate: the expected tail `kt1,omr2` shows that
  // both are gone before signing.
  const bytes = capabilityStatementBytes({ ...statement, caps: ['omr2', 'kt1', 'omr2'] });
  expect(utf8Decode(bytes.subarray(0, 26))).toBe('osmire/ocap1/statement/v1\0');
  // Twenty bytes: version 1, user 7 and seq 1 at four bytes each, then `issuedAt` at eight.
  expect(hexEncode(bytes.subarray(26, 46))).toBe(`0000000100000007000000010000000000000000`);
  expect(utf8Decode(bytes.subarray(46))).toBe('\0omr1\0kt1,omr2');
  // With no capabilities the final zero byte still stands: 46 + 1 + 4 + 1 + 0 = 52.
  expect(capabilityStatementBytes(statement)).toHaveLength(52);
});

test('a signed statement verifies for its account and its key', async () => {
  const [signing, other] = await Promise.all([createSigningKeyPair(), createSigningKeyPair()]);
  const signed = await signCapabilityStatement(signing.privateJwk, {
    ...statement,
    caps: ['omp1-ctrl', 'omp1-ctrl'],
  });
  // The user id arrives as text here. Parsing turns it into the number 7, so the signed bytes are
  // unchanged and the signature still holds.
  const received = { ...signed, statement: { ...signed.statement, userId: '7' } };
  const verified = await verifyCapabilityStatement(signing.publicKeyB64, 7, received);
  expect(verified).toEqual({ ...statement, caps: ['omp1-ctrl'] });
  expect([hasCapability(verified, 'omp1-ctrl'), hasCapability(verified, 'kt1')]).toEqual([
    true,
    false,
  ]);
  // Account 8 is refused by the account check although the signature is genuine. An unreadable key
  // counts as a bad signature and does not surface as another kind of error.
  const refusals = [
    [signing.publicKeyB64, 8, received, 'CAPABILITY_WRONG_ACCOUNT'],
    [other.publicKeyB64, 7, received, 'CAPABILITY_BAD_SIGNATURE'],
    ['no key', 7, received, 'CAPABILITY_BAD_SIGNATURE'],
    [signing.publicKeyB64, 7, { ...received, signature: '' }, 'CAPABILITY_BAD_SIGNATURE'],
  ] as const;
  for (const [key, userId, value, code] of refusals) {
    await expect(verifyCapabilityStatement(key, userId, value)).rejects.toMatchObject({ code });
  }
});

test.each([
  [null, 'Capability statement is malformed'],
  [{ ...statement, extra: 1 }, 'Capability statement has unknown fields'],
  [{ ...statement, v: 2 }, 'Unsupported capability version'],
  [{ ...statement, minimum: 'omr3' }, 'Capability minimum is invalid'],
  [{ ...statement, caps: 'kt1' }, 'Capability list is malformed'],
  [{ ...statement, caps: ['x'] }, 'Unknown capability: x'],
  [{ ...statement, seq: 2 ** 32 }, 'Capability seq out of range'],
  [{ ...statement, issuedAt: -1 }, 'Capability issuedAt out of range'],
])('%j is no statement', (value, message) => {
  expect(() => parseCapabilityStatement(value)).toThrow(message);
});

test('a person never falls behind what was seen of them', () => {
  // Each case below moves one value past this record: seq 4 fails on age alone, and seq 6 with
  // `legacy` is newer and so fails on level alone.
  const recorded = { seq: 5, minimum: 'omr1' } as const;
  const check = (changes: Partial<CapabilityStatement>) => () =>
    checkCapabilityStatement(recorded, { ...statement, ...changes });
  expect(check({ seq: 5, minimum: 'omr2' })).not.toThrow();
  expect(check({ seq: 4 })).toThrow('older than one already seen');
  expect(check({ seq: 6, minimum: 'legacy' })).toThrow('appears to have been lowered');
  expect([higherProtocolLevel('omr2', 'omr1'), higherProtocolLevel(null, 'legacy')]).toEqual([
    'omr2',
    'legacy',
  ]);
});
