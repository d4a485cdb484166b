import '@/app/liveFeatures';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JournalEvent } from '@/contract/journal';
import { toCurrentUser } from '@/contract/users';
import { readSyncCursor, writeSyncCursor } from '@/messaging/store/syncCursor';
import { useAuthStore } from '@/session/authStore';
import { addTestMessages, createTestChannel } from '@/testing/conversations';
import { openOtherTab } from '@/testing/otherTab';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { applySyncEvents } from './applySyncEvents';
import {
  type ApplyEvents,
  applyLiveSyncEvent,
  drainSyncJournal,
  ensureSyncCursor,
} from './syncJournal';

let userId: number;
const applied: number[] = [];
const stored = () => localStorage.getItem(`osmire.sync.cursor.v1.${userId}`);

const apply: ApplyEvents = async (events, onApplied) => {
  for (const event of events) {
    applied.push(event.sequence);
    onApplied(event);
  }
};
const eventNumber = (sequence: number): JournalEvent => ({
  sequence,
  eventType: 'message.created',
  entityType: 'message',
  entityId: 1,
  payload: {},
});

beforeEach(async () => {
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  userId = user.id;
  applied.length = 0;
});

afterEach(() => vi.restoreAllMocks());

test('live events are applied once, and a gap is filled from the server first', async () => {
  const channel = await createTestChannel([userId]);
  const start = await ensureSyncCursor(userId);
  await addTestMessages(channel, userId, ['a', 'b', 'c']);
  for (const distance of [1, 1, 3, 2]) {
    await applyLiveSyncEvent(userId, eventNumber(start + distance), apply);
  }
  expect(applied).toEqual([start + 1, start + 2, start + 3]);
  expect(stored()).toBe(String(start + 3));
});

test('without a cursor, or with a damaged one, a live event tells where the journal is', async () => {
  localStorage.setItem(`osmire.sync.cursor.v1.${userId}`, '-5');
  await applyLiveSyncEvent(userId, eventNumber(57), apply);
  expect([applied, stored()]).toEqual([[57], '57']);
  const invalid = applyLiveSyncEvent(userId, eventNumber(0), apply);
  await expect(invalid).rejects.toThrow('Invalid synchronization event sequence');
});

test('what could not be applied is read again', async () => {
  const channel = await createTestChannel([userId]);
  const start = await ensureSyncCursor(userId);
  await addTestMessages(channel, userId, ['a', 'b', 'c']);
  const failing = drainSyncJournal(userId, async ([first], onApplied) => {
    if (first) onApplied(first);
    throw new Error('No connection');
  });
  await expect(failing).rejects.toThrow('No connection');
  expect(readSyncCursor(userId)).toBe(start + 1);
  await drainSyncJournal(userId, apply);
  expect(applied).toEqual([start + 2, start + 3]);
});

test('events that only a newer release understands hold up nothing', async () => {
  const events = [
    { ...eventNumber(1), entityType: 'hologram', payload: null },
    { ...eventNumber(2), entityType: 'message_receipt', payload: undefined },
    { ...eventNumber(3), eventType: 'explore.purged', payload: { postIds: 7 } },
  ];
  await applySyncEvents(events as JournalEvent[], ({ sequence }) => applied.push(sequence));
  expect(applied).toEqual([1, 2, 3]);
});

test('answers for another account, or without an end, change nothing', async () => {
  const { user: other } = await controlServer({
    account: { username: `o${crypto.randomUUID().slice(0, 8)}`, password: 'open sesame 12' },
  });
  const foreign = ensureSyncCursor(userId);
  await expect(foreign).rejects.toThrow('Synchronization identity mismatch');
  expect([other?.id === userId, stored()]).toEqual([false, null]);

  writeSyncCursor(userId, 4);
  vi.spyOn(window, 'fetch').mockImplementation(async () =>
    Response.json({ events: [eventNumber(4)], hasMore: true }),
  );
  const endless = drainSyncJournal(userId, apply);
  await expect(endless).rejects.toThrow('Synchronization cursor made no progress');
  expect([applied, stored()]).toEqual([[], '4']);
});

test('tabs judge events by themselves, and storage keeps the larger cursor', async () => {
  writeSyncCursor(userId, 10);
  const tab = openOtherTab();
  const other = await tab.load<typeof import('@/messaging/store/syncCursor')>(
    '/src/messaging/store/syncCursor.ts',
  );
  expect(other.readSyncCursor(userId)).toBe(10);
  other.writeSyncCursor(userId, 15);
  expect([readSyncCursor(userId), stored()]).toEqual([10, '15']);
  writeSyncCursor(userId, 11);
  expect([other.readSyncCursor(userId), stored()]).toEqual([15, '15']);
  tab.close();
});
