/*
 * Describes everyday actions as data, so that a caller can run them all in the same way. The parts
 * build on one another: go opens the place, prepare brings everything up to the last press, press
 * does the deed, and isDone looks at the result. The same name has to be passed throughout, since
 * that is how the result is found again. isDone mostly reads the page as it is at that moment
 * without waiting, so a caller has to repeat it until it holds. Counts are compared with exact
 * numbers, so that something done twice is noticed as well as something lost.
 */
import type { Device } from './device.ts';

/** Something that people do every day. Each time, it gets another name to be known by. */
export interface Act {
  /** The request that does the work. */
  asks: string;
  /** Goes from any page to where the result stands, once what is there has arrived. */
  go: (device: Device) => Promise<unknown>;
  /** All that comes before the press which does it. */
  prepare?: (device: Device, name: string) => Promise<unknown>;
  press: (device: Device, name: string) => Promise<unknown>;
  /** What somebody does who is told that it failed, unless they press the same again. */
  again?: (device: Device, name: string) => Promise<unknown>;
  /** Whether it shows that this is done, and not twice. */
  isDone: (device: Device, name: string) => Promise<boolean>;
}

/**
 * Waits for a first message, so that later counts are not taken from a conversation that is still
 * empty because it is loading.
 */
export async function openConversation(device: Device): Promise<void> {
  await device.page.goto('/chat');
  await device.open('sara');
  await device.messages.first().waitFor();
}

async function openBoards(device: Device): Promise<void> {
  await device.page.goto('/chat/boards');
  await device.button('New board').first().waitFor();
}

/**
 * Fills in the poll but does not send it. For a poll, sending is the press itself; for a vote, it
 * is still part of the preparation.
 */
async function writePoll(device: Device, question: string): Promise<void> {
  await device.attach('Poll');
  await device.field('Question').fill(question);
  await device.page.getByLabel('Choice 1', { exact: true }).fill('Walk');
  await device.page.getByLabel('Choice 2', { exact: true }).fill('Ride');
}

/**
 * A count of 2 means that the message was sent twice, and 0 that it was lost. The tick is asked
 * for too, because the text alone can stand there before the sending is over.
 */
const isSentOnce = async (device: Device, text: string) =>
  (await device.message(text).count()) === 1 && (await device.tickOf(text).isVisible());

/** A conversation of this kind with others, by the dialog that makes it. */
const newConversation = (kind: 'group' | 'channel'): Act => ({
  asks: `POST /api/chat/${kind}s`,
  go: (device) => device.page.goto('/chat'),
  prepare: async (device, name) => {
    // More than one button can have this name, and the last in the document is taken.
    await device.button('New conversation').last().click();
    await device.button(`New ${kind}`).click();
    await device.field(kind === 'group' ? 'Group name' : 'Channel name').fill(name);
  },
  press: (device) => device.button(`Create ${kind}`).click(),
  isDone: async ({ page }, name) => {
    // Exact, so that a name ending in 1 does not also match one ending in 10.
    const title = page.getByText(name, { exact: true });
    // Only links that contain the title are counted, so the same title at the head of the open
    // conversation does not make it look like two.
    const isOver = (await page.getByRole('dialog').count()) === 0;
    return isOver && (await page.getByRole('link').filter({ has: title }).count()) === 1;
  },
});

