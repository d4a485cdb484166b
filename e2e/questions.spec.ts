/*
 * Asks the assistant about conversations and follows its answers to their source messages, to
 * cards on a board and back to the message field. The messages come from one table with a fixed
 * order, which the expected answers rely on. Conversations are added on the server and then filled
 * through the app, so each answer can only be checked once the messages are written. The last test
 * repeats the questions in Persian on a phone.
 */
import { createBoard } from './boards.ts';
import { Device, expect, test } from './device.ts';
import { inEnglish, inPersian } from './language.ts';
import { enterNew } from './signIn.ts';

/**
 * The order counts in both languages: a decision, a task, a place. askAll takes them apart by
 * position to know what each answer must contain.
 */
const talk = {
  en: ['We decided on the upper trail', 'Please buy the tickets', 'The hut key is under the stone'],
  fa: ['تصمیم گرفتیم از مسیر بالا برویم', 'لطفا بلیت‌ها را بخر', 'کلید کلبه زیر سنگ است'],
};

/** Somebody who asks about the open conversation. */
class Reader extends Device {
  questions = () => this.dialog('Ask Osmire');
  answer = () => this.page.getByRole('region', { name: this.say('Osmire answer') });
  sources = () =>
    this.page.getByRole('group', { name: this.say('Source messages') }).getByRole('button');

  async openQuestions(): Promise<void> {
    await this.button('Osmire AI').click();
    await this.page.getByRole('button', { name: this.say('Ask @Osmire') }).click();
    await expect(this.questions()).toBeVisible();
  }

  /** Each way to ask, with an answer that names its source. */
  async askAll(key: string, [decision = '', task = '', place = '']: string[]): Promise<void> {
    // Tasks stands last, so its answer is still open when this method returns. The board step and
    // the Persian test go on from there.
    for (const [mode, question, found] of [
      ['Summary', '', place],
      ['Decisions', '', decision],
      ['Find', key, place],
      ['Ask', key, place],
      ['Tasks', '', task],
    ] as const) {
      await this.button(mode).click();
      // Filling in an empty question also clears what an earlier way of asking left in the box.
      await this.questions().getByRole('textbox').fill(question);
      await this.questions().getByRole('textbox').press('Enter');
      await expect(this.answer()).toContainText(found);
      await expect(this.sources().first()).toBeVisible();
    }
  }
}

test('a conversation answers questions, and its tasks become cards', async ({ join, server }) => {
  const { userId } = await join('omid');
  const { userId: minaId, device } = await join('mina');
  const { page } = device;
  // Added before the page goes on to make a board, so the link to the conversation is there to
  // return to.
  await server.addConversation({ type: 'direct', userIds: [minaId, userId] });
  const cardsOf = await createBoard(page, 'Weekend hike');
  await page.getByRole('link', { name: /omid/ }).click();
  const mina = new Reader(page, inEnglish);
  const field = page.getByRole('textbox', { name: 'Message', exact: true });
  for (const text of talk.en) await mina.write(text);
  await mina.openQuestions();
  await mina.askAll('Where is the key?', talk.en);

  await test.step('the tasks of an answer become cards', async () => {
    await mina.button('Review and add tasks to a board').click();
    const plan = page.getByRole('dialog', { name: 'Turn conversation into a plan' });
    await plan.getByLabel('Destination board').selectOption('Weekend hike');
    await plan.getByRole('checkbox', { name: /configured AI provider/ }).check();
    await plan.getByRole('button', { name: 'Prepare plan' }).click();
    // Only one of the three messages is a task, hence the 1, and the board must end up with just
    // that card.
    await plan.getByRole('button', { name: 'Apply selected changes (1)' }).click();
    await expect(plan.getByRole('link', { name: 'Open board' })).toBeVisible();
    expect(await cardsOf()).toEqual(['Please buy the tickets']);
    await page.keyboard.press('Escape');
    await expect(mina.answer()).toContainText('Please buy the tickets');
  });

  await test.step('Stop keeps what is there', async () => {
    // Three pieces with a pause between them leave time to press Stop. Once “Buy” shows, the rest
    // is still to come, and what has arrived must survive the stop.
    const tokens = ['Buy', ' the', ' tickets'].map((token) => `data: {"token":"${token}"}\n`);
    await server.scriptAnswer({ chunks: tokens, pause: 1000 });
    await mina.button('Generate').click();
    await expect(mina.answer()).toContainText('Buy');
    await mina.button('Stop').click();
    await expect(page.getByText('Stopped. You can try again.')).toBeVisible();
    await expect(mina.answer()).toContainText('Buy');
    await page.keyboard.press('Escape');
    await expect(mina.questions()).toBeHidden();
    // Closing the questions has to give the focus back to the message field, so that someone at
    // the keyboard can write on.
    await expect(field).toBeFocused();
  });

  await test.step('by keyboard alone, from the message field to the source', async () => {
    // Starting with the name turns the text into a question. The answer must open from here, and
    // the field must be empty afterwards.
    await field.fill('@osmire where is the key?');
    await field.press('Control+Enter');
    await expect(mina.answer()).toContainText('under the stone');
    await expect(field).toHaveValue('');
    await mina.sources().first().focus();
    await page.keyboard.press('Enter');
    await expect(mina.questions()).toBeHidden();
    await expect(mina.message('under the stone')).toBeInViewport();
  });
});

