import { isApiError } from '@/api/errors';
import type { PrekeyStatus, PublishedCapabilities } from '@/contract/encryption';
import { withCryptoLock } from '@/crypto/cryptoLock';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { type AccountIdentity, loadIdentity, updateIdentity } from '@/crypto/identity/keystore';
import {
  getCapabilityStatement,
  getPrekeyStatus,
  publishSigningKey,
  putCapabilityStatement,
} from '@/crypto/keyServer';
import {
  ownCapabilities,
  ownMinimumLevel,
  signCapabilityStatement,
  verifyCapabilityStatement,
} from '@/crypto/protocol/capabilities';
import {
  createSigningKeyPair,
  isSignedPrekeyRotationDue,
  signingPublicKeyFromJwk,
} from '@/crypto/protocol/prekeys';
import { isSamePublicKey } from '@/crypto/protocol/publicIdentity';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';
import { requireSession } from '@/session/session';
import { loadPrivatePrekeys, type PrivatePrekeyState } from './privatePrekeys';
import {
  FULL_POOL,
  hasSigningKey,
  holdsPublishedPair,
  loadSettledPrekeys,
  newPool,
  prekeyPublishingLock,
  publishPrekeySet,
  type SigningIdentity,
} from './publishSet';
import { repairPrekeyCollision } from './repair';

/** A pool with so few keys left is filled up. */
const LOW_POOL = 20;
/** The server offers one-time keys for 28 days: a pool is replaced before peers find it empty. */
const POOL_LIFETIME = 21 * 24 * 60 * 60 * 1000;

interface SigningKeyTrouble {
  conflict?: boolean;
  needsReauth?: boolean;
}

/** Says nothing about an identity that has been replaced, or an account that has been left, meanwhile. */
async function reportTrouble(identity: AccountIdentity, trouble: SigningKeyTrouble): Promise<void> {
  const stored = await loadIdentity(identity.userId);
  if (stored?.publicKeyB64 !== identity.publicKeyB64) return;
  requireSession(identity.userId);
  const { setSigningKeyConflict, setSigningKeyNeedsReauth } = useE2eeStore.getState();
  if (trouble.conflict !== undefined) setSigningKeyConflict(trouble.conflict);
  if (trouble.needsReauth !== undefined) setSigningKeyNeedsReauth(trouble.needsReauth);
}

export async function withSigningKey(identity: AccountIdentity): Promise<SigningIdentity> {
  if (hasSigningKey(identity)) return identity;
  const signingJwk = identity.signingJwk ?? (await createSigningKeyPair()).privateJwk;
  const signingPublicKeyB64 = await signingPublicKeyFromJwk(signingJwk);
  const saved = await updateIdentity(identity.userId, identity.publicKeyB64, (current) =>
    // Another tab may have made one since.
    hasSigningKey(current) ? {} : { signingJwk, signingPublicKeyB64 },
  );
  if (saved?.publicKeyB64 === identity.publicKeyB64 && hasSigningKey(saved)) return saved;
  throw new Error('The encryption identity has been replaced');
}

function troubleOf(error: unknown): SigningKeyTrouble | null {
  const refusal = isApiError(error) ? error.serverCode : null;
  if (refusal === 'PREKEY_SIGNING_KEY_FIXED') return { conflict: true };
  return refusal === 'REAUTH_REQUIRED' ? { needsReauth: true } : null;
}

/**
 * Registers the signing key with the server. False where the account has other keys by now, or the server wants something
 * of its person first, which `useE2eeStore` tells.
 */
async function registerSigningKey(
  signing: SigningIdentity,
  allowRotation: boolean,
): Promise<boolean> {
  const { userId, signingPublicKeyB64 } = signing;
  requireSession(userId);
  useE2eeStore.getState().setSigningPublicKey(signingPublicKeyB64);
  const status = await getPrekeyStatus();
  // Another tab may have signed another account in: its identity must not get this signing key.
  if (status.identityKey && !isSamePublicKey(status.identityKey, signing.publicKeyB64)) {
    return false;
  }
  if (status.signingKey !== signingPublicKeyB64) {
    requireSession(userId);
    try {
      await publishSigningKey(signingPublicKeyB64, allowRotation);
    } catch (error) {
      const trouble = troubleOf(error);
      if (trouble === null) throw error;
      await reportTrouble(signing, trouble);
      return false;
    }
  }
  await reportTrouble(signing, { conflict: false, needsReauth: false });
  return true;
}

/** Gives the identity its signing key, and registers that with the server as far as the server allows. */
export async function ensureSigningIdentity(identity: AccountIdentity): Promise<AccountIdentity> {
  const signing = await withSigningKey(identity);
  try {
    await registerSigningKey(signing, false);
  } catch (error) {
    if (!isApiError(error)) throw error;
  }
  return signing;
}

