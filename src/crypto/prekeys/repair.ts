import { isApiError } from '@/api/errors';
import type { PublishedPrekey } from '@/contract/encryption';
import { withCryptoLock } from '@/crypto/cryptoLock';
import { loadIdentity } from '@/crypto/identity/keystore';
import { getPrekeyStatus } from '@/crypto/keyServer';
import type { PrivateEcdhPrekey, PrivateKemPrekey } from './privatePrekeys';
import {
  hasSigningKey,
  holdsPublishedPair,
  loadSettledPrekeys,
  newPool,
  prekeyPublishingLock,
  publishPrekeySet,
} from './publishSet';

interface RepairOptions {
  /** Without waiting for a collision to show: a message could not be decrypted. */
  force?: boolean;
  /** Also when the server offers a signed key that this device does not hold. */
  repairMissingPublishedKeys?: boolean;
}

const COOL_DOWN = 60_000;
const FORCED_COOL_DOWN = 5_000;

/** When the next repair of an account may begin. */
const restsUntil = new Map<number, number>();

const collide = (own: PrivateEcdhPrekey | PrivateKemPrekey, published: PublishedPrekey) =>
  own.keyId === published.keyId && own.pub !== published.publicKey;

/**
 * Publishes a fresh pool when the published prekeys are not those of this device any more, since no new
 * session could begin otherwise. Never touches what another identity has published. Answers whether it did.
 */
export function repairPrekeyCollision(
  userId: number,
  options: RepairOptions = {},
): Promise<boolean> {
  return withCryptoLock(prekeyPublishingLock(userId), () => repair(userId, options));
}

async function repair(
  userId: number,
  { force = false, repairMissingPublishedKeys = false }: RepairOptions,
): Promise<boolean> {
  if (Date.now() < (restsUntil.get(userId) ?? 0)) return false;
  const [identity, status] = await Promise.all([loadIdentity(userId), getPrekeyStatus()]);
  const { signedPreKey, kemPreKey, nextKeyId } = status;
  if (
    identity === undefined ||
    !hasSigningKey(identity) ||
    status.identityKey !== identity.publicKeyB64 ||
    status.signingKey !== identity.signingPublicKeyB64 ||
    !signedPreKey ||
    !kemPreKey ||
    !Number.isSafeInteger(nextKeyId) ||
    nextKeyId < 1
  ) {
    return false;
  }
  const state = await loadSettledPrekeys(userId, status);
  if (!state.signedPreKey || !state.kemPreKey) return false;

  const isNeeded =
    force ||
    collide(state.signedPreKey, signedPreKey) ||
    collide(state.kemPreKey, kemPreKey) ||
    (repairMissingPublishedKeys && !holdsPublishedPair(status, state));
  if (!isNeeded) return false;

  restsUntil.set(userId, Date.now() + (force ? FORCED_COOL_DOWN : COOL_DOWN));
  try {
    await publishPrekeySet(identity, status, state, newPool);
  } catch (error) {
    // The next attempt must not take the rest for health.
    if (isApiError(error) && error.isRetryable) restsUntil.delete(userId);
    throw error;
  }
  return true;
}
