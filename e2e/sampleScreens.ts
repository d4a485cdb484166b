/*
 * Lists the screens of the app as steps, grouped into places, and works out which steps lead to a
 * given one. A step without `after` relies on what the step above it left open; one with `after`
 * has to work both from that named screen and from whatever came before it in the list, which is
 * why so many of them close the open layers first. The lists can thus be walked from top to
 * bottom, or `wayTo` can pick the few steps one screen needs. The small helpers at the top press,
 * choose and close things by the names the app shows in English.
 */
import type { Page } from '@playwright/test';
import { goTo } from './goTo.ts';

/**
 * Something to see, and how to get there from what is on the screen before it. Where an earlier screen is enough, `after`
 * names that; nothing has to come before one that is there from `anywhere`.
 */
export type Step = [name: string, open: (page: Page) => Promise<unknown>, after?: string];

/** The shortest way to one of them. */
export function wayTo(steps: readonly Step[], name: string): readonly Step[] {
  // The name is sought in this list alone, so an `after` cannot point into another place. Where
  // two steps have the same name, the first one is taken.
  const at = steps.findIndex(([each]) => each === name);
  const step = steps[at];
  // `findIndex` gives -1 for an unknown name, and there is nothing at that index. A misspelt
  // `after` ends here too, through the call below.
  if (step === undefined) throw new Error(`There is no screen called ${name}.`);
  // Its own `after` comes first, then the step above, and the first step of a list needs nothing.
  // For 'their rights' in `groups` that is 'its members', which names 'a group', which is the
  // first: the way is these three, and 'its menu' is left out.
  const before = step[2] ?? steps[at - 1]?.[0] ?? 'anywhere';
  // Earlier steps are put in front, so the result is in the order of walking. Names that lead
  // round in a circle would never come to an end here.
  return before === 'anywhere' ? [step] : [...wayTo(steps, before), step];
}

