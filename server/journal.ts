import { defineTable, type Index } from './tables.ts';
import type { World } from './world.ts';

export interface JournalChange {
  /** For example "message.created". */
  eventType: string;
  /** `message`, `message_reaction`, `message_receipt`, `user` or another kind. */
  entityType: string;
  entityId: string | number;
  /** Without a `dialogId`, clients read everything again. */
  payload: { dialogId?: number; messageId?: number; [field: string]: unknown };
}

interface JournalRow extends JournalChange {
  userIds: number[];
}

const journalTable = defineTable<JournalRow>('journal');
const byUser: Index<JournalRow> = (row) => row.userIds;

export interface JournalEvent extends JournalChange {
  sequence: number;
}

function toEvent({ userIds: _, ...change }: JournalRow, sequence: number): JournalEvent {
  return { sequence, ...change };
}

/** Records a change for every account that it concerns, and tells their open sockets. */
export function addToJournal(
  world: World,
  userIds: Iterable<number>,
  { eventType, entityType, entityId, payload }: JournalChange,
): void {
  const table = world.table(journalTable);
  const row = { eventType, entityType, entityId, payload, userIds: [...new Set(userIds)] };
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
