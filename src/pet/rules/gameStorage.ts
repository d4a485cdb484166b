import { sendPageEvent } from '@/lib/pageEvents';
import { accountScopedKey } from '@/preferences/localState';
import {
  applyZubiEvent,
  newZubiGame,
  readZubiGame,
  type ZubiGameEvent,
  type ZubiGameRecord,
} from './gameRecord';
import { zubiDayNumber } from './stages';

type AccountId = number | null | undefined;

export const zubiGameKey = (userId: number): string =>
  accountScopedKey('osmire.zubi.game.v1', userId);

/** A new record when there is none, or none that can be read. */
export function loadZubiGame(userId: AccountId, time = Date.now()): ZubiGameRecord {
  try {
    const stored = userId ? localStorage.getItem(zubiGameKey(userId)) : null;
    const record = stored === null ? null : readZubiGame(JSON.parse(stored), time);
    if (record !== null) return record;
  } catch {
    // The next write replaces what is broken.
  }
  return newZubiGame(zubiDayNumber(time));
}

/** Throws where nothing can be stored. */
export function storeZubiGame(userId: number, game: ZubiGameRecord): void {
  localStorage.setItem(zubiGameKey(userId), JSON.stringify(game));
}

/** `saved` tells whether the record is stored, also when the event has changed nothing. */
export function recordZubiGameEvent(
  userId: AccountId,
  event: ZubiGameEvent,
  time = Date.now(),
): { game: ZubiGameRecord; saved: boolean } {
  const before = loadZubiGame(userId, time);
  if (!userId) return { game: before, saved: false };
  const game = applyZubiEvent(before, event);
  try {
    storeZubiGame(userId, game);
  } catch {
    return { game, saved: false };
  }
  sendPageEvent('osmire:zubi-progress');
  return { game, saved: true };
}
