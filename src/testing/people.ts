import type { CurrentUser } from '@/contract/users';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { saveIdentity } from '@/crypto/identity/keystore';
import { useAuthStore } from '@/session/authStore';
import { registerTestAccount } from './accounts';
import { type EncryptedAccount, publishIdentity } from './encryptedAccounts';
import { whenQuiet } from './network';
import { controlServer } from './world';

export interface Person extends EncryptedAccount {
  username: string;
}

let actingId = 0;

/** Hands this page over to somebody's device. */
export async function actAs({ userId, identity, ...keys }: EncryptedAccount): Promise<void> {
  if (userId === actingId) return;
  await whenQuiet();
  actingId = userId;
  await controlServer({ actAs: userId });
  useAuthStore.setState({ status: 'authenticated', user: { id: userId } as CurrentUser });
  useE2eeStore
    .getState()
    .setUnlocked(
      identity.privateKey,
      identity.publicKeyB64,
      1,
      keys.pqPublicKeyB64,
      keys.pqSecretKeyB64,
    );
}

/** Gives the signed-in account keys, and all that signing a membership needs. */
export async function equip(userId: number, firstKeyId?: number): Promise<EncryptedAccount> {
  actingId = 0;
  const account = await publishIdentity(userId, firstKeyId);
  const { privateKey, publicKeyB64 } = account.identity;
  await saveIdentity({
    userId,
    privateKey,
    privateJwk: await crypto.subtle.exportKey('jwk', privateKey),
    publicKeyB64,
    keyVersion: 1,
    createdAt: new Date().toISOString(),
    signingJwk: account.signingJwk,
    signingPublicKeyB64: account.signingKeyB64,
  });
  return account;
}

export async function registerPerson(): Promise<Person> {
  const { id, username } = await registerTestAccount();
  return { username, ...(await equip(id)) };
}
