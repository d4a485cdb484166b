/*
 * Describes things a person does in the app as entries of one table, so that a runner can perform
 * any of them and break the request named in `asks`. `go` opens the place where the result shows,
 * `prepare` leads up to the decisive click, `press` makes it, and `isDone` reads the outcome from
 * the page. The entries share one world and may run in it repeatedly, so several first undo or
 * reuse what an earlier run left. Many count exactly one result, which makes a doubled one a
 * failure.
 */
import { type Act, openConversation } from './acts.ts';
import type { Device } from './device.ts';
import { fillSignIn, signIn } from './signIn.ts';

const openList = ({ page }: Device) => page.goto('/chat');
/**
 * Answers for this very moment and does not wait, so a dialog that is still closing counts as
 * open.
 */
export const noDialog = async ({ page }: Device) => (await page.getByRole('dialog').count()) === 0;

/** Chooses in the menu of the conversation with Sara. */
async function chooseForRow(device: Device, option: string): Promise<void> {
  // So soon after another menu, a right click is taken for its echo.
  await device.page.waitForTimeout(700);
  await device.listed('sara').click({ button: 'right' });
  await device.page.getByRole('menuitem', { name: option, exact: true }).click();
}

/**
 * Waits for either a saved contact or the note that there is none, since the count in `prepare`
 * below must not read a list that is still loading. More than one saved contact would make this
 * wait fail, because it allows a single match.
 */
async function openContacts(device: Device): Promise<void> {
  await openList(device);
  await device.button('New conversation').last().click();
  await device.button('Contacts').last().click();
  const contacts = device.dialog('Contacts');
  const saved = contacts.getByRole('button', { name: 'Rename' });
  await saved.or(contacts.getByText('No contacts yet')).waitFor();
}

/**
 * The field has to be there before `isDone` reads its value.
 */
async function openPrivacy({ page }: Device): Promise<void> {
  await page.goto('/settings/privacy');
  await page.getByLabel('Last seen').waitFor();
}

const openReminders = async (device: Device) => {
  await device.page.goto('/chat?reminders=1');
  await device.button('New').waitFor();
};

const pinOf = (device: Device) => device.listed('sara').getByLabel('Pinned');
const isOnTop = (device: Device) => pinOf(device).isVisible();

/** Odd and even names ask for different things. */
export const isOdd = (name: string) => /[13579]\.$/.test(name);

