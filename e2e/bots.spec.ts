/*
 * Talks to bots the way people do and checks what comes back. Talker holds a page with its
 * language and finds a bot, writes to it and reads the conversation; askForBot acts for a bot's
 * owner through the API. The first test goes through the templates in two languages side by side,
 * the second breaks the connection in four ways between messages, and the third publishes a
 * version with wider permissions. All of them rest on the rule that the first message to a bot
 * needs the person's agreement.
 */
import type { Page } from '@playwright/test';
import { botTemplates } from '../src/bots/workflow/templates.ts';
import type { BotDetail } from '../src/contract/bots.ts';
import { expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';
import { enterNew } from './signIn.ts';

/**
 * 24 × 60 × 60 × 1000 milliseconds.
 */
const DAY_MS = 86_400_000;

/** Somebody who finds bots and talks to them with the buttons of the app. */
class Talker {
  constructor(
    readonly page: Page,
    readonly say: Say,
  ) {}

  button = (name: string) => this.page.getByRole('button', { name: this.say(name), exact: true });
  field = () => this.page.getByRole('textbox', { name: this.say('Message bot') });
  history = () => this.page.getByRole('log', { name: this.say('Bot conversation') });
  rows = (text: string) => this.history().getByText(text);

  async find(handle: string): Promise<void> {
    // Nothing is looked up yet, so this may stand before the step that brings the list back into
    // view.
    const search = this.page.getByPlaceholder(this.say('Search chats and bots'));
    // On a phone the conversation covers the list.
    if (this.page.url().includes('/talk/')) await this.button('Back to chats').click();
    await search.fill(`@${handle}`);
    await this.page.getByRole('button', { name: new RegExp(`@${handle}\\b`) }).click();
    await expect(this.page).toHaveURL(new RegExp(`/chat/bots/talk/${handle}$`));
  }

  /** Agrees to what the bot may do before the first message. */
  async write(text: string, isFirst = false): Promise<void> {
    await expect(this.field()).toBeEditable();
    await this.field().fill(text);
    // Until the conversation has been read, Enter sends nothing.
    await expect(this.button('Send message')).toBeEnabled();
    await this.field().press('Enter');
    // With a new bot, Enter opens the request for agreement, and the message goes out when that is
    // given.
    if (isFirst) await this.button('Agree and send').click();
    // An empty field shows that the message has been taken. Without this wait the next text could
    // be written over one that is still being sent.
    await expect(this.field()).toHaveValue('');
  }
}

interface Talk {
  /**
   * The name without its ending: "lead" becomes lead_bot in English and lead_bot_fa in Persian.
   */
  bot: string;
  words: readonly string[];
  /**
   * Compared with the last article once all the words have been sent; the answers in between are
   * not checked.
   */
  answer: RegExp;
}

/**
 * Both lists name the same bots in the same order. The two that look things up get the English
 * question in Persian too, and so the same answer.
 */
const templates: Record<'en' | 'fa', Talk[]> = {
  en: [
    { bot: 'welcome', words: ['/start'], answer: /^Hello mina! Welcome\./ },
    { bot: 'lead', words: ['/start', 'Ada', 'ada@example.org'], answer: /^Thank you Ada!/ },
    { bot: 'faq', words: ['What is the price?'], answer: /^Contact our team/ },
    { bot: 'ai', words: ['The meeting is over. We went home.'], answer: /The meeting is over/ },
    { bot: 'research', words: ['how do I learn Python'], answer: /The Python Tutorial/ },
    { bot: 'search', words: ['how do I learn Python'], answer: /The Python Tutorial/ },
    { bot: 'board', words: ['Buy milk'], answer: /^Your card was added to the board\./ },
    { bot: 'memory', words: ['/save buy milk', '/note'], answer: /^buy milk/ },
  ],
  fa: [
    { bot: 'welcome', words: ['/start'], answer: /^سلام sara! خوش آمدید\./ },
    { bot: 'lead', words: ['/start', 'آدا', 'ada@example.org'], answer: /^ممنون آدا!/ },
    { bot: 'faq', words: ['قیمت چند است؟'], answer: /با تیم ما تماس بگیرید/ },
    { bot: 'ai', words: ['جلسه تمام شد. به خانه رفتیم.'], answer: /جلسه تمام شد/ },
    { bot: 'research', words: ['how do I learn Python'], answer: /The Python Tutorial/ },
    { bot: 'search', words: ['how do I learn Python'], answer: /The Python Tutorial/ },
    { bot: 'board', words: ['خرید شیر'], answer: /^کارت شما به برد اضافه شد\./ },
    { bot: 'memory', words: ['/save خرید شیر', '/note'], answer: /^خرید شیر/ },
  ],
};

test('every template does what it says, on a desktop in English and on a phone in Persian', async ({
  openBrowser,
  openPersianPhone,
  server,
}) => {
  test.setTimeout(240_000);
  const enter = async (username: string, page: Page, say: Say) => {
    await enterNew(server, page, username, say);
    return new Talker(page, say);
  };
  const phone = await openPersianPhone();
  const [mina, sara] = await Promise.all([
    enter('mina', await openBrowser(), inEnglish),
    enter('sara', phone, inPersian),
  ]);
  // The update is what the scheduled bot of that language is expected to say when its time comes.
  const people = [
    { person: mina, talks: templates.en, ending: 'bot', update: 'Time to review today’s tasks.' },
    { person: sara, talks: templates.fa, ending: 'bot_fa', update: 'زمان بررسی کارهای امروز است.' },
  ];

  // The two people work at the same time, but each has a single page and so takes the bots one
  // after another.
  await Promise.all(
    people.map(async ({ person, talks, ending }) => {
      for (const { bot, words, answer } of talks) {
        await person.find(`${bot}_${ending}`);
        // Place 0 is the first message to that bot and carries the agreement. For "/save buy milk"
        // and "/note" it is asked for once.
        for (const [place, text] of words.entries()) await person.write(text, place === 0);
        await expect(person.history().getByRole('article').last()).toHaveText(answer);
      }
      await person.find(`webhook_${ending}`);
      const note = person.say('Updates from this bot appear here.');
      await expect(person.page.getByText(note)).toBeVisible();
      // Comes last on purpose of the check below: both pages stay open on the scheduled bot, where
      // its update has to appear without a reload.
      await person.find(`schedule_${ending}`);
      await expect(person.page.getByText(note)).toBeVisible();
    }),
  );
  // Puts the server a day ahead, so a daily schedule falls due without waiting.
  await server.moveClock(DAY_MS);
  for (const { person, update } of people) await expect(person.rows(update)).toBeVisible();

  // From the list, too, a bot leads to its conversation.
  await sara.button('Back to chats').click();
  // The search still holds the name of the last bot and would keep the other conversations out of
  // the list.
  await phone.getByPlaceholder(inPersian('Search chats and bots')).fill('');
  await phone.locator('a[href="/chat/bots/talk/memory_bot_fa"]').click();
  await expect(sara.rows('/note')).toBeVisible();
});

test('whenever the line breaks, every message reaches the bot once and every answer is there', async ({
  join,
  server,
}) => {
  test.setTimeout(180_000);
  const { page } = (await join('mina')).device;
  const mina = new Talker(page, inEnglish);
  await mina.find('welcome_bot');
  await mina.write('Hello', true);

  const path = '/api/bots/talk/welcome_bot';
  const messages = `${path}/messages`;
  // Each break is a function, so that it starts when it is called, after the text has been filled
  // in, and again for the second message.
  const breaks: [string, () => Promise<void>][] = [
    [
      'before the message arrives',
      () =>
        server.breakOn({ path: messages, method: 'POST', times: 1, kind: 'refuse', status: 502 }),
    ],
    [
      'before the answer arrives',
      () => server.breakOn({ path: messages, method: 'POST', times: 1, kind: 'lose-answer' }),
    ],
    [
      'for everything, for a while',
      async () => {
        // Unlike the two above, this one names no method, so it is not confined to sending.
        await server.breakOn({ path, times: 6, kind: 'lose-answer' });
      },
    ],
    [
      'altogether',
      async () => {
        await page.context().setOffline(true);
        // Not awaited: the function returns while the line is down, and the line comes back two
        // seconds later, while the test is already trying to send.
        setTimeout(() => void page.context().setOffline(false), 2000);
      },
    ],
  ];
  const said = ['Hello'];
  for (const [moment, breakLine] of breaks) {
    // Twice the same: neither may be taken for the other.
    for (const text of [moment, moment]) {
      // Noted once for each message, however often the button has to be pressed for it.
      said.push(text);
      await expect(mina.button('Send message')).toBeVisible();
      await mina.field().fill(text);
      await breakLine();
      // Who sees the words still there presses again.
      await expect(async () => {
        // Pressed again only while the words are still in the field. If the field is empty the
        // message has been taken, and another press would not be a retry. Each round gives it 1.5
        // seconds, within 40 seconds in all.
        if ((await mina.field().inputValue()) !== '') await mina.button('Send message').click();
        await expect(mina.field()).toHaveValue('', { timeout: 1500 });
      }).toPass({ timeout: 40_000 });
    }
  }
  // One greeting and four breaks with two messages each make 9 messages, and with their answers 18
  // lines.
  const expected = said.flatMap((text) => [text, `You said: ${text}`]);
  const lines = mina.history().getByRole('article');
  // The time follows the text without a space, as in "Hello09:30". The list demands exact number
  // and order, so a message lost or delivered twice fails here.
  await expect(lines).toHaveText(expected.map((text) => new RegExp(`^${text}\\d\\d:\\d\\d$`)));
  // The reloaded page has nothing in memory, so the count now shows what has been kept.
  await page.reload();
  await expect(lines).toHaveCount(expected.length);
});

/** Does something to bots in the name of whoever uses this page. */
async function askForBot(
  page: Page,
  method: 'POST' | 'PATCH' | 'PUT',
  path: string,
  data: object,
): Promise<BotDetail> {
  const cookies = await page.context().cookies();
  const token = cookies.find(({ name }) => name === 'csrf_token')?.value ?? '';
  const headers = { 'X-CSRF-Token': token };
  const answer = await page.request.fetch(`/api/bots${path}`, { method, data, headers });
  // Stops at the request that failed, before its answer is read as a bot.
  expect(answer.ok()).toBe(true);
  return (await answer.json()).bot;
}

test('a new version that may do more is agreed to before the bot gets the next word', async ({
  join,
}) => {
  const owner = (await join('mina')).device.page;
  // Gives undefined for an id that no template has.
  const flowOf = (wanted: string) => botTemplates(false).find(({ id }) => id === wanted)?.flow;
  const first = { name: 'Helper', handle: 'my_helper', language: 'en' };
  // The empty path addresses the collection itself, which makes a new bot.
  const bot = await askForBot(owner, 'POST', '', { ...first, definition: flowOf('welcome') });
  // The version names the draft that is to go public. A change to the draft gives a new number, so
  // the second publishing uses the one that the change returned.
  const publish = (version: number) =>
    askForBot(owner, 'POST', `/${bot.id}/publish`, { version, visibility: 'public' });
  await publish(bot.draftVersion);

  const { page } = (await join('sara')).device;
  const sara = new Talker(page, inEnglish);
  await sara.find('my_helper');
  await sara.write('Hello', true);
  await expect(sara.rows('You said: Hello')).toBeVisible();

  const { name, description, draftVersion: version } = bot;
  const changed = { version, name, description, definition: flowOf('search') };
  const { draftVersion } = await askForBot(owner, 'PATCH', `/${bot.id}`, changed);
  // The other grants are kept and web is added before publishing, since the new workflow searches
  // the internet.
  await askForBot(owner, 'PUT', `/${bot.id}/grants`, { ...bot.grants, web: true });
  await publish(draftVersion);

  const review = page.getByRole('dialog', { name: 'Review bot permissions' });
  // Filled in directly, because write() expects the field to be emptied, and this message is
  // refused at first and has to stay.
  await sara.field().fill('how do I learn Python');
  // The server refuses the first one: only then does the app know of the new version.
  await sara.button('Send message').click();
  await expect(page.getByRole('alert')).toContainText('current permissions');
  await sara.button('Send message').click();
  await expect(review).toContainText('Search the internet');
  // Still the greeting and its answer: while the request for agreement is open, the new message is
  // not in the conversation.
  await expect(sara.history().getByRole('article')).toHaveCount(2);
  await review.getByRole('button', { name: 'Agree and send' }).click();
  // The agreement sends the words that were waiting; they are not typed again.
  await expect(sara.rows('The Python Tutorial').first()).toBeVisible();
});
