import { withCryptoLock } from '@/crypto/cryptoLock';
import {
  type EcdhPrekey,
  type KemPrekey,
  kemPrekeyId,
  type PrekeySet,
} from '@/crypto/protocol/prekeys';
import { isRecord } from '@/lib/isRecord';
import { vaultStores } from '@/storage/localVault';
import { sealedStore } from '@/storage/sealedStore';

export interface PrivateEcdhPrekey {
  keyId: number;
  createdAt: number;
  pub: string;
  priv: JsonWebKey;
}

export interface PrivateKemPrekey {
  keyId: number;
  createdAt: number;
  /** `kemPrekeyId` of the public key. */
  id: string;
  pub: string;
  seed: string;
}

interface OneTimePools {
  oneTimePreKeys: PrivateEcdhPrekey[];
  kemOneTimePreKeys: PrivateKemPrekey[];
}

/** A set whose upload has not been answered yet: peers may hold its keys already, or never get them. */
interface StagedPrekeys extends OneTimePools {
  /** The set's signed pair; without one in the upload, a pair that an earlier set left in doubt. */
  signedPreKey: PrivateEcdhPrekey | null;
  kemPreKey: PrivateKemPrekey | null;
  replacesPool: boolean;
}

export interface PrivatePrekeyState extends OneTimePools {
  userId: number;
  nextKeyId: number;
  signedPreKey: PrivateEcdhPrekey | null;
  previousSignedPreKey: PrivateEcdhPrekey | null;
  kemPreKey: PrivateKemPrekey | null;
  previousKemPreKey: PrivateKemPrekey | null;
  staged?: StagedPrekeys;
  /** When an upload last replaced the whole published pool. */
  poolSince?: number;
}

/** The server offers one-time keys for 28 days; the rest is for clocks that differ. */
const OFFERED_FOR = 30 * 24 * 60 * 60 * 1000;

function emptyState(userId: number): PrivatePrekeyState {
  return {
    userId,
    nextKeyId: 1,
    signedPreKey: null,
    previousSignedPreKey: null,
    kemPreKey: null,
    previousKemPreKey: null,
    oneTimePreKeys: [],
    kemOneTimePreKeys: [],
  };
}

const isLegacyState = (row: unknown): row is PrivatePrekeyState =>
  isRecord(row) && typeof row.nextKeyId === 'number' && Array.isArray(row.oneTimePreKeys);

const states = sealedStore<{ userId: number }, PrivatePrekeyState, 'userId', PrivatePrekeyState>({
  store: vaultStores.prekeys,
  purpose: 'omr1-private-prekeys',
  context: ({ userId }) => `account:${userId}`,
  isValid: (state, { userId }): state is PrivatePrekeyState =>
    isRecord(state) &&
    state.userId === userId &&
    Number.isSafeInteger(state.nextKeyId) &&
    Array.isArray(state.oneTimePreKeys) &&
    Array.isArray(state.kemOneTimePreKeys),
  legacy: {
    subject: 'Legacy private-prekey',
    isLegacy: isLegacyState,
    read: (state) => ({ row: { userId: state.userId }, value: state }),
  },
  errors: {
    misplaced: 'Private-prekey index binding is invalid',
    corrupt: 'Protected private-prekey state is corrupt',
    invalid: 'Protected private-prekey state binding is invalid',
  },
});

export function loadPrivatePrekeys(userId: number): Promise<PrivatePrekeyState | undefined> {
  return states.read({ userId });
}

/**
 * Every change starts from what is stored at that moment; `change` answers undefined to leave it. Answers what
 * is stored then.
 */
function changeState(
  userId: number,
  change: (state: PrivatePrekeyState) => PrivatePrekeyState | undefined,
): Promise<PrivatePrekeyState> {
  return withCryptoLock(`prekeys:${userId}`, async () => {
    const stored = (await loadPrivatePrekeys(userId)) ?? emptyState(userId);
    const changed = change(stored);
    if (changed === undefined) return stored;
    await states.write({ userId }, changed);
    return changed;
  });
}

const toPrivateEcdh = ({ keyId, createdAt, publicKey, privateJwk }: EcdhPrekey) =>
  ({ keyId, createdAt, pub: publicKey, priv: privateJwk }) satisfies PrivateEcdhPrekey;

async function toPrivateKem(prekey: KemPrekey): Promise<PrivateKemPrekey> {
  const { keyId, createdAt, publicKey, seed } = prekey;
  return { keyId, createdAt, id: await kemPrekeyId(publicKey), pub: publicKey, seed };
}

/**
 * Keeps a generated set before the server hears of it. Whatever becomes of the upload, the device can
 * open what peers send to these keys, and never gives their ids to others.
 */
export async function stagePrekeys(
  userId: number,
  set: PrekeySet,
  upload: { rotatesSigned: boolean; replacesPool: boolean },
): Promise<void> {
  const signedPreKey = toPrivateEcdh(set.signedPreKey);
  const kemPreKey = await toPrivateKem(set.kemPreKey);
  const oneTimePreKeys = set.oneTimePreKeys.map(toPrivateEcdh);
  const kemOneTimePreKeys = await Promise.all(set.kemOneTimePreKeys.map(toPrivateKem));
  const ids = [signedPreKey, kemPreKey, ...oneTimePreKeys, ...kemOneTimePreKeys].map(
    ({ keyId }) => keyId,
  );
  await changeState(userId, (state) => ({
    ...state,
    nextKeyId: Math.max(state.nextKeyId, Math.max(...ids) + 1),
    staged: {
      signedPreKey: upload.rotatesSigned ? signedPreKey : (state.staged?.signedPreKey ?? null),
      kemPreKey: upload.rotatesSigned ? kemPreKey : (state.staged?.kemPreKey ?? null),
      oneTimePreKeys,
      kemOneTimePreKeys,
      replacesPool: upload.replacesPool,
    },
  }));
}

