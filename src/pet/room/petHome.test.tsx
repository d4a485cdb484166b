/*
 * Drives the pet's room in a browser, against a server that can be told to refuse requests. Before
 * each test a new account is signed in; a test that needs a certain day writes it to storage,
 * opens the view and uses it by pointer or keyboard. Results are checked on the screen and, where
 * progress matters, by reading the stored records back. Changed viewport, font size, spies and
 * clock are put back afterwards, because the tests share one page.
 */
import '@/appearance/styles.css';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sendPageEvent } from '@/lib/pageEvents';
import { newZubiPet } from '@/pet/care/petRecord';
import { loadZubiPet } from '@/pet/care/petStorage';
import { petGames } from '@/pet/games/gameCatalogue';
import { applyZubiEvent, newZubiGame, type ZubiGameRecord } from '@/pet/rules/gameRecord';
import { loadZubiGame, storeZubiGame, zubiGameKey } from '@/pet/rules/gameStorage';
import { questFlags } from '@/pet/rules/quests';
import { zubiDayNumber } from '@/pet/rules/stages';
import { updatePreferences } from '@/preferences/preferencesApi';
import { findBarriers } from '@/testing/findBarriers';
import { findCutOff } from '@/testing/findCutOff';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ZubiPetView } from './ZubiPetView';

/**
 * Set before each test. Storage keys carry this id, so a new account does not meet the game of an
 * earlier test.
 */
let userId = 0;
/**
 * Names given as strings must match whole: without `exact`, 'Rest' would also find 'Resting…'.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

beforeEach(async () => {
  document.documentElement.dataset.motion = 'off';
  ({ id: userId } = await signInNewAccount());
});

afterEach(() => {
  // Done here rather than in the tests, so that a failed one does not leave a broken `setItem` or
  // a fixed `Math.random` behind.
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * Does not wait for the pet, so a test can also look at the screen that comes before it.
 */
const open = () =>
  render(
    <MemoryRouter>
      <main className="detail-pane">
        <ZubiPetView />
      </main>
    </MemoryRouter>,
  );

/**
 * A new account has to wait for its first sync before the room appears; the heading tells that it
 * has.
 */
async function show() {
  await open();
  await expect.element(page.getByRole('heading', { name: /^Home, with/ })).toBeVisible();
}

/** A day on which only the reward is missing. */
const finishedDay = (changes: Partial<ZubiGameRecord> = {}): ZubiGameRecord => ({
  ...newZubiGame(zubiDayNumber()),
  messageIds: ['1', '2', '3', '4'],
  chatIds: ['1', '2'],
  ...(Object.fromEntries(Object.values(questFlags).map((flag) => [flag, true])) as object),
  ...changes,
});

test('everyone can use the home of the pet and its games', { timeout: 60_000 }, async () => {
  await show();
  expect(await findBarriers()).toEqual([]);
  await button('Play').click();
  expect(await findBarriers()).toEqual([]);
  for (const { title } of petGames) {
    await page
      .getByRole('button', { name: new RegExp(`${title}.*\\.$`) })
      .last()
      .click();
    // Waiting for the focus also makes sure that the game is open before it is searched for
    // barriers.
    await expect.element(page.getByRole('heading', { name: title })).toHaveFocus();
    expect(await findBarriers()).toEqual([]);
    await button(`Close ${title}`).click();
  }
  await button('Close meadow games').click();
  await expect.element(button('Play')).toHaveFocus();
});

test('large letters find room on the narrowest phone', async () => {
  const root = document.documentElement;
  // Copied before the change, as `window` gives the new size afterwards.
  const { innerWidth, innerHeight } = window;
  await page.viewport(320, 700);
  root.style.fontSize = '200%';
  try {
    await show();
    expect(findCutOff()).toEqual([]);
    await button('Play').click();
    expect(findCutOff()).toEqual([]);
    for (const { title } of petGames) {
      await page
        .getByRole('button', { name: new RegExp(`${title}.*\\.$`) })
        .last()
        .click();
      expect(findCutOff()).toEqual([]);
      await button(`Close ${title}`).click();
    }
  } finally {
    // An empty value removes the inline size, so that later tests get normal letters even if this
    // one fails.
    root.style.fontSize = '';
    await page.viewport(innerWidth, innerHeight);
  }
});

test('the keyboard stays on the board while it is locked', async () => {
  // Nothing is shuffled: heart, star, moon, star, moon, heart would be as good.
  vi.spyOn(Math, 'random').mockReturnValue(0.999);
  await show();
  await button('Play').click();
  await page
    .getByRole('button', { name: /Star Pairs/ })
    .last()
    .click();
  // The second Tab reaches card 1 and Enter turns it; the third Tab and the last Enter turn card
  // 2. The two do not match, which locks the board for a moment.
  for (const key of ['{Tab}', '{Tab}', '{Enter}', '{Tab}', '{Enter}'])
    await userEvent.keyboard(key);
  const second = button('Card 2: moon');
  await expect.element(second).toHaveFocus();
  // `aria-disabled` leaves the button focusable. A real `disabled` could drop the focus, and the
  // next Tab would not go on from card 2.
  await expect.element(second).toHaveAttribute('aria-disabled', 'true');
  // Card 3 takes the focus but not the Enter: it is still face down below, and the count stays at
  // one move.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(button('Card 3: face down')).toHaveFocus();
  await expect.element(button('Card 2: face down')).toBeVisible();
  await expect.element(page.getByText('1 / 8 moves')).toBeVisible();
});

