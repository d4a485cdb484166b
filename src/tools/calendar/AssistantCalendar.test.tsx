/*
 * Runs the calendar in a browser with reminders from the test server and saved entries passed in
 * directly. The tests cover the counting and listing of a day, moving through days by keyboard,
 * saving a reminder whose first answer is lost, and loading without a network. Each test starts
 * with a newly registered person and an empty query cache, so reminders of one cannot appear in
 * another.
 */
import '@/appearance/styles.css';
import { onlineManager, QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { apiGet } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import type { ReminderRecord } from '@/contract/reminders';
import { formatFullDate } from '@/i18n/dates';
import { findBarriers } from '@/testing/findBarriers';
import { actAs, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { createReminder } from '@/tools/reminders/reminderService';
import type { SavedEntry } from '@/tools/saved/savedEntry';
import { AssistantCalendar } from './AssistantCalendar';

/**
 * Dates are built from the current day because reminders must lie in the future. The tenth of the
 * next month is one press of 'Next month' away; in December, month 12 carries over into January.
 */
const today = new Date();
/** The tenth of the next month, at noon. */
const day = new Date(today.getFullYear(), today.getMonth() + 1, 10, 12);
/**
 * The title carries the number, so the order of the cards can be read from their texts.
 */
const entry = (messageId: number, at: Date | null): SavedEntry => ({
  messageId,
  target: 'calendar',
  intent: 'CALENDAR',
  sourceDialogId: 1,
  sourceMessageId: 1,
  at,
  savedAt: today,
  title: `Entry ${messageId}`,
  body: '',
});

beforeEach(async () => {
  await actAs(await registerPerson());
  queryClient.clear();
});
// Online state and server faults are not bound to a test, and would reach the next one if left
// set.
afterEach(async () => {
  onlineManager.setOnline(true);
  await controlServer({ clear: true });
});

const show = (entries: readonly SavedEntry[]) =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <main>
          <h1>Osmire</h1>
          <h2>Your calendar</h2>
          <AssistantCalendar entries={entries} />
        </main>
      </MemoryRouter>
    </QueryClientProvider>,
  );
const button = (name: string | RegExp) => page.getByRole('button', { name });

test('a day counts and lists what falls on it, and what has no date yet stands below', async () => {
  await createReminder({ title: 'Buy gas', dueAt: day.toISOString() });
  await show([entry(1, day), entry(2, day), entry(3, null)]);
  await button('Next month').click();
  // This note is held back until the reminders are read, so waiting for it also waits for the
  // loading.
  await expect.element(page.getByText('Nothing on this day.')).toBeVisible();
  // One reminder and two dated entries make 3; the entry without a date is not counted.
  const cell = button(`${formatFullDate(day)}, 3 saved events`);
  await cell.click();
  await expect.element(cell).toHaveAttribute('aria-pressed', 'true');
  await expect.element(page.getByRole('article', { name: 'Buy gas' })).toBeVisible();
  // 'Entry 3' has no date and still comes last, below the entries of the chosen day.
  expect(
    page
      .getByText(/^Entry/)
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(['Entry 1', 'Entry 2', 'Entry 3']);
  // Opens the form so that the check for barriers covers it too.
  await button('Add reminder').click();
  expect(await findBarriers()).toEqual([]);

  const fiveWeeksLater = new Date(day);
  // Five presses of the down arrow move by 7 days each, 35 in all. From the tenth this always ends
  // in the following month, so the focus has to survive a change of month.
  fiveWeeksLater.setDate(day.getDate() + 35);
  (cell.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowDown>5/}');
  await expect.element(button(formatFullDate(fiveWeeksLater))).toHaveFocus();
});

test('a reminder for a day is saved once, though its answer was lost', async () => {
  await show([]);
  await button('Add reminder').click();
  const title = page.getByLabelText('Reminder title');
  await title.fill('Buy gas');
  // Closes the form, and the press after it opens it again: the typed title must outlive the form.
  await button('Add reminder').click();
  await expect.element(title).not.toBeInTheDocument();
  await button('Add reminder').click();
  await expect.element(title).toHaveValue('Buy gas');
  // Midnight of today has already passed, so the form has to refuse it.
  await page.getByLabelText('Time').fill('00:00');
  await button('Confirm and save').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Choose a future date and time.');

  // The same 00:00 is accepted from here on, because the chosen day moves into the next month as
  // well.
  await button('Next month').click();
  const fault = { path: '/api/reminders', method: 'POST', kind: 'lose-answer', times: 1 } as const;
  await controlServer({ fault });
  // Makes the browser report that it is offline, which the wording of the alert depends on. It is
  // restored before the second try.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await button('Confirm and save').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(/offline/);
  network.mockRestore();
  await button('Confirm and save').click();
  await expect.element(page.getByRole('article', { name: 'Buy gas' })).toBeVisible();
  const { reminders } = await apiGet<{ reminders: ReminderRecord[] }>('/api/reminders');
  // The form was confirmed twice after the fault was set, yet a single reminder exists.
  expect(reminders).toHaveLength(1);
});

test('without a network it does not say for ever that reminders are loading', async () => {
  await controlServer({ fault: { path: '/api/reminders', kind: 'refuse', status: 503, times: 1 } });
  onlineManager.setOnline(false);
  await show([]);
  await expect.element(page.getByText('Could not load reminders.')).toBeVisible();
  // Nobody presses 'Retry': the return of the network alone has to bring the reminders.
  onlineManager.setOnline(true);
  await expect.element(page.getByText('Nothing on this day.')).toBeVisible();
});
