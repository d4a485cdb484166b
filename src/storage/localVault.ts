import { type Bytes, randomBytes, utf8DecodeStrict, utf8Encode, wipe } from '@/lib/bytes';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';

const DATABASE_NAME = 'osmire-secure';
const DATABASE_VERSION = 12;

export const vaultStores = {
  identities: 'identities',
  identityHistory: 'identity-history',
  prekeys: 'prekeys',
  ratchetSessions: 'ratchet-sessions',
  messagePlaintext: 'message-plaintext',
  groupKeys: 'group-keys',
  peerIdentities: 'peer-identities',
  backupVersions: 'backup-versions',
  localVaultKeys: 'local-vault-keys',
  privateReactions: 'private-reactions',
  peerSecrets: 'peer-secrets',
  ktHeads: 'kt-heads',
  appSecrets: 'app-secrets',
  composerDrafts: 'composer-drafts',
  messageOutbox: 'message-outbox',
} as const;

export type VaultStoreName = (typeof vaultStores)[keyof typeof vaultStores];

const schema: Record<VaultStoreName, { keyPath: 'userId' | 'id'; indexes: readonly string[] }> = {
  identities: { keyPath: 'userId', indexes: [] },
  'identity-history': { keyPath: 'id', indexes: ['userId'] },
  prekeys: { keyPath: 'userId', indexes: [] },
  'ratchet-sessions': { keyPath: 'id', indexes: ['userId'] },
  'message-plaintext': { keyPath: 'id', indexes: ['userId', 'dialogId'] },
  'group-keys': { keyPath: 'id', indexes: ['userId'] },
  'peer-identities': { keyPath: 'id', indexes: ['userId'] },
  'backup-versions': { keyPath: 'userId', indexes: [] },
  'local-vault-keys': { keyPath: 'userId', indexes: [] },
  'private-reactions': { keyPath: 'id', indexes: ['userId', 'dialogKey'] },
  'peer-secrets': { keyPath: 'id', indexes: ['userId'] },
  'kt-heads': { keyPath: 'userId', indexes: [] },
  'app-secrets': { keyPath: 'id', indexes: ['userId'] },
  'composer-drafts': { keyPath: 'id', indexes: ['userId'] },
  'message-outbox': { keyPath: 'id', indexes: ['userId'] },
};

/**
 * Losing one of these rows to a power failure would lose keys that the server has published, or a message that
 * somebody believes sent. Browsers write in order: once an outgoing message lasts, so does the step of the
 * ratchet that sealed it, whose key must never encrypt another one.
 */
const irreplaceable: ReadonlySet<VaultStoreName> = new Set([
  vaultStores.localVaultKeys,
  vaultStores.identities,
  vaultStores.prekeys,
  vaultStores.appSecrets,
  vaultStores.messageOutbox,
]);

let openDatabase: Promise<IDBDatabase> | null = null;
const vaultKeys = new Map<number, Promise<CryptoKey>>();

function forgetDatabase(opened: Promise<IDBDatabase>): void {
  if (openDatabase !== opened) return;
  openDatabase = null;
  // The site's data may have been cleared: whatever is sealed from here on needs the key that is stored then.
  vaultKeys.clear();
}

function createMissingStores(db: IDBDatabase): void {
  for (const [name, { keyPath, indexes }] of Object.entries(schema)) {
    if (db.objectStoreNames.contains(name)) continue;
    const store = db.createObjectStore(name, { keyPath });
    for (const index of indexes) store.createIndex(index, index);
  }
}

export function openSecureDb(): Promise<IDBDatabase> {
  if (openDatabase !== null) return openDatabase;
  const opened = new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(DATABASE_NAME, DATABASE_VERSION);
    let blocked = false;
    request.onupgradeneeded = () => createMissingStores(request.result);
    request.onblocked = () => {
      blocked = true;
      reject(new Error('IndexedDB upgrade is blocked by another Osmire tab'));
    };
    request.onerror = () => reject(request.error ?? new Error('IndexedDB open failed'));
    request.onsuccess = () => {
      const db = request.result;
      if (blocked) {
        // Nobody waits for this handle any more, and left open it would block the next upgrade.
        db.close();
        return;
      }
      db.onversionchange = () => {
        db.close();
        forgetDatabase(opened);
      };
      db.onclose = () => forgetDatabase(opened);
      resolve(db);
    };
  });
  openDatabase = opened;
  opened.catch(() => forgetDatabase(opened));
  return opened;
}

export interface TransactionOptions {
  /** Names the transaction in its errors: "<subject> failed" and "<subject> aborted". */
  subject?: string;
  /** `strict` waits for the disk itself, which the stores of irreplaceable rows always do. */
  durability?: IDBTransactionDurability;
}

