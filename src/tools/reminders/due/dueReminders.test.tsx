/*
 * Runs the watcher of due reminders and its notice against a clock that the tests move. A "tab"
 * here is one more call of watchDueReminders in the same page: the tabs share one store and one
 * query cache, while each has its own turn and its own memory of what was told. A test makes
 * reminders, shifts the clock, wakes the tabs and polls the store or FakeNotification.shown. Looks
 * run asynchronously, so that something stays untold is checked after rested(). The last two tests
 * render the notice, which starts the watcher itself.
 */
import '@/appearance/styles.css';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { apiPatch } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import { shareVisibility } from '@/messaging/notifications/visiblePages';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { currentSession } from '@/session/session';
import { findBarriers } from '@/testing/findBarriers';
import { requestLog, whenQuiet } from '@/testing/network';
import { actAs, registerPerson } from '@/testing/people';
import { createReminder } from '@/tools/reminders/reminderService';
import { DueRemindersNotice } from './DueRemindersNotice';
import { dismissDueReminders, useDueReminders } from './dueRemindersStore';
import { watchDueReminders } from './watchDueReminders';

const prefs = useChatPrefsStore;

class FakeNotification {
  static permission = 'granted';
  static shown: string[] = [];
  constructor(title: string, { renotify }: { renotify?: boolean }) {
    // Without it, a second one is not heard.
    if (renotify || FakeNotification.shown.length === 0) FakeNotification.shown.push(title);
  }
  close() {
    FakeNotification.shown.pop();
  }
}

/**
 * Taken before a test spies on setTimeout: setTimer falls back to it and would otherwise call
 * itself.
 */
const wait = window.setTimeout.bind(window);
/** What becomes of a timer of so many milliseconds. */
const timers = new Map<number, (run: () => void) => number>();
/** How often a tab has looked, and then waited for the next time. */
let looks = 0;
/**
 * The watcher hands its function look itself to setTimeout after each look, so the name is what
 * gets counted. Wrapped in an arrow function it would leave the count at 0, and rested() would
 * never end. A handler in the table must return a number, or the real timer starts as well.
 */
function setTimer(run: () => void, ms = 0): number {
  if (run.name === 'look') looks += 1;
  return timers.get(ms)?.(run) ?? wait(run, ms);
}
/** Resolves when the tabs have looked since they were last woken, and have nothing more to do. */
async function rested(): Promise<void> {
  let seen: number;
  do {
    seen = looks;
    await whenQuiet();
  } while (looks === 0 || looks !== seen);
}

let tabs = new AbortController();
function openTab(): void {
  looks = 0;
  const session = currentSession();
  if (session === null) throw new Error('Nobody is signed in.');
  watchDueReminders(session, tabs.signal);
}
/**
 * Resetting the store with isSeen false notes nothing as told, so the next tab may tell the same
 * again. The new controller is needed because a watcher returns at once when its signal is already
 * aborted.
 */
function closeTabs(): void {
  tabs.abort();
  tabs = new AbortController();
  useDueReminders.setState({ due: [], isSeen: false });
}

const HOUR = 3_600_000;
const { now } = Date;
let later = 0;
const inTime = (ms: number) => new Date(Date.now() + ms).toISOString();
const make = (title: string) => createReminder({ title, dueAt: inTime(30_000) });
/** Before the list is read again by itself. */
function wake(after = 40_000): void {
  // The usual 40 s pass the 30 s of make() and the 10 s after which a list is read again before
  // telling, but not the minute or more of the regular refresh.
  later += after;
  looks = 0;
  document.dispatchEvent(new Event('visibilitychange'));
}
const told = () => useDueReminders.getState().due.map(({ title }) => title);

beforeEach(async () => {
  // What was told is stored, and turns are named, by user id, so a new person keeps one test out
  // of the next.
  await actAs(await registerPerson());
  queryClient.clear();
  prefs.setState(prefs.getInitialState());
  FakeNotification.shown = [];
  vi.stubGlobal('Notification', FakeNotification);
  later = 0;
  vi.spyOn(Date, 'now').mockImplementation(() => now() + later);
  timers.clear();
  vi.spyOn(window, 'setTimeout').mockImplementation(setTimer as typeof setTimeout);
});
afterEach(() => {
  closeTabs();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a reminder is told at its minute', async () => {
  openTab();
  // A whole second, 2 to 3 s ahead, because due times are compared in whole seconds: from 10.4 s
  // it is 13 s.
  const minute = Math.ceil(Date.now() / 1000 + 2) * 1000;
  await createReminder({ title: 'Buy gas', dueAt: new Date(minute).toISOString() });
  await expect.poll(told).toEqual(['Buy gas']);
  expect(Date.now()).toBeGreaterThanOrEqual(minute);
});

test('one of several tabs tells, and the next start tells again what nobody has seen', async () => {
  openTab();
  openTab();
  await make('Buy gas');
  wake();
  await expect.poll(told).toEqual(['Buy gas']);
  await rested();
  // Had both tabs told, the shared store would hold the title twice.
  expect(told()).toEqual(['Buy gas']);
  expect(FakeNotification.shown).toEqual([]);

  closeTabs();
  openTab();
  await expect.poll(told).toEqual(['Buy gas']);
  dismissDueReminders();

  closeTabs();
  later = 0;
  await make('Call Mina');
  // The clock moves on before a tab opens. A look at offset 0 would drop "Buy gas" from the memory
  // as not yet due, and it would be told again.
  later = HOUR;
  openTab();
  await expect.poll(told).toEqual(['Call Mina']);
});

