/*
 * Plays two devices of one account in a single page and checks that their pet and game records
 * come together through syncZubi. Only one device is present at a time: take swaps its entries in
 * and out of localStorage, while the server side is shared. The date is faked for the page and,
 * separately, for the Date header of responses, so a test can let a device's clock run wrong. Each
 * test begins at local noon with a new account and the phone present.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { countMessageForZubi, setZubiMessageRecorder } from '@/messaging/outbox/zubiCounter';
import { getPreferences, updatePreferences } from '@/preferences/preferencesApi';
import { useAuthStore } from '@/session/authStore';
import { holdRequests, requestLog } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { needsAt } from './care/petRecord';
import { applyZubiCare, loadZubiPet, renameZubi } from './care/petStorage';
import { scheduleZubiSync, syncZubi } from './care/syncZubi';
import { recordZubiActivity } from './recordActivity';
import { newZubiGame, type ZubiGameEvent } from './rules/gameRecord';
import { loadZubiGame, recordZubiGameEvent } from './rules/gameStorage';
import { zubiAdventure } from './rules/quests';
import { zubiDayNumber, zubiStageFor } from './rules/stages';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

let userId = 0;
/** What each device of the account has stored; this page is one of them at a time. */
const stored = new Map<string, [string, string][]>();
let present = 'phone';

/**
 * The present device is put away before the other is brought in, so taking the one already present
 * changes nothing. A device that was never here starts with no records at all.
 */
function take(device: string): void {
  const own = Object.entries(localStorage).filter(([key]) => key.startsWith('osmire.zubi.'));
  stored.set(present, own);
  for (const [key] of own) localStorage.removeItem(key);
  for (const [key, value] of stored.get(device) ?? []) localStorage.setItem(key, value);
  present = device;
}

/**
 * Counts from the start of the log, so tests compare it with an earlier reading.
 */
const uploads = () => requestLog.filter((line) => line === 'PUT /api/user/preferences').length;

/** What the server takes for the time. */
let serverTime = 0;
/**
 * Kept from before the spy: calling the method by its name inside the mock would call the mock
 * again, without end.
 */
const headerOf = Headers.prototype.get;
vi.spyOn(Headers.prototype, 'get').mockImplementation(function (this: Headers, name) {
  return name === 'Date' ? new Date(serverTime).toUTCString() : headerOf.call(this, name);
});

/** Of this device alone. */
const setOwnClock = (time: number) => vi.setSystemTime(time);
/**
 * Moves server and device together. Tests of a wrong clock follow it with setOwnClock, or use that
 * alone.
 */
function setClock(time: number): void {
  serverTime = time;
  setOwnClock(time);
}

beforeEach(async () => {
  // Timeouts stay real, so waiting code still goes on, while the date stands still until a test
  // moves it.
  vi.useFakeTimers({ toFake: ['Date'] });
  const noon = new Date();
  noon.setHours(12, 0, 0, 0);
  setClock(noon.getTime());
  ({ id: userId } = await signInNewAccount());
  stored.clear();
  present = 'phone';
});

afterEach(() => vi.useRealTimers());

/** Everything that today asks for, and the reward. */
function haveAdventure(): void {
  // Ids run from 1 to the target because a repeated id would count once only. The other quests
  // have a target of 1 and get a single event, whose type is the quest's own id.
  for (const { id, target } of zubiAdventure(loadZubiGame(userId)).quests) {
    for (let time = 1; time <= target; time += 1) {
      const event = {
        messages: { type: 'message', id: `${time}` },
        chat: { type: 'chat', id: `${time}` },
      };
      const isCounted = id === 'messages' || id === 'chat';
      recordZubiGameEvent(userId, (isCounted ? event[id] : { type: id }) as ZubiGameEvent);
    }
  }
  // Comes last, when the events above have completed the quests.
  recordZubiGameEvent(userId, { type: 'claim' });
}

