import { ApiError } from '@/api/errors';
import { registerE2eeDevice } from '@/crypto/keyServer';
import { publishForOthers } from '@/crypto/prekeys/upkeep';
import { deriveMlKemIdentity, type MlKemIdentity } from '@/crypto/protocol/envelopes/identityKeys';
import { text } from '@/i18n/text';
import { getDeviceId, getDeviceLabel } from '@/session/device';
import { isSignedIn } from '@/session/session';
import { useE2eeStore } from './e2eeStore';
import { applyEncryptionEpoch } from './epoch';
import { type AccountIdentity, loadIdentity, updateIdentity } from './keystore';
import { publishUntilThere } from './publication';
import { publishIdentity } from './succession';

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
  const { userId, publicKeyB64 } = identity;
  void publishUntilThere(userId, 'device', () =>
    registerE2eeDevice({
      deviceId: getDeviceId(),
      deviceLabel: getDeviceLabel(),
      publicKey: publicKeyB64,
      pqPublicKey: mlKem.publicKeyB64,
    }),
  );
}

export async function rememberKeyVersion(
  identity: AccountIdentity,
  keyVersion: number,
): Promise<AccountIdentity> {
  if (keyVersion <= identity.keyVersion) return identity;
  await updateIdentity(identity.userId, identity.publicKeyB64, () => ({ keyVersion }));
  return { ...identity, keyVersion };
}

/** The first keys of an account come into use before the server has them, when it does not answer. */
export async function withPublishedIdentity(identity: AccountIdentity): Promise<AccountIdentity> {
  if (identity.keyVersion > 0) return identity;
  const { mlKem } = await deriveOwnKeys(identity);
  const keyVersion = await publishIdentity(identity, { pqPublicKeyB64: mlKem.publicKeyB64 });
  return rememberKeyVersion(identity, keyVersion);
}

/** Lets others begin conversations with this account. */
export function keepReachable(userId: number, allowRotation = false): Promise<void> {
  return publishUntilThere(userId, 'prekeys', async (identity) =>
    publishForOthers(await withPublishedIdentity(identity), allowRotation),
  );
}

/** After the password has been confirmed: publishes what was held back until then. */
export async function publishRatchetIdentityNow(userId: number): Promise<void> {
  const stored = await loadIdentity(userId);
  if (stored === undefined) {
    throw new Error(text('This device has no encryption identity to publish.'));
  }
  try {
    await publishForOthers(stored);
  } catch (error) {
    // The password was what only its person could give. The rest goes on without them.
    void keepReachable(userId);
    throw error;
  }
  if (useE2eeStore.getState().signingKeyNeedsReauth) {
    throw new ApiError(403, {
      code: 'REAUTH_REQUIRED',
      error: text('Publishing this device’s key still needs your password.'),
    });
  }
}