test('a clock that was ahead has told too early, so it tells again', async () => {
  openTab();
  const dueAt = inTime(2 * HOUR);
  await createReminder({ title: 'Buy gas', dueAt });
  wake(3 * HOUR);
  await expect.poll(told).toEqual(['Buy gas']);
  dismissDueReminders();
  wake(-3 * HOUR);
  // This look has to happen while the clock is back: it forgets the due time that now lies two
  // hours ahead.
  await rested();
  expect(told()).toEqual([]);
  wake(3 * HOUR);
  await expect.poll(told).toEqual(['Buy gas']);
});

test('whoever leaves without having seen it is told by the system, and each time aloud', async () => {
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('visible');
  openTab();
  await make('Buy gas');
  wake();
  await expect.poll(told).toEqual(['Buy gas']);
  visibility.mockReturnValue('hidden');
  // The clock stands still; only the change of visibility is made known.
  wake(0);
  await expect.poll(() => FakeNotification.shown).toEqual(['Buy gas']);
  await make('Call Mina');
  wake();
  await expect.poll(() => FakeNotification.shown).toEqual(['Buy gas', '2 reminders are due']);
  closeTabs();
  visibility.mockReturnValue('visible');
  openTab();
  await rested();
  expect(told()).toEqual([]);
});

test('whoever changes tabs without having seen it is told in the other one', async () => {
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('visible');
  openTab();
  await make('Buy gas');
  wake();
  await expect.poll(told).toEqual(['Buy gas']);
  const change = new Promise<() => void>((resolve) => {
    // Holds the watcher in its pause before it tells by the system. The returned 1 passes for a
    // timer id, so no real timer starts.
    timers.set(500, (run) => {
      resolve(run);
      return 1;
    });
  });
  visibility.mockReturnValue('hidden');
  wake(0);
  const goOn = await change;
  visibility.mockReturnValue('visible');
  const other = new AbortController();
  shareVisibility(other.signal);
  visibility.mockReturnValue('hidden');
  goOn();
  await expect.poll(told).toEqual([]);
  other.abort();
  expect(FakeNotification.shown).toEqual([]);
});

test('what was done or snoozed on another device is not told', async () => {
  openTab();
  const [done, snoozed] = [await make('Buy gas'), await make('Call Mina')];
  await make('Go home');
  const dueAt = inTime(9 * HOUR);
  // The watcher learns of both changes by reading the list again before it tells.
  await apiPatch(`/api/reminders/${done.id}`, { status: 'completed', version: 1 });
  await apiPatch(`/api/reminders/${snoozed.id}`, { status: 'postponed', version: 1, dueAt });
  wake();
  await expect.poll(told).toEqual(['Go home']);
});

test('during "Do Not Disturb" it waits for the end', async () => {
  prefs.getState().setDnd(2);
  openTab();
  await make('Buy gas');
  wake();
  await rested();
  expect(told()).toEqual([]);
  wake(2 * HOUR);
  await expect.poll(told).toEqual(['Buy gas']);
});

test.for([
  [true, 'Buy gas', 'Buy gas'],
  [true, 'کارت 6037-9911-1234-5678', 'کارت \u20666037-9911-1234-5678\u2069'],
  [false, 'Buy gas', 'A reminder is due'],
] as const)(
  'a page that nobody sees tells by the system, with previews: %s, “%s”',
  async ([previews, written, title]) => {
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
    prefs.getState().setNotifPreviews(previews);
    openTab();
    await make(written);
    wake();
    await expect.poll(() => FakeNotification.shown).toEqual([title]);
    // Telling by the system marks the reminder as seen but leaves it in the store, with its title
    // as written even without previews.
    expect(told()).toEqual([written]);
  },
);

test('where the system may not tell, it asks for nothing and waits for somebody to look', async () => {
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  vi.stubGlobal('Notification', undefined);
  // A value of undefined would still leave the name in window. The clean-up after each test
  // restores it.
  Reflect.deleteProperty(window, 'Notification');
  openTab();
  await make('Buy gas');
  await rested();
  requestLog.length = 0;
  // An hour is past the 15 minutes after which an unseen page would read again, so the empty log
  // is due to its not being able to tell.
  wake(HOUR);
  await rested();
  expect(told()).toEqual([]);
  expect(requestLog).toEqual([]);
  visibility.mockReturnValue('visible');
  wake(0);
  await expect.poll(told).toEqual(['Buy gas']);
});

test('what came due while the app was closed is one notice, which leads to the reminders', async () => {
  await make('Buy gas');
  await make('Call Mina');
  later = HOUR;
  await render(
    <MemoryRouter>
      <main>
        <h1>Osmire</h1>
        <DueRemindersNotice />
      </main>
    </MemoryRouter>,
  );
  const link = page.getByRole('link', { name: '2 reminders are due View reminders' });
  await expect.element(link).toHaveAttribute('href', '/chat?reminders=1');
  expect(await findBarriers()).toEqual([]);
  await link.click();
  await expect.element(link).not.toBeInTheDocument();
});

test('its notice waits for somebody to be there, and is out of their way soon', async () => {
  // Four glances of 2 s make up the 8 s that the card stays; at 50 ms each they take about 200 ms.
  const glance = vi.fn((run: () => void) => wait(run, 50));
  timers.set(2000, glance);
  await render(
    <MemoryRouter>
      <h1>Osmire</h1>
      <DueRemindersNotice />
    </MemoryRouter>,
  );
  await make('Buy gas');
  wake();
  await expect.element(page.getByRole('link', { name: 'Buy gas' })).toBeVisible();
  expect(glance).not.toHaveBeenCalled();
  // The press starts the glances, and it lands outside the card, which would stay while it holds
  // the focus.
  await page.getByRole('heading').click();
  await expect.poll(told).toEqual([]);
});
