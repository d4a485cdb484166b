/*
 * Plays two sides of one account against each other: the stores of this device and the preferences
 * that a test server keeps. Before a test a new account is registered and signed in, so no stamp
 * or list of an earlier one counts for it. A test usually puts values on both sides, starts
 * keepers such as `keepAppearance`, and polls until the sides agree. What is set before a keeper
 * starts is the state it finds; what is set afterwards is a change it has to send.
 * `receiveSettings` hands in news from the server directly, which makes stale or invented answers
 * possible.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useThemeStore } from '@/appearance/themeStore';
import type { Preferences } from '@/contract/preferences';
import { toCurrentUser } from '@/contract/users';
import { sendPageEvent } from '@/lib/pageEvents';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { accountScopedKey } from '@/preferences/localState';
import { getPreferences, updatePreferences } from '@/preferences/preferencesApi';
import { useAuthStore } from '@/session/authStore';
import { requestLog, whenQuiet } from '@/testing/network';
import { openOtherTab } from '@/testing/otherTab';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { applyAccountSettings, keepAccountSettings } from './accountSettings';
import {
  applyAppearanceSnapshot,
  buildAppearanceSnapshot,
  keepAppearance,
} from './appearanceSettings';
import { keepHiddenMessages } from './hiddenMessages';
import { receiveSettings } from './keepInStep';
import { keepNotificationSettings } from './notificationSettings';

let userId: number;
/**
 * Keepers go on watching the stores until they are stopped, so a test puts their stop functions
 * here, in the order in which they must run.
 */
const stops: (() => void)[] = [];
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const theme = useThemeStore;
const prefs = useChatPrefsStore;
/**
 * Number-like keys of an object come in ascending order, so the lists compare equal whatever was
 * muted first.
 */
const mutedHere = () => Object.keys(prefs.getState().muted).map(Number);
/**
 * Without stored notifications this gives undefined, which does not equal an empty list. Polling
 * for `[]` therefore waits until a first list has reached the server.
 */
const mutedThere = async () => (await getPreferences()).notifications?.mutedDialogIds;

beforeEach(async () => {
  const user = toCurrentUser(await registerTestAccount());
  userId = user.id;
  useAuthStore.getState().setAuthenticated(user);
  theme.getState().reset();
});

// Real timers come back first, in case a test failed while they were faked. `splice(0)` empties
// the list as it hands it over, so no keeper is stopped twice.
afterEach(async () => {
  vi.useRealTimers();
  for (const stop of stops.splice(0)) stop();
  await controlServer({ clear: true });
});

/**
 * A function, because `userId` has its value only once `beforeEach` has run.
 */
const stampKey = () => accountScopedKey('osmire.appearance.updatedAt', userId);

// The columns are the stamp here, the stamp on the server, the mode expected here and there, and
// the stamp kept at the end. The greater stamp wins: 500 beats 400 and brings light, 600 beats 500
// and sends amoled. Equal stamps move nothing, so the modes may differ. After a push the server's
// answer may replace the stamp, hence any number.
test.each([
  ['a new device takes the look of the account', 0, 500, 'light', 'light', 500],
  ['an older look gives way', 400, 500, 'light', 'light', 500],
  ['a newer one goes to the server', 600, 500, 'amoled', 'amoled', expect.any(Number)],
  ['of the same age, both stay', 500, 500, 'amoled', 'light', 500],
])('%s', async (_, ownStamp, serverStamp, expectedHere, expectedThere, expectedStamp) => {
  await updatePreferences({ appearance: { mode: 'light', updatedAt: serverStamp } });
  // Chosen before the keeper watches, so it is not noted as a change. Otherwise it would get the
  // present time as its stamp and beat 500 in each row.
  theme.getState().setMode('amoled');
  if (ownStamp) localStorage.setItem(stampKey(), String(ownStamp));
  stops.push(keepAppearance(userId));
  const looks = async () => [theme.getState().mode, (await getPreferences()).appearance?.mode];
  await expect.poll(looks).toEqual([expectedHere, expectedThere]);
  // Nothing comes after it.
  await wait(900);
  // The 900 ms outlast the push delay of 600 ms in `keepLatest`, so a needless push would have
  // shown by now.
  expect(await looks()).toEqual([expectedHere, expectedThere]);
  expect(Number(localStorage.getItem(stampKey()))).toEqual(expectedStamp);
});