/** Done less often than `acts`, in the same world, and broken on request only. */
export const moreActs: Readonly<Record<string, Act>> = {
  'a sign-in': {
    asks: 'POST /api/auth/login/verify',
    go: openList,
    // Ends the session but leaves the browser's storage alone, so no recovery key is needed after
    // this sign-in.
    prepare: async ({ page }) => {
      await page.context().clearCookies({ name: /session/ });
      await page.goto('/login');
      await page.getByLabel('Password', { exact: true }).waitFor();
    },
    // The password follows from the username and has to match the one that the account was made
    // with.
    press: ({ page, username }) => fillSignIn(page, username, `${username} keeps this`),
    isDone: async (device) => (await noDialog(device)) && device.listed('sara').isVisible(),
  },

  'keys on a new device': {
    asks: 'GET /api/e2ee/key-backup',
    go: openList,
    prepare: async ({ page, username, recoveryKey }) => {
      await page.context().clearCookies({ name: /session/ });
      await page.goto('/login');
      // This goes through the DevTools protocol, which ties the act to Chromium.
      const browser = await page.context().newCDPSession(page);
      const storageTypes = 'local_storage,indexeddb,cache_storage,file_systems';
      // Read after the visit to `/login`: the page has to be on the app's origin for the right
      // storage to be cleared.
      const { origin } = new URL(page.url());
      // Takes the keys away, so the browser counts as a new device and asks for the recovery key
      // after the sign-in.
      await browser.send('Storage.clearDataForOrigin', { origin, storageTypes });
      await signIn(page, { username, password: `${username} keeps this` });
      await page.getByLabel('Recovery key').fill(recoveryKey);
    },
    press: (device) => device.button('Restore encryption').click(),
    // The preview of an old message is readable again, which needs the restored keys and not just
    // a session.
    isDone: async (device) =>
      (await noDialog(device)) && device.listed('sara').getByText('Hello').isVisible(),
  },

  'a first word to somebody': {
    asks: 'POST /api/chat/dialogs/with/*',
    go: openList,
    prepare: async (device) => {
      await device.button('New conversation').last().click();
      await device.page.getByPlaceholder('Search people and bots').fill('sara');
    },
    press: ({ page }) => page.getByRole('dialog').getByRole('button', { name: '@sara' }).click(),
    // Two conversations with Sara would mean that the request had been carried out twice.
    isDone: async (device) =>
      (await noDialog(device)) &&
      (await device.page.getByRole('link').filter({ hasText: 'sara' }).count()) === 1,
  },

  'a conversation on top': {
    asks: 'POST /api/chat/dialogs/*/pin',
    // `isOnTop` does not wait, so the list has to be complete before `prepare` asks whether Sara
    // is pinned.
    go: ({ page }) => page.goto('/chat', { waitUntil: 'networkidle' }),
    prepare: async (device) => {
      // A pin from an earlier run is removed first, as the menu would otherwise offer no “Pin to
      // top”.
      if (!(await isOnTop(device))) return;
      await chooseForRow(device, 'Unpin');
      await pinOf(device).waitFor({ state: 'hidden' });
    },
    press: (device) => chooseForRow(device, 'Pin to top'),
    isDone: isOnTop,
  },

  'a forwarded message': {
    asks: 'EVENT socket:send_message',
    go: openConversation,
    prepare: async (device, name) => {
      await device.write(name);
      await device.choose(name, 'Forward');
    },
    press: (device) => device.dialog('Forward to…').getByRole('button', { name: 'sara' }).click(),
    // The original has the same text, so the copy is told apart by its “Forwarded from”.
    isDone: async (device, name) =>
      (await noDialog(device)) &&
      (await device.message(name).filter({ hasText: 'Forwarded from' }).count()) === 1,
  },

  'a name for somebody': {
    asks: 'POST /api/chat/contacts',
    go: openContacts,
    prepare: async (device) => {
      const contacts = device.dialog('Contacts');
      // The first run saves Sara as a contact, and later ones find her there and go straight to
      // renaming.
      if ((await contacts.getByRole('button', { name: 'Rename' }).count()) === 0) {
        await contacts.getByPlaceholder('Enter full name or @username').fill('sara');
        await contacts.getByRole('button', { name: '@sara' }).click();
      }
      await contacts.getByRole('button', { name: 'Rename' }).click();
    },
    press: async (device, name) => {
      await device.field('Name for @sara').fill(name);
      await device.dialog('Contacts').getByRole('button', { name: 'Save' }).click();
    },
    isDone: async (device, name) =>
      (await device.dialog('Contacts').getByText(name, { exact: true }).count()) === 1,
  },

  'a setting': {
    asks: 'PUT /api/user/preferences',
    go: openPrivacy,
    press: async ({ page }, name) => {
      // The last digit of the name decides: one ending in “7.” asks for Nobody, one ending in “8.”
      // for Everyone. Names counted upwards thus change the setting each time.
      await page.getByLabel('Last seen').selectOption(isOdd(name) ? 'Nobody' : 'Everyone');
    },
    // The options are chosen by label, but the field gives their values, which are in small
    // letters.
    isDone: async ({ page }, name) =>
      (await page.getByLabel('Last seen').inputValue()) === (isOdd(name) ? 'nobody' : 'everyone'),
  },

  'a comment': {
    asks: 'PATCH /api/boards/*',
    go: async (device) => {
      await device.page.goto('/chat/boards');
      await device.button('Open Chores').click();
      const card = device.button('Dishes');
      // Shows that the board has loaded. Counting the cards earlier could find none and add a
      // second “Dishes”.
      await device.button('Add a card').first().waitFor();
      if ((await card.count()) === 0) {
        await device.button('Add a card').first().click();
        await device.field('Card title').fill('Dishes');
        await device.button('Add card').click();
      }
      await card.click();
    },
    prepare: (device, name) => device.field('Write a comment').fill(name),
    press: (device) => device.button('Post update').click(),
    // An empty field alone could also mean a lost comment, and a comment beside a full field would
    // invite sending it twice.
    isDone: async (device, name) =>
      (await device.field('Write a comment').inputValue()) === '' &&
      (await device.dialog('Card details').getByText(name, { exact: true }).count()) === 1,
  },

  'a reminder': {
    asks: 'POST /api/reminders',
    go: openReminders,
    prepare: async (device, name) => {
      await device.button('New').click();
      await device.field('Reminder title').fill(name);
      await device.button('Tomorrow 9 AM').click();
    },
    press: (device) => device.button('Save Reminder').click(),
    isDone: async (device, name) =>
      (await noDialog(device)) && (await device.page.getByRole('article', { name }).count()) === 1,
  },

  'a new name of a group': {
    asks: 'PATCH /api/chat/dialogs/*/info',
    // Reloads where it is instead of opening the list, because the new name is looked for in the
    // conversation that `prepare` has opened.
    go: ({ page }) => page.reload(),
    prepare: async (device, name) => {
      await openList(device);
      // Each run makes a group of its own. The old title contains the new name, which is why
      // `isDone` asks for an exact match.
      await device.createGroup(`Old ${name}`, []);
      await device.chooseOption('Group info');
      const info = device.dialog('Group info');
      await info.getByRole('button', { name: 'Edit' }).click();
      await info.getByRole('textbox').first().fill(name);
    },
    press: (device) => device.dialog('Group info').getByRole('button', { name: 'Save' }).click(),
    isDone: ({ page }, name) => page.getByRole('region', { name, exact: true }).isVisible(),
  },

  'a cleared history': {
    asks: 'DELETE /api/chat/dialogs/*',
    go: openList,
    prepare: async (device, name) => {
      await openList(device);
      await device.open('sara');
      // Gives the history something to lose that belongs to this run alone.
      await device.write(name);
      await chooseForRow(device, 'Clear history');
    },
    press: (device) =>
      device.dialog('Clear history?').getByRole('button', { name: 'Clear history' }).click(),
    // Starts over from the menu, but writes no new message: the one from `prepare` is still what
    // has to go.
    again: async (device) => {
      await chooseForRow(device, 'Clear history');
      await device.button('Clear history').click();
    },
    // Looks at the whole page, so the text must be gone from the preview in the list as well.
    isDone: async ({ page }, name) => (await page.getByText(name).count()) === 0,
  },
};