async function beginTransaction(
  storeNames: readonly VaultStoreName[],
  mode: 'readonly' | 'readwrite',
  durability: IDBTransactionDurability = 'default',
): Promise<IDBTransaction> {
  const strict = mode === 'readwrite' && storeNames.some((name) => irreplaceable.has(name));
  const options: IDBTransactionOptions = { durability: strict ? 'strict' : durability };
  const opened = openSecureDb();
  const db = await opened;
  try {
    return db.transaction(storeNames, mode, options);
  } catch (error) {
    // Browsers close a database behind the page's back, and some never report it.
    if (!(error instanceof DOMException) || error.name !== 'InvalidStateError') throw error;
    forgetDatabase(opened);
    return (await openSecureDb()).transaction(storeNames, mode, options);
  }
}

function failureOf({ error }: IDBTransaction, subject = 'IndexedDB transaction'): Error {
  return error ? new Error(`${subject} failed`, { cause: error }) : new Error(`${subject} aborted`);
}

/**
 * Runs one transaction and resolves once it is durable. `issue` makes its requests at once, since an
 * await ends the transaction, and answers how to read the result afterwards.
 */
export async function vaultTransaction<T>(
  storeNames: readonly VaultStoreName[],
  mode: 'readonly' | 'readwrite',
  issue: (transaction: IDBTransaction) => () => T,
  { subject, durability }: TransactionOptions = {},
): Promise<T> {
  const transaction = await beginTransaction(storeNames, mode, durability);
  const completed = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(failureOf(transaction, subject));
  });
  let readResult: () => T;
  try {
    readResult = issue(transaction);
  } catch (error) {
    completed.catch(() => undefined);
    transaction.abort();
    throw error;
  }
  await completed;
  return readResult();
}

/** One request in a transaction of its own. Its handlers make no further ones. */
export async function vaultRequest<T>(
  storeName: VaultStoreName,
  mode: 'readonly' | 'readwrite',
  buildRequest: (store: IDBObjectStore) => IDBRequest<T>,
  options: TransactionOptions = {},
): Promise<T> {
  const transaction = await beginTransaction([storeName], mode, options.durability);
  return new Promise((resolve, reject) => {
    transaction.onabort = () => reject(failureOf(transaction, options.subject));
    const request = buildRequest(transaction.objectStore(storeName));
    // What has been read is known before the browser has ended the transaction.
    if (mode === 'readonly') request.onsuccess = () => resolve(request.result);
    else transaction.oncomplete = () => resolve(request.result);
    // Otherwise the browser waits for further requests first.
    transaction.commit();
  });
}

export interface VaultSealedRecord {
  version: 1;
  iv: Bytes;
  /** The encrypted bytes, then the 16-byte tag. */
  ciphertext: Bytes;
}

interface VaultKeyRow {
  userId: number;
  key: CryptoKey;
  createdAt: number;
}

function isUsableVaultKey(key: unknown): key is CryptoKey {
  return (
    key instanceof CryptoKey &&
    key.type === 'secret' &&
    !key.extractable &&
    key.algorithm.name === 'AES-GCM' &&
    key.usages.includes('encrypt') &&
    key.usages.includes('decrypt')
  );
}

async function readVaultKey(userId: number): Promise<CryptoKey | null> {
  const row: VaultKeyRow | undefined = await vaultRequest(
    vaultStores.localVaultKeys,
    'readonly',
    (store) => store.get(userId),
    { subject: 'Local-vault key read' },
  );
  if (row === undefined) return null;
  if (!isUsableVaultKey(row.key)) throw new Error('The saved local-vault key is invalid');
  return row.key;
}

/** Answers false when another tab had already stored a key. */
function insertVaultKey(row: VaultKeyRow): Promise<boolean> {
  return vaultTransaction(
    [vaultStores.localVaultKeys],
    'readwrite',
    (transaction) => {
      let inserted = true;
      const request = transaction.objectStore(vaultStores.localVaultKeys).add(row);
      request.onerror = (event) => {
        if (request.error?.name !== 'ConstraintError') return;
        inserted = false;
        event.preventDefault();
      };
      return () => inserted;
    },
    { subject: 'Local-vault key transaction' },
  );
}

async function findOrCreateVaultKey(userId: number): Promise<CryptoKey> {
  if (!isPositiveId(userId)) throw new Error('Invalid local-vault account');
  const saved = await readVaultKey(userId);
  if (saved !== null) return saved;

  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  if (!isUsableVaultKey(key)) throw new Error('Web Crypto returned an unusable local-vault key');
  const inserted = await insertVaultKey({ userId, key, createdAt: Date.now() });
  // Only the stored key counts: two tabs may have generated one at the same moment.
  const stored = await readVaultKey(userId);
  if (stored !== null) return stored;
  throw new Error(
    inserted
      ? 'The local-vault key was not durable'
      : 'The local-vault key creation race was unresolved',
  );
}