test('what is changed while the server is asked is newer than its answer', async () => {
  // The server's stamp lies a minute ahead, so by time alone light would win over what is chosen
  // below.
  await updatePreferences({ appearance: { mode: 'light', updatedAt: Date.now() + 60_000 } });
  // Holds the keeper's first answer back for 200 ms, which leaves room to change the mode while it
  // is on its way.
  await controlServer({
    fault: { path: '/api/user/preferences', times: 1, kind: 'delay', ms: 200 },
  });
  stops.push(keepAppearance(userId));
  theme.getState().setMode('amoled');
  const there = async () => (await getPreferences()).appearance?.mode;
  await expect.poll(there).toBe('amoled');
  expect(theme.getState().mode).toBe('amoled');
});

test('neither opening a device nor hiding a message makes its settings newer than those of another', async () => {
  // Both sides carry 500. A start that counted as a change would lift `updatedAt` above it.
  await updatePreferences({ chat: { enterSends: false, updatedAt: 500 }, ai: { updatedAt: 500 } });
  localStorage.setItem(accountScopedKey('osmire.accountSettings.updatedAt', userId), '500');
  stops.push(keepAccountSettings(userId), keepHiddenMessages());
  await whenQuiet();
  useHiddenMessagesStore.getState().hide(7);
  const there = async () => (await getPreferences()).chat;
  await expect.poll(there).toMatchObject({ hiddenMessageIds: [7], updatedAt: 500 });

  // A real choice does raise the stamp, and the push must carry the hidden message along with it.
  prefs.getState().setEnterSends(true);
  await expect.poll(there).toMatchObject({ enterSends: true, hiddenMessageIds: [7] });
  expect((await there())?.updatedAt).toBeGreaterThan(500);
});

test('only usable values change the look, and the own picture stays behind it', () => {
  const { getState } = theme;
  // A blob URL means nothing outside the page that made it, so the snapshot names another
  // background and leaves the picture out.
  getState().setCustomBg('blob:own');
  const { appearance } = buildAppearanceSnapshot(7);
  expect(appearance).toMatchObject({ background: 'mono', updatedAt: 7 });
  expect(appearance).not.toHaveProperty('customBg');
  applyAppearanceSnapshot({
    mode: 'sepia',
    textScale: 'xl',
    bubbleRadius: 9,
    background: 'aurora',
    privacyScreen: 'yes',
  });
  // Of the values sent, only `xl` arrives as it was. An unknown mode and a privacy screen that is
  // no boolean change nothing, and the radius of 9 ends as 1.6.
  expect(getState()).toMatchObject({
    mode: 'system',
    textScale: 'xl',
    bubbleRadius: 1.6,
    background: 'custom',
    customBg: 'blob:own',
  });
  expect(prefs.getState().privacyScreen).toBe(false);
});

test('muted conversations follow the account, and quick changes are not undone by their echo', async () => {
  await updatePreferences({
    notifications: { mutedDialogIds: [1], updatedAt: 1 },
    chat: { archivedDialogIds: [2], updatedAt: 1 },
  });
  stops.push(keepNotificationSettings(userId));
  await expect.poll(mutedHere).toEqual([1]);
  expect(prefs.getState().archived).toEqual({ 2: true });

  // This answer still lists only 1. Taken as it is after the next line, it would undo the mute of
  // 3 before that was sent.
  const before = await getPreferences();
  prefs.getState().toggleMute(3);
  receiveSettings(before);
  prefs.getState().toggleMute(4);
  await expect.poll(mutedThere).toEqual([1, 3, 4]);
  expect(mutedHere()).toEqual([1, 3, 4]);

  await wait(50);
  // The server never had this list. If the device sent back what it receives, 5 would turn up
  // there within the wait.
  receiveSettings({ notifications: { mutedDialogIds: [5] } });
  await wait(500);
  expect([mutedHere(), await mutedThere()]).toEqual([[5], [1, 3, 4]]);
});

test('a device with a wrong clock keeps all of them quiet for as long as it was asked to', async () => {
  const DAY = 86_400_000;
  // This one is a day behind.
  await controlServer({ moveClock: DAY });
  // Only an answer given after the clock has moved can show this device how far the two clocks are
  // apart.
  await getPreferences();
  stops.push(keepNotificationSettings(userId), keepAppearance(userId));
  prefs.getState().setDnd(1);
  theme.getState().setMode('amoled');
  const until = prefs.getState().dndUntil ?? 0;
  const stored = async () => {
    const { notifications, appearance } = await getPreferences();
    // A stamp in server time lies about a day ahead of this clock, one in local time about at it.
    // Half a day tells them apart without depending on how long the test takes.
    return [notifications?.dndUntil, Number(appearance?.updatedAt) > Date.now() + DAY / 2];
  };
  await expect.poll(stored).toEqual([until + DAY, true]);
  // On the way back the day is taken off again: `until + DAY` there is `until` here.
  receiveSettings(await getPreferences());
  expect(prefs.getState().dndUntil).toBe(until);
  // Turns the clock back and asks once more, so that the difference learnt here does not reach
  // into later tests.
  await controlServer({ moveClock: -DAY });
  await getPreferences();
});

