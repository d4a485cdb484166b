import { generateIdentity } from '@/crypto/envelopes/identityKeys';
import { publishPublicKey, uploadPrekeys } from '@/crypto/keyServer';
import { createSigningKeyPair, generatePrekeySet } from '@/crypto/prekeys/prekeys';
import { stagePrekeys, storeStagedPrekeys } from '@/crypto/prekeys/privatePrekeys';
import { publicHalf } from '@/crypto/prekeys/publishSet';
import type { PublicIdentity } from '@/crypto/publicIdentity';
import { registerTestAccount } from './accounts';

export interface EncryptedAccount {
  userId: number;
  /** What the operations of direct conversations take as the own identity. */
  identity: { privateKey: CryptoKey; publicKeyB64: string };
  publicIdentity: PublicIdentity;
  signingKeyB64: string;
  signingJwk: JsonWebKey;
  pqPublicKeyB64: string;
  pqSecretKeyB64: string;
}

/** Gives the signed-in account a new identity with prekeys, of which this device keeps the private half. */
export async function publishIdentity(userId: number, firstKeyId = 1): Promise<EncryptedAccount> {
  const { privateKey, publicKeyB64, pqPublicKeyB64, pqSecretKeyB64 } = await generateIdentity();
  const signing = await createSigningKeyPair();
  const signingKeyB64 = signing.publicKeyB64;
  await publishPublicKey(publicKeyB64, pqPublicKeyB64, true, true, true, signingKeyB64);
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
    pqPublicKeyB64,
    pqSecretKeyB64,
  };
}

/** An account that others can write to with end-to-end encryption. This browser is signed in to it. */
export async function registerEncryptedAccount(): Promise<EncryptedAccount> {
  const user = await registerTestAccount();
  return publishIdentity(user.id);
}
