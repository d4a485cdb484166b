import { deriveMlKemIdentity, type MlKemIdentity } from '@/crypto/envelopes/identityKeys';
import { registerE2eeDevice } from '@/crypto/keyServer';
import { publishCapabilities, replenishPrekeys } from '@/crypto/prekeys/upkeep';
import { getDeviceId, getDeviceLabel } from '@/session/device';
import { isSignedIn } from '@/session/session';
import { useE2eeStore } from './e2eeStore';
import { applyEncryptionEpoch } from './epoch';
import { type AccountIdentity, updateIdentity } from './keystore';

/** The account has other keys now: tabs that go on with the old ones write what nobody can read. */
export const identityNews = new BroadcastChannel('osmire-identity');

/** An identity with the ML-KEM keys that its seed stands for. */
export interface AccountKeys {
  identity: AccountIdentity;
  mlKem: MlKemIdentity;
}

export async function deriveOwnKeys(identity: AccountIdentity): Promise<AccountKeys> {
  const { userId, publicKeyB64, pqSeedB64 } = identity;
  const mlKem = await deriveMlKemIdentity(pqSeedB64);
  if (mlKem.seedB64 === pqSeedB64) return { identity, mlKem };
  const saved = await updateIdentity(userId, publicKeyB64, (current) =>
    current.pqSeedB64 === pqSeedB64 ? { pqSeedB64: mlKem.seedB64 } : {},
  );
  // Two tabs draw a missing seed at the same time, and only one of them can be the account's.
  const other = saved?.publicKeyB64 === publicKeyB64 && saved.pqSeedB64 !== mlKem.seedB64;
  return other
    ? deriveOwnKeys(saved)
    : { identity: { ...identity, pqSeedB64: mlKem.seedB64 }, mlKem };
}

/** Brings the keys into use, unless another account has signed in meanwhile. */
export function holdKeys({ identity, mlKem }: AccountKeys): void {
  if (!isSignedIn(identity.userId)) return;
  useE2eeStore
    .getState()
    .setUnlocked(
      identity.privateKey,
      identity.publicKeyB64,
      identity.keyVersion,
      mlKem.publicKeyB64,
      mlKem.secretKeyB64,
      identity.signingPublicKeyB64,
    );
}

/** Drops what these keys cannot open, then brings them into use. */
export async function unlockWith(keys: AccountKeys): Promise<void> {
  const { identity, mlKem } = keys;
  await applyEncryptionEpoch(identity.userId, identity.publicKeyB64, mlKem.publicKeyB64);
  holdKeys(keys);
}

export function registerThisDevice({ identity, mlKem }: AccountKeys): void {
  if (!isSignedIn(identity.userId)) return;
  registerE2eeDevice({
    deviceId: getDeviceId(),
    deviceLabel: getDeviceLabel(),
    publicKey: identity.publicKeyB64,
    pqPublicKey: mlKem.publicKeyB64,
  }).catch(() => undefined);
}

/** What others need to start a conversation. What fails now is tried again at the next start. */
export async function publishForOthers(identity: AccountIdentity): Promise<void> {
  await replenishPrekeys(identity).catch(() => undefined);
  await publishCapabilities(identity).catch(() => undefined);
}
