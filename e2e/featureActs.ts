/*
 * Holds acts on the screens beside conversations: bots, shared decisions, boards, reminders,
 * stories and the assistant. In each, `asks` names the request that the act depends on, `go`
 * reaches the screen, `prepare`, where there is one, fills in what is needed, and `press` sets the
 * request off. `isDone` then judges by the screen alone, mostly by counting exactly one result, so
 * that something done twice does not pass. Labels are plain English, so the device has to be in
 * English too.
 */
import { type Act, openConversation } from './acts.ts';
import type { Device } from './device.ts';
import { isOdd, noDialog } from './moreActs.ts';

const rowsWith = ({ page }: Device, text: string) =>
  page.locator('[data-mid]').filter({ hasText: text });

async function openBots(device: Device): Promise<void> {
  await device.page.goto('/chat/bots');
  // The button shows that the list has been drawn and can be used.
  await device.button('Create bot').waitFor();
}

/**
 * Leaves the dialog open with the name filled in. Sending is left to `pressCreate`, so an act can
 * stop just before the request.
 */
async function createBot(device: Device, name: string): Promise<void> {
  await device.button('Create bot').click();
  await device.field('Bot name').fill(name);
}

/**
 * Looked up inside the dialog, because the button that opened it has the same name.
 */
const pressCreate = (device: Device) =>
  device.dialog('Create a bot').getByRole('button', { name: 'Create bot' }).click();

/**
 * Finds the bot by a heading on its page or by its link in a list, so it does not matter which of
 * the two the screen shows.
 */
const botCalled = ({ page }: Device, name: string) =>
  page
    .getByRole('heading', { name })
    .or(page.getByRole('link').filter({ has: page.getByText(name, { exact: true }) }));

/** What somebody has said to a bot, without its answer. */
const saidTo = ({ page }: Device, text: string) =>
  page
    .getByRole('log', { name: 'Bot conversation' })
    .getByRole('article')
    .filter({ hasText: text, hasNotText: 'You said' });

async function openTogether(device: Device, kind: string): Promise<void> {
  await device.button('Together in this chat').click();
  await device.page.getByRole('menuitem', { name: kind }).click();
  // The menu entry only chooses the kind. This press opens the form that the caller goes on to
  // fill in.
  await device.button('Create').click();
}

async function openAssistant({ page }: Device, section: string): Promise<void> {
  await page.goto('/chat');
  await page.getByText('Osmire Assistant', { exact: true }).first().click();
  // Exact, because a section's name may also be part of a longer label.
  await page.getByRole('button', { name: section, exact: true }).first().click();
}

async function openStories(device: Device): Promise<void> {
  const { page } = device;
  await page.goto('/chat/explore');
  const question = page.getByRole('dialog', { name: 'Explore & privacy' });
  const stories = page.getByRole('article');
  // Somebody who has not chosen interests yet is asked for them, and others see stories at once.
  // Waiting for either lets `isVisible`, which does not wait, give a dependable answer.
  await question.or(stories).first().waitFor();
  if (await question.isVisible()) {
    await page.getByRole('button', { name: 'Food & cooking' }).first().click();
    await page.getByRole('button', { name: 'Use selected interests' }).click();
    await stories.first().waitFor();
  }
}

/**
 * Like and save act on the first story only, so pressing and checking mean the same one.
 */
const storyButton = ({ page }: Device, name: string) =>
  page.getByRole('article').first().getByRole('button', { name, exact: true });
const isPressed = async (device: Device, name: string) =>
  (await storyButton(device, name).getAttribute('aria-pressed')) === 'true';

/** Takes an earlier press back. */
async function unpress(device: Device, name: string): Promise<void> {
  // Nothing to take back, and a click would do the opposite.
  if (!(await isPressed(device, name))) return;
  await storyButton(device, name).click();
  // Both have to hold: the press is taken back, and the button is ready again. Otherwise the press
  // under test could meet a button that is still busy.
  await storyButton(device, name)
    .and(device.page.locator('[aria-pressed=false][aria-disabled=false]'))
    .waitFor();
}

