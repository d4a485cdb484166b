import { isApiError } from '@/api/errors';
import type { PrekeyStatus, SignedPrekey } from '@/contract/encryption';
import type { AccountIdentity } from '@/crypto/identity/keystore';
import { uploadPrekeys } from '@/crypto/keyServer';
import { generatePrekeySet } from '@/crypto/protocol/prekeys';
import { requireSession } from '@/session/session';
import {
  discardStagedPrekeys,
  type PrivatePrekeyState,
  stagePrekeys,
  storeStagedPrekeys,
} from './privatePrekeys';

/** Under this lock a set of prekeys is generated, staged, uploaded and stored, from one tab at a time. */
export const prekeyPublishingLock = (userId: number) => `prekey-repair:${userId}`;

export type SigningIdentity = AccountIdentity &
  Required<Pick<AccountIdentity, 'signingJwk' | 'signingPublicKeyB64'>>;

export function hasSigningKey(identity: AccountIdentity): identity is SigningIdentity {
  return Boolean(identity.signingJwk && identity.signingPublicKeyB64);
}

/** The private prekeys, after a set that an earlier run has left unanswered has found its place. */
export function loadSettledPrekeys(
  userId: number,
  { signedPreKey: offered }: PrekeyStatus,
): Promise<PrivatePrekeyState> {
  return storeStagedPrekeys(
    userId,
    ({ keyId, pub }) => offered?.keyId === keyId && offered.publicKey === pub,
  );
}

/** Whether this device can answer to the signed pair that the server offers. */
export function holdsPublishedPair(
  { signedPreKey, kemPreKey }: PrekeyStatus,
  state: PrivatePrekeyState,
): boolean {
  const own = [
    state.signedPreKey,
    state.previousSignedPreKey,
    state.kemPreKey,
    state.previousKemPreKey,
  ];
  return [signedPreKey, kemPreKey].every(
    (offered) =>
      offered && own.some((key) => key?.keyId === offered.keyId && key.pub === offered.publicKey),
  );
}

/** A lost answer, a server in trouble: the set may have been accepted all the same. */
function isRefusal(error: unknown): boolean {
  return isApiError(error) && error.status >= 400 && error.status < 500 && error.status !== 408;
}

export function publicHalf({ keyId, publicKey, createdAt, signature }: SignedPrekey): SignedPrekey {
  return { keyId, publicKey, createdAt, signature };
}

interface PrekeySetPlan {
  /** Of each kind. */
  oneTimeKeys: number;
  rotatesSigned: boolean;
  /** Drops every one-time key that the server still offers. */
  replacesPool: boolean;
}

export const FULL_POOL = 100;

/** A whole new pool in the place of the one that the server offers. */
export const newPool: PrekeySetPlan = {
  oneTimeKeys: FULL_POOL,
  rotatesSigned: true,
  replacesPool: true,
};

/**
 * Publishes new prekeys. Their private halves are stored first: a page closed at any moment of this leaves
 * no published key that the device cannot answer to.
 */
export async function publishPrekeySet(
  identity: SigningIdentity,
  status: PrekeyStatus,
  state: PrivatePrekeyState,
  { oneTimeKeys, rotatesSigned, replacesPool }: PrekeySetPlan,
): Promise<void> {
  const { userId } = identity;
  const firstKeyId = Math.max(state.nextKeyId, status.nextKeyId || 1);
  const set = await generatePrekeySet(identity.signingJwk, firstKeyId, oneTimeKeys);
  await stagePrekeys(userId, set, { rotatesSigned, replacesPool });
  const replaced = replacesPool &&
    status.signedPreKey &&
    status.kemPreKey && {
      signedPreKey: status.signedPreKey.publicKey,
      kemPreKey: status.kemPreKey.publicKey,
    };
  try {
    requireSession(userId);
    await uploadPrekeys({
      ...(rotatesSigned && {
        signedPreKey: publicHalf(set.signedPreKey),
        kemPreKey: publicHalf(set.kemPreKey),
      }),
      oneTimePreKeys: set.oneTimePreKeys.map(publicHalf),
      kemOneTimePreKeys: set.kemOneTimePreKeys.map(publicHalf),
      ...(replaced && { replaceMismatchedPool: replaced }),
    });
  } catch (error) {
    if (isRefusal(error)) await discardStagedPrekeys(userId);
    throw error;
  }
  await storeStagedPrekeys(userId, () => rotatesSigned);
}
