import type { Page } from '@playwright/test';

/** Something to see, and how to get there from what is on the screen before it. */
export type Step = [string, (page: Page) => Promise<unknown>];

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).first().click();
const pressIn = (page: Page, name: string | RegExp) =>
  page.getByRole('dialog').last().getByRole('button', { name, exact: true }).first().click();
const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();
const choose = (page: Page, name: string) =>
  page.getByRole('menuitem', { name, exact: true }).click();

/** Closes all that lies over the screen, from the top. */
async function close(page: Page): Promise<void> {
  const layer = page
    .locator('[role=dialog], [role=menu], .expression-picker')
    .filter({ visible: true });
  for (let open = await layer.count(); open > 0; open = await layer.count()) {
    await page.keyboard.press('Escape');
    await layer.nth(open - 1).waitFor({ state: 'detached' });
  }
}

/** Within the page: a new start would cost more than all that is looked at. */
async function go(page: Page, path: string): Promise<void> {
  await close(page);
  await page.evaluate((to) => {
    history.pushState({ idx: (history.state?.idx ?? 0) + 1 }, '', to);
    dispatchEvent(new PopStateEvent('popstate', { state: {} }));
  }, path);
}

async function openAssistant(page: Page, section: string): Promise<void> {
  await go(page, '/chat');
  await page.getByText('Osmire Assistant', { exact: true }).first().click();
  await press(page, section);
}

async function openConversation(page: Page, name: RegExp): Promise<void> {
  await go(page, '/chat');
  await page.getByRole('link', { name }).first().click();
  await page.getByRole('log').getByRole('article').first().waitFor();
}

async function attach(page: Page, what: string): Promise<void> {
  await close(page);
  await press(page, 'Attach');
  await pressIn(page, what);
}

const assistant: Step[] = [
  ['the advisor', (page) => openAssistant(page, 'Osmire AI')],
  ['its ideas', (page) => press(page, 'Ideas to try')],
  [
    'an answer',
    async (page) => {
      await page.getByRole('textbox', { name: 'Ask Osmire AI' }).fill('What did we decide?');
      await press(page, 'Send to Osmire AI');
      await press(page, 'Copy');
    },
  ],
  ['earlier chats', (page) => press(page, 'Open chat history')],
  [
    'what it remembers',
    async (page) => {
      await close(page);
      await press(page, 'Memory & preferences');
      await pressIn(page, 'Memory');
    },
  ],
  [
    'the memory map',
    async (page) => {
      await close(page);
      await tab(page, 'Mind Map');
      await page.locator('.memory').first().waitFor();
    },
  ],
  ['a memory', (page) => page.locator('.memory').first().press('Enter')],
  ['reminders', (page) => openAssistant(page, 'Reminders')],
  ['a new reminder', (page) => press(page, 'New')],
  ['the calendar', (page) => openAssistant(page, 'Calendar')],
  ['the notepad', (page) => openAssistant(page, 'Notepad')],
  ['a note', (page) => press(page, 'Create a note')],
];

const boards: Step[] = [
  ['boards', (page) => go(page, '/chat/boards')],
  ['a new board', (page) => press(page, 'New board')],
  [
    'a board',
    async (page) => {
      await close(page);
      await press(page, /^Packing list/);
      await page.getByRole('article').first().waitFor();
    },
  ],
  ['planning with AI', (page) => press(page, /^Plan with AI/)],
  [
    'a card',
    async (page) => {
      await page.getByRole('article').locator('.card-title').first().click();
      await page.getByRole('dialog').getByLabel('Card title').waitFor();
    },
  ],
  [
    'the members of a board',
    async (page) => {
      await close(page);
      await press(page, 'Members');
    },
  ],
];

const bots: Step[] = [
  ['the own bots', (page) => openAssistant(page, 'Bots')],
  ['bots of others', (page) => tab(page, 'Discover bots')],
  ['a new bot', (page) => press(page, /^Welcome bot/)],
  [
    'the steps of a bot',
    async (page) => {
      await page.getByRole('textbox', { name: 'Bot name' }).fill('Welcome');
      await page.getByRole('textbox', { name: 'Bot username' }).fill('gate_bot');
      await page.keyboard.press('Enter');
      await page.getByRole('button', { name: 'Publish' }).waitFor();
    },
  ],
  ['a trial', (page) => press(page, 'Test')],
  [
    'publishing',
    async (page) => {
      await close(page);
      await press(page, 'Publish');
    },
  ],
];

