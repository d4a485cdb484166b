/*
 * The people of a test:
 *
 *   const [ada, bea] = [await registerPerson(), await registerPerson()];
 *   const dialogId = await createTestDialog(ada.userId, bea.userId);
 *   await actAs(ada);
 *
 * From `actAs` on this page is that person's device. `registerTestAccount` gives an account without keys,
 * `conversations.ts` brings people together, and `device.ts` connects the page to the server as the app does.
 */
import { type CurrentUser, type ServerUser, toCurrentUser } from '@/contract/users';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { saveIdentity } from '@/crypto/identity/keystore';
import { publishPublicKey, uploadPrekeys } from '@/crypto/keyServer';
import { stagePrekeys, storeStagedPrekeys } from '@/crypto/prekeys/privatePrekeys';
import { publicHalf } from '@/crypto/prekeys/publishSet';
import { generateIdentity } from '@/crypto/protocol/envelopes/identityKeys';
import { createSigningKeyPair, generatePrekeySet } from '@/crypto/protocol/prekeys';
import type { PublicIdentity } from '@/crypto/protocol/publicIdentity';
import { useAuthStore } from '@/session/authStore';
import type { TestAccount } from '../../server/control';
import { whenQuiet } from './network';
import { controlServer } from './world';

/** The password of every test account that names no other. */
export const testPassword = 'open sesame 12';

/** Adds an account to the test server and signs this browser in to it, without the password exchange. */
export async function registerTestAccount(account: Partial<TestAccount> = {}): Promise<ServerUser> {
  // Letters alone: digits could pass for a telephone number, which AI is told in another way than a name.
  const letters = Array.from(crypto.getRandomValues(new Uint8Array(8)), (byte) =>
    String.fromCharCode(97 + (byte % 26)),
  );
  const username = `user_${letters.join('')}`;
  const { user } = await controlServer({
    account: { username, password: testPassword, ...account },
  });
  if (user === undefined) throw new Error('The test server made no account.');
  return user;
}

/** Signs out whoever uses this page: what was begun for them must not reach the server in the new one's name. */
export async function signInNewAccount(): Promise<CurrentUser> {
  const { setAuthenticated, setUnauthenticated } = useAuthStore.getState();
  setUnauthenticated();
  await whenQuiet();
  const user = toCurrentUser(await registerTestAccount());
  setAuthenticated(user);
  return user;
}

/** The code that the server would have mailed to this address. */
export async function lastEmailCode(email: string): Promise<string> {
  const { code } = await controlServer({ codeFor: email });
  if (!code) throw new Error(`No code was sent to ${email}.`);
  return code;
}

/** An account with keys. */
export interface EncryptedAccount {
  userId: number;
  /** What the operations of direct conversations take as the own identity. */
  identity: { privateKey: CryptoKey; publicKeyB64: string };
  publicIdentity: PublicIdentity;
  signingKeyB64: string;
  signingJwk: JsonWebKey;
  pqSeedB64: string;
  pqPublicKeyB64: string;
  pqSecretKeyB64: string;
}

/** Gives the signed-in account a new identity, as another of its devices does: this one keeps only the prekeys. */
export async function publishIdentity(userId: number, firstKeyId = 1): Promise<EncryptedAccount> {
  const { privateKey, publicKeyB64, ...mlKem } = await generateIdentity();
  const { pqSeedB64, pqPublicKeyB64, pqSecretKeyB64 } = mlKem;
  const signing = await createSigningKeyPair();
  const signingKeyB64 = signing.publicKeyB64;
  await publishPublicKey(
    publicKeyB64,
    pqPublicKeyB64,
    { allowRotation: true, acknowledgeRotationCap: true, acknowledgeRecentRotation: true },
    signingKeyB64,
  );
  const set = await generatePrekeySet(signing.privateJwk, firstKeyId, 5);
  await stagePrekeys(userId, set, { rotatesSigned: true, replacesPool: false });
  await uploadPrekeys({
    signedPreKey: publicHalf(set.signedPreKey),
    kemPreKey: publicHalf(set.kemPreKey),
    oneTimePreKeys: set.oneTimePreKeys.map(publicHalf),
    kemOneTimePreKeys: set.kemOneTimePreKeys.map(publicHalf),
  });
  await storeStagedPrekeys(userId, () => true);
  return {
    userId,
    identity: { privateKey, publicKeyB64 },
    publicIdentity: { p256: publicKeyB64, mlKem: pqPublicKeyB64, signing: signingKeyB64 },
    signingKeyB64,
    signingJwk: signing.privateJwk,
    pqSeedB64,
    pqPublicKeyB64,
    pqSecretKeyB64,
  };
}

export interface Person extends EncryptedAccount {
  username: string;
}

/** Brings the keys of an account into use. */
export function unlock(account: EncryptedAccount): void {
  const { identity, pqPublicKeyB64, pqSecretKeyB64, signingKeyB64 } = account;
  const { privateKey, publicKeyB64 } = identity;
  useE2eeStore
    .getState()
    .setUnlocked(privateKey, publicKeyB64, 1, pqPublicKeyB64, pqSecretKeyB64, signingKeyB64);
}

let actingId = 0;

/** Hands this page over to somebody's device. */
export async function actAs(account: EncryptedAccount): Promise<void> {
  const { userId } = account;
  if (userId === actingId) return;
  await whenQuiet();
  actingId = userId;
  await controlServer({ actAs: userId });
  useAuthStore.setState({ status: 'authenticated', user: { id: userId } as CurrentUser });
  unlock(account);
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
    pqSeedB64: account.pqSeedB64,
    keyVersion: 1,
    createdAt: new Date().toISOString(),
    signingJwk: account.signingJwk,
    signingPublicKeyB64: account.signingKeyB64,
  });
  return account;
}

export async function registerPerson(account?: Partial<TestAccount>): Promise<Person> {
  const { id, username } = await registerTestAccount(account);
  return { username, ...(await equip(id)) };
}