/** There is a conversation with Sara, which begins with “Hello”, and a board with the name “Chores”. */
export const acts: Readonly<Record<string, Act>> = {
  'a message': {
    asks: 'EVENT socket:send_message',
    go: openConversation,
    prepare: (device, name) => device.field('Message').fill(name),
    press: (device) => device.button('Send message').click(),
    isDone: isSentOnce,
  },

  'an edit': {
    asks: 'PATCH /api/chat/messages/*',
    go: openConversation,
    // Edits a message of its own, written just before. For the name "x" the result to look for is
    // "x, better".
    prepare: async (device, name) => {
      await device.write(name);
      await device.choose(name, 'Edit');
      await device.field('Edit message').fill(`${name}, better`);
    },
    press: (device) => device.button('Save edit').click(),
    isDone: async (device, name) =>
      (await device.field('Edit message').isHidden()) && isSentOnce(device, `${name}, better`),
  },

  'a deletion': {
    asks: 'DELETE /api/chat/messages/*',
    go: openConversation,
    prepare: (device, name) => device.write(name),
    // The menu and the confirmation both belong to the press, so pressing again goes through the
    // whole way from the message.
    press: async (device, name) => {
      await device.choose(name, 'Delete');
      await device.button('Delete for everyone').click();
    },
    // Zero would also be right for a conversation that has not loaded, which is why go has to have
    // waited for a message first.
    isDone: async (device, name) => (await device.message(name).count()) === 0,
  },

  'a reaction': {
    asks: 'EVENT socket:send_message',
    go: openConversation,
    // Writing this message uses the same event as the reaction itself. Whoever interferes with
    // that event has to start after the preparation, or the message is hit instead.
    prepare: (device, name) => device.write(name),
    press: (device, name) => device.react(name, '❤️'),
    isDone: async (device, name) => {
      const chips = device.message(name).getByRole('button', { name: '❤️' });
      return (await chips.count()) === 1;
    },
  },

  'a pin': {
    asks: 'PUT /api/chat/dialogs/*/pinned-message',
    go: openConversation,
    prepare: (device, name) => device.write(name),
    press: (device, name) => device.choose(name, 'Pin'),
    isDone: ({ page }, name) =>
      page.getByRole('button', { name: 'Pinned message' }).filter({ hasText: name }).isVisible(),
  },

  'a photo': {
    asks: 'POST /api/chat/dialogs/*/upload',
    go: openConversation,
    prepare: async (device, name) => {
      // A screenshot is a valid PNG at hand without a file. The caption carries the name, by which
      // the photo is found later.
      const buffer = await device.page.screenshot();
      await device.pickFiles('Gallery', [{ name: 'view.png', mimeType: 'image/png', buffer }]);
      await device.dialog('Preview before sending').getByLabel('Caption').fill(name);
    },
    press: (device) =>
      device.dialog('Preview before sending').getByRole('button', { name: 'Send' }).click(),
    isDone: async (device, name) =>
      (await device.dialog('Preview before sending').isHidden()) && isSentOnce(device, name),
  },

  'a poll': {
    asks: 'POST /api/polls',
    go: openConversation,
    prepare: writePoll,
    press: (device) => device.button('Send poll').click(),
    isDone: async ({ page }, name) =>
      (await page.getByRole('dialog').count()) === 0 &&
      (await page.getByRole('region', { name }).count()) === 1,
  },

  'a vote': {
    asks: 'PUT /api/polls/*/vote',
    go: openConversation,
    // The poll is made and sent here, so that the press is the vote and nothing else. The dialog
    // has to be gone before the poll behind it can be clicked.
    prepare: async (device, name) => {
      await writePoll(device, name);
      await device.button('Send poll').click();
      await device.dialog('Create a poll').waitFor({ state: 'hidden' });
    },
    press: ({ page }, name) =>
      page.getByRole('region', { name }).getByRole('button', { name: 'Walk' }).click(),
    isDone: ({ page }, name) =>
      page.getByRole('region', { name }).getByText('Your vote is counted').isVisible(),
  },

  'a folder': {
    asks: 'POST /api/chat/folders',
    go: async (device) => {
      // The button's name depends on whether there are folders already. Waiting for the network to
      // fall quiet keeps it from changing just before the click, and or() takes whichever name it
      // has.
      await device.page.goto('/chat', { waitUntil: 'networkidle' });
      await device.button('Organize into folders').or(device.button('Manage folders')).click();
    },
    prepare: (device, name) => device.field('New folder name').fill(name),
    press: (device) => device.dialog('Chat folders').getByRole('button', { name: 'Add' }).click(),
    // An emptied field shows that the entry was taken, and the exact count that it was added once.
    isDone: async (device, name) =>
      (await device.field('New folder name').inputValue()) === '' &&
      (await device.dialog('Chat folders').getByText(name, { exact: true }).count()) === 1,
  },

  'a group': newConversation('group'),
  'a channel': newConversation('channel'),

  'a member': {
    asks: 'POST /api/chat/groups/*/members',
    // go is not given a name, so it cannot look for the group. It reloads the page on which the
    // preparation left that group open.
    go: ({ page }) => page.reload(),
    prepare: async (device, name) => {
      await device.page.goto('/chat');
      await device.createGroup(name, []);
    },
    press: async (device) => {
      const members = device.dialog('Members');
      // After a failure the dialog may still be open, and then the menu is skipped. isHidden
      // answers at once and does not wait.
      if (await members.isHidden()) await device.chooseOption('Members');
      await members.getByPlaceholder('Enter full name or @username').fill('sara');
      await members.getByRole('button', { name: '@sara' }).click();
    },
    // The group starts with its maker alone, so adding sara makes two.
    isDone: ({ page }, name) =>
      page.getByRole('region', { name, exact: true }).getByText('2 members').isVisible(),
  },

  'a board': {
    asks: 'POST /api/boards',
    go: openBoards,
    prepare: async (device, name) => {
      await device.button('New board').first().click();
      await device.field('Board name').fill(name);
    },
    press: (device) => device.button('Create board').click(),
    // As a heading on the board itself, and among the others as one of them.
    isDone: async ({ page }, name) => {
      const heading = page.getByRole('heading', { name });
      const summary = page.getByRole('article').filter({ hasText: name });
      const isOver = (await page.getByRole('dialog').count()) === 0;
      return isOver && (await heading.or(summary).count()) === 1;
    },
  },

  'a card': {
    asks: 'PATCH /api/boards/*',
    // Relies on the board Chores being there already, and opens it only once the list of boards
    // has loaded.
    go: async (device) => {
      await openBoards(device);
      await device.button('Open Chores').click();
    },
    prepare: async (device, name) => {
      await device.button('Add a card').first().click();
      await device.field('Card title').fill(name);
    },
    press: (device) => device.button('Add card').click(),
    // It waits in a row of its own.
    again: (device, name) => device.button('Add “{0}”', name).click(),
    isDone: async ({ page }, name) =>
      (await page.getByRole('article').filter({ hasText: name }).count()) === 1,
  },

  'a profile': {
    asks: 'PUT /api/user/profile',
    // Waits for the field, so that the preparation does not type into a form that is not there
    // yet.
    go: async ({ page }) => {
      await page.goto('/settings/profile');
      await page.getByRole('textbox', { name: 'Display name' }).waitFor();
    },
    prepare: (device, name) => device.field('Display name').fill(name),
    press: (device) => device.button('Save changes').click(),
    // The field shows the new name as soon as it is typed, so it proves little by itself. The
    // saving is over only when nothing in main is marked busy.
    isDone: async (device, name) =>
      (await device.field('Display name').inputValue()) === name &&
      (await device.page.locator('main [aria-busy=true]').count()) === 0,
  },

  'a start': {
    asks: 'GET /api/chat/dialogs',
    go: openConversation,
    // The reload is part of the press, because the request in question is made while the page
    // starts. Sending a message afterwards shows that the page is of use again.
    press: async (device, name) => {
      await device.page.reload();
      await device.field('Message').fill(name);
      await device.button('Send message').click();
    },
    // Nobody has to load a page twice.
    again: async () => undefined,
    // More than one message means that the earlier ones have arrived too; a count of 1 would be
    // the new message on its own.
    isDone: async (device, name) => (await device.messages.count()) > 1 && isSentOnce(device, name),
  },
};
