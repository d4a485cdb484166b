/*
 * Tries the reminder service, the sealing of titles and the reminder page together, in a browser
 * and against a test server. Each test starts with a newly registered person and an empty query
 * cache, because service and page share one `queryClient` and would otherwise show what an earlier
 * test left there. Reminders are made through the service or the form, changed through the page's
 * own buttons, and then read from the server to see what was really kept.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { apiGet } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import type { ReminderRecord } from '@/contract/reminders';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { findBarriers } from '@/testing/findBarriers';
import { findCutOff } from '@/testing/findCutOff';
import { actAs, type Person, publishIdentity, registerPerson, unlock } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { useToastStore } from '@/ui/overlays/toast';
import { RemindersView } from './RemindersView';
import { hoursFrom, toLocalDateTimeInput } from './reminderDates';
import { createReminder, updateReminderStatus } from './reminderService';
import { openReminderTitle } from './reminderTitles';

const inHours = (hours: number) => hoursFrom(new Date(), hours).toISOString();
/**
 * Asks the server directly, past the query cache, and leaves the titles sealed.
 */
const stored = async () =>
  (await apiGet<{ reminders: ReminderRecord[] }>('/api/reminders')).reminders;
/**
 * A missing record gives undefined, so the expectation fails with a readable difference instead of
 * a TypeError.
 */
const titleOf = async (record: ReminderRecord | undefined) =>
  record && (await openReminderTitle(record)).title;

let ada: Person;

beforeEach(async () => {
  ada = await registerPerson();
  await actAs(ada);
  queryClient.clear();
});
// What a test asked of the server, such as a lost answer, must not reach the next one.
afterEach(async () => {
  await controlServer({ clear: true });
});

const show = () =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <main>
          <h1>Osmire</h1>
          <RemindersView />
        </main>
        <ToastStack />
      </MemoryRouter>
    </QueryClientProvider>,
  );