test('a hundred days on two devices, often without network and far away from home', async () => {
  const start = Date.now();
  const won = new Set<number>();
  const stages = new Set<string>();
  // Counts days won, not rounds, because two rounds can meet on one date: round 43 is 20.9 hours
  // past its noon, at 08:54 of the next day, and round 44 is 2.9 hours before its own, at 09:06 of
  // that same day.
  for (let day = 0; won.size < 100; day += 1) {
    // Nine hours to the east, then home again; up to midnight, and from its first minute.
    const zone = day > 40 && day < 60 ? 9 * HOUR : 0;
    const moment = [0, 11.9 * HOUR, -11.9 * HOUR][day % 3] ?? 0;
    setClock(start + day * DAY + moment + zone);
    // One day without any visit, so the run of days has a gap.
    if (day === 20) continue;
    // Every fifth day both devices win the same day, which must count once. On the others only one
    // plays, and as syncs come every fourth day, each holds days that the other has not heard of.
    const devices = day % 5 === 0 ? ['phone', 'laptop'] : [day % 7 < 3 ? 'phone' : 'laptop'];
    for (const device of devices) {
      take(device);
      haveAdventure();
      const { lastClaimDay, completedDays } = loadZubiGame(userId);
      won.add(lastClaimDay);
      stages.add(zubiStageFor(completedDays).name);
      if (day % 4 === 0) await syncZubi(userId);
    }
  }

  const records = [];
  // The phone goes twice: its first sync cannot know what the laptop has still to bring, so only
  // the last two records are compared.
  for (const device of ['phone', 'laptop', 'phone']) {
    take(device);
    records.push((await syncZubi(userId)).game);
  }
  const [, laptop, phone] = records;
  expect(phone).toEqual(laptop);
  expect(phone).toMatchObject({ completedDays: 100, claimedDays: [...won].sort((a, b) => a - b) });
  stages.add(zubiStageFor(phone?.completedDays ?? 0).name);
  // A set keeps the order of arrival, so this also checks that no stage comes too early. Egg is
  // missing because stages are read after a claim, with at least one completed day.
  expect([...stages]).toEqual(['Newborn', 'Kid', 'Teen', 'Young', 'Old', 'Mythic']);

  // Both devices agree by now, so further syncs may read but not upload.
  const before = uploads();
  for (const device of ['laptop', 'phone']) {
    take(device);
    await syncZubi(userId);
  }
  // Midnight is no news either.
  setClock(Date.now() + DAY);
  await syncZubi(userId);
  expect(uploads()).toBe(before);
});

test('a new device takes over the pet, with the care that it had before it knew', async () => {
  renameZubi(userId, '  Luna of the very long moonlit night ');
  applyZubiCare(userId, 'feed');
  await syncZubi(userId);
  // The name loses its outer spaces and is cut to 24 characters.
  expect(loadZubiPet(userId)).toMatchObject({ name: 'Luna of the very long mo', hunger: 90 });

  setClock(Date.now() + 20 * HOUR);
  take('laptop');
  // Before its first sync the laptop has a pet of its own with the default name, which must not
  // replace the chosen one.
  expect(loadZubiPet(userId).name).toBe('Zubi');
  applyZubiCare(userId, 'pet');
  await syncZubi(userId);
  // 90 less 14 for the hours; the joy of a stroke on top of what was left.
  expect(loadZubiPet(userId)).toMatchObject({ name: 'Luna of the very long mo', hunger: 76 });

  take('phone');
  await syncZubi(userId);
  expect(loadZubiPet(userId)).toMatchObject({ hunger: 76, joy: 79 });
});

// The laptop's name is an hour older than the phone's care. Were the later record taken whole, the
// name would be lost, so name and care have to be merged apart.
test('neither the last care nor a new name is lost between devices', async () => {
  applyZubiCare(userId, 'play');
  await syncZubi(userId);
  take('laptop');
  await syncZubi(userId);
  setClock(Date.now() + HOUR);
  renameZubi(userId, 'Mah');
  setClock(Date.now() + HOUR);
  take('phone');
  applyZubiCare(userId, 'rest');
  for (const device of ['phone', 'laptop', 'phone']) {
    take(device);
    await syncZubi(userId);
    // Not checked in the phone's first turn, when the new name has not yet left the laptop.
    if (device === 'laptop')
      expect(loadZubiPet(userId)).toMatchObject({ name: 'Mah', energy: 100 });
  }
  expect(loadZubiPet(userId)).toMatchObject({ name: 'Mah', energy: 100 });
});

