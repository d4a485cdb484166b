import { withCryptoLock } from '@/crypto/cryptoLock';
import type { RatchetState } from '@/crypto/protocol/direct/ratchet';
import { isRecord } from '@/lib/isRecord';
import { vaultStores, vaultTransaction } from '@/storage/localVault';
import { sealedStore } from '@/storage/sealedStore';
import { SharedWrites } from '@/storage/sharedWrites';

const KEPT_ARCHIVED_SESSIONS = 4;

/** A session that has been replaced, kept for messages that are still on their way. */
interface ArchivedSession {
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
  /** Own ratchet keys, newest first, that a copy of this device has gone on with: they seal nothing more here. */
  overtaken?: string[];
}

interface SessionRow {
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

const rowOf = ({ userId, peerUserId, createdAt, updatedAt }: SessionRecord): SessionRow => ({
  userId,
  peerUserId,
  createdAt,
  updatedAt,
});

const isSession = (value: unknown): value is SessionRecord =>
  isRecord(value) && typeof value.peerIdentityKey === 'string' && isRecord(value.state);

const sessions = sealedStore<SessionRow, SessionRecord, 'peerUserId', SessionRecord>({
  store: vaultStores.ratchetSessions,
  purpose: 'omr1-session',
  id: ({ userId, peerUserId }) => sessionId(userId, peerUserId),
  context: ({ userId, peerUserId }) => `account:${userId}\0peer:${peerUserId}`,
  isValid: (value, { userId, peerUserId }): value is SessionRecord =>
    isSession(value) &&
    value.id === sessionId(userId, peerUserId) &&
    value.userId === userId &&
    value.peerUserId === peerUserId,
  legacy: {
    subject: 'Legacy OMR1 session',
    isLegacy: isSession,
    read: (session) => ({ row: rowOf(session), value: session }),
  },
  errors: {
    misplaced: 'OMR1 session index binding is invalid',
    corrupt: 'Protected OMR1 session is corrupt',
    invalid: 'Protected OMR1 session binding is invalid',
  },
});

export async function loadSession(
  userId: number,
  peerUserId: number,
): Promise<SessionRecord | undefined> {
  const id = sessionId(userId, peerUserId);
  const held = heldRecords.get(id);
  if (held !== undefined) return held;
  const record = await sessions.read({ userId, peerUserId });
  if (record !== undefined) heldRecords.set(id, record);
  return record;
}

/** As it is stored, for whoever only looks: without the lock, and never to go on from. */
export function readStoredSession(
  userId: number,
  peerUserId: number,
): Promise<SessionRecord | undefined> {
  return sessions.read({ userId, peerUserId });
}

interface SessionWrite {
  record: SessionRecord;
  /** Whether a power cut may still undo it. */
  mayBeLost: boolean;
  /** What must be on the device before this step: the text that the step has opened. */
  after?: Promise<unknown>;
}

const writes = new SharedWrites<SessionWrite>(async (steps) => {
  const latest = new Map(steps.map(({ record }) => [record.id, record]));
  for (const { record, after } of steps) {
    await after?.catch(() => {
      // Without its text, the message needs the state that opens it once more. A later step may have sealed something.
      if (latest.get(record.id) === record) latest.delete(record.id);
    });
  }
  const rows = await Promise.all(
    [...latest.values()].map((record) => sessions.seal(rowOf(record), record)),
  );
  const durability = steps.every(({ mayBeLost }) => mayBeLost) ? 'default' : 'strict';
  await vaultTransaction(
    [vaultStores.ratchetSessions],
    'readwrite',
    (transaction) => {
      for (const row of rows) sessions.put(transaction, row);
      transaction.commit();
      return () => undefined;
    },
    { durability },
  );
});

/** With `mayBeLost`, a power cut may bring the state before back: nothing must have left by then. */
export function saveSession(
  record: SessionRecord,
  { mayBeLost = false, after }: Partial<Omit<SessionWrite, 'record'>> = {},
): Promise<void> {
  const saved = { ...record, updatedAt: Date.now() };
  // First of all: whatever follows under the same lock must not fall back to the state before.
  heldRecords.set(saved.id, saved);
  return writes.add({ record: saved, mayBeLost, after });
}

/**
 * For a session that has only received, once the text is stored. Should either write fail, the state before opens
 * the message again, so that nobody has to wait: many messages that arrive together share one write.
 */
export function saveSessionSoon(record: SessionRecord, after?: Promise<unknown>): void {
  saveSession(record, { mayBeLost: true, after }).catch(() => undefined);
}

export function archiveSession(
  newRecord: SessionRecord,
  replacedRecord: SessionRecord | undefined,
): SessionRecord {
  if (replacedRecord === undefined) return newRecord;
  const { peerIdentityKey, establishedFromEk, state, archived = [], overtaken } = replacedRecord;
  const replaced = { peerIdentityKey, establishedFromEk, state, archivedAt: Date.now() };
  const kept = [replaced, ...archived].slice(0, KEPT_ARCHIVED_SESSIONS);
  return { ...newRecord, overtaken, archived: kept };
}

export async function deleteSession(userId: number, peerUserId: number): Promise<void> {
  const id = sessionId(userId, peerUserId);
  heldRecords.delete(id);
  await writes.settled();
  await sessions.delete({ userId, peerUserId });
}

export async function deleteAccountSessions(userId: number): Promise<void> {
  for (const id of heldRecords.keys()) {
    if (id.startsWith(`${userId}:`)) heldRecords.delete(id);
  }
  await writes.settled();
  await sessions.deleteAll(userId);
}

/** Seals the sessions that older versions stored in the clear; answers how many there were. */
export function protectLegacySessions(): Promise<number> {
  return sessions.protectAll();
}
