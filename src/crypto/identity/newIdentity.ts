/*
 * Makes the first keys of an account and uploads their first backup. Nothing is stored here:
 * createIdentity only returns the keys, and the same recovery key must then go to
 * uploadFirstBackup, or the backup would not match the one noted in the identity.
 */
import { generateIdentity, importPrivateKey } from '@/crypto/protocol/envelopes/identityKeys';
import { createSigningKeyPair } from '@/crypto/protocol/prekeys';
import type { RecoveryKey } from '@/crypto/protocol/recovery/recoveryKey';
import { base64Encode } from '@/lib/bytes';
import type { AccountKeys } from './activation';

export async function createIdentity(
  userId: number,
  recoveryKey: RecoveryKey,
): Promise<AccountKeys> {
  // The two key pairs do not depend on each other, so they are generated side by side. The version
  // starts at 0, which stands for one not yet learnt from the server.
  const [generated, signing] = await Promise.all([generateIdentity(), createSigningKeyPair()]);
  return {
    identity: {
      userId,
      privateKey: await importPrivateKey(generated.privateJwk),
      privateJwk: generated.privateJwk,
      publicKeyB64: generated.publicKeyB64,
      pqSeedB64: generated.pqSeedB64,
      signingJwk: signing.privateJwk,
      signingPublicKeyB64: signing.publicKeyB64,
      keyVersion: 0,
      createdAt: new Date().toISOString(),
      unconfirmedRecoveryB64: base64Encode(recoveryKey.bytes),
    },
    mlKem: {
      seedB64: generated.pqSeedB64,
      publicKeyB64: generated.pqPublicKeyB64,
      secretKeyB64: generated.pqSecretKeyB64,
    },
  };
}

/** Answers whether the server has it. */
export async function uploadFirstBackup(
  { identity, mlKem }: AccountKeys,
  recoveryKey: RecoveryKey,
): Promise<boolean> {
  // Both modules are loaded only when a backup is made.
  const [{ encryptRecoveryBackup }, { uploadRecoveryBackup }] = await Promise.all([
    import('@/crypto/protocol/recovery/sealedBackup'),
    import('./recoveryBackup'),
  ]);
  // The signing key is optional in the identity type, so an empty object is passed where there is
  // none.
  const backup = await encryptRecoveryBackup(
    identity.privateJwk,
    mlKem.seedB64,
    recoveryKey.bytes,
    identity.signingJwk ?? {},
    1,
    identity.keyVersion,
  );
  return uploadRecoveryBackup(identity.userId, backup);
}