/** Keeps enough prekeys published for others to begin sessions with, and none that are too old. */
export async function replenishPrekeys(identity: AccountIdentity): Promise<void> {
  if (!hasSigningKey(identity)) return;
  const { userId } = identity;
  const isRepaired = await repairPrekeyCollision(userId).catch((error: unknown) => {
    if (isApiError(error) && error.isRetryable) throw error;
    return false;
  });
  if (isRepaired) return;
  await withCryptoLock(prekeyPublishingLock(userId), () => refill(identity));
}

/**
 * Whether the published pool may hold one-time keys that this device no longer has, or never had, as after
 * its storage was lost: a first message to one of them could not be read.
 */
function isPoolStale({ available }: PrekeyStatus, state: PrivatePrekeyState): boolean {
  const times = [...state.oneTimePreKeys, ...state.kemOneTimePreKeys].map(
    ({ createdAt }) => createdAt,
  );
  // Without a signed pair this device has published none of what the server offers.
  if (!state.signedPreKey || times.length === 0) return available.opk + available.kopk > 0;
  return Date.now() - (state.poolSince ?? Math.min(...times)) >= POOL_LIFETIME;
}

async function refill(identity: SigningIdentity): Promise<void> {
  const status = await getPrekeyStatus();
  if (status.signingKey !== identity.signingPublicKeyB64) return;
  const state = await loadSettledPrekeys(identity.userId, status);
  const rotatesSigned =
    !status.hasSignedPrekey ||
    !status.hasKemPrekey ||
    !state.signedPreKey ||
    isSignedPrekeyRotationDue(state.signedPreKey.createdAt);
  const isLow = Math.min(status.available.opk, status.available.kopk) <= LOW_POOL;
  const isDue = isLow || rotatesSigned;
  // A pool of another device is taken over whole: a bundle with keys of both would open on neither.
  const isOthers = isDue && !holdsPublishedPair(status, state);
  const replacesPool =
    status.signedPreKey !== null &&
    status.kemPreKey !== null &&
    (isOthers || isPoolStale(status, state));
  if (!isDue && !replacesPool) return;
  const plan = replacesPool
    ? newPool
    : { oneTimeKeys: isLow ? FULL_POOL : 0, rotatesSigned, replacesPool };
  try {
    await publishPrekeySet(identity, status, state, plan);
  } catch (error) {
    const refusal = isApiError(error) ? error.serverCode : null;
    if (refusal !== 'PREKEY_SIGNATURE_MISMATCH' && refusal !== 'PREKEY_SIGNING_KEY_UNUSABLE') {
      throw error;
    }
    await reportTrouble(identity, { conflict: true });
  }
}

/** What the server shows as this account's statement: its number, and whether it says what it should. */
async function readPublishedStatement(
  identity: SigningIdentity,
  published: PublishedCapabilities | null,
): Promise<{ seq: number; isCurrent: boolean }> {
  let seq = 0;
  if (published === null) return { seq, isCurrent: false };
  try {
    const statement: unknown = JSON.parse(published.statement);
    if (isRecord(statement) && isPositiveId(statement.seq)) seq = statement.seq;
    const { signature } = published;
    const { caps, minimum } = await verifyCapabilityStatement(
      identity.signingPublicKeyB64,
      identity.userId,
      { statement, signature },
    );
    const isCurrent =
      minimum === ownMinimumLevel && caps.join() === [...ownCapabilities].sort().join();
    return { seq, isCurrent };
  } catch {
    return { seq, isCurrent: false };
  }
}

export async function publishCapabilities(identity: AccountIdentity): Promise<void> {
  if (!hasSigningKey(identity)) return;
  const { userId } = identity;
  // Without an answer there is no next number: others refuse a statement that counts from the beginning again.
  const { capabilities } = await getCapabilityStatement(userId);
  const { seq, isCurrent } = await readPublishedStatement(identity, capabilities);
  if (isCurrent) return;
  const { statement, signature } = await signCapabilityStatement(identity.signingJwk, {
    v: 1,
    userId,
    seq: seq + 1,
    caps: [...ownCapabilities],
    minimum: ownMinimumLevel,
    issuedAt: Date.now(),
  });
  requireSession(userId);
  await putCapabilityStatement(JSON.stringify(statement), signature);
}

/** What others need to begin a conversation with this account. Throws for as long as something of it is missing. */
export async function publishForOthers(
  identity: AccountIdentity,
  allowRotation = false,
): Promise<void> {
  const signing = await withSigningKey(identity);
  if (!(await registerSigningKey(signing, allowRotation))) return;
  try {
    await replenishPrekeys(signing);
  } finally {
    await publishCapabilities(signing);
  }
}

/** Whether others can begin a conversation with this account now, as far as this device can know. */
export async function isReachable(userId: number): Promise<boolean> {
  const [identity, state] = await Promise.all([loadIdentity(userId), loadPrivatePrekeys(userId)]);
  const status = await getPrekeyStatus().catch(() => null);
  // What this device holds, the server has taken once.
  if (status === null) return Boolean(state?.signedPreKey);
  return (
    status.signingKey === identity?.signingPublicKeyB64 &&
    isSamePublicKey(status.identityKey, identity?.publicKeyB64) &&
    status.hasSignedPrekey &&
    status.hasKemPrekey
  );
}