/**
 * Takes the staged one-time keys into the pools, and the staged signed pair as the current one when it is
 * `published`. Otherwise the pair stays staged: an upload that a closed page has sent may still arrive.
 */
export function storeStagedPrekeys(
  userId: number,
  isPublished: (signedPreKey: PrivateEcdhPrekey) => boolean,
): Promise<PrivatePrekeyState> {
  return changeState(userId, ({ staged, ...state }) => {
    if (staged === undefined) return undefined;
    const { signedPreKey, kemPreKey, oneTimePreKeys, kemOneTimePreKeys } = staged;
    const rotates = signedPreKey !== null && isPublished(signedPreKey);
    if (!rotates && oneTimePreKeys.length === 0) return undefined;
    const next: PrivatePrekeyState = {
      ...state,
      ...(rotates && {
        signedPreKey,
        previousSignedPreKey: state.signedPreKey,
        kemPreKey,
        previousKemPreKey: state.kemPreKey,
      }),
      ...(rotates && staged.replacesPool && { poolSince: signedPreKey.createdAt }),
    };
    // A first message may have waited for weeks. Its one-time key is of no more use once the signed key
    // that it came with is gone.
    const oldestSigned = Math.min(next.previousSignedPreKey?.createdAt ?? 0, Date.now());
    const isUseful = ({ createdAt }: { createdAt: number }) =>
      createdAt + OFFERED_FOR > oldestSigned;
    next.oneTimePreKeys = [...state.oneTimePreKeys, ...oneTimePreKeys].filter(isUseful);
    next.kemOneTimePreKeys = [...state.kemOneTimePreKeys, ...kemOneTimePreKeys].filter(isUseful);
    if (!rotates) next.staged = { ...staged, oneTimePreKeys: [], kemOneTimePreKeys: [] };
    return next;
  });
}

/** After the server has refused the set: nobody can ever hold its keys. */
export async function discardStagedPrekeys(userId: number): Promise<void> {
  await changeState(userId, ({ staged, ...state }) => (staged === undefined ? undefined : state));
}

/** Forgets the one-time keys that a session was accepted with. */
export async function consumeOneTimePrekeys(
  userId: number,
  used: { oneTime?: number | null; kemOneTime?: number | null },
): Promise<void> {
  // The keys of groups come by the hundred, and without any.
  if (used.oneTime == null && used.kemOneTime == null) return;
  await changeState(userId, (state) => {
    let found = false;
    const without = <Prekey extends { keyId: number }>(
      prekeys: Prekey[],
      keyId: number | null | undefined,
    ) => {
      const kept = prekeys.filter((prekey) => prekey.keyId !== keyId);
      found ||= kept.length < prekeys.length;
      return kept;
    };
    const withoutUsed = <Pools extends OneTimePools>(pools: Pools): Pools => ({
      ...pools,
      oneTimePreKeys: without(pools.oneTimePreKeys, used.oneTime),
      kemOneTimePreKeys: without(pools.kemOneTimePreKeys, used.kemOneTime),
    });
    const next = withoutUsed(state);
    if (state.staged !== undefined) next.staged = withoutUsed(state.staged);
    return found ? next : undefined;
  });
}

type FoundEcdh = Pick<PrivateEcdhPrekey, 'pub' | 'priv'> | null;
type FoundKem = Pick<PrivateKemPrekey, 'id' | 'seed' | 'pub'> | null;

function findEcdh(
  prekeys: readonly (PrivateEcdhPrekey | null | undefined)[],
  keyId: number,
): FoundEcdh {
  const found = prekeys.find((prekey) => prekey?.keyId === keyId);
  return found ? { pub: found.pub, priv: found.priv } : null;
}

function findKem(
  prekeys: readonly (PrivateKemPrekey | null | undefined)[],
  keyId: number,
): FoundKem {
  const found = prekeys.find((prekey) => prekey?.keyId === keyId);
  return found ? { id: found.id, seed: found.seed, pub: found.pub } : null;
}

export function findSignedPrekey(state: PrivatePrekeyState, keyId: number): FoundEcdh {
  const { signedPreKey, previousSignedPreKey, staged } = state;
  return findEcdh([signedPreKey, previousSignedPreKey, staged?.signedPreKey], keyId);
}

export function findKemPrekey(state: PrivatePrekeyState, keyId: number): FoundKem {
  const { kemPreKey, previousKemPreKey, staged } = state;
  return findKem([kemPreKey, previousKemPreKey, staged?.kemPreKey], keyId);
}

export function findOneTimePrekey(state: PrivatePrekeyState, keyId: number): FoundEcdh {
  return findEcdh([...state.oneTimePreKeys, ...(state.staged?.oneTimePreKeys ?? [])], keyId);
}

export function findKemOneTimePrekey(state: PrivatePrekeyState, keyId: number): FoundKem {
  return findKem([...state.kemOneTimePreKeys, ...(state.staged?.kemOneTimePreKeys ?? [])], keyId);
}

/** Together with the identity that they belong to. */
export function deletePrivatePrekeys(userId: number): Promise<void> {
  return withCryptoLock(`prekeys:${userId}`, () => states.delete({ userId }));
}

/** Seals the states that earlier versions stored in the clear, and answers how many there were. */
export function protectLegacyPrivatePrekeys(): Promise<number> {
  return states.protectAll();
}