test('a device whose clock is hours ahead takes nothing back that was given elsewhere since', async () => {
  const now = Date.now();
  setOwnClock(now + 5 * HOUR);
  renameZubi(userId, 'Luna');
  await syncZubi(userId);
  take('laptop');
  setClock(now + HOUR);
  await syncZubi(userId);
  // The phone's clock said five hours later, but the stamp is held to a millisecond past the
  // server's time. Otherwise the laptop's changes, made at one hour, would look older than the
  // phone's and lose.
  expect(loadZubiPet(userId)).toMatchObject({ name: 'Luna', lastCareAt: now + 1 });
  renameZubi(userId, 'Mah');
  applyZubiCare(userId, 'rest');
  await syncZubi(userId);
  take('phone');
  // The server stays at one hour, so the phone is still five hours ahead when it hears of the
  // changes.
  setOwnClock(now + 6 * HOUR);
  await syncZubi(userId);
  expect(loadZubiPet(userId)).toMatchObject({ name: 'Mah', energy: 100 });
});

test('the pet gets hungry however often somebody looks, and looking uploads nothing', async () => {
  applyZubiCare(userId, 'feed');
  await syncZubi(userId);
  const before = uploads();
  for (let look = 0; look < 30; look += 1) {
    setClock(Date.now() + HOUR / 3);
    await syncZubi(userId);
  }
  // Thirty looks, 20 minutes apart, make 10 hours. At 0.7 an hour, the rate of the 14 lost in 20
  // hours above, 90 falls to 83. One look costs less than a quarter of a point, which rounding at
  // each sync would swallow.
  expect(needsAt(loadZubiPet(userId), Date.now()).hunger).toBe(83);
  expect(uploads()).toBe(before);
});

test('a visit with a clock that is a year ahead stops nobody', async () => {
  haveAdventure();
  await syncZubi(userId);
  const now = Date.now();
  take('laptop');
  setOwnClock(now + 365 * DAY);
  haveAdventure();
  applyZubiCare(userId, 'feed');
  await syncZubi(userId);

  setClock(now + DAY);
  take('phone');
  await syncZubi(userId);
  // The day a year ahead is in the shared record by now, yet it must not become the present day
  // here.
  expect(loadZubiGame(userId).day).toBe(zubiDayNumber());
  applyZubiCare(userId, 'rest');
  haveAdventure();
  await syncZubi(userId);
  // Three days are won: the first, the one a year ahead and this one. Only the first and this one
  // follow each other, hence a streak of 2.
  expect(loadZubiGame(userId)).toMatchObject({ completedDays: 3, streak: 2 });
  const { zubi } = await getPreferences();
  expect(zubi).toMatchObject({ pet: { lastCareAt: Date.now() } });

  // Its own record is put right as well once its clock is.
  take('laptop');
  await syncZubi(userId);
  expect(loadZubiGame(userId)).toMatchObject({ day: zubiDayNumber(), completedDays: 3 });
});

test('after a clock that was two days ahead, no day is won twice', async () => {
  const now = Date.now();
  for (const ahead of [1, 2]) {
    setClock(now + ahead * DAY);
    haveAdventure();
  }
  await syncZubi(userId);
  setClock(now);
  for (let round = 0; round < 3; round += 1) {
    haveAdventure();
    await syncZubi(userId);
  }
  // Both wins lie ahead of the date that the clock returns to. Claims on that earlier date add
  // nothing, however often they are tried.
  expect(loadZubiGame(userId).completedDays).toBe(2);
});