test('a rest takes three seconds, in which the pet is left alone', async () => {
  await show();
  await button('Rest').click();
  for (const name of ['Resting…', 'Feed', 'Pet Zubi', 'Serve a berry treat']) {
    await expect.element(button(name)).toHaveAttribute('aria-disabled', 'true');
  }
  await expect.element(button('Play')).not.toHaveAttribute('aria-disabled');
  // The quest counts at the end of the rest, not at the press.
  expect(loadZubiGame(userId).rested).toBe(false);
  // The timer is a real one of 3000 ms, so the poll needs more time than that.
  await expect.poll(() => loadZubiGame(userId).rested, { timeout: 6000 }).toBe(true);
  // Needs no poll: quest and care are stored in the same run of the timer, one directly after the
  // other.
  expect(loadZubiPet(userId).energy).toBe(100);
  await expect.element(button('Rest')).not.toHaveAttribute('aria-disabled');
});

test('the last quest of a day may be done in another tab, and day 100 is Mythic', async () => {
  // Emptied lists and three open care flags leave something to do: each of the four days listed in
  // adventure.test.ts asks for at least one of them.
  storeZubiGame(
    userId,
    finishedDay({
      completedDays: 99,
      messageIds: [],
      chatIds: [],
      fed: false,
      petted: false,
      rested: false,
    }),
  );
  await show();
  await expect.element(button('Finish all 4 quests')).toHaveAttribute('aria-disabled', 'true');
  storeZubiGame(userId, finishedDay({ completedDays: 99 }));
  // Browsers send `storage` to the other tabs, not to the one that wrote, so the event is made by
  // hand. Its key must be that of the account, or the room ignores it.
  window.dispatchEvent(new StorageEvent('storage', { key: zubiGameKey(userId) }));
  await button('Claim today’s reward').click();
  await expect
    .element(page.getByRole('status').getByText('Day 100! Your Mythic Zubi has awakened.'))
    .toBeVisible();
  await expect
    .element(page.getByRole('img', { name: 'Zubi at the mythic stage' }))
    .toBeInTheDocument();
  await expect.element(button('Reward collected')).toHaveFocus();
  expect(loadZubiGame(userId).completedDays).toBe(100);
  const claimed = loadZubiGame(userId);
  // `toBe` asks for the same object: a second claim must not even make a copy.
  expect(applyZubiEvent(claimed, { type: 'claim' })).toBe(claimed);
});

test('on a new device without a network, the pet comes with the connection', async () => {
  // Saved through the preferences and not in the pet's storage, so this device does not know the
  // pet yet.
  await updatePreferences({ zubi: { pet: { ...newZubiPet(Date.now()), name: 'Mah' } } });
  const path = '/api/user/preferences';
  // Refuses one request. The first sync fails and shows the waiting screen; the next one, after
  // the event below, gets through.
  await controlServer({ fault: { path, method: 'GET', kind: 'refuse', status: 503, times: 1 } });
  await open();
  await expect.element(page.getByText('Your pet comes with the connection')).toBeVisible();
  expect(await findBarriers()).toEqual([]);
  sendPageEvent('osmire:connected');
  await expect.element(button('Rename Mah')).toBeVisible();
});

test('a stage that is reached without network is seen all the same', async () => {
  storeZubiGame(userId, finishedDay());
  await show();
  // The claim takes `completedDays` from 0 to 1, which turns the egg into a newborn.
  await button('Claim today’s reward').click();
  const pet = page.getByRole('img', { name: 'Zubi at the newborn stage' });
  const seen = () => (pet.element() as HTMLImageElement).src;
  expect(seen()).toContain('newborn-hero');
  // Stands for a picture that could not be loaded: the small one takes its place until the
  // connection is back.
  pet.element().dispatchEvent(new Event('error'));
  await expect.poll(seen).toContain('newborn-thumb');
  sendPageEvent('osmire:connected');
  await expect.poll(seen).toContain('newborn-hero');
});

test('somebody is told when the device keeps nothing, and the pet is not fed', async () => {
  await show();
  // Put in place after the room is open, so that it is the feeding that fails and not the start.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await button('Feed').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Progress couldn’t be saved.');
  vi.restoreAllMocks();
  await button('Feed').click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  // The value after one feeding: the failed try ended before the pet's care was reached.
  expect(loadZubiPet(userId).hunger).toBe(90);
});

test('the day ends at local midnight', async () => {
  // Timers stay real, because rendering and the waiting of `expect.element` depend on them.
  vi.useFakeTimers({ toFake: ['Date'] });
  // `setHours` works in local time and returns a timestamp. Thirty seconds are left, shown rounded
  // up as one minute.
  vi.setSystemTime(new Date().setHours(23, 59, 30, 0));
  await show();
  await expect.element(page.getByText('Resets in 0h 1m')).toBeVisible();
});

test('a name is given with the keyboard, which goes on from there', async () => {
  await show();
  await button('Rename Zubi').click();
  // Nothing clicks or clears the field: it must have the focus already, and typing must replace
  // the old name.
  await userEvent.keyboard('Mah{Enter}');
  await expect.element(button('Rename Mah')).toHaveFocus();
  expect(loadZubiPet(userId).name).toBe('Mah');
});
