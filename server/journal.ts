import type { JournalChange, JournalEvent } from '../src/contract/journal.ts';
import { defineTable, type Index } from './tables.ts';
import type { World } from './world.ts';

type JournalRow = JournalChange & { userIds: number[] };

const journalTable = defineTable<JournalRow>('journal');
const byUser: Index<JournalRow> = (row) => row.userIds;

function toEvent({ userIds: _, ...change }: JournalRow, sequence: number): JournalEvent {
  return { sequence, ...change };
}

/** Records a change for every account that it concerns, and tells their open sockets. */
export function addToJournal(world: World, userIds: Iterable<number>, change: JournalChange): void {
  const table = world.table(journalTable);
  const row = { ...change, userIds: [...new Set(userIds)] };
  table.set(table.nextId(), row);
  for (const userId of row.userIds) {
    if (!world.hub.isOnline(userId)) continue;
    world.hub.toUser(userId, 'sync_event', toEvent(row, lastSequence(world, userId)));
  }
}

/** The account itself changed: for others its profile or its keys, for its own devices also its preferences. */
export function addUserChange(
  world: World,
  userId: number,
  audience: Iterable<number> = [userId],
): void {
  addToJournal(world, audience, {
    eventType: 'user.updated',
    entityType: 'user',
    entityId: userId,
    payload: {},
  });
}

/** No entry is ever removed, so the place in an account's list is its number, without gaps. */
export function lastSequence(world: World, userId: number): number {
  return world.table(journalTable).where(byUser, userId).length;
}

export function journalAfter(
  world: World,
  userId: number,
  after: number,
  limit: number,
): JournalEvent[] {
  return world
    .table(journalTable)
    .where(byUser, userId)
    .slice(after, after + limit)
    .map((row, place) => toEvent(row, after + place + 1));
}