test('what was missed is found under reactions', async ({ join, server }) => {
  const [omid, mina] = [await join('omid'), await join('mina')];
  await server.addConversation({ type: 'direct', userIds: [mina.userId, omid.userId] });
  // The cast is needed because map gives an array of unknown length, while both names must be
  // known to exist.
  const [writer, reader] = [omid, mina].map(({ device }) => new Reader(device.page, inEnglish)) as [
    Reader,
    Reader,
  ];
  await reader.page.getByRole('link', { name: /omid/ }).click();
  for (const text of talk.en) await reader.write(text);
  await writer.page.getByRole('link', { name: /mina/ }).click();
  for (const text of talk.en) await expect(writer.message(text)).toBeVisible();
  // The three texts are written and the conversation is left before the next message comes, so
  // that message is the only one missed.
  await reader.page.keyboard.press('Escape');
  await expect(reader.page).toHaveURL(/\/chat$/);

  await writer.write('The boat leaves at noon');
  // The reactions come after the missed message and belong to older ones. They are the latest
  // thing to happen, yet the summary must not take them for what was missed.
  for (const text of talk.en) {
    await writer.message(text).press('Enter');
    await writer.button('React with ❤️').click();
    await expect(writer.message(text)).toContainText('❤');
  }

  // Waiting for the text in the list makes sure that the message has reached this page before the
  // conversation opens.
  await reader.page.getByRole('link', { name: /omid/ }).filter({ hasText: 'The boat' }).click();
  await reader.openQuestions();
  await reader.button('Summary').click();
  await reader.button('Generate').click();
  await expect(reader.answer()).toContainText('The boat leaves at noon');
  // Exactly one source: the older messages with new reactions must not be counted among the missed
  // ones.
  await expect(reader.sources()).toHaveCount(1);
});

test('on a phone in Persian, each answer leads to its message', async ({
  join,
  openPersianPhone,
  server,
}) => {
  const { userId } = await join('omid');
  const phone = await openPersianPhone();
  // The account is made on the phone itself, and its id is needed to put both people into one
  // conversation.
  const saraId = await enterNew(server, phone, 'sara', inPersian);
  await server.addConversation({ type: 'direct', userIds: [saraId, userId] });
  await phone.getByRole('link', { name: /omid/ }).click();
  const reader = new Reader(phone, inPersian);
  for (const text of talk.fa) await reader.write(text);
  await reader.openQuestions();
  await reader.askAll('کلید کجاست؟', talk.fa);
  await reader.sources().first().click();
  await expect(reader.questions()).toBeHidden();
  // The word is from the second message, the task, because askAll ends with Tasks and its sources
  // are the ones on show.
  await expect(reader.message('بلیت')).toBeInViewport();
});
