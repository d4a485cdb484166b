/*
 * Checks what becomes of words typed into a field when pages close, other tabs type, storage fails
 * or a session ends. The tests open pages that each run their own copy of the module for the same
 * signed-in person, so words pass between them through storage and messages, not shared variables.
 * Writes run in the background, so most results are polled for.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import type { Leaving } from '@/session/accounts';
import { meetPeople, part } from '@/testing/device';
import { withFullDisk } from '@/testing/disk';
import { openOtherTab } from '@/testing/otherTab';
import type { Person } from '@/testing/people';
import { keepWords } from './keptWords';

let ada: Person;
beforeEach(async () => {
  [ada] = await meetPeople();
});
afterEach(part);

async function openPage() {
  const tab = openOtherTab();
  const [device, words, { leaveAccount }] = await Promise.all([
    tab.load<typeof import('@/testing/device')>('/src/testing/device.ts'),
    tab.load<typeof import('./keptWords')>('/src/messaging/drafts/keptWords.ts'),
    tab.load<typeof import('@/session/leaveAccount')>('/src/session/leaveAccount.ts'),
    tab.load('/src/app/features.ts'),
  ]);
  // Without a session, `keepWords` would change just the page's own state and `findKeptWords`
  // would look for nothing.
  device.signIn({ id: ada.userId, username: ada.username } as CurrentUser);
  return { ...tab, ...words, leaveAccount };
}

/**
 * A new page starts with no words, so what it gives was left outside the other pages. An empty
 * text can also mean that reading failed, since `findKeptWords` resolves then too.
 */
async function readWords(): Promise<string> {
  const page = await openPage();
  await page.findKeptWords('bot gate_bot');
  const words = page.keptWords('bot gate_bot');
  page.close();
  return words;
}

test('words outlive their page, unless they were typed anew or sent', async () => {
  const first = await openPage();
  // The first call queues a write and the next two find it queued. It takes the text when it runs,
  // so "Hello" is stored once.
  for (const text of ['H', 'He', 'Hello']) first.keepWords('bot gate_bot', text);
  await expect.poll(readWords).toBe('Hello');
  const second = await openPage();
  // Typed before the stored "Hello" has been read, so the read must not replace it.
  second.keepWords('bot gate_bot', 'New');
  await second.findKeptWords('bot gate_bot');
  expect(second.keptWords('bot gate_bot')).toBe('New');
  second.keepWords('bot gate_bot', '');
  await expect.poll(readWords).toBe('');
  first.close();
  second.close();
});

test('what is typed in one tab goes on in the others, and leaves them when it is sent', async () => {
  const [first, second] = [await openPage(), await openPage()];
  const words = () => [first, second].map((tab) => tab.keptWords('bot gate_bot'));
  first.keepWords('bot gate_bot', 'Hello');
  await expect.poll(words).toEqual(['Hello', 'Hello']);
  // A tab takes over news if its own text equals the one before it: the first tab still has
  // "Hello", so it moves on to "Hello there".
  second.keepWords('bot gate_bot', 'Hello there');
  await expect.poll(words).toEqual(['Hello there', 'Hello there']);
  first.keepWords('bot gate_bot', '');
  await expect.poll(words).toEqual(['', '']);
  for (const tab of [first, second]) tab.close();
});

/** Types as the page closes, once it is prepared for that, and gives what stood in the field then. */
async function typeAndClose(page: Awaited<ReturnType<typeof openPage>>): Promise<string> {
  const entry = `osmire.closing-words.${ada.userId}`;
  let text = 'Hello';
  // Getting ready to keep closing words takes time, so each try types one more "!" and fires
  // `pagehide` in the same step, while that text is still unsaved.
  await expect
    .poll(() => {
      text += '!';
      page.keepWords('bot gate_bot', text);
      page.window.dispatchEvent(new PageTransitionEvent('pagehide'));
      return localStorage.getItem(entry);
    })
    .not.toBe(null);
  page.close();
  return text;
}

test('the last letter is there again, also when its page closes in the same instant', async () => {
  const [first, second] = [await openPage(), await openPage()];
  await Promise.all([first, second].map((tab) => tab.findKeptWords('bot gate_bot')));
  const text = await typeAndClose(first);
  expect(JSON.stringify(localStorage)).not.toContain('Hello');
  await expect.poll(() => second.keptWords('bot gate_bot')).toBe(text);
  // What is sent there does not come back.
  second.keepWords('bot gate_bot', '');
  // Closes before the queued write can run, so the emptying must outlive the page as well.
  second.close();
  await expect.poll(readWords).toBe('');
});

test('closing the page asks for words that the device has no room for', async () => {
  // `dispatchEvent` gives false when a listener cancels the event, which is how a page asks.
  const isAsked = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await withFullDisk(async () => {
    keepWords('bot gate_bot', 'Hello');
    await expect.poll(isAsked).toBe(true);
  });
  keepWords('bot gate_bot', 'Hello there');
  await expect.poll(isAsked).toBe(false);
  expect(await readWords()).toBe('Hello there');
});

test('a device that cannot read for a moment loses no words', async () => {
  const first = await openPage();
  first.keepWords('bot gate_bot', 'Hello');
  await expect.poll(readWords).toBe('Hello');
  first.close();

  const second = await openPage();
  const { prototype } = second.window.IDBObjectStore;
  const failing = vi.spyOn(prototype, 'get').mockImplementation(() => {
    throw new DOMException('Connection to the database is lost', 'UnknownError');
  });
  const finding = second.findKeptWords('bot gate_bot');
  await expect.poll(() => failing.mock.calls.length).toBeGreaterThan(1);
  // The first field is still empty here and does not make the page ask; this one has words that
  // cannot be stored until its read succeeds.
  second.keepWords('poll 1', 'Where?');
  const isAsked = () =>
    !second.window.dispatchEvent(new second.window.Event('beforeunload', { cancelable: true }));
  await expect.poll(isAsked).toBe(true);
  // Reads must work again before the retries run out, or `finding` would resolve without "Hello".
  failing.mockRestore();
  await finding;
  expect(second.keptWords('bot gate_bot')).toBe('Hello');
  await expect.poll(isAsked).toBe(false);
  second.close();
});

test.each<[Leaving, string]>([
  ['signed-out', ''],
  ['refused', 'Hello'],
])('what is left of the words after a session was %s: "%s"', async (why, expected) => {
  const page = await openPage();
  page.keepWords('bot gate_bot', 'Hello');
  await expect.poll(readWords).toBe('Hello');
  await page.leaveAccount(why);
  // The page forgets the words in both cases; what differs is what a new page finds.
  expect(page.keptWords('bot gate_bot')).toBe('');
  page.close();
  expect(await readWords()).toBe(expected);
});