const explore: Step[] = [
  [
    'the question about interests',
    async (page) => {
      await go(page, '/chat/explore');
      await page.getByRole('dialog', { name: 'Explore & privacy' }).waitFor();
    },
  ],
  [
    'stories',
    async (page) => {
      await press(page, 'Food & cooking');
      await press(page, 'Use selected interests');
      await page.getByRole('article').first().waitFor();
    },
  ],
  ['sites', (page) => press(page, 'Reference Sites')],
  [
    'sharing a story',
    async (page) => {
      await close(page);
      await page.getByRole('article').first().getByRole('button', { name: 'Share' }).click();
    },
  ],
];

const zubi: Step[] = [
  [
    'the room of the pet',
    async (page) => {
      await go(page, '/chat/zubi');
      await page.getByRole('heading', { name: /^Home, with/ }).waitFor();
    },
  ],
  ['its games', (page) => press(page, 'Play')],
  ['a game', (page) => press(page, /Star Pairs/)],
];

const calls: Step[] = [
  [
    'the lobby of a room',
    async (page) => {
      await openConversation(page, /Weekend hike/);
      await press(page, 'Start a room');
      await page.getByRole('heading', { name: 'Ready to join?' }).waitFor();
    },
  ],
  [
    'a room',
    async (page) => {
      await press(page, 'Start room');
      await page.getByRole('button', { name: 'Leave room' }).waitFor();
    },
  ],
  [
    'a room that is over',
    async (page) => {
      await press(page, 'Leave room');
      await page.getByText('You left the room').waitFor();
    },
  ],
  [
    'a call',
    async (page) => {
      await press(page, 'Back to chat');
      await openConversation(page, /Omid/);
      await press(page, 'Call');
      await choose(page, 'Voice call');
      await page.getByRole('button', { name: 'End call' }).waitFor();
    },
  ],
  [
    'a call that is over',
    async (page) => {
      await press(page, 'End call');
      await page.locator('.call').waitFor({ state: 'detached' });
    },
  ],
];

const media: Step[] = [
  ['a conversation full of things', (page) => openConversation(page, /Weekend hike/)],
  ['a photo', (page) => press(page, 'Open lake.jpg')],
  [
    'emoji',
    async (page) => {
      await close(page);
      await press(page, 'Emoji, stickers, GIFs and gifts');
      await page.getByRole('button', { name: 'Choose grinning face', exact: true }).waitFor();
    },
  ],
  ['stickers', (page) => tab(page, 'Stickers')],
  ['GIFs', (page) => tab(page, 'GIFs')],
  ['gifts', (page) => tab(page, 'Gifts')],
  [
    'what can be attached',
    async (page) => {
      await close(page);
      await press(page, 'Attach');
    },
  ],
  ['a poll', (page) => attach(page, 'Poll')],
  ['a board for the conversation', (page) => attach(page, 'Board')],
  ['an article', (page) => attach(page, 'Article')],
  [
    'a question about the conversation',
    async (page) => {
      await close(page);
      await press(page, 'Osmire AI');
      await pressIn(page, /^Ask @Osmire/);
      await pressIn(page, 'What did we decide?');
      await pressIn(page, 'Ask Osmire');
      await page.getByRole('button', { name: 'Copy answer' }).waitFor();
    },
  ],
  [
    'a recording',
    async (page) => {
      await close(page);
      await press(page, 'Record voice or video message');
      await press(page, 'Record voice message');
      await page.getByRole('button', { name: 'Stop & preview' }).waitFor();
    },
  ],
  ['what was recorded', (page) => press(page, 'Stop & preview')],
];

const staff: Step[] = [
  [
    'members of the platform',
    async (page) => {
      await go(page, '/settings/admin');
      await page.getByRole('button', { name: /@sara/ }).waitFor();
    },
  ],
  ['one of them', (page) => press(page, /@sara/)],
  ['roles', (page) => tab(page, 'Roles')],
  ['who has AI Pro', (page) => tab(page, 'Osmire AI Pro')],
  ['what staff has done', (page) => tab(page, 'Audit log')],
  [
    'the training studio',
    async (page) => {
      await go(page, '/settings/training');
      await page.getByRole('heading', { name: 'Teach AI with examples' }).waitFor();
    },
  ],
];

export const places = { assistant, boards, bots, explore, zubi, calls, media, staff };