/**
 * Names must match exactly: as a loose match, 'No' would also find 'Snooze'.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const card = (name: string) => page.getByRole('article', { name });

test('the server never learns a title, and each key opens its own', async () => {
  // The spaces are there on purpose: the title is trimmed before it is sealed, and the trimmed one
  // comes back.
  const made = await createReminder({ title: ' Buy gas ', dueAt: inHours(1) });
  expect(made.title).toBe('Buy gas');
  const [record] = await stored();
  expect(JSON.stringify(record)).not.toContain('Buy gas');
  expect(await titleOf(record)).toBe('Buy gas');

  useE2eeStore.getState().setLocked(null, true);
  expect(await titleOf(record)).toBe('Unlock your keys to view this reminder');
  // Other keys of the same person do not help. The record names the public key it was sealed with,
  // and no private key is found for that one.
  unlock(await publishIdentity(ada.userId, 100));
  expect(await titleOf(record)).toBe('Unlock your keys to view this reminder');
  const sealed = record?.sealed_title;
  // Here the right keys are present and only the check value is wrong, so decryption itself fails
  // and the other notice appears. The changed hmac also makes a new cache id; otherwise the title
  // opened above would be given back.
  const broken = { ...record, sealed_title: { ...sealed, hmac: 'AAAA' } } as ReminderRecord;
  unlock(ada);
  expect(await titleOf(broken)).toBe('This reminder needs its original encryption keys');
  // Without a sealed title the plain one counts. The server has none for this record, which leaves
  // the general wording.
  expect(await titleOf({ ...broken, sealed_title: null })).toBe('Legacy reminder');
});

test('a title is opened once, however often the list is read', async () => {
  await createReminder({ title: 'Buy gas', dueAt: inHours(1) });
  const read = async () => expect(await titleOf((await stored())[0])).toBe('Buy gas');
  // Creating the reminder has opened nothing: the answer held the very content that was just
  // sealed, so the typed title was reused. The first read is therefore the first decryption.
  const decrypt = vi.spyOn(crypto.subtle, 'decrypt');
  await read();
  expect(decrypt).toHaveBeenCalled();
  // Forgets the calls so far but keeps watching. The second read gets a new record object with the
  // same sealed content and must find the opened title.
  decrypt.mockClear();
  await read();
  expect(decrypt).not.toHaveBeenCalled();
  decrypt.mockRestore();
});

test('a message that has a reminder already gives back that one, with its own title', async () => {
  const bea = await registerPerson();
  await actAs(ada);
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const [messageId] = await addTestMessages(dialogId, ada.userId, ['Buy gas tomorrow']);
  const source = { dialogId, messageId, reuseSource: true };
  const first = await createReminder({ ...source, title: 'Buy gas', dueAt: inHours(1) });
  // The second title is sealed and sent as well, but the answer carries the first reminder. Its
  // content differs from what was just sealed, so `createReminder` opens the title it was given
  // and does not claim 'Gas!'.
  const again = await createReminder({ ...source, title: 'Gas!', dueAt: inHours(2) });
  expect(again).toMatchObject({ id: first.id, title: 'Buy gas' });
  expect(useAiSettingsStore.getState().e2eeConsent[dialogId]).toBe(true);
});

test('a reminder is written down once, though the answer to it was lost', async () => {
  await show();
  await button('Create Reminder').click();
  await page.getByRole('textbox', { name: 'Reminder title' }).fill('Buy gas');
  // A time in the past is refused by the form first; the shortcut for three hours then replaces
  // it.
  await page.getByLabelText('Due date and time').fill('2020-01-01T09:00');
  await button('Save Reminder').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Please pick a future');
  await button('+3 Hours').click();
  await button('Urgent').click();
  // The server saves it, and the answer is lost with the network: another try makes no second one.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await controlServer({
    fault: { path: '/api/reminders', method: 'POST', kind: 'lose-answer', times: 1 },
  });
  await button('Save Reminder').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  network.mockRestore();
  await button('Save Reminder').click();
  await expect.element(card('Buy gas')).toBeVisible();
  // The array must match in length too, so a second reminder would fail here.
  expect(await stored()).toMatchObject([{ priority: 'urgent', status: 'pending' }]);
});

test('a reminder is put off, done, found again and taken back', async () => {
  await createReminder({ title: 'Buy gas', dueAt: inHours(3) });
  await show();
  await button('Snooze').click();
  // 50 hours are a little more than two days, which the card words as 'In 2d'.
  const later = hoursFrom(new Date(), 50);
  await page.getByLabelText('Postpone until').fill(toLocalDateTimeInput(later));
  await button('Save new time').click();
  await expect.element(card('Buy gas')).toHaveTextContent('In 2d');

  await button('Mark completed').click();
  // The list at first holds open reminders only, so a completed one leaves it and has to be looked
  // up under its own filter.
  await expect.element(page.getByText('No reminders found')).toBeVisible();
  await button('1 Done').click();
  await button('Cancel').click();
  // The question puts the focus on the answer that changes nothing, and declining gives it back to
  // the button that asked.
  await expect.element(button('No')).toHaveFocus();
  await button('No').click();
  await expect.element(button('Cancel')).toHaveFocus();
  // "Yes" comes to stand under the finger.
  await button('Cancel').dblClick({ position: { x: 4, y: 10 } });
  // 'Yes' is still there to be pressed, so the second half of the double click has not confirmed
  // anything.
  await button('Yes').click();
  await expect.element(page.getByText('No reminders found')).toBeVisible();
  // A cancelled reminder is neither open nor completed, so only the filter for all of them shows
  // it.
  await button('All 1').click();
  await expect.element(card('Buy gas')).toBeVisible();
  expect(await stored()).toMatchObject([{ status: 'cancelled' }]);
});

test('what is made while the list is on its way stands in it', async () => {
  const { fetch } = window;
  let release = () => {};
  const isMade = new Promise<void>((resolve) => {
    release = resolve;
  });
  window.fetch = async (input, init) => {
    // Only the first request is held back. The real fetch is put back at once, so that the
    // requests below go through.
    window.fetch = fetch;
    const response = await fetch(input, init);
    // The answer was fetched before the reminder existed and is handed over after it was saved, as
    // on a slow network.
    await isMade;
    return response;
  };
  await show();
  // Once the real fetch is back, the page has sent its request; a reminder made earlier might
  // already be in the answer.
  await expect.poll(() => window.fetch).toBe(fetch);
  const making = createReminder({ title: 'Buy gas', dueAt: inHours(1) });
  await expect.poll(async () => (await stored()).length).toBe(1);
  // The outdated empty list arrives now. It must not replace the list that is read after the
  // reminder was made.
  release();
  await making;
  await expect.element(card('Buy gas')).toBeVisible();
});

test('people of all kinds can use the list and its form', async () => {
  await createReminder({ title: 'Buy gas', dueAt: inHours(1), priority: 'high' });
  const done = await createReminder({ title: 'پیگیری قرارداد', dueAt: inHours(30) });
  // One open and one completed reminder, the latter with a right-to-left title, bring both kinds
  // of card into view at the width of a phone.
  await updateReminderStatus(done, 'completed');
  await page.viewport(390, 844);
  await show();
  await button('All 2').click();
  await button('Snooze').click();
  expect(findCutOff()).toEqual([]);
  expect(await findBarriers()).toEqual([]);
  await button('New').click();
  expect(await findBarriers()).toEqual([]);
});

test.each([
  ['postponed', 'In 3d'],
  ['cancelled', null],
  ['completed', null],
] as const)(
  'where another device was faster, a change says so unless it was the same: %s',
  async (status, left) => {
    const reminder = await createReminder({ title: 'Buy gas', dueAt: inHours(1) });
    await show();
    await expect.element(card('Buy gas')).toBeVisible();
    // The change below stands for another device. With the refresh silenced, the page keeps the
    // old version, and its next change runs into a conflict.
    const refetch = vi.spyOn(queryClient, 'invalidateQueries').mockResolvedValue();
    await updateReminderStatus(reminder, status, inHours(72));
    refetch.mockRestore();
    await button('Mark completed').click();
    if (left === null) await expect.element(card('Buy gas')).not.toBeInTheDocument();
    else await expect.element(card('Buy gas')).toHaveTextContent(left);
    const refusal = page.getByText('This reminder was changed in the meantime.');
    // For 'completed' the other change did what was wanted: the record is found with a newer
    // version and the same status, and the conflict passes as success. The other two states
    // differ, so the refusal must show.
    if (status === 'completed') await expect.element(refusal).not.toBeInTheDocument();
    else await expect.element(refusal).toBeVisible();
    // The store of toasts outlives the page, and a refusal left in it would be seen by the next
    // case.
    useToastStore.getState().clear();
  },
);
