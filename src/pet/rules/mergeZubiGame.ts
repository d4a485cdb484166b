import {
  MOST_CHATS,
  MOST_CLAIMED_DAYS,
  MOST_MESSAGES,
  startOfRow,
  type ZubiGameRecord,
} from './gameRecord';
import { questFlags } from './quests';

const ascending = (a: number, b: number) => a - b;

/** How many claims of the other device this record has not counted. What is older than its list, it may have. */
function uncounted(own: ZubiGameRecord, other: ZubiGameRecord): number {
  const [oldest = Number.POSITIVE_INFINITY] = own.claimedDays;
  const isListWhole = own.claimedDays.length >= own.completedDays;
  return other.claimedDays.filter(
    (day) => !own.claimedDays.includes(day) && (isListWhole || day > oldest),
  ).length;
}

function mergeStreaks(
  records: readonly ZubiGameRecord[],
  claimedDays: readonly number[],
  lastClaimDay: number,
): number {
  const first = startOfRow(claimedDays, lastClaimDay);
  const row = lastClaimDay + 1 - first;
  // A row that fills the whole list began before it; how long ago, only the records know.
  if (first > (claimedDays[0] ?? first)) return row;
  const known = records
    .filter((record) => record.lastClaimDay >= first - 1 && record.streak > 0)
    .map((record) => record.streak + lastClaimDay - record.lastClaimDay);
  return Math.max(row, ...known);
}

/** What two devices of an account have done, the same whichever of them asks: else both would upload for ever. */
export function mergeZubiGame(local: ZubiGameRecord, server: ZubiGameRecord): ZubiGameRecord {
  const both = [local, server] as const;
  const day = Math.max(local.day, server.day);
  const current = both.filter((record) => record.day === day);
  const mergeIds = (list: 'messageIds' | 'chatIds', most: number) =>
    [...new Set(current.flatMap((record) => record[list]))].sort().slice(0, most);

  const allDays = [...new Set(both.flatMap(({ claimedDays }) => claimedDays))].sort(ascending);
  const claimedDays = allDays.slice(-MOST_CLAIMED_DAYS);
  const lastClaimDay = Math.max(local.lastClaimDay, server.lastClaimDay);
  const streak = mergeStreaks(both, claimedDays, lastClaimDay);

  const merged: ZubiGameRecord = {
    ...local,
    day,
    completedDays: Math.max(
      allDays.length,
      local.completedDays + uncounted(local, server),
      server.completedDays + uncounted(server, local),
    ),
    streak: day - lastClaimDay > 1 ? 0 : streak,
    bestStreak: Math.max(local.bestStreak, server.bestStreak, streak),
    lastClaimDay,
    claimedDays,
    messageIds: mergeIds('messageIds', MOST_MESSAGES),
    chatIds: mergeIds('chatIds', MOST_CHATS),
  };
  for (const flag of Object.values(questFlags)) {
    merged[flag] = current.some((record) => record[flag]);
  }
  return merged;
}
