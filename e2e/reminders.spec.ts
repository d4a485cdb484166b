/*
 * Checks when reminders made from messages fall due, and how open tabs announce them. The first
 * test overrides the time zone of the page and compares the due times from the API with a time
 * worked out by the page's own clock. The second moves a reminder to a few seconds ahead through
 * the API, then counts the notices over two tabs together. The helpers fetch from inside the page,
 * so that the requests carry its session.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './device.ts';

const HOME = 'Europe/Berlin';

/** Moves the clock of a page from zone to zone. */
async function startTravelling(page: Page) {
  // The override belongs to this page. The test process keeps its own zone, which is why the
  // weekday names below are formatted for HOME explicitly.
  const session = await page.context().newCDPSession(page);
  return (timezoneId: string) => session.send('Emulation.setTimezoneOverride', { timezoneId });
}

const inTwoDaysAtNine = (page: Page) =>
  page.evaluate(() => {
    const now = new Date();
    // Local time of the page's current zone: nine in Berlin is 07:00 UTC in summer and 08:00 in
    // winter. A day past the end of the month rolls over, so the 30th of April plus two is the 2nd
    // of May.
    return new Date(now.getFullYear(), now.getMonth(), now.getDate() + 2, 9).toISOString();
  });

const dueTimes = (page: Page) =>
  page.evaluate(async () => {
    const { reminders } = await (await fetch('/api/reminders')).json();
    return reminders.map(({ due_at }: { due_at: string }) => due_at);
  });

test('what was said for a weekday at nine is due then, wherever its reader travels', async ({
  join,
}) => {
  test.setTimeout(120_000);
  const { device } = await join('mina');
  const { page } = device;
  await join('sara');
  const travelTo = await startTravelling(page);
  await travelTo(HOME);
  const inTwoDays = Date.now() + 2 * 86_400_000;
  const weekday = (locale: string) =>
    new Intl.DateTimeFormat(locale, { weekday: 'long', timeZone: HOME }).format(inTwoDays);
  const messages = [
    `Remind me on ${weekday('en')} at 9 am`,
    `${weekday('fa')} ساعت ۹ صبح یادم بنداز`,
  ];
  const dialogId = await device.meet('sara');
  for (const message of messages) await device.write(message);

  for (const message of messages) {
    const row = device.message(message);
    await row.getByRole('button', { name: 'Create reminder' }).click();
    await page.getByRole('button', { name: 'Save reminder' }).click();
    await expect(row.getByText('Reminder set')).toBeVisible();
  }
  // Worked out before the journey, while the page is still in HOME; in Tehran nine o'clock would
  // be another moment.
  const due = await inTwoDaysAtNine(page);
  expect(await dueTimes(page)).toEqual([due, due]);

  await travelTo('Asia/Tehran');
  await page.getByRole('link', { name: 'View reminders' }).first().click();
  for (const message of messages) {
    const reminder = page.getByRole('article', { name: message });
    await expect(reminder).toContainText(`09:00 AM (${HOME})`);
  }
  await page.getByRole('link', { name: 'Jump to message' }).first().click();
  await expect(page).toHaveURL(new RegExp(`/chat/${dialogId}`));
});

/** As another device would snooze it. */
const snoozeFor = (page: Page, seconds: number) =>
  page.evaluate(async (ms) => {
    // Takes the first reminder and sends back the version just read. There must be one, or reading
    // its id throws.
    const { reminders } = await (await fetch('/api/reminders')).json();
    const csrf = /csrf_token=([^;]+)/.exec(document.cookie)?.[1] ?? '';
    const dueAt = new Date(Date.now() + ms).toISOString();
    await fetch(`/api/reminders/${reminders[0].id}`, {
      method: 'PATCH',
      headers: { 'Content-Type': 'application/json', 'X-CSRF-Token': csrf },
      body: JSON.stringify({ status: 'postponed', version: reminders[0].version, dueAt }),
    });
  }, seconds * 1000);

test('one tab tells what is due, and the next start again until somebody has seen it', async ({
  join,
}) => {
  const { device } = await join('mina');
  const { page } = device;
  await join('sara');
  await device.meet('sara');
  await device.write('Call the bank tomorrow at 5 pm');
  await page.getByRole('button', { name: 'Create reminder' }).click();
  await page.getByRole('button', { name: 'Save reminder' }).click();
  await expect(page.getByText('Reminder set')).toBeVisible();
  const tabs = [page, (await device.openTab()).page];
  // Counts at once, without waiting, and adds up both tabs: a notice in each would give 2. Where
  // the number has yet to change, callers poll.
  const notices = async () => {
    const links = tabs.map((tab) => tab.getByRole('link', { name: /View reminders$/ }));
    const due = links.map((link) => link.filter({ hasText: 'Call the bank' }).count());
    return (await Promise.all(due)).reduce((sum, count) => sum + count, 0);
  };
  const reload = () => Promise.all(tabs.map((tab) => tab.reload()));

  await snoozeFor(page, 5);
  await reload();
  // Holds only while the five seconds are still running.
  expect(await notices()).toBe(0);
  await expect.poll(notices).toBe(1);
  await reload();
  await expect.poll(notices).toBe(1);
  // The poll ends at the first 1 it sees; the extra second gives the other tab time to add a
  // notice wrongly.
  await page.waitForTimeout(1000);
  expect(await notices()).toBe(1);

  // Shift types nothing, but it shows that somebody is there.
  for (const tab of tabs) await tab.keyboard.press('Shift');
  await expect.poll(notices).toBe(0);
  await reload();
  // Zero is also true of a page that has just loaded, so the check waits before it counts.
  await page.waitForTimeout(3000);
  expect(await notices()).toBe(0);
});
