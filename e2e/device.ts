/*
 * Drives the chat application in a browser as its person would, and gives the specs people who are
 * already signed in. A Device wraps one Playwright page: its finders return locators that look at
 * the page anew at each use, and its actions combine them, often waiting for a visible result so
 * that the next step can rely on it. Labels are written in English and pass through `say`, so the
 * same steps work in another language. The fixtures build on each other: `openBrowser` makes a
 * separate browser context, and `join` and `addDevice` sign in there and wrap the page in a
 * Device.
 */
import type { BrowserContextOptions, Locator, Page } from '@playwright/test';
import type { TestAccount } from '../server/control.ts';
import { inEnglish, type Say } from './language.ts';
import { operationsIn, type RemoteOperations } from './pageOperations.ts';
import { keepRecoveryKey, restoreKeys, signIn } from './signIn.ts';
import { test as base, expect } from './world.ts';

export { expect };

/**
 * The in-memory form that Playwright's `setFiles` accepts, so a test needs no file on disk.
 */
export interface PickedFile {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

/** One tab of a browser, with what its person does in it: everything here has a button, a field or a row. */
export class Device {
  readonly app: RemoteOperations;
  /** The messages of the open conversation, as far as they are near the screen. */
  readonly messages: Locator;

  /**
   * Without a username, the person's own lines come out of `read` with nothing before the colon,
   * as in ": hello".
   */
  constructor(
    readonly page: Page,
    readonly say: Say = inEnglish,
    readonly username = '',
    /** What its person has kept for other devices. */
    readonly recoveryKey = '',
  ) {
    this.app = operationsIn(page);
    this.messages = page.getByRole('log').getByRole('article');
  }

  /**
   * The new page belongs to the same browser context, so it shares cookies and local storage and
   * needs no sign-in. The recovery key is not handed on: it is empty on the returned Device.
   */
  async openTab(): Promise<Device> {
    const page = await this.page.context().newPage();
    await page.goto('/chat');
    return new Device(page, this.say, this.username);
  }

  /**
   * Values go in after the translation, so a translated label must keep its placeholders. "Choose
   * {0}" with "party popper" looks for a button named exactly "Choose party popper".
   */
  button(label: string, ...values: string[]): Locator {
    const name = values.reduce(
      (text, value, at) => text.replace(`{${at}}`, value),
      this.say(label),
    );
    return this.page.getByRole('button', { name, exact: true });
  }

  /**
   * Exact, because "Message" would otherwise also fit fields such as "Message bot".
   */
  field(label: string): Locator {
    return this.page.getByRole('textbox', { name: this.say(label), exact: true });
  }

  /**
   * The title is matched as a part of the dialog's name, without regard to case.
   */
  dialog(title: string): Locator {
    return this.page.getByRole('dialog', { name: this.say(title) });
  }

  /**
   * Waits until the dialog is gone, so that the next step does not meet one that is still closing.
   */
  async closeDialog(title: string): Promise<void> {
    const dialog = this.dialog(title);
    await dialog.getByRole('button', { name: this.say('Close'), exact: true }).click();
    await expect(dialog).toBeHidden();
  }

  /**
   * Fits any message that contains the text. An empty text filters nothing out, which `openMenu`
   * uses to reach the newest message.
   */
  message(text: string): Locator {
    return this.messages.filter({ hasText: text });
  }

  /** A conversation in the list, by the name that stands there. */
  listed(name: string): Locator {
    // The text inside the link must be the whole name, so "mina" does not find a conversation
    // called "mina2".
    const title = this.page.getByText(name, { exact: true });
    return this.page.getByRole('link').filter({ has: title }).first();
  }

  /**
   * The region with the conversation's name is the sign that it is open. `messages` and `write`
   * act on whichever conversation that is.
   */
  async open(name: string): Promise<void> {
    await this.listed(name).click();
    await expect(this.page.getByRole('region', { name, exact: true })).toBeVisible();
  }

  /**
   * The common frame of `meet` and `createGroup`: `press` does what differs inside the dialog. The
   * id is read only after the dialog has gone and the address has changed, since before that it
   * could be the id of the former conversation. An address ending in /chat/15 gives 15; one
   * without a number gives NaN.
   */
  private async startConversation(press: (dialog: Locator) => Promise<void>): Promise<number> {
    const before = this.page.url();
    await this.button('New conversation').last().click();
    await press(this.page.getByRole('dialog'));
    await expect(this.page.getByRole('dialog')).toHaveCount(0);
    // This cannot pass if the address stays the same, so do not begin a conversation that is
    // already the open one.
    await expect(this.page).not.toHaveURL(before);
    return Number(this.page.url().match(/\/chat\/(\d+)/)?.[1]);
  }