test('a mute that could not reach the server is not undone by what the server has', async () => {
  stops.push(keepNotificationSettings(userId));
  await expect.poll(mutedThere).toEqual([]);
  const before = await getPreferences();
  await controlServer({
    fault: { path: '/api/user/preferences', times: 1, kind: 'refuse', status: 503 },
  });
  // Faked before the mute, so that the timers it starts can be moved by hand. `shouldAdvanceTime`
  // lets them run on with real time as well, so waiting elsewhere does not hang.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  prefs.getState().toggleMute(3);
  await vi.advanceTimersByTimeAsync(350);
  await whenQuiet();
  // The push has been refused by now, and the old answer knows nothing of 3. The mute must count
  // as unsent until a later attempt succeeds.
  receiveSettings(before);
  await vi.advanceTimersByTimeAsync(30_000);
  vi.useRealTimers();
  await expect.poll(mutedThere).toEqual([3]);
  expect(mutedHere()).toEqual([3]);
});

test('a look that was chosen without a connection leaves with the next one, unless another device has chosen since', async () => {
  stops.push(keepAppearance(userId));
  await whenQuiet();
  const path = '/api/user/preferences';
  const chooseOffline = async (mode: 'amoled' | 'dark') => {
    await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 503 } });
    // Waiting for the log to grow proves that the change has tried to leave and used up the fault.
    // `whenQuiet` alone could return before the push begins.
    const before = requestLog.length;
    theme.getState().setMode(mode);
    await expect.poll(() => requestLog.length).toBeGreaterThan(before);
    await whenQuiet();
  };
  const there = async () => (await getPreferences()).appearance?.mode;
  await chooseOffline('amoled');
  sendPageEvent('osmire:connected');
  await expect.poll(there).toBe('amoled');

  await chooseOffline('dark');
  // Stamped a second ahead, so this choice is later than dark. On reconnecting, the device has to
  // take light over instead of sending its own.
  await updatePreferences({ appearance: { mode: 'light', updatedAt: Date.now() + 1000 } });
  sendPageEvent('osmire:connected');
  await expect.poll(() => theme.getState().mode).toBe('light');
  expect(await there()).toBe('light');
});

test('what two devices mute, archive or release stays so on both', async () => {
  await updatePreferences({
    notifications: { mutedDialogIds: [1, 2], previews: true, updatedAt: 1 },
    chat: { archivedDialogIds: [5], updatedAt: 1 },
  });
  stops.push(keepNotificationSettings(userId));
  await expect.poll(mutedHere).toEqual([1, 2]);
  // The news of it are still on their way.
  await updatePreferences({
    notifications: { mutedDialogIds: [2, 3], previews: false, updatedAt: Date.now() + 60_000 },
  });
  // This device still goes by 1 and 2 as muted and 5 as archived, so the second call releases 2.
  prefs.getState().toggleArchive(6);
  prefs.getState().toggleMute(2);
  const there = async () => {
    const { notifications, chat } = await getPreferences();
    return [notifications?.mutedDialogIds, notifications?.previews, chat?.archivedDialogIds];
  };
  // Conversations are merged one by one: the server's 2 and 3 lose the 2 released here, and 1
  // stays released as the other device wanted. Previews were not touched here, so the server's
  // value holds.
  await expect.poll(there).toEqual([[3], false, [5, 6]]);
  await expect.poll(mutedHere).toEqual([3]);
  expect(prefs.getState()).toMatchObject({ notifPreviews: false, archived: { 5: true, 6: true } });
});

test('what was changed just before the page closed still reaches the account', async () => {
  const keep = [keepNotificationSettings, keepAppearance];
  const first = keep.map((each) => each(userId));
  await expect.poll(mutedThere).toEqual([]);
  prefs.getState().toggleMute(3);
  theme.getState().setMode('amoled');
  // No wait lies between the changes and this, so no delayed push can have started.
  for (const stop of first) stop();

  stops.push(...keep.map((each) => each(userId)));
  await expect.poll(mutedThere).toEqual([3]);
  await expect.poll(async () => (await getPreferences()).appearance?.mode).toBe('amoled');
  expect([mutedHere(), theme.getState().mode]).toEqual([[3], 'amoled']);
});

