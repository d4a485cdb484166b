/*
 * Asks the AI advisor about a week that the test has laid out beforehand: a board with three due
 * dates and a conversation with decisions in two languages. Advisor wraps the page and its
 * language, planTrip and dayFromNow supply the board, and each step asks a question, checks the
 * answer and mostly follows its source. The steps run on one page and one chat: the Persian step
 * expects to find a question that an earlier step asked in English.
 */
import type { Page } from '@playwright/test';
import type { Board } from '../src/contract/boards.ts';
import { expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';

/** The advisor in Saved Messages, in the language of its page. */
class Advisor {
  constructor(
    private readonly page: Page,
    private readonly say: Say = inEnglish,
  ) {}

  button = (name: string) => this.page.getByRole('button', { name: this.say(name), exact: true });
  field = () => this.page.getByRole('textbox', { name: this.say('Ask Osmire AI') });
  /**
   * An answer is told from a question by its Copy button, and the last such article is the newest.
   * The button is looked for inside each article, although the helper starts from the page.
   */
  lastAnswer = () =>
    this.page
      .getByRole('article')
      .filter({ has: this.button('Copy') })
      .last();

  /**
   * Starts from the chat page each time, because following a source leaves the advisor. The
   * visible field shows that it is ready for a question.
   */
  async open(): Promise<void> {
    await this.page.goto('/chat');
    await this.page.getByText(this.say('Osmire Assistant'), { exact: true }).click();
    await this.button('Osmire AI').first().click();
    await expect(this.field()).toBeVisible();
  }

  /** By keyboard alone. */
  async ask(question: string, answer: string): Promise<void> {
    await this.field().fill(question);
    await this.field().press('Enter');
    // Retried until the answer has come. The expected words must not stand in the previous answer
    // too, or the check could pass before the new one arrives.
    await expect(this.lastAnswer()).toContainText(answer);
  }

  /**
   * An answer may name one source several times, so the first link is taken.
   */
  followSource = (name: string) =>
    this.lastAnswer().getByRole('link', { name }).first().press('Enter');
}

/** A day of the local calendar, as cards bear it. */
function dayFromNow(days: number): string {
  const day = new Date();
  // Days beyond the end of a month roll over: 30 January plus 3 is day 33, which becomes 2
  // February. Negative numbers go back in the same way.
  day.setDate(day.getDate() + days);
  // Months count from 0, hence the 1. The local parts are used because an ISO string would give
  // the day in UTC, which can be another one near midnight.
  const [month, date] = [day.getMonth() + 1, day.getDate()].map((part) =>
    String(part).padStart(2, '0'),
  );
  return `${day.getFullYear()}-${month}-${date}`;
}

/**
 * Needs a page that is signed in: its requests carry the cookies of the browser context, and the
 * token from the cookie has to be repeated in a header.
 */
async function planTrip(page: Page): Promise<string> {
  const cookies = await page.context().cookies();
  const headers = {
    'X-CSRF-Token': cookies.find(({ name }) => name === 'csrf_token')?.value ?? '',
  };
  const read = async (answer: Awaited<ReturnType<typeof page.request.post>>) =>
    ((await answer.json()) as { board: Board }).board;
  let board = await read(
    await page.request.post('/api/boards', {
      data: { title: 'Winter trip', color: 'teal', template: 'simple', language: 'en' },
      headers,
    }),
  );
  // One card after another, since each change names the version of the board that the previous
  // answer brought. The three days are one late, one due today and one still to come, and the
  // questions below rely on that.
  for (const [title, dueDate] of [
    ['Buy a tent', dayFromNow(-3)],
    ['Pay for the hut', dayFromNow(0)],
    ['Wax the skis', dayFromNow(9)],
  ]) {
    const operation = { type: 'addCard', listId: board.lists[0]?.id, title, dueDate };
    const data = { version: board.version, operation };
    board = await read(await page.request.patch(`/api/boards/${board.id}`, { data, headers }));
  }
  return board.id;
}

test('a week is asked about: what was decided, what is late, what is due today', async ({
  join,
}) => {
  test.setTimeout(180_000);
  await join('omid');
  const { device } = await join('mina');
  const { page } = device;
  const boardId = await planTrip(page);
  const dialogId = await device.meet('omid');
  await device.write('Lovely weather');
  await device.write('We decided to take the early train');
  await device.write('تصمیم گرفتیم در کلبه بمانیم');
  const advisor = new Advisor(page);

  await test.step('a decision leads to the words that it was made in', async () => {
    await advisor.open();
    await advisor.ask('What did we decide?', 'We decided to take the early train');
    await advisor.followSource('omid');
    await expect(page).toHaveURL(new RegExp(`/chat/${dialogId}\\?message=\\d+`));
    await expect(page.getByRole('log').getByText('the early train')).toBeVisible();
  });

  await test.step('what is late leads to its board', async () => {
    await advisor.open();
    await advisor.ask('Which of my board tasks are overdue?', 'Buy a tent');
    // Due today is not yet overdue.
    await expect(advisor.lastAnswer()).not.toContainText('Pay for the hut');
    await advisor.followSource('Winter trip');
    await expect(page).toHaveURL(new RegExp(`/chat/boards/${boardId}`));
  });

  await test.step('a reminder that an answer proposes is there at its minute', async () => {
    await advisor.open();
    await advisor.ask(
      'Remind me tomorrow at 18:05 to call the hut',
      'Calendar & Reminder Proposal',
    );
    await advisor.button('Add to Reminders & Calendar').press('Enter');
    await expect(advisor.lastAnswer()).toContainText('Saved ✓');
    await advisor.button('Reminders').first().click();
    // The question and the answer are articles with the same words, so the chat must be gone
    // before the reminder is looked for.
    await expect(advisor.field()).toBeHidden();
    const reminder = page.getByRole('article').filter({ hasText: 'call the hut' });
    // 18:05 in the question is 06:05 PM on the card.
    await expect(reminder).toContainText('06:05 PM');
  });

  await test.step('in Persian, on a phone', async () => {
    await page.setViewportSize({ width: 390, height: 844 });
    await page.evaluate(() => localStorage.setItem('osmire.language', 'fa'));
    // The language of an Advisor is fixed, so Persian needs a second one on the same page. Its
    // open() loads the page again, which brings in the stored language.
    const persian = new Advisor(page, inPersian);
    await persian.open();
    // The chat of before is there, sealed on the device.
    await expect(page.getByText('Which of my board tasks are overdue?')).toBeVisible();
    await persian.ask('امروز موعد چه کارهایی است؟', 'Pay for the hut');
    // This card is due in nine days and would show that the answer does not keep to today.
    await expect(persian.lastAnswer()).not.toContainText('Wax the skis');
    await persian.ask('چه تصمیمی گرفتیم؟', 'در کلبه بمانیم');
    await persian.followSource('omid');
    await expect(page).toHaveURL(new RegExp(`/chat/${dialogId}\\?message=\\d+`));
  });
});