  /** Begins a conversation with somebody, and gives its id. */
  meet(username: string): Promise<number> {
    // The button's name only has to contain the username after the @, so two people found by the
    // same search must not have usernames where one begins with the other.
    return this.startConversation(async (dialog) => {
      await dialog.getByPlaceholder(this.say('Search people and bots')).fill(username);
      await dialog.getByRole('button', { name: `@${username}` }).click();
    });
  }

  /** Gives the id of the conversation. */
  createGroup(title: string, usernames: readonly string[]): Promise<number> {
    return this.startConversation(async (dialog) => {
      await dialog.getByRole('button', { name: this.say('New group') }).click();
      await this.field('Group name').fill(title);
      // One search field serves all members. `fill` replaces the earlier username, so they have to
      // be added one after another.
      for (const username of usernames) {
        await dialog.getByLabel(this.say('Add members')).fill(username);
        await dialog.getByRole('button', { name: `@${username}` }).click();
      }
      await this.button('Create group').click();
    });
  }

  async write(text: string): Promise<void> {
    await this.field('Message').fill(text);
    await this.button('Send message').click();
    // An emptied field shows that the app has taken the text, not yet that the server has it.
    await expect(this.field('Message')).toHaveValue('');
    // What comes next may need the server to have it. Without a network there is no tick.
    if (await this.page.evaluate(() => navigator.onLine)) {
      await expect(this.tickOf(text)).toBeVisible();
    }
  }

  /** The tick of an own message that the server has. */
  tickOf(text: string): Locator {
    // In English the pattern is ^(Sent|Delivered|Seen)$. Any of the three will do, because a quick
    // recipient may have moved the tick on before it is looked at.
    const ticks = ['Sent', 'Delivered', 'Seen'].map(this.say).join('|');
    return this.message(text)
      .last()
      .getByRole('img', { name: new RegExp(`^(${ticks})$`) });
  }

  /** The menu of the newest message, or of the newest one with this text. */
  async openMenu(text = ''): Promise<Locator> {
    // `press` focuses the message first, so the menu opens by keyboard and needs no pointer.
    await this.message(text).last().press('Enter');
    return this.dialog('Message actions');
  }

  /**
   * Returns only when the menu has closed, so a following `openMenu` cannot take the old one for
   * its own.
   */
  async choose(text: string, action: string): Promise<void> {
    const menu = await this.openMenu(text);
    await menu.getByRole('button', { name: this.say(action), exact: true }).click();
    await expect(menu).toBeHidden();
  }

  async react(text: string, emoji: string): Promise<void> {
    const menu = await this.openMenu(text);
    const offered = menu.getByRole('button', { name: emoji });
    // `isVisible` answers at once without waiting. This button shows that the menu has been drawn,
    // so a missing emoji is really not offered and has to come from the full picker.
    await menu.getByRole('button', { name: this.say('More emoji') }).waitFor();
    if (await offered.isVisible()) return offered.click();
    await menu.getByRole('button', { name: this.say('More emoji') }).click();
    await this.page.locator(`[data-emoji="${emoji}"]`).first().click();
  }

  /** For everybody in the conversation. */
  async delete(text: string): Promise<void> {
    // The text should fit one message only. If an earlier one also contains it, the newest is
    // deleted and the other keeps the last check from passing.
    await this.choose(text, 'Delete');
    await this.button('Delete for everyone').click();
    await expect(this.message(text)).toBeHidden();
  }

  /** Chooses in the menu of the open conversation. */
  async chooseOption(option: string): Promise<void> {
    await this.button('Conversation options').click();
    await this.page.getByRole('menuitem', { name: this.say(option), exact: true }).click();
  }

  /** Chooses in the menu beside the message field. */
  async attach(entry: string): Promise<void> {
    await this.button('Attach').click();
    await this.dialog('Add to conversation')
      .getByRole('button', { name: this.say(entry), exact: true })
      .click();
  }

  /** Opens their preview. */
  async pickFiles(from: 'Gallery' | 'File', files: PickedFile[]): Promise<void> {
    // The wait has to begin before the click, or the event could pass unnoticed. It is awaited
    // only after `attach` has caused it.
    const chooser = this.page.waitForEvent('filechooser');
    await this.attach(from);
    await (await chooser).setFiles(files);
  }