/** Of the screens beside conversations. In the same world as `acts`, and broken on request only. */
export const featureActs: Readonly<Record<string, Act>> = {
  'a bot': {
    asks: 'POST /api/bots',
    go: openBots,
    prepare: createBot,
    press: pressCreate,
    // Counts to one: a bot that was made twice is as wrong as one that is missing, and an open
    // dialog means that it has not finished.
    isDone: async (device, name) =>
      (await noDialog(device)) && (await botCalled(device, name).count()) === 1,
  },

  'a published bot': {
    asks: 'POST /api/bots/*/publish',
    go: openBots,
    // The bot is created here already, so `press` causes only the request to publish.
    prepare: async (device, name) => {
      await createBot(device, name);
      await pressCreate(device);
      await device.button('Publish').click();
      const publishing = device.dialog('Publish your bot');
      // The boxes are the conditions for publishing and have to be ticked before "Publish bot" is
      // pressed.
      for (const need of await publishing.getByRole('checkbox').all()) await need.check();
    },
    press: (device) => device.button('Publish bot').click(),
    // The name alone would be there before publishing too. The word "Live" makes the difference.
    isDone: async (device, name) =>
      (await noDialog(device)) &&
      (await botCalled(device, name).filter({ hasText: 'Live' }).count()) === 1,
  },

  'a word to a bot': {
    asks: 'POST /api/bots/talk/welcome_bot/messages',
    go: async (device) => {
      await device.page.goto('/chat/bots/talk/welcome_bot');
      const start = device.button('Start bot');
      // An empty text fits anything that was said before, so this waits for either a fresh bot or
      // an earlier conversation.
      await start.or(saidTo(device, '')).first().waitFor();
      // Started in an earlier run: the consent has been given and must not be asked for again.
      if (!(await start.isVisible())) return;
      await start.click();
      await device.button('Agree and send').click();
      // The first message has to stand there before the act begins, so it is not taken for the one
      // under test.
      await saidTo(device, '/start').waitFor();
    },
    prepare: (device, name) => device.field('Message bot').fill(name),
    press: (device) => device.button('Send message').click(),
    // The emptied field shows that the words were taken, and the count that they stand there once.
    // Answers that repeat them with "You said" are left out by `saidTo`.
    isDone: async (device, name) =>
      (await device.field('Message bot').inputValue()) === '' &&
      (await saidTo(device, name).count()) === 1,
  },

  'an agreement': {
    asks: 'POST /api/together',
    go: openConversation,
    // Everything is filled in but not sent, so the request falls into `press`.
    prepare: async (device, name) => {
      await openTogether(device, 'Blind agreement');
      await device.field('What are we deciding?').fill(name);
      await device.field('Option 1').fill('The lake');
      await device.field('Option 2').fill('The opera');
    },
    press: (device) => device.button('Invite private answers').click(),
    isDone: async (device, name) => (await rowsWith(device, name).count()) === 1,
  },

  'a message that is unlocked': {
    asks: 'PUT /api/together/*/release',
    go: openConversation,
    // The message goes out here already, and the release button shows that it has arrived in the
    // conversation. What is tested is only handing out the key.
    prepare: async (device, name) => {
      await device.attach('Conditional message');
      await device.field('Words for the right moment').fill(name);
      await device.page.getByLabel('Unlock when').selectOption('manual');
      await device.button('Send a truly locked message').click();
      await device.button('Approve and release the key').waitFor();
    },
    press: (device) => device.button('Approve and release the key').click(),
    // Either sign is enough: the notice on the opened message, or the last row telling of the
    // release.
    isDone: async ({ page }) =>
      (await page.getByText('The right moment has arrived').isVisible()) ||
      (await page.locator('[data-mid]').last().innerText()).includes('The key is released'),
  },

  'a role on a board': {
    asks: 'POST /api/boards/*/members',
    go: async (device) => {
      await device.page.goto('/chat/boards');
      await device.button('Open Chores').click();
      await device.button('Members').click();
      const role = device.page.getByLabel('Access for sara');
      // The field shows that the dialog has been drawn. Only then does a missing role mean that
      // sara is not a member yet and has to be added.
      await device.field('Osmire username').waitFor();
      if (!(await role.isVisible())) {
        await device.field('Osmire username').fill('sara');
        await device.button('Add member').click();
        await role.waitFor();
      }
    },
    // The name decides the role: viewer when `isOdd` says so, otherwise editor. Names of both
    // kinds in turn make each act a real change. There is no `prepare`, as choosing already sends.
    press: async ({ page }, name) => {
      await page.getByLabel('Access for sara').selectOption(isOdd(name) ? 'viewer' : 'editor');
    },
    // Works out the role from the same name by the same rule as `press`, so the two have to be
    // changed together.
    isDone: async ({ page }, name) =>
      (await page.getByLabel('Access for sara').inputValue()) ===
      (isOdd(name) ? 'viewer' : 'editor'),
  },

  'a day of the calendar': {
    asks: 'POST /api/reminders',
    go: async (device) => {
      await openAssistant(device, 'Calendar');
      await device.button('Add reminder').waitFor();
    },
    prepare: async (device, name) => {
      await device.button('Add reminder').click();
      await device.field('Reminder title').fill(name);
      // The last minute of the day still lies ahead at any earlier hour that the act may run.
      await device.page.getByLabel('Time').fill('23:59');
    },
    press: (device) => device.button('Confirm and save').click(),
    isDone: async ({ page }, name) => (await page.getByRole('article', { name }).count()) === 1,
  },

  'a liked story': {
    asks: 'POST /api/explore/kitchen-1-en/like',
    go: openStories,
    // The button switches back and forth. Without this, a story liked earlier would lose its like
    // by the press.
    prepare: (device) => unpress(device, 'Like'),
    press: (device) => storyButton(device, 'Like').click(),
    isDone: (device) => isPressed(device, 'Like'),
  },

  'a saved story': {
    asks: 'EVENT socket:send_message',
    go: openStories,
    // The same switch as with a like, but this act depends on a message over the socket and not on
    // a request to a path.
    prepare: (device) => unpress(device, 'Save'),
    press: (device) => storyButton(device, 'Save').click(),
    isDone: (device) => isPressed(device, 'Save'),
  },

  'a question': {
    asks: 'POST /api/advisor/stream',
    go: async (device) => {
      await openAssistant(device, 'Osmire AI');
      await device.field('Ask Osmire AI').waitFor();
    },
    // `isDone` looks for these same words, so both have to change together.
    prepare: (device, name) => device.field('Ask Osmire AI').fill(`What is ${name}`),
    press: (device) => device.button('Send to Osmire AI').click(),
    // An answer that still grows cannot be copied.
    isDone: async ({ page }, name) => {
      // The `+` picks the article directly after the question, which is its answer. Answers to
      // earlier questions are not looked at.
      const answer = page.locator(`.advisor article:has-text("What is ${name}") + article`);
      return (await answer.getByRole('button', { name: 'Copy' }).count()) === 1;
    },
  },
};