test('settings that are changed in two tabs add up, and the tabs look the same', async () => {
  const tab = openOtherTab();
  const [device, appearance, themes] = await Promise.all([
    tab.load<typeof import('@/testing/device')>('/src/testing/device.ts'),
    tab.load<typeof import('./appearanceSettings')>('/src/preferences/sync/appearanceSettings.ts'),
    tab.load<typeof import('@/appearance/themeStore')>('/src/appearance/themeStore.ts'),
  ]);
  // The other tab has modules, and so stores, of its own; it must be signed in separately.
  const { user } = useAuthStore.getState();
  if (user) device.signIn(user);
  // The tab closes last, after the keeper that runs in it has stopped.
  stops.push(keepAppearance(userId), appearance.keepAppearance(userId), tab.close);
  const other = themes.useThemeStore;
  await wait(200);

  const pushes = () => requestLog.filter((line) => line === 'PUT /api/user/preferences').length;
  const before = pushes();
  theme.getState().setMode('amoled');
  await expect.poll(() => other.getState().mode).toBe('amoled');
  other.getState().setFont('serif');
  const look = { mode: 'amoled', font: 'serif' };
  await expect.poll(async () => (await getPreferences()).appearance).toMatchObject(look);
  expect([theme.getState(), other.getState()]).toMatchObject([look, look]);
  await wait(700);
  // Both tabs end up with both changes, yet a single request may carry them.
  expect(pushes() - before).toBe(1);
});

test('hidden messages add up, whatever is newer', async () => {
  const { hide, clear } = useHiddenMessagesStore.getState();
  // The store outlives a test and may still hold ids hidden earlier.
  clear();
  hide(1);
  // With 900 against 800 the settings here win, but hidden ids are joined whichever side is newer.
  localStorage.setItem(accountScopedKey('osmire.accountSettings.updatedAt', userId), '900');
  const theirs: Preferences = {
    chat: { hiddenMessageIds: [2], enterSends: true, updatedAt: 800 },
    ai: { tone: 'formal', updatedAt: 800 },
  };
  await updatePreferences(theirs);
  stops.push(keepAccountSettings(userId), keepHiddenMessages());
  const hiddenThere = async () => (await getPreferences()).chat?.hiddenMessageIds;
  await expect.poll(hiddenThere).toEqual([1, 2]);
  expect(prefs.getState().enterSends).toBe(false);
  expect(useAiSettingsStore.getState().tone).toBe('myTone');
});

test('a choice that has not left its device yet outlives what another one archives', async () => {
  // Archiving has raised the chat stamp to 900 while that of `ai` stayed at 500. The choice made
  // here at 600 must win, so the chat stamp alone cannot decide.
  await updatePreferences({
    chat: { archivedDialogIds: [3], enterSends: false, updatedAt: 900 },
    ai: { tone: 'formal', updatedAt: 500 },
  });
  prefs.getState().setEnterSends(true);
  localStorage.setItem(accountScopedKey('osmire.accountSettings.updatedAt', userId), '600');
  stops.push(keepAccountSettings(userId));
  await expect.poll(async () => (await getPreferences()).chat?.enterSends).toBe(true);
  expect(prefs.getState().enterSends).toBe(true);
});

test('the account decides whether the assistant is on, unless somebody has turned it off here', () => {
  const { getState, getInitialState, setState } = useAiSettingsStore;
  const off: Preferences = { ai: { enabled: false, level: 9, backend: 'device' } };
  // The account's flag outweighs `enabled: false`, and the level of 9 ends as 3. Without the flag,
  // the next call takes `enabled` as it comes.
  applyAccountSettings({ ...off, osmireAiAccount: true });
  expect(getState()).toMatchObject({ enabled: true, level: 3, backend: 'device' });
  applyAccountSettings(off);
  expect(getState().enabled).toBe(false);
  const on: Preferences = { ai: { enabled: true } };
  applyAccountSettings(on);
  expect(getState().enabled).toBe(true);
  // What somebody has turned off here, they turn on here.
  getState().setEnabled(false);
  applyAccountSettings(on);
  expect(getState().enabled).toBe(false);
  setState(getInitialState());
});