  async sendFiles(from: 'Gallery' | 'File', files: PickedFile[], caption = ''): Promise<void> {
    await this.pickFiles(from, files);
    const preview = this.dialog('Preview before sending');
    await preview.getByLabel(this.say('Caption')).fill(caption);
    // The button's label carries a value, so only the fixed words are used: "Send {0}" becomes
    // "Send", which fits as a part of the name whatever the value is.
    const send = this.say('Send {0}').replace('{0}', '').trim();
    await preview.getByRole('button', { name: send }).click();
    // Unlike `write`, this does not wait for a tick. The files may still be on their way when it
    // returns.
    await expect(preview).toBeHidden();
  }

  async addMember(username: string): Promise<void> {
    await this.chooseOption('Members');
    const members = this.dialog('Members');
    await members.getByPlaceholder(this.say('Enter full name or @username')).fill(username);
    await members.getByRole('button', { name: `@${username}` }).click();
    // The row in the member list is awaited before closing, so callers can count on the person
    // being in the group.
    await expect(members.getByRole('listitem').filter({ hasText: username })).toBeVisible();
    await this.closeDialog('Members');
  }

  async removeMember(username: string): Promise<void> {
    await this.chooseOption('Members');
    // A locator is looked up again at each use: it finds the row for the menu, and later shows
    // that the row has gone.
    const member = this.dialog('Members').getByRole('listitem').filter({ hasText: username });
    await member.getByRole('button', { name: this.say('Member options') }).click();
    await this.page.getByRole('menuitem', { name: this.say('Remove'), exact: true }).click();
    await expect(member).toBeHidden();
    await this.closeDialog('Members');
  }

  async leaveGroup(): Promise<void> {
    await this.chooseOption('Members');
    await this.button('Leave group').click();
    // An address that ends in /chat has no conversation id, so no conversation is open any more.
    await expect(this.page).toHaveURL(/\/chat$/);
  }

  /** That ends every session of the account, this one as well. */
  async changePassword(from: string, to: string): Promise<void> {
    await this.page.goto('/settings/account');
    await this.button('Change').click();
    const form = this.dialog('Change your password');
    await form.getByLabel(this.say('Current password')).fill(from);
    // Exact, because "Type the new password again" also contains "new password" and the label
    // would fit two fields.
    await form.getByLabel(this.say('New password'), { exact: true }).fill(to);
    await form.getByLabel(this.say('Type the new password again')).fill(to);
    await form.getByRole('button', { name: this.say('Change and sign out') }).click();
    // The page ends at the sign-in screen. Sign in again before using this Device further.
    await expect(this.page.getByRole('heading', { name: this.say('Welcome back') })).toBeVisible();
  }

  /** What stands on the screen, a line each: who, a colon, what they say. */
  async read(): Promise<string[]> {
    return (await this.readRows()).map(({ line }) => line);
  }

  private readRows(): Promise<{ id: string; line: string }[]> {
    const who = { you: this.say('You'), username: this.username };
    // The callback runs in the browser, where `this` and the variables here do not exist, so both
    // names go in as an argument. Reading all rows in one call also keeps them from one and the
    // same moment.
    return this.messages.evaluateAll(
      (rows, { you, username }) =>
        rows.map((row) => {
          // The name of a message is what a screen reader tells of it: who, what, when.
          const [sender = '', ...words] = row.ariaLabel?.split(', ').slice(0, -1) ?? [];
          const id = row.closest<HTMLElement>('[data-mid]')?.dataset.mid ?? '';
          // For the username mina, the label "You, see you at six, okay, 14:05" loses its last
          // part, the time, and becomes "mina: see you at six, okay". Commas within the words are
          // put back by the join.
          return { id, line: `${sender === you ? username : sender}: ${words.join(', ')}` };
        }),
      who,
    );
  }

  /** Waits until this is the last line of the conversation. */
  async expectNewest(line: string | undefined): Promise<void> {
    // An empty conversation has no last line, so `undefined` waits for one without messages.
    await expect.poll(async () => (await this.read()).at(-1), { intervals: [50, 100] }).toBe(line);
  }

  /** Scrolls up to an earlier message, from the newest one. */
  async scrollTo(text: string): Promise<void> {
    // Starting at the newest message makes sure that the text can only lie further up.
    const toNewest = this.button('Jump to latest messages');
    if (await toNewest.isVisible()) await toNewest.click();
    // The wheel turns whatever is under the pointer, so the pointer has to be over the messages.
    await this.page.getByRole('log').hover();
    // Only finding the text ends this loop. A text that is not in the conversation keeps it
    // scrolling until the test runs out of time.
    while (await this.message(text).isHidden()) {
      await this.page.mouse.wheel(0, -500);
      await this.page.waitForTimeout(100);
    }
  }

