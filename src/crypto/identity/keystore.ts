import { withCryptoLock } from '@/crypto/cryptoLock';
import { importPrivateKey } from '@/crypto/protocol/envelopes/identityKeys';
import { isRecord } from '@/lib/isRecord';
import { deleteAccountRows } from '@/storage/deleteAccountRows';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { requestPersistentStorage } from '@/storage/persistentStorage';
import { sealedStore } from '@/storage/sealedStore';

interface IdentitySecrets {
  privateJwk: JsonWebKey;
  /** The 64-byte seed of the ML-KEM-768 identity key. */
  pqSeedB64?: string;
  /** Signs prekeys and capability statements. */
  signingJwk?: JsonWebKey;
  /** A recovery key whose backup the server has not confirmed yet. */
  unconfirmedRecoveryB64?: string;
}

interface ReadableFields {
  userId: number;
  publicKeyB64: string;
  /** The key server's number of this identity; 0 when never learnt. */
  keyVersion: number;
  createdAt: string;
  signingPublicKeyB64?: string;
}

export interface AccountIdentity extends ReadableFields, IdentitySecrets {
  /** Not extractable, for deriving bits only. */
  privateKey: CryptoKey;
}

/** What earlier versions stored: the secrets in the clear, some fields not yet known. */
type LegacyIdentityRecord = Pick<ReadableFields, 'userId' | 'publicKeyB64'> &
  Partial<ReadableFields & IdentitySecrets> & { protectedSecrets?: undefined };

const INCOMPLETE = 'The saved encryption identity is incomplete';
const NEVER = new Date(0).toISOString();

function isLegacyRecord(row: unknown): row is LegacyIdentityRecord {
  return isRecord(row) && row.protectedSecrets === undefined;
}

const withDefaults = <Row extends Partial<ReadableFields>>(row: Row) => ({
  ...row,
  keyVersion: row.keyVersion ?? 0,
  createdAt: row.createdAt ?? NEVER,
});

function split(identity: ReadableFields & Partial<IdentitySecrets>) {
  const { userId, publicKeyB64, keyVersion, createdAt, signingPublicKeyB64 } = identity;
  const { privateJwk, pqSeedB64, signingJwk, unconfirmedRecoveryB64 } = identity;
  if (!privateJwk || typeof publicKeyB64 !== 'string') throw new Error(INCOMPLETE);
  return {
    row: { userId, publicKeyB64, keyVersion, createdAt, signingPublicKeyB64 },
    value: { privateJwk, pqSeedB64, signingJwk, unconfirmedRecoveryB64 },
  };
}

const identities = sealedStore<ReadableFields, IdentitySecrets, 'userId', LegacyIdentityRecord>({
  store: vaultStores.identities,
  purpose: 'e2ee-account-identity',
  // Binds the secrets to the readable fields: a changed key or version no longer opens.
  context: ({ publicKeyB64, keyVersion }) =>
    `public:${publicKeyB64.length}:${publicKeyB64}\0version:${keyVersion}`,
  sealedIn: 'protectedSecrets',
  isValid: (secrets): secrets is IdentitySecrets =>
    isRecord(secrets) && isRecord(secrets.privateJwk),
  legacy: {
    subject: 'Legacy identity',
    isLegacy: isLegacyRecord,
    read: (row) => split(withDefaults(row)),
  },
  errors: {
    corrupt: 'The protected encryption identity is corrupt',
    invalid: 'The protected encryption identity is incomplete',
  },
});

/** The identity is there, and its seal or what was sealed is broken: no later attempt will open it. */
export class DamagedIdentityError extends Error {
  override readonly name = 'DamagedIdentityError';
}

/** Without the lock: `updateIdentity` reads while it holds it. */
async function readIdentity(userId: number): Promise<AccountIdentity | undefined> {
  const row = await identities.readRow({ userId });
  if (row === undefined) return undefined;
  if (typeof row.publicKeyB64 !== 'string') throw new Error(INCOMPLETE);
  const secrets = await identities.open(row).catch((cause: Error) => {
    throw new DamagedIdentityError(cause.message, { cause });
  });
  const { privateJwk, pqSeedB64, signingJwk, unconfirmedRecoveryB64 } = secrets;
  const privateKey = await importPrivateKey(privateJwk);
  await identities.protect(row);
  const { publicKeyB64, keyVersion, createdAt, signingPublicKeyB64 } = withDefaults(row);
  return {
    userId,
    privateKey,
    privateJwk,
    pqSeedB64,
    publicKeyB64,
    keyVersion,
    createdAt,
    signingJwk,
    signingPublicKeyB64,
    unconfirmedRecoveryB64,
  };
}

async function writeIdentity(identity: AccountIdentity): Promise<void> {
  const { row, value } = split(identity);
  requestPersistentStorage();
  await deleteIdentityHistory(identity.userId);
  await identities.write(row, value);
}

const lockOf = (userId: number) => `identity:${userId}`;

/** Puts an identity in the place of whichever was there. To change single fields, use `updateIdentity`. */
export function saveIdentity(identity: AccountIdentity): Promise<void> {
  return withCryptoLock(lockOf(identity.userId), () => writeIdentity(identity));
}

/**
 * Changes fields of the identity with this public key, from what is stored at that moment. When another
 * identity has taken its place, nothing changes. Answers the identity that holds now.
 */
export function updateIdentity(
  userId: number,
  publicKeyB64: string,
  change: (current: AccountIdentity) => Partial<AccountIdentity>,
): Promise<AccountIdentity | undefined> {
  return withCryptoLock(lockOf(userId), async () => {
    const current = await readIdentity(userId);
    if (current?.publicKeyB64 !== publicKeyB64) return current;
    const changes = change(current);
    if (Object.keys(changes).length === 0) return current;
    const next = { ...current, ...changes };
    await writeIdentity(next);
    return next;
  });
}

/** For an identity that the server has refused, so that it stands for nothing. */
export function deleteIdentity(userId: number): Promise<void> {
  return withCryptoLock(lockOf(userId), () => identities.delete({ userId }));
}

export function loadIdentity(userId: number): Promise<AccountIdentity | undefined> {
  return readIdentity(userId);
}

/**
 * Seals the identities that earlier versions stored in the clear, and answers how many there were. One
 * that cannot be sealed is deleted, and comes back from its recovery backup.
 */
export async function protectLegacyIdentities(): Promise<number> {
  try {
    return await identities.protectAll();
  } finally {
    await vaultRequest(vaultStores.identityHistory, 'readwrite', (store) => store.clear());
  }
}

/** Earlier versions kept replaced identities there. Nothing reads them any more. */
export function deleteIdentityHistory(userId: number): Promise<void> {
  return deleteAccountRows(vaultStores.identityHistory, userId);
}
