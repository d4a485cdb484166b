import { isRecord } from '@/lib/isRecord';
import {
  type FlagQuestId,
  type QuestRecord,
  questFlags,
  questTarget,
  zubiAdventure,
} from './quests';
import { zubiDayNumber } from './stages';

/** What an account has won, and what was done on the current day. */
export interface ZubiGameRecord extends QuestRecord {
  /** Days claimed in a row, up to `lastClaimDay`. */
  streak: number;
  bestStreak: number;
  /** In ascending order, the last hundred. */
  claimedDays: number[];
}

export type ZubiGameEvent =
  { type: 'message' | 'chat'; id: string } | { type: 'claim' | FlagQuestId };

export const MOST_CLAIMED_DAYS = 100;
export const MOST_MESSAGES = 6;
export const MOST_CHATS = 4;
const LONGEST_ID = 160;
/** More than anybody lives. A received count near the largest safe number would outgrow it, and no record be left. */
const MOST_DAYS = 100_000;

const flags = Object.values(questFlags);

const nothingDone = () => ({
  messageIds: [],
  chatIds: [],
  ...(Object.fromEntries(flags.map((flag) => [flag, false])) as Record<
    (typeof flags)[number],
    boolean
  >),
});

export const newZubiGame = (day: number): ZubiGameRecord => ({
  day,
  completedDays: 0,
  streak: 0,
  bestStreak: 0,
  lastClaimDay: -1,
  claimedDays: [],
  ...nothingDone(),
});

/** The first day of the unbroken row of claimed days that ends at `last`; the day after it when there is none. */
export function startOfRow(claimedDays: readonly number[], last: number): number {
  const claimed = new Set(claimedDays);
  let first = last + 1;
  while (claimed.has(first - 1)) first -= 1;
  return first;
}

/** Begins a new day once it has come. A clock that was set back does not bring back an old one. */
function rollOver(record: ZubiGameRecord, today: number): ZubiGameRecord {
  const day = Math.max(record.day, today);
  return {
    ...record,
    streak: day - record.lastClaimDay > 1 ? 0 : record.streak,
    ...(day > record.day && { day, ...nothingDone() }),
  };
}

/**
 * A device whose clock is a year ahead would leave all others without an adventure until then. Tomorrow may be true:
 * it has come already further east.
 */
function withoutFuture(record: ZubiGameRecord, today: number): ZubiGameRecord {
  const tomorrow = today + 1;
  const claimedDays = record.claimedDays.filter((day) => day <= tomorrow);
  const kept = { ...record, claimedDays };
  if (record.lastClaimDay > tomorrow) {
    kept.lastClaimDay = claimedDays.at(-1) ?? -1;
    kept.streak = kept.lastClaimDay + 1 - startOfRow(claimedDays, kept.lastClaimDay);
  }
  // Never before the last day that was won: its adventure could be won again, and after each sync once more.
  const day = Math.max(record.day > tomorrow ? today : record.day, kept.lastClaimDay);
  return day === record.day ? kept : { ...kept, day, ...nothingDone() };
}

function readDays(stored: readonly unknown[]): number[] {
  const days = stored.filter((day): day is number => Number.isSafeInteger(day));
  return [...new Set(days)].sort((a, b) => a - b).slice(-MOST_CLAIMED_DAYS);
}

function readIds(stored: unknown, most: number): string[] {
  if (!Array.isArray(stored)) return [];
  const ids = stored.filter((id) => typeof id === 'string').map((id) => id.slice(0, LONGEST_ID));
  return [...new Set(ids)].slice(0, most);
}

/** A stored or received record as of this time; null when it cannot be one. */
export function readZubiGame(stored: unknown, time: number): ZubiGameRecord | null {
  if (!isRecord(stored)) return null;
  const { day, completedDays, streak, bestStreak, lastClaimDay } = stored;
  const numbers = { day, completedDays, streak, bestStreak, lastClaimDay };
  const isSound =
    Object.values(numbers).every(Number.isSafeInteger) &&
    [completedDays, streak, bestStreak].every((count) => Number(count) >= 0) &&
    Array.isArray(stored.messageIds) &&
    Array.isArray(stored.claimedDays);
  if (!isSound) return null;
  const today = zubiDayNumber(time);
  const record: ZubiGameRecord = {
    ...newZubiGame(today),
    ...(numbers as Record<keyof typeof numbers, number>),
    claimedDays: readDays(stored.claimedDays as unknown[]),
    messageIds: readIds(stored.messageIds, MOST_MESSAGES),
    chatIds: readIds(stored.chatIds, MOST_CHATS),
  };
  for (const count of ['completedDays', 'streak', 'bestStreak'] as const) {
    record[count] = Math.min(record[count], MOST_DAYS);
  }
  for (const flag of flags) record[flag] = stored[flag] === true;
  return rollOver(withoutFuture(record, today), today);
}

function claim(record: ZubiGameRecord): ZubiGameRecord {
  if (!zubiAdventure(record).ready) return record;
  const { day } = record;
  const streak = record.lastClaimDay === day - 1 ? record.streak + 1 : 1;
  return {
    ...record,
    completedDays: record.completedDays + 1,
    streak,
    bestStreak: Math.max(streak, record.bestStreak),
    lastClaimDay: day,
    claimedDays: [...record.claimedDays, day].slice(-MOST_CLAIMED_DAYS),
  };
}

function count(
  record: ZubiGameRecord,
  list: 'messageIds' | 'chatIds',
  target: number,
  fullId: string,
): ZubiGameRecord {
  const id = fullId.slice(0, LONGEST_ID);
  const ids = record[list];
  if (id === '' || ids.includes(id) || ids.length >= target) return record;
  return { ...record, [list]: [...ids, id] };
}

/** The record itself when the event changes nothing, as every event does once the day has been claimed. */
export function applyZubiEvent(record: ZubiGameRecord, event: ZubiGameEvent): ZubiGameRecord {
  if (record.lastClaimDay === record.day) return record;
  switch (event.type) {
    case 'message':
      return count(record, 'messageIds', questTarget('messages', record.day), event.id);
    case 'chat':
      return count(record, 'chatIds', questTarget('chat', record.day), event.id);
    case 'claim':
      return claim(record);
    default:
      return { ...record, [questFlags[event.type]]: true };
  }
}