/** A screen that is loaded late takes the place of another one, whose fields are still there. */
export const standStill = (page: Page) =>
  page.evaluate(async () => {
    // The most it waits is 5 seconds, so a page that never stops changing does not hold it for
    // ever.
    const end = performance.now() + 5000;
    // Counting from now makes even a page without changes wait for half a second, which gives a
    // late screen time to begin.
    let last = performance.now();
    const observer = new MutationObserver(() => {
      last = performance.now();
    });
    // Only elements and texts that are added or removed count, at any depth; a changed attribute
    // does not.
    observer.observe(document.body, { childList: true, subtree: true });
    // `last` moves on with each change. If the last one comes after 1200 ms, the loop ends at
    // about 1700 ms.
    while (performance.now() < Math.min(end, last + 500)) {
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    observer.disconnect();
  });

/**
 * `first` is needed because Playwright refuses to click when several buttons match. `exact` counts
 * for a string only; a pattern has to bring its own anchors.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).first().click();
/**
 * The last dialog in the document is taken, so with one opened from another the press goes to the
 * later one. It is looked up anew at each call.
 */
const pressIn = (page: Page, name: string | RegExp) =>
  page.getByRole('dialog').last().getByRole('button', { name, exact: true }).first().click();
/**
 * Not exact: a part of the name is enough, in capitals or not. Two tabs that match would make the
 * click fail.
 */
const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();
const choose = (page: Page, name: string) =>
  page.getByRole('menuitem', { name, exact: true }).click();

/** Closes all that lies over the screen, from the top. */
async function close(page: Page): Promise<void> {
  // A locator looks afresh each time it is used, so the counts below follow what is still open.
  // Hidden layers are left out, as they would never go away by a key.
  const layer = page
    .locator('[role=dialog], [role=menu], .expression-picker')
    .filter({ visible: true });
  for (let open = await layer.count(); open > 0; open = await layer.count()) {
    await page.keyboard.press('Escape');
    // With two layers open this waits for the second to be gone, and then counts again. Without
    // the wait the next Escape could be pressed while the same layer is still closing. A layer
    // that ignores the key makes this fail by its timeout.
    await layer.nth(open - 1).waitFor({ state: 'detached' });
  }
}

/** Within the page: a new start would cost more than all that is looked at. */
async function go(page: Page, path: string): Promise<void> {
  await close(page);
  await goTo(page, path);
}

/**
 * Starts from the list of conversations whatever is open, so steps built on it can be marked as
 * reachable from anywhere.
 */
async function openAssistant(page: Page, section: string): Promise<void> {
  await go(page, '/chat');
  await page.getByText('Osmire Assistant', { exact: true }).first().click();
  await press(page, section);
}

async function openConversation(page: Page, name: RegExp): Promise<void> {
  await go(page, '/chat');
  await page.getByRole('link', { name }).first().click();
  // The address may change before the messages are there; steps that follow look for articles, so
  // the first one is awaited. A conversation without messages would time out here.
  await page.getByRole('log').getByRole('article').first().waitFor();
}

/**
 * The picker of the step before may still be open, so it starts from the bare conversation and
 * opens the choice again each time.
 */
async function attach(page: Page, what: string): Promise<void> {
  await close(page);
  await press(page, 'Attach');
  await pressIn(page, what);
}

const chats: Step[] = [
  [
    'conversations',
    async (page) => {
      // The browser's Back leads there.
      await go(page, '/chat/boards');
      await go(page, '/chat');
    },
  ],
  ['the menu of the account', (page) => press(page, 'Open account menu')],
  [
    'the menu of a conversation',
    async (page) => {
      // In the order of the list, the menu of the account is still open at this point.
      await close(page);
      await page.getByRole('link', { name: /Weekend hike/ }).click({ button: 'right' });
      await page.getByRole('menu').waitFor();
    },
    'conversations',
  ],
  [
    'folders',
    async (page) => {
      await close(page);
      await press(page, 'Manage folders');
    },
    'conversations',
  ],
  [
    'a new conversation',
    async (page) => {
      await close(page);
      await page.getByTitle('New conversation').click();
      await page.getByRole('dialog').waitFor();
    },
    'conversations',
  ],
  ['a new group', (page) => press(page, 'New group')],
  [
    'contacts',
    async (page) => {
      await close(page);
      await press(page, 'Open account menu');
      await choose(page, 'Contacts');
      await page.getByRole('dialog').waitFor();
    },
    'conversations',
  ],
  [
    'a story',
    async (page) => {
      await close(page);
      await press(page, /^Omid Karimi's story/);
      await page.getByRole('dialog').waitFor();
    },
    'conversations',
  ],
];

/**
 * Goes back to the conversation first, so it works from any dialog of the group. That is why the
 * steps using it name 'a group' and not each other.
 */
const group = async (page: Page, item: string) => {
  await close(page);
  await press(page, 'Conversation options');
  await choose(page, item);
  await page.getByRole('dialog').waitFor();
};

/**
 * 'their rights' and 'the same while it is changed' have no `after`, as they need the dialog
 * opened by the step right above them. Something put in between would break them.
 */
const groups: Step[] = [
  ['a group', (page) => openConversation(page, /Weekend hike/)],
  ['its menu', (page) => press(page, 'Conversation options')],
  ['its members', (page) => group(page, 'Members'), 'a group'],
  ['their rights', (page) => tab(page, 'Permissions')],
  ['what it tells of itself', (page) => group(page, 'Group info'), 'a group'],
  ['the same while it is changed', (page) => press(page, 'Edit')],
  ['its look', (page) => group(page, 'Chat appearance'), 'a group'],
  ['its photos and files', (page) => group(page, 'Shared media'), 'a group'],
  [
    'what can be done with a message',
    async (page) => {
      await close(page);
      // `press` moves the focus to the message before the key goes down, so the actions are
      // reached without a pointer.
      await page.getByRole('article').last().press('Enter');
      await page.getByRole('dialog', { name: 'Message actions' }).waitFor();
    },
    'a group',
  ],
  [
    'forwarding',
    async (page) => {
      await press(page, 'Forward');
      await page.getByRole('dialog', { name: /Forward/ }).waitFor();
    },
  ],
];

/**
 * Each section has an address of its own, so the way to one is a single step, and their order does
 * not matter.
 */
const settings: Step[] = [
  'profile',
  'ai',
  'language',
  'appearance',
  'performance',
  'security',
  'privacy',
  'notifications',
  'account',
].map((section) => [
  section,
  async (page) => {
    await go(page, `/settings/${section}`);
    await page.getByRole('heading', { level: 2 }).first().waitFor();
    // This is met at once where no such status is there, so the heading is awaited before it.
    await page.getByRole('status', { name: 'Loading' }).first().waitFor({ state: 'detached' });
  },
  'anywhere',
]);

const assistant: Step[] = [
  ['the advisor', (page) => openAssistant(page, 'Osmire AI')],
  ['its ideas', (page) => press(page, 'Ideas to try')],
  [
    'an answer',
    async (page) => {
      await page.getByRole('textbox', { name: 'Ask Osmire AI' }).fill('What did we decide?');
      await press(page, 'Send to Osmire AI');
      // The click itself waits until there is a button to copy with, so the step does not end
      // right after the question was sent.
      await press(page, 'Copy');
    },
    'the advisor',
  ],
  ['earlier chats', (page) => press(page, 'Open chat history')],
  [
    'what it remembers',
    async (page) => {
      await close(page);
      await press(page, 'Memory & preferences');
      await pressIn(page, 'Memory');
    },
    'the advisor',
  ],
  ['reminders', (page) => openAssistant(page, 'Reminders'), 'anywhere'],
  ['a new reminder', (page) => press(page, 'New')],
  ['the calendar', (page) => openAssistant(page, 'Calendar'), 'anywhere'],
  ['the notepad', (page) => openAssistant(page, 'Notepad'), 'anywhere'],
  ['a note', (page) => press(page, 'New note')],
];

/**
 * The map has to show a first memory before the step ends, as the next one presses Enter on it.
 */
const memories: Step[] = [
  [
    'the memory map',
    async (page) => {
      await openAssistant(page, 'Osmire AI');
      await tab(page, 'Mind Map');
      await page.locator('.memory').first().waitFor();
    },
  ],
  ['a memory', (page) => page.locator('.memory').first().press('Enter')],
];

const boards: Step[] = [
  ['boards', (page) => go(page, '/chat/boards')],
  ['a new board', (page) => press(page, 'New board')],
  [
    'a board',
    async (page) => {
      await close(page);
      // Only the beginning is fixed, so whatever else the name of the button tells after the title
      // does not matter.
      await press(page, /^Packing list/);
      await page.getByRole('article').first().waitFor();
    },
    'boards',
  ],
  ['planning with AI', (page) => press(page, /^Plan with AI/)],
  [
    'a card',
    async (page) => {
      await page.getByRole('article').locator('.card-title').first().click();
      await page.getByRole('dialog').getByLabel('Card title').waitFor();
    },
    'a board',
  ],
  [
    'the members of a board',
    async (page) => {
      await close(page);
      await press(page, 'Members');
    },
    'a board',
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
      // The time in base 36 gives eight letters and digits, so that a later run does not ask for a
      // username that is already taken.
      const username = `gate_${Date.now().toString(36)}_bot`;
      await page.getByRole('textbox', { name: 'Bot username' }).fill(username);
      await page.keyboard.press('Enter');
      // The button to publish is the sign that the bot was made; 'publishing' presses it later.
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
    'the steps of a bot',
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
      const question = page.getByRole('dialog', { name: 'Explore & privacy' });
      const stories = page.getByRole('article');
      // The step above leaves the question open, and `go` would close it with Escape. So it goes
      // there only when the question is not on the screen.
      if (!(await question.isVisible())) {
        await go(page, '/chat/explore');
        // `isVisible` answers at once and does not wait, so one of the two has to be there before
        // it is asked again. `first` is needed since there can be many stories.
        await question.or(stories).first().waitFor();
      }
      // Without the question the stories are there already, and nothing has to be chosen.
      if (await question.isVisible()) {
        await press(page, 'Food & cooking');
        await press(page, 'Use selected interests');
        await stories.first().waitFor();
      }
    },
    'anywhere',
  ],
  ['sites', (page) => press(page, 'Reference Sites')],
  [
    'sharing a story',
    async (page) => {
      await close(page);
      await page.getByRole('article').first().getByRole('button', { name: 'Share' }).click();
    },
    'stories',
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

/**
 * No step here has an `after`, so each builds on the one above: the way to 'a room that is over'
 * is all three, through the lobby and the room.
 */
const rooms: Step[] = [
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
];

const calls: Step[] = [
  [
    'a call',
    async (page) => {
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
      // Ending a call takes a moment; the step is over only when the call has left the page.
      await page.locator('.call').waitFor({ state: 'detached' });
    },
  ],
];

/**
 * 'GIFs' and 'gifts' name 'emoji' because they are tabs of the same picker. The way to 'gifts' is
 * the conversation, 'emoji' and the tab, without the stickers and GIFs between them.
 */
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
    'a conversation full of things',
  ],
  ['stickers', (page) => tab(page, 'Stickers')],
  ['GIFs', (page) => tab(page, 'GIFs'), 'emoji'],
  ['gifts', (page) => tab(page, 'Gifts'), 'emoji'],
  [
    'what can be attached',
    async (page) => {
      await close(page);
      await press(page, 'Attach');
    },
    'a conversation full of things',
  ],
  ['a poll', (page) => attach(page, 'Poll'), 'a conversation full of things'],
  [
    'a board for the conversation',
    (page) => attach(page, 'Board'),
    'a conversation full of things',
  ],
  ['an article', (page) => attach(page, 'Article'), 'a conversation full of things'],
  [
    'a question about the conversation',
    async (page) => {
      await close(page);
      await press(page, 'Osmire AI');
      // Each press looks for the last dialog again, so it does not matter whether a choice opens
      // another dialog or changes the same one.
      await pressIn(page, /^Ask @Osmire/);
      await pressIn(page, 'What did we decide?');
      await pressIn(page, 'Ask Osmire');
      await page.getByRole('button', { name: 'Copy answer' }).waitFor();
    },
    'a conversation full of things',
  ],
  [
    'a recording',
    async (page) => {
      await close(page);
      await press(page, 'Record voice or video message');
      await press(page, 'Record voice message');
      await page.getByRole('button', { name: 'Stop & preview' }).waitFor();
    },
    'a conversation full of things',
  ],
  [
    'what was recorded',
    async (page) => {
      // A shorter one is refused.
      await page.getByRole('dialog').getByText('0:01').waitFor();
      await press(page, 'Stop & preview');
    },
  ],
];

/**
 * 'roles' has no `after`, so its way leads through 'one of them'. The two tabs after it go
 * straight from 'members of the platform'.
 */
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
  ['who has AI Pro', (page) => tab(page, 'Osmire AI Pro'), 'members of the platform'],
  ['what staff has done', (page) => tab(page, 'Audit log'), 'members of the platform'],
  [
    'the training studio',
    async (page) => {
      await go(page, '/settings/training');
      await page.getByRole('heading', { name: 'Teach AI with examples' }).waitFor();
    },
    'anywhere',
  ],
];

/**
 * The keys become the names of the tests that walk these lists. Each list has to be complete in
 * itself, as its steps are looked up within it.
 */
export const places = {
  chats,
  groups,
  settings,
  assistant,
  memories,
  boards,
  bots,
  explore,
  zubi,
  rooms,
  calls,
  media,
  staff,
};
