import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { Locator, Page } from '@playwright/test';
import { test as base, Device, expect } from '../e2e/device.ts';
import { inEnglish, inPersian, type Say } from '../e2e/language.ts';
import { fillSignIn, keepRecoveryKey } from '../e2e/signIn.ts';
import { type Act, groups, type Name, people, scenes, stories } from './conversations.ts';
import { takePhoto } from './photos.ts';

const PASSWORD = 'open sesame 12';
const DAY = 24 * 3_600_000;
const readme = new URL('../README.md', import.meta.url);
const target = fileURLToPath(new URL('world', import.meta.url));
const names = Object.keys(people) as Name[];

interface Clock {
  now: () => number;
  /** Goes on to a time of a day that many days ago, for the server and for everybody. */
  goTo: (daysAgo: number, time: string) => Promise<void>;
  pass: (milliseconds: number) => Promise<void>;
  /** Back to the real time. */
  end: () => Promise<void>;
}

const test = base.extend<{ clock: Clock }>({
  clock: async ({ browser, server }, use) => {
    const today = Date.now() - (Date.now() % DAY);
    let offset = 0;
    const pass = async (milliseconds: number) => {
      offset += milliseconds;
      const now = Date.now() + offset;
      const clocks = browser.contexts().map(({ clock }) => clock.setSystemTime(now));
      await Promise.all([server.moveClock(milliseconds), ...clocks]);
    };
    await use({
      now: () => Date.now() + offset,
      pass,
      goTo: async (daysAgo, time) => {
        const wanted = today - daysAgo * DAY + Date.parse(`1970-01-01T${time}Z`);
        const distance = wanted - Date.now() - offset;
        // The first step leads into the past; later on, a scene may have taken longer than planned.
        if (distance > 0 || offset === 0) await pass(distance);
      },
      end: () => pass(-offset),
    });
  },
});

/** Somebody with a device and the buttons of the app. */
class Person extends Device {
  private open: number | null = null;

  constructor(
    page: Page,
    readonly name: Name,
    readonly recoveryKey: string,
    readonly say: Say,
  ) {
    super(page);
  }

  button(label: string): Locator {
    return this.page.getByRole('button', { name: this.say(label), exact: true });
  }

  field(label: string): Locator {
    return this.page.getByRole('textbox', { name: this.say(label), exact: true });
  }

  row(text: string): Locator {
    return this.page.getByRole('log').locator('[data-message-row]', { hasText: text }).last();
  }

  async read(dialogId: number): Promise<void> {
    if (this.open === dialogId) return;
    await this.app.openConversation(dialogId);
    this.open = dialogId;
  }

  async goTo(path: string): Promise<void> {
    this.open = null;
    await this.page.goto(path);
  }

  async attach(entry: string): Promise<void> {
    await this.button('Attach').click();
    const menu = this.page.getByRole('dialog', { name: this.say('Add to conversation') });
    await menu.getByRole('button', { name: this.say(entry), exact: true }).click();
  }

  async pick(button: Locator, photo: string, width: number, height: number): Promise<void> {
    const chooser = this.page.waitForEvent('filechooser');
    await button.click();
    await (await chooser).setFiles(await this.take(photo, width, height));
  }

  async take(photo: string, width: number, height: number) {
    // A page without the clock of this one, and without the rules of the app.
    const studio = await this.page.context().browser()?.newPage();
    if (studio === undefined) throw new Error('The browser is gone.');
    try {
      return await takePhoto(studio, photo, width, height);
    } finally {
      await studio.close();
    }
  }
}

async function enter(page: Page, name: Name): Promise<Person> {
  const { language } = people[name];
  await page.addInitScript((code) => localStorage.setItem('osmire.language', code), language);
  const say = language === 'fa' ? inPersian : inEnglish;
  await page.goto('/login');
  await fillSignIn(page, name, PASSWORD, say);
  const person = new Person(page, name, await keepRecoveryKey(page, say), say);
  // A page that is left at once shows the recovery key again.
  await page.waitForTimeout(1000);
  await page.goto('/settings/profile');
  await person.pick(person.button('Change avatar'), `face-${name}`, 240, 240);
  await expect(page.getByText(say('Avatar updated'))).toBeVisible();
  return person;
}