function getVaultKey(userId: number): Promise<CryptoKey> {
  let lookup = vaultKeys.get(userId);
  if (lookup === undefined) {
    lookup = findOrCreateVaultKey(userId);
    vaultKeys.set(userId, lookup);
    const pending = lookup;
    pending.catch(() => {
      if (vaultKeys.get(userId) === pending) vaultKeys.delete(userId);
    });
  }
  return lookup;
}

export async function requireVaultKey(userId: number): Promise<void> {
  await getVaultKey(userId);
}

/** Removes every row of an account, and with its key the chance to read a copy of them. */
export async function eraseVaultAccount(userId: number): Promise<void> {
  vaultKeys.delete(userId);
  const names = Object.values(vaultStores);
  await vaultTransaction(names, 'readwrite', (transaction) => {
    for (const name of names) {
      const store = transaction.objectStore(name);
      if (schema[name].keyPath === 'userId') {
        store.delete(userId);
        continue;
      }
      const keys = store.index('userId').getAllKeys(userId);
      keys.onsuccess = () => {
        for (const key of keys.result) store.delete(key);
      };
    }
    return () => undefined;
  });
}

/** Binds a sealed value to its account, purpose and place. Lengths count UTF-16 units. */
function sealBinding(userId: number, purpose: string, context: string): Bytes {
  if (purpose === '' || purpose.includes('\0')) throw new Error('Invalid local-vault purpose');
  return utf8Encode(
    [
      'Osmire local vault',
      'v1',
      `u${userId}`,
      `p${purpose.length}:${purpose}`,
      `c${context.length}:${context}`,
    ].join('\0'),
  );
}

/** AES-256-GCM (NIST SP 800-38D); it opens only for the same account, purpose and context. */
export async function sealLocal(
  userId: number,
  purpose: string,
  context: string,
  bytes: Bytes,
): Promise<VaultSealedRecord> {
  const key = await getVaultKey(userId);
  const iv = randomBytes(12);
  const additionalData = sealBinding(userId, purpose, context);
  const ciphertext = await crypto.subtle.encrypt(
    { name: 'AES-GCM', iv, additionalData, tagLength: 128 },
    key,
    bytes,
  );
  return { version: 1, iv, ciphertext: new Uint8Array(ciphertext) };
}

function isByteArray(value: unknown): value is Bytes {
  return ArrayBuffer.isView(value) && 'BYTES_PER_ELEMENT' in value && value.BYTES_PER_ELEMENT === 1;
}

export function isSealedRecord(value: unknown): value is VaultSealedRecord {
  return (
    isRecord(value) &&
    value.version === 1 &&
    isByteArray(value.iv) &&
    value.iv.length === 12 &&
    isByteArray(value.ciphertext) &&
    value.ciphertext.length >= 16
  );
}

export async function openLocal(
  userId: number,
  purpose: string,
  context: string,
  record: VaultSealedRecord,
): Promise<Bytes> {
  if (!isSealedRecord(record)) throw new Error('Invalid local-vault ciphertext');
  const additionalData = sealBinding(userId, purpose, context);
  const key = await getVaultKey(userId);
  try {
    const bytes = await crypto.subtle.decrypt(
      { name: 'AES-GCM', iv: record.iv, additionalData, tagLength: 128 },
      key,
      record.ciphertext,
    );
    return new Uint8Array(bytes);
  } catch {
    throw new Error('Local-vault authentication failed');
  }
}

export async function sealLocalText(
  userId: number,
  purpose: string,
  context: string,
  text: string,
): Promise<VaultSealedRecord> {
  const bytes = utf8Encode(text);
  try {
    return await sealLocal(userId, purpose, context, bytes);
  } finally {
    wipe(bytes);
  }
}

export async function openLocalText(
  userId: number,
  purpose: string,
  context: string,
  record: VaultSealedRecord,
  corrupt = 'Local-vault text is corrupt',
): Promise<string> {
  const bytes = await openLocal(userId, purpose, context, record);
  try {
    return utf8DecodeStrict(bytes);
  } catch {
    throw new Error(corrupt);
  } finally {
    wipe(bytes);
  }
}

export function sealLocalJson(
  userId: number,
  purpose: string,
  context: string,
  value: unknown,
): Promise<VaultSealedRecord> {
  return sealLocalText(userId, purpose, context, JSON.stringify(value));
}

/** Fails with `corrupt` when the opened bytes are no JSON text. */
export async function openLocalJson(
  userId: number,
  purpose: string,
  context: string,
  record: VaultSealedRecord,
  corrupt: string,
): Promise<unknown> {
  const text = await openLocalText(userId, purpose, context, record, corrupt);
  try {
    return JSON.parse(text);
  } catch {
    throw new Error(corrupt);
  }
}
