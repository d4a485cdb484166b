/*
 * Checks the rules of the game without a screen: day numbers, quests, stages, events, reading a
 * stored record and merging two devices. Records are plain values, made from a new one with a few
 * changes and passed through the functions. Fixed day numbers such as 100 are used where the clock
 * plays no part; `readZubiGame` compares with a given time, so its tests count from today.
 */
import { expect, test } from 'vitest';
import {
  applyZubiEvent,
  newZubiGame,
  readZubiGame,
  type ZubiGameEvent,
  type ZubiGameRecord,
} from './gameRecord';
import { mergeZubiGame } from './mergeZubiGame';
import { questsOfDay, questTarget, zubiAdventure } from './quests';
import { zubiDayNumber, zubiStageFor } from './stages';

/**
 * Months count from 0, so 9 is October. Noon keeps well away from both midnights. The result is
 * day 20000.
 */
const friday = zubiDayNumber(new Date(2024, 9, 4, 12).getTime());
const record = (changes: Partial<ZubiGameRecord> = {}) => ({ ...newZubiGame(100), ...changes });
/**
 * Passes the record through the events in order. When none changes anything, the very object given
 * comes back, which `toBe` relies on below.
 */
const apply = (start: ZubiGameRecord, ...events: ZubiGameEvent[]) =>
  events.reduce(applyZubiEvent, start);

test('a day begins at local midnight', () => {
  expect(zubiDayNumber(new Date(2024, 9, 4, 23, 59, 59).getTime())).toBe(friday);
  expect(zubiDayNumber(new Date(2024, 9, 5, 0, 0, 0).getTime())).toBe(friday + 1);
  // A day number times the length of a day, read as UTC, gives the weekday of the local date: 5 is
  // Friday.
  expect(new Date(friday * 86_400_000).getUTCDay()).toBe(5);
});

// Each row has the day, its quests and its target of messages. The last row is day 20000 - 24000 =
// -4000, a multiple of twelve days earlier, with the same quests: the choice must also work for
// negative numbers, where `%` gives a negative remainder.
test.each([
  [friday, ['messages', 'pet', 'echo', 'story'], 3],
  [friday + 1, ['feed', 'orbit', 'explore', 'chat'], 3],
  [friday + 2, ['peek', 'story', 'messages', 'rest'], 4],
  [friday + 3, ['explore', 'chat', 'pet', 'bloom'], 4],
  [friday - 12 * 2000, ['messages', 'pet', 'echo', 'story'], 3],
])('day %i has its quests', (day, quests, messages) => {
  expect(questsOfDay(day)).toEqual(quests);
  expect(questTarget('messages', day)).toBe(messages);
});

// 99 days are still Old; it is the hundredth that brings Mythic.
test.each([
  [0, 'Egg'],
  [2, 'Newborn'],
  [9, 'Kid'],
  [29, 'Teen'],
  [59, 'Young'],
  [99, 'Old'],
  [250, 'Mythic'],
])('after %i days the pet is at the stage %s', (days, name) => {
  expect(zubiStageFor(days).name).toBe(name);
});

test('a message counts once, up to the target of the day, and no longer than an id may be', () => {
  const day = 102;
  const say = (id: string): ZubiGameEvent => ({ type: 'message', id });
  // The second 'a' and the empty id are ignored, and 200 letters are cut to 160. Six different ids
  // remain, of which the target lets in the first ones.
  const ids = apply(
    record({ day }),
    say('a'),
    say('a'),
    say(''),
    say('b'.repeat(200)),
    ...['c', 'd', 'e', 'f'].map(say),
  ).messageIds;
  expect(ids).toHaveLength(questTarget('messages', day));
  expect(ids.slice(0, 2)).toEqual(['a', 'b'.repeat(160)]);
});

test('a day is claimed once, when all is done, and takes nothing more afterwards', () => {
  // The day before was claimed, so this claim goes on with the row: 4 becomes 5. A gap would start
  // again at 1.
  const start = record({ day: friday, lastClaimDay: friday - 1, streak: 4, completedDays: 9 });
  expect(apply(start, { type: 'claim' })).toBe(start);
  const done = apply(
    start,
    ...['1', '2', '3'].map((id): ZubiGameEvent => ({ type: 'message', id })),
    { type: 'pet' },
    { type: 'echo' },
    { type: 'story' },
  );
  expect(zubiAdventure(done)).toMatchObject({ ready: true, claimed: false, number: 10 });
  const claimed = apply(done, { type: 'claim' });
  expect(claimed).toMatchObject({ completedDays: 10, streak: 5, bestStreak: 5 });
  // The number stays at 10: before the claim it is one more than the 9 completed days, afterwards
  // it is the 10 themselves.
  expect(zubiAdventure(claimed)).toMatchObject({ claimed: true, number: 10 });
  expect(apply(claimed, { type: 'claim' }, { type: 'feed' })).toBe(claimed);
});

