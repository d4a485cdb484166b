import { expect, test } from 'vitest';
import { type EncryptedAccount, registerEncryptedAccount } from '@/testing/encryptedAccounts';
import { controlServer } from '@/testing/world';
import { decryptDirectMessage, type EncryptOptions, encryptDirectMessage } from './directMessages';

async function write(
  from: EncryptedAccount,
  to: EncryptedAccount,
  text: string,
  options?: EncryptOptions,
) {
  const { wire } = await encryptDirectMessage(from.identity, from.userId, to.userId, text, options);
  return wire;
}

async function read(by: EncryptedAccount, from: EncryptedAccount, wire: string) {
  const { identity, userId } = by;
  return (await decryptDirectMessage(identity, userId, from.userId, wire)).plaintext;
}

test('two people write to each other', async () => {
  const alice = await registerEncryptedAccount();
  const bob = await registerEncryptedAccount();
  await controlServer({ actAs: alice.userId });
  expect(await read(bob, alice, await write(alice, bob, 'salaam'))).toBe('salaam');
  expect(await read(alice, bob, await write(bob, alice, 'hi'))).toBe('hi');
});