async function send(person: Person, dialogId: number, text: string): Promise<void> {
  await person.read(dialogId);
  await person.app.send(text);
  const sent = person.messages.last();
  await expect(sent).toContainText(text);
  await expect(sent).not.toHaveAttribute('data-status', 'sending');
}

async function sendPhoto(person: Person, photo: string, caption = ''): Promise<void> {
  const [width, height] = photo === 'camp' ? [900, 1200] : [1200, 900];
  await person.button('Attach').click();
  await person.pick(person.button('Gallery'), photo, width, height);
  const preview = person.page.getByRole('dialog', { name: person.say('Preview before sending') });
  await preview.getByLabel(person.say('Caption')).fill(caption);
  const press = (label: string) =>
    preview.getByRole('button', { name: person.say(label).replace('{0}', '').trim() }).click();
  await press('Send {0}');
  await expect(preview).toBeHidden();
}

async function sendVoice(person: Person, milliseconds: number): Promise<void> {
  await person.button('Record voice or video message').click();
  await person.button('Record voice message').press('Enter');
  await expect(person.page.getByRole('dialog').getByRole('status')).toContainText(
    person.say('RECORDING'),
  );
  await person.page.waitForTimeout(milliseconds);
  await person.button('Stop & preview').press('Enter');
  await person.button('Send message').click();
  await expect(person.page.getByRole('dialog')).toBeHidden();
}

async function makeBoard(
  person: Person,
  title: string,
  lists: Readonly<Record<string, readonly string[]>>,
): Promise<void> {
  const { page } = person;
  await person.attach('Board');
  await page.getByRole('tab', { name: person.say('New board') }).click();
  await person.field('Board name').fill(title);
  await person.button('Create and share').click();
  await page.getByRole('log').getByRole('link', { name: title }).click();
  for (const [list, cards] of Object.entries(lists)) {
    const place = page.locator('[data-list-id]', {
      has: page.getByRole('heading', { name: list, exact: true }),
    });
    await place.getByRole('button', { name: person.say('Add a card') }).click();
    for (const card of cards) {
      await person.field('Card title').fill(card);
      await page.keyboard.press('Enter');
      await expect(page.getByRole('article').filter({ hasText: card })).toBeVisible();
    }
    await person.button('Cancel new card').click();
  }
}