  /** Scrolls up until everything is read. */
  async expectHistory(said: readonly string[]): Promise<void> {
    // Only messages near the screen are in the page, so each round adds what it sees to this list,
    // oldest first.
    const read: { id: string; line: string }[] = [];
    await this.page.getByRole('log').hover();
    await expect
      .poll(
        async () => {
          const rows = await this.readRows();
          let place = read.length;
          // Going from newest to oldest, a known row sets the place and is replaced, and an
          // unknown one goes in just before the row handled last. With c, d read and a, b, c on
          // the screen: c is replaced at 0, then b and a are put in at 0, giving a, b, c, d.
          // Replacing also exchanges a placeholder for the words once they are decrypted.
          for (const row of rows.toReversed()) {
            const known = read.findIndex(({ id }) => id === row.id);
            if (known >= 0) place = known;
            read.splice(place, known >= 0 ? 1 : 0, row);
          }
          // While a row is still being decrypted, the view stays where it is. Scrolled away, that
          // row might leave the page and keep its placeholder in the list.
          const isReadable = !rows.some(({ line }) => line.endsWith(this.say('Decrypting')));
          if (isReadable) await this.page.mouse.wheel(0, -500);
          return read.map(({ line }) => line);
        },
        { intervals: [100], timeout: 30_000 },
      )
      .toEqual(said);
  }
}

/**
 * Each fixture is a function rather than a finished object, so one test can call it for as many
 * people and browsers as it needs.
 */
interface Journeys {
  /** Opens a browser with a profile of its own. */
  openBrowser: (options?: BrowserContextOptions) => Promise<Page>;
  /**
   * Has the size and touch of a phone, with the app in Persian from the first load.
   */
  openPersianPhone: (options?: BrowserContextOptions) => Promise<Page>;
  /** A new account on its first device, with the recovery key that its person has kept. */
  join: (
    username: string,
    displayName?: string,
  ) => Promise<{ userId: number; device: Device; account: TestAccount; recoveryKey: string }>;
  /** Another device of an account. */
  addDevice: (account: TestAccount, recoveryKey: string) => Promise<Device>;
}

export const test = base.extend<Journeys>({
  openBrowser: async ({ browser, baseURL, world }, use) => {
    const contexts: { close: () => Promise<void> }[] = [];
    await use(async (options) => {
      // The given options come last, so a test can override these defaults, reduced motion
      // included.
      const context = await browser.newContext({ baseURL, reducedMotion: 'reduce', ...options });
      contexts.push(context);
      // Set before the first page exists, so that even its first request carries the world of this
      // test.
      await context.addCookies([{ name: 'osmire_world', value: world, url: baseURL }]);
      return context.newPage();
    });
    // Runs after the test has ended, and closes the contexts that it opened, however many there
    // are.
    await Promise.all(contexts.map((context) => context.close()));
  },

  openPersianPhone: async ({ openBrowser }, use) => {
    await use(async (options) => {
      const viewport = { width: 390, height: 844 };
      const page = await openBrowser({ viewport, hasTouch: true, isMobile: true, ...options });
      // An init script runs before the page's own scripts at each load. The page is still blank
      // here, so the app never starts in another language.
      await page.addInitScript(() => localStorage.setItem('osmire.language', 'fa'));
      return page;
    });
  },

  // The account must exist on the server before the sign-in, and the recovery key can be kept only
  // after it. The account is returned because `addDevice` needs it to sign in again.
  join: async ({ openBrowser, server }, use) => {
    await use(async (username, displayName = username) => {
      const account = { username, displayName, password: `${username} keeps this` };
      const userId = await server.addAccount(account);
      const page = await openBrowser();
      await signIn(page, account);
      const recoveryKey = await keepRecoveryKey(page);
      const device = new Device(page, inEnglish, username, recoveryKey);
      return { userId, device, account, recoveryKey };
    });
  },

  addDevice: async ({ openBrowser }, use) => {
    await use(async (account, recoveryKey) => {
      const page = await openBrowser();
      await signIn(page, account);
      // Signing in alone does not bring the keys: they are restored with the key that `join`
      // returned.
      await restoreKeys(page, recoveryKey);
      return new Device(page, inEnglish, account.username);
    });
  },
});