const today = zubiDayNumber();
/**
 * Readable as it stands, so that in the tests below one broken field alone decides.
 */
const sound = { ...newZubiGame(today), completedDays: 3, claimedDays: [today - 2, today - 1] };

// JSON writes NaN and Infinity as null, so a number can come back that way.
test.each([
  ['a number that became null', { streak: null }],
  ['a negative count', { completedDays: -1 }],
  ['a day in words', { day: 'today' }],
  ['no list of days', { claimedDays: undefined }],
])('%s makes no record', (_, broken) => {
  expect(readZubiGame({ ...sound, ...broken }, Date.now())).toBeNull();
});

test('a clock that was a year ahead leaves the growth, and nothing of its days', () => {
  const year = today + 365;
  const stored = {
    ...sound,
    day: year,
    completedDays: 4,
    lastClaimDay: year,
    streak: 1,
    claimedDays: [...sound.claimedDays, year],
    fed: true,
  };
  // The far day leaves the list, whose last is now yesterday. The row is counted again from the
  // list: the day before yesterday and yesterday make 2. `completedDays` stays at 4, and the new
  // day starts with nothing done.
  expect(readZubiGame(stored, Date.now())).toMatchObject({
    day: today,
    completedDays: 4,
    lastClaimDay: today - 1,
    streak: 2,
    claimedDays: sound.claimedDays,
    fed: false,
  });
});

test('a clock that was set back keeps the day and what was done on it', () => {
  const stored = { ...sound, fed: true };
  // Seen from yesterday, the stored day is tomorrow, which is still accepted as true.
  const yesterday = Date.now() - 86_400_000;
  expect(readZubiGame(stored, yesterday)).toMatchObject({ day: today, fed: true });
});

/**
 * Both ends are included: -100 to 97 are 198 days.
 */
const days = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, at) => from + at);
/**
 * Counts the whole list but keeps its last hundred days, as a long-used record does.
 */
const claimed = (list: number[], changes: Partial<ZubiGameRecord> = {}) =>
  record({
    completedDays: list.length,
    claimedDays: list.slice(-100),
    lastClaimDay: list.at(-1) ?? -1,
    ...changes,
  });

// In the full-list row each device has won 199 days and lists the last hundred. Each finds one day
// of the other that it has not counted: 199 + 1 = 200. The merged list is one unbroken row from 0
// to 99, so the streak comes from the records: 199 up to day 98, and one more up to 99.
test.each<[string, ZubiGameRecord, ZubiGameRecord, Partial<ZubiGameRecord>]>([
  [
    'what was done on the same day adds up',
    record({ fed: true, messageIds: ['2', '1'] }),
    record({ story: true, messageIds: ['3', '1'] }),
    { fed: true, story: true, messageIds: ['1', '2', '3'] },
  ],
  [
    'an older day is over',
    record({ day: 99, fed: true, chatIds: ['7'] }),
    record({ petted: true }),
    { day: 100, fed: false, petted: true, chatIds: [] },
  ],
  [
    'days won apart are both won',
    claimed([97, 98], { streak: 2 }),
    claimed([97, 99], { streak: 1 }),
    { completedDays: 3, claimedDays: [97, 98, 99], streak: 3, bestStreak: 3, lastClaimDay: 99 },
  ],
  [
    'also when the list has long been full',
    claimed([...days(-100, 97), 98], { streak: 199 }),
    claimed([...days(-100, 97), 99], { streak: 1 }),
    { completedDays: 200, claimedDays: days(0, 99), streak: 200 },
  ],
  [
    'a row ends with a missed day',
    claimed([90, 91], { streak: 0, bestStreak: 2 }),
    claimed([90, 91, 97], { streak: 0, bestStreak: 2 }),
    { completedDays: 3, streak: 0, bestStreak: 2 },
  ],
  [
    'a record without its list keeps what it has counted',
    record({ completedDays: 12, streak: 2, lastClaimDay: 98 }),
    record({ completedDays: 15, streak: 5, lastClaimDay: 99 }),
    { completedDays: 15, streak: 5, lastClaimDay: 99 },
  ],
])('of two devices: %s', (_, one, other, expected) => {
  const merged = mergeZubiGame(one, other);
  expect(merged).toMatchObject(expected);
  // Compares whole records, so fields that a row does not name must agree too.
  expect(mergeZubiGame(other, one)).toEqual(merged);
  // Else both would send for ever.
  expect(mergeZubiGame(merged, other)).toEqual(merged);
  expect(mergeZubiGame(merged, one)).toEqual(merged);
});