test('a world with a past', async ({ openBrowser, server, clock }) => {
  await clock.goTo(scenes[0]?.daysAgo ?? 0, '16:30');
  const everybody = new Map<Name, Person>();
  for (const name of names) {
    const { displayName } = people[name];
    await server.addAccount({ username: name, displayName, password: PASSWORD });
  }
  const arrivals = names.map(async (name) => {
    const page = await openBrowser();
    await page.context().clock.install({ time: clock.now() });
    everybody.set(name, await enter(page, name));
  });
  await Promise.all(arrivals);
  const person = (name: Name) => everybody.get(name) as Person;
  const places = new Map<string, number>();

  async function placeOf(where: (typeof scenes)[number]['where']): Promise<number> {
    const key = typeof where === 'string' ? where : where.toSorted().join();
    const known = places.get(key);
    if (known !== undefined) return known;
    let dialogId: number;
    if (typeof where === 'string') {
      const { title, members, photo } = groups[where];
      const [founder, ...others] = members;
      const owner = person(founder);
      dialogId = await owner.app.createGroup(title, others);
      await owner.goTo(`/chat/${dialogId}`);
      await owner.button('Conversation options').click();
      await owner.page
        .getByRole('menuitem', { name: owner.say('Group info'), exact: true })
        .click();
      await owner.button('Edit').click();
      const info = owner.page.getByRole('dialog', { name: owner.say('Group info') });
      await info.locator('input[type=file]').setInputFiles(await owner.take(photo, 240, 240));
      await expect(owner.page.getByText(owner.say('Group photo updated'))).toBeVisible();
    } else {
      const [first, second] = where;
      dialogId = await person(first).app.writeTo(second);
    }
    places.set(key, dialogId);
    return dialogId;
  }

  async function act(who: Person, what: Act, dialogId: number): Promise<void> {
    if (typeof what === 'string') return send(who, dialogId, what);
    if ('react' in what) {
      await who.read(dialogId);
      await expect(who.messages.filter({ hasText: what.to }).last()).toBeVisible();
      return who.app.react(what.to, what.react);
    }
    // Everything else has its screen.
    await who.goTo(`/chat/${dialogId}`);
    if ('photo' in what) return sendPhoto(who, what.photo, what.caption);
    if ('voice' in what) return sendVoice(who, what.voice);
    if ('board' in what) return makeBoard(who, what.board, what.lists);
    if ('remindMeOf' in what) {
      const row = who.row(what.remindMeOf);
      await row.getByRole('button', { name: who.say('Create reminder') }).click();
      await who.button('Save reminder').click();
      return expect(row.getByText(who.say('Reminder set'))).toBeVisible();
    }
    await who.attach('Poll');
    await who.field('Question').fill(what.ask);
    for (const [index, choice] of what.choices.entries()) {
      if (index > 1) await who.button('Add another choice').click();
      await who.page.getByLabel(`Choice ${index + 1}`, { exact: true }).fill(choice);
    }
    await who.button('Send poll').click();
    for (const [name, choice] of what.votes) {
      const voter = person(name);
      await voter.goTo(`/chat/${dialogId}`);
      await voter.page.getByRole('button', { name: what.choices[choice] }).click();
      await expect(voter.page.getByText(voter.say('Your vote is counted'))).toBeVisible();
    }
  }

  for (const { daysAgo, time, where, acts, unreadBy = [] } of scenes) {
    await test.step(`${daysAgo} days ago, ${time}`, async () => {
      await clock.goTo(daysAgo, time);
      await server.dropSockets();
      const dialogId = await placeOf(where);
      const present = typeof where === 'string' ? groups[where].members : where;
      await Promise.all(unreadBy.map((name) => person(name).goTo('about:blank')));
      const readers = present.filter((name) => !unreadBy.includes(name)).map(person);
      for (const reader of readers) {
        if (reader.page.url() === 'about:blank') await reader.goTo('/chat');
      }
      await Promise.all(readers.map((reader) => reader.read(dialogId)));
      for (const [name, what] of acts) {
        await act(person(name), what, dialogId);
        await clock.pass(typeof what === 'string' ? 30_000 + what.length * 1500 : 45_000);
      }
      // Those who had to leave for a screen come back and read the rest.
      await Promise.all(readers.map((reader) => reader.read(dialogId)));
    });
  }

  await test.step('stories', async () => {
    await clock.goTo(1, '21:00');
    for (const { by, photo, caption } of stories) {
      const author = person(by);
      await author.goTo('/chat');
      const picture = await author.take(photo, 900, 1600);
      await author.page.getByLabel(author.say('Add story photo')).setInputFiles(picture);
      await author.field('Story caption').fill(caption);
      await author.button('Share story').click();
      await expect(author.page.getByText(author.say('Story published'))).toBeVisible();
    }
  });

  await test.step('folders', async () => {
    const mina = person('mina');
    await mina.button('Organize into folders').click();
    const dialog = mina.page.getByRole('dialog');
    await dialog.getByRole('switch', { name: 'Groups' }).click();
    await mina.field('New folder name').fill('Mountains');
    await dialog.getByRole('button', { name: 'Add', exact: true }).click();
    await dialog.getByRole('button', { name: /Mountains/ }).click();
    for (const chat of ['Weekend hike', 'Omid']) {
      await dialog.getByRole('checkbox', { name: chat }).click();
      await expect(dialog.getByRole('checkbox', { name: chat })).toBeChecked();
    }
  });

  await clock.end();
  rmSync(target, { recursive: true, force: true });
  await server.writeSampleTo(target);
  let text = readFileSync(readme, 'utf8');
  for (const { name, recoveryKey } of everybody.values()) {
    text = text.replace(
      new RegExp(`(\\| \`${name}\` \\|[^|]*\\|).*`),
      `$1 \`${PASSWORD}\` | \`${recoveryKey}\` |`,
    );
  }
  writeFileSync(readme, text);
});
