import { withCryptoLock } from '@/crypto/cryptoLock';
import { isRecord } from '@/lib/ids';
import { deleteAccountRows } from '@/storage/deleteAccountRows';
import { type LegacyRows, sealAllLegacyRows, sealLegacyRows } from '@/storage/legacyRows';
import {
  openLocalJson,
  sealLocalJson,
  type VaultSealedRecord,
  vaultRequest,
  vaultStores,
  vaultTransaction,
} from '@/storage/localVault';
import { SharedWrites } from '@/storage/sharedWrites';
import type { RatchetState } from './ratchet';

const KEPT_ARCHIVED_SESSIONS = 4;
const PURPOSE = 'omr1-session';

/** A session that has been replaced, kept for messages that are still on their way. */
export interface ArchivedSession {
  peerIdentityKey: string;
  establishedFromEk: string | null;
  state: RatchetState;
  archivedAt: number;
}

/** What this device shares with one peer. It is read and written inside the pair's crypto lock only. */
export interface SessionRecord {
  id: string;
  userId: number;
  peerUserId: number;
  /** The identity key that the session was made with. */
  peerIdentityKey: string;
  /** Empty for a session that was accepted from the peer's first message. */
  peerSigningKey: string;
  /** The peer's handshake key when this session was accepted; null when this side began it. */
  establishedFromEk: string | null;
  state: RatchetState;
  createdAt: number;
  updatedAt: number;
  /** Newest first. */
  archived?: ArchivedSession[];
  /** The peer made this session for one message, and may have dropped it since. */
  oneShot?: boolean;
}

interface SessionRow extends VaultSealedRecord {
  id: string;
  userId: number;
  peerUserId: number;
  createdAt: number;
  updatedAt: number;
}

export const sessionId = (userId: number, peerUserId: number) => `${userId}:${peerUserId}`;

/** Work of this tab that waits for a pair's lock. */
interface Line {
  length: number;
  onJoin: () => void;
}

const lines = new Map<string, Line>();

/** Work on one session at a time, in all tabs: two steps from the same state would fork the ratchet. */
export function withPairLock<T>(
  userId: number,
  peerUserId: number,
  work: () => Promise<T>,
): Promise<T> {
  const id = sessionId(userId, peerUserId);
  const line = lines.get(id) ?? { length: 0, onJoin: () => undefined };
  lines.set(id, line);
  line.length += 1;
  line.onJoin();
  return new Promise<T>((resolve, reject) => {
    withCryptoLock(`omr1:${id}`, async () => {
      line.length -= 1;
      await work().then(resolve, reject);
      if (line.length > 0) return;
      // Another tab reads the session from storage. Whoever comes in this one need not wait for that.
      const joined = new Promise<void>((join) => {
        line.onJoin = join;
      });
      await Promise.race([writes.settled(), joined]);
      // From here on another tab may move the session on.
      if (line.length === 0) heldRecords.delete(id);
    }).catch(reject);
  });
}

/** What the present holder of a pair's lock has read or written. */
const heldRecords = new Map<string, SessionRecord>();

const sealContext = (userId: number, peerUserId: number) => `account:${userId}\0peer:${peerUserId}`;

async function sealRecord(record: SessionRecord): Promise<SessionRow> {
  const { id, userId, peerUserId, createdAt, updatedAt } = record;
  const sealed = await sealLocalJson(userId, PURPOSE, sealContext(userId, peerUserId), record);
  return { id, userId, peerUserId, createdAt, updatedAt, ...sealed };
}

const legacySessions: LegacyRows<SessionRecord> = {
  storeName: vaultStores.ratchetSessions,
  subject: 'Legacy OMR1 session',
  isLegacy: (row): row is SessionRecord =>
    isRecord(row) && typeof row.peerIdentityKey === 'string' && isRecord(row.state),
  seal: sealRecord,
};

async function openRow(row: SessionRow): Promise<SessionRecord> {
  const record = await openLocalJson(
    row.userId,
    PURPOSE,
    sealContext(row.userId, row.peerUserId),
    row,
    'Protected OMR1 session is corrupt',
  );
  if (
    !legacySessions.isLegacy(record) ||
    record.id !== row.id ||
    record.userId !== row.userId ||
    record.peerUserId !== row.peerUserId
  ) {
    throw new Error('Protected OMR1 session binding is invalid');
  }
  return record;
}

export async function loadSession(
  userId: number,
  peerUserId: number,
): Promise<SessionRecord | undefined> {
  const id = sessionId(userId, peerUserId);
  const held = heldRecords.get(id);
  if (held !== undefined) return held;
  const row: SessionRow | SessionRecord | undefined = await vaultRequest(
    vaultStores.ratchetSessions,
    'readonly',
    (store) => store.get(id),
  );
  if (row === undefined) return undefined;
  if (row.userId !== userId || row.peerUserId !== peerUserId) {
    throw new Error('OMR1 session index binding is invalid');
  }
  let record: SessionRecord;
  if (legacySessions.isLegacy(row)) {
    record = row;
    await sealLegacyRows(legacySessions, [row]);
  } else {
    record = await openRow(row);
  }
  heldRecords.set(id, record);
  return record;
}

const writes = new SharedWrites<SessionRecord>(async (records) => {
  const latest = new Map(records.map((record) => [record.id, record]));
  const rows = await Promise.all([...latest.values()].map(sealRecord));
  await vaultTransaction([vaultStores.ratchetSessions], 'readwrite', (transaction) => {
    const store = transaction.objectStore(vaultStores.ratchetSessions);
    for (const row of rows) store.put(row);
    return () => undefined;
  });
});

export function saveSession(record: SessionRecord): Promise<void> {
  const saved = { ...record, updatedAt: Date.now() };
  // First of all: whatever follows under the same lock must not fall back to the state before.
  heldRecords.set(saved.id, saved);
  return writes.add(saved);
}

/**
 * For a session that has only received. Should its write fail, the state before opens the message again, so
 * that nobody has to wait: many messages that arrive together share one write.
 */
export function saveSessionSoon(record: SessionRecord): void {
  saveSession(record).catch(() => undefined);
}

export function archiveSession(
  newRecord: SessionRecord,
  replacedRecord: SessionRecord | undefined,
): SessionRecord {
  if (replacedRecord === undefined) return newRecord;
  const { peerIdentityKey, establishedFromEk, state, archived = [] } = replacedRecord;
  const replaced = { peerIdentityKey, establishedFromEk, state, archivedAt: Date.now() };
  return { ...newRecord, archived: [replaced, ...archived].slice(0, KEPT_ARCHIVED_SESSIONS) };
}

export async function deleteSession(userId: number, peerUserId: number): Promise<void> {
  const id = sessionId(userId, peerUserId);
  heldRecords.delete(id);
  await writes.settled();
  await vaultRequest(vaultStores.ratchetSessions, 'readwrite', (store) => store.delete(id));
}

export async function deleteAccountSessions(userId: number): Promise<void> {
  for (const id of heldRecords.keys()) {
    if (id.startsWith(`${userId}:`)) heldRecords.delete(id);
  }
  await writes.settled();
  await deleteAccountRows(vaultStores.ratchetSessions, userId);
}

/** Seals the sessions that older versions stored in the clear; answers how many there were. */
export function protectLegacySessions(): Promise<number> {
  return sealAllLegacyRows(legacySessions);
}
