import { expect, test, vi } from 'vitest';
import { loadTrustedHead, pinTrustedHead } from '@/crypto/transparency/trustedHead';
import { base64Encode } from '@/lib/bytes';
import { registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { encryptDirectMessage } from './directMessages';
import { getPeerIdentityPin, observePeerIdentity } from './peerPins';
import { loadSession } from './sessionStore';

vi.mock('@/lib/buildSettings', async (original) => ({
  ...(await original<typeof import('@/lib/buildSettings')>()),
  keyTransparencyEnforced: true,
}));

test('with an enforced key directory, nobody is written to before it has confirmed their keys', async () => {
  const bob = await registerPerson();
  const alice = await registerPerson();
  const write = () => encryptDirectMessage(alice.identity, alice.userId, bob.userId, 'hi');
  const fault = { path: '/api/e2ee/kt/lookup', times: 1, kind: 'refuse', status: 503 } as const;
  await controlServer({ fault });
  await expect(write()).rejects.toMatchObject({ code: 'SESSION_DIRECTORY_UNVERIFIED' });
  expect(await getPeerIdentityPin(alice.userId, bob.userId)).toBeUndefined();

  await write();
  const pin = await getPeerIdentityPin(alice.userId, bob.userId);
  expect(pin).toMatchObject({ verifiedVia: 'directory', p256PublicKey: bob.identity.publicKeyB64 });
  expect(await loadTrustedHead(alice.userId)).not.toBeNull();
});

test('a directory or a server that goes back in time begins no session', async () => {
  const bob = await registerPerson();
  const alice = await registerPerson();
  const write = () => encryptDirectMessage(alice.identity, alice.userId, bob.userId, 'hi');
  const p256PublicKey = bob.identity.publicKeyB64;
  const observe = (seen: object) =>
    observePeerIdentity(alice.userId, bob.userId, { p256PublicKey, ...seen });

  await pinTrustedHead(alice.userId, { treeSize: 1e6, rootHash: base64Encode(new Uint8Array(32)) });
  await expect(write()).rejects.toMatchObject({ code: 'MERKLE_ROLLBACK' });
  expect(await getPeerIdentityPin(alice.userId, bob.userId)).toBeUndefined();

  await observe({ identityKeyVersion: 9 });
  await expect(write()).rejects.toMatchObject({ code: 'SESSION_IDENTITY_ROLLBACK' });
  expect(await loadSession(alice.userId, bob.userId)).toBeUndefined();
});

test('an older signed prekey than one already seen begins no session', async () => {
  const bob = await registerPerson();
  const alice = await registerPerson();
  const p256PublicKey = bob.identity.publicKeyB64;
  await observePeerIdentity(alice.userId, bob.userId, { p256PublicKey, signedPreKeyId: 99 });
  const attempt = encryptDirectMessage(alice.identity, alice.userId, bob.userId, 'hi');
  await expect(attempt).rejects.toMatchObject({ code: 'SESSION_PREKEY_ROLLBACK' });
  expect(await loadSession(alice.userId, bob.userId)).toBeUndefined();
});
