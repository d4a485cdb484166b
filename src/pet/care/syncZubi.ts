import { clockAhead } from '@/api/serverTime';
import { isRecord } from '@/lib/isRecord';
import { newZubiGame, readZubiGame, type ZubiGameRecord } from '@/pet/rules/gameRecord';
import { loadZubiGame, storeZubiGame } from '@/pet/rules/gameStorage';
import { mergeZubiGame } from '@/pet/rules/mergeZubiGame';
import { zubiDayNumber } from '@/pet/rules/stages';
import { getPreferences, updatePreferences } from '@/preferences/preferencesApi';
import { currentSession } from '@/session/session';
import { byOtherClock, readReceivedZubi, type ZubiPetRecord } from './petRecord';
import { loadZubiPet, mergeZubiPet } from './petStorage';

/** What the preferences of an account keep of its pet. */
interface ZubiServerCopy {
  game: ZubiGameRecord;
  pet: ZubiPetRecord;
  updatedAt: number;
}

const localCopy = (userId: number): ZubiServerCopy => ({
  game: loadZubiGame(userId),
  pet: loadZubiPet(userId),
  updatedAt: Date.now(),
});

/** Whether the fields of `record` are in `known` already, whatever else that has and in whatever order. */
function isKnown(record: object, known: unknown): boolean {
  return (
    isRecord(known) &&
    Object.entries(record).every(
      ([field, value]) => JSON.stringify(known[field]) === JSON.stringify(value),
    )
  );
}

/**
 * How often the same is sent again after another device has overwritten it: devices whose clocks are days apart never
 * agree, and would answer each other for as long as both are open.
 */
const MOST_UPLOADS = 3;
let sent = { copy: '', times: 0 };

async function upload(userId: number, copy: Partial<ZubiServerCopy>): Promise<void> {
  const content = JSON.stringify([userId, copy]);
  const times = content === sent.copy ? sent.times : 0;
  if (times === MOST_UPLOADS) return;
  await updatePreferences({ zubi: { ...copy, updatedAt: Date.now() } });
  sent = { copy: content, times: times + 1 };
}

async function syncNow(userId: number): Promise<ZubiServerCopy> {
  const session = currentSession(userId);
  if (session === null) return localCopy(userId);
  const { zubi } = await getPreferences();
  if (session.ended.aborted) return localCopy(userId);

  const time = Date.now();
  // Begun anew like the own one: a day that has passed since is no news.
  const known = readZubiGame(zubi?.game, time) ?? newZubiGame(zubiDayNumber(time));
  const game = mergeZubiGame(loadZubiGame(userId, time), known);
  storeZubiGame(userId, game);
  const ahead = clockAhead();
  const received = zubi?.pet && byOtherClock(zubi.pet, ahead);
  const merged = mergeZubiPet(userId, readReceivedZubi(received, time), time);
  const pet = merged ? byOtherClock(merged, -ahead) : undefined;

  // Every upload wakes all devices of the account.
  const hasNews = !isKnown(game, known) || (pet !== undefined && !isKnown(pet, zubi?.pet));
  if (hasNews) await upload(userId, { game, pet });
  return { ...localCopy(userId), game };
}

let last: Promise<unknown> = Promise.resolve();
let waiting: { userId: number; result: Promise<ZubiServerCopy> } | null = null;

/** One after the other. One that has not begun yet serves everybody who asks meanwhile. */
export function syncZubi(userId: number): Promise<ZubiServerCopy> {
  if (waiting?.userId === userId) return waiting.result;
  const begin = () => {
    if (waiting?.result === result) waiting = null;
    return syncNow(userId);
  };
  const result: Promise<ZubiServerCopy> = last.then(begin, begin);
  waiting = { userId, result };
  last = result;
  return result;
}

export function scheduleZubiSync(userId: number | null | undefined): void {
  // What did not get through goes with the next one.
  if (userId) syncZubi(userId).catch(() => undefined);
}