test('devices whose clocks stay apart do not answer each other for ever', async () => {
  recordZubiGameEvent(userId, { type: 'feed' });
  const other = { ...newZubiGame(zubiDayNumber() - 30), fed: true };
  const before = uploads();
  for (let round = 0; round < 9; round += 1) {
    await updatePreferences({ zubi: { game: other } });
    await syncZubi(userId);
  }
  // The nine uploads are the test's own, by updatePreferences. Of the nine syncs only three answer
  // the stale record, so two such devices fall silent.
  expect(uploads() - before - 9).toBe(3);
  // Something new to tell is uploaded again, even after the answers have stopped.
  recordZubiGameEvent(userId, { type: 'rest' });
  await syncZubi(userId);
  expect((await getPreferences()).zubi?.game).toMatchObject({ fed: true, rested: true });
});

test('a broken copy at the server takes nothing away', async () => {
  haveAdventure();
  renameZubi(userId, 'Mah');
  // Whole but for the streak: the 40 days beside it must not be taken over either.
  const broken = { ...newZubiGame(zubiDayNumber()), completedDays: 40, streak: null };
  await updatePreferences({ zubi: { game: broken, pet: { name: 'Zubi', lastCareAt: null } } });
  await syncZubi(userId);
  expect(loadZubiGame(userId).completedDays).toBe(1);
  expect(loadZubiPet(userId).name).toBe('Mah');
  const { zubi } = await getPreferences();
  expect(zubi).toMatchObject({ game: loadZubiGame(userId), pet: { name: 'Mah' } });

  // Every field has the right type here, but the count leaves no room to add to and the days are
  // unsorted and doubled. The merged list comes out sorted and without doubles, and the next day
  // can still be won.
  const endless = { ...loadZubiGame(userId), completedDays: Number.MAX_SAFE_INTEGER };
  await updatePreferences({ zubi: { game: { ...endless, claimedDays: [5, 3, 3] } } });
  await syncZubi(userId);
  setClock(Date.now() + DAY);
  haveAdventure();
  expect(loadZubiGame(userId)).toMatchObject({
    claimedDays: [3, 5, zubiDayNumber() - 1, zubiDayNumber()],
  });
});

test('one waiting sync serves all who ask, and none goes on for an account that has left', async () => {
  const release = holdRequests('/api/user/preferences');
  const begun = syncZubi(userId);
  // The first sync now hangs in its read, so everything recorded below arrives while it is under
  // way.
  await vi.waitFor(() => expect(requestLog.at(-1)).toBe('GET /api/user/preferences'));
  const asked = requestLog.length;
  for (let chat = 1; chat < 9; chat += 1) recordZubiActivity({ type: 'chat', id: `${chat}` });
  release();
  await begun;
  await syncZubi(userId);
  const after = requestLog.slice(asked).filter((line) => line.endsWith('/api/user/preferences'));
  // Eight activities with a read and an upload each would make sixteen requests.
  expect(after.length).toBeLessThanOrEqual(4);

  const releaseAgain = holdRequests('/api/user/preferences');
  recordZubiGameEvent(userId, { type: 'feed' });
  const before = uploads();
  const late = syncZubi(userId);
  await vi.waitFor(() => expect(requestLog.at(-1)).toBe('GET /api/user/preferences'));
  // Signs out while the read is still held. The sync then ends with the local game, which has the
  // feeding, but sends no upload.
  useAuthStore.getState().setUnauthenticated();
  releaseAgain();
  expect((await late).game.fed).toBe(true);
  expect(uploads()).toBe(before);
  scheduleZubiSync(null);
});

test('a message that was sent before the game had loaded counts, and counts once', () => {
  setZubiMessageRecorder(null);
  countMessageForZubi(userId, 71);
  countMessageForZubi(userId, 71);
  setZubiMessageRecorder(recordZubiGameEvent);
  // The id was counted while no recorder was set and is handed over later, so this third call must
  // find it already there.
  countMessageForZubi(userId, 71);
  expect(loadZubiGame(userId).messageIds).toEqual(['71']);
});
