/*
 * Plays one day with the pet on two devices of the same account and checks that their progress
 * comes together. The clocks of the server and the browsers are first moved to a day whose quests
 * are known. The laptop then does part of them offline while the tablet does others online, and
 * the reward can be claimed once both halves have met. At the end the two pages are left alone, to
 * see that they ask for news without uploading any.
 */
import type { Page } from '@playwright/test';
import { test as base, type Device, expect } from './device.ts';

const DAY = 24 * 3600_000;
/** Days in such a row ask for the same: on this one for a treat, the star path, Explore and a conversation. */
const ROUND = 12;
/**
 * The place in the row is the number of the day modulo `ROUND`, so it runs from 0 to 11.
 */
const PLACE = 9;

const test = base.extend<{ passDays: (days: number) => Promise<void> }>({
  openBrowser: async ({ openBrowser }, use) => {
    await use(async (options) => {
      const page = await openBrowser(options);
      // Installed for each browser as it opens, so that its time can later be set and its timers
      // run ahead.
      await page.context().clock.install();
      return page;
    });
  },
  passDays: async ({ browser, server }, use) => {
    await use(async (days) => {
      // Counts from the real time of the test runner, so for the pages a second call would not add
      // to the first.
      const now = Date.now() + days * DAY;
      // Reaches the contexts that exist at this moment. Devices therefore have to be opened before
      // the days pass.
      const clocks = browser.contexts().map(({ clock }) => clock.setSystemTime(now));
      await Promise.all([server.moveClock(days * DAY), ...clocks]);
    });
  },
});

/** Somebody who has no mouse. */
class Friend {
  readonly page: Page;

  constructor(readonly device: Device) {
    this.page = device.page;
  }

  /**
   * `exact` matters for strings only; a regular expression is matched as it is.
   */
  press = (name: string | RegExp) =>
    this.page.getByRole('button', { name, exact: true }).press('Enter');

  async visitZubi(): Promise<void> {
    await this.press('Open account menu');
    await this.page.getByRole('menuitem', { name: 'Zubi' }).press('Enter');
    await expect(this.page.getByRole('heading', { name: /^Home, with/ })).toBeVisible();
  }

  shows = (text: string) =>
    expect(this.page.getByText(text, { exact: true }).first()).toBeVisible();
}

test('a day with Zubi on two devices, by keyboard and partly without network', async ({
  join,
  addDevice,
  passDays,
  server,
}) => {
  test.setTimeout(240_000);
  const mina = await join('mina');
  const sara = await server.addAccount({ username: 'sara', password: 'sara keeps this' });
  const dialogId = await server.addConversation({
    type: 'direct',
    userIds: [mina.userId, sara],
  });
  const laptop = new Friend(mina.device);
  const tablet = new Friend(await addDevice(mina.account, mina.recoveryKey));
  // Numbers the calendar day as the page sees it, in its own time zone: 1 January 1970 is 0, the
  // next day 1. Going through `Date.UTC` keeps the result whole.
  const today = await laptop.page.evaluate(() => {
    const now = new Date();
    return Date.UTC(now.getFullYear(), now.getMonth(), now.getDate()) / 86_400_000;
  });
  // Days until the next one at `PLACE`: from 4 it takes 5, from 10 it takes 11, from 9 none.
  // Adding `ROUND` keeps the remainder from being negative.
  await passDays((PLACE - (today % ROUND) + ROUND) % ROUND);

  await test.step('the laptop opens a conversation, and loses its network beside Zubi', async () => {
    await laptop.page.goto('/chat');
    await laptop.page.locator(`a[href="/chat/${dialogId}"]`).press('Enter');
    await expect(laptop.page.getByRole('textbox', { name: 'Message', exact: true })).toBeVisible();
    await laptop.visitZubi();
    // The one is the conversation that was just opened.
    await laptop.shows('1 of 4 quests complete');
    await laptop.page.context().setOffline(true);
    await laptop.press('Rename Zubi');
    await laptop.page.keyboard.type('Mah');
    await laptop.page.keyboard.press('Enter');
    // Feeding counts at once on this device, though nobody else can know of it yet.
    await laptop.press('Feed');
    await laptop.shows('2 of 4 quests complete');
  });

  await test.step('the tablet wanders through Explore and walks the star path', async () => {
    await tablet.visitZubi();
    await tablet.press(/Wander through Explore/);
    await expect(tablet.page.getByRole('dialog', { name: 'Explore & privacy' })).toBeVisible();
    await tablet.page.goBack();
    await tablet.press(/Walk the Star Path/);
    await expect(tablet.page.getByRole('heading', { name: 'Star Path' })).toBeFocused();
    // Passes one stop between the heading and the stars; each round below then moves one further
    // and presses it.
    await tablet.page.keyboard.press('Tab');
    for (let star = 1; star <= 5; star += 1) {
      await tablet.page.keyboard.press('Tab');
      await tablet.page.keyboard.press('Enter');
    }
    await tablet.shows('The constellation remembers you.');
    await tablet.page.keyboard.press('Escape');
    await expect(tablet.page.getByRole('button', { name: 'Play', exact: true })).toBeFocused();
    // Three, because the conversation has come over from the laptop, while the feeding is still
    // held there without a network.
    await tablet.shows('3 of 4 quests complete');
  });

  await test.step('back in the network the day is whole, and both see the same pet', async () => {
    await laptop.page.context().setOffline(false);
    // Needs all four quests: the laptop brings the conversation and the treat, the tablet Explore
    // and the star path.
    await laptop.press('Claim today’s reward');
    await laptop.shows('Day complete! +100 XP, +20 stardust. See you tomorrow.');
    await expect(async () => {
      // Each attempt runs the timers of the tablet 30 seconds ahead, so it asks again without a
      // real wait.
      await tablet.page.clock.runFor(30_000);
      await expect(tablet.page.getByText('Reward collected')).toBeVisible({ timeout: 1000 });
    }).toPass();
    for (const friend of [laptop, tablet]) {
      // The name was given offline on the laptop, so seeing it on the tablet shows that it was
      // carried over.
      await friend.shows('Home, with Mah.');
      await friend.shows('1 DAY TOGETHER');
      await expect(
        friend.page.getByRole('img', { name: 'Mah at the newborn stage' }),
      ).toBeVisible();
    }
  });

  await test.step('while nobody touches it, nothing is uploaded', async () => {
    const uploads: string[] = [];
    // Shows that both pages really asked during this time. Without it, an empty list of uploads
    // could also mean that no timer ran.
    const asked = new Set<Page>();
    for (const { page } of [laptop, tablet]) {
      page.on('request', (request) => {
        if (!request.url().endsWith('/api/user/preferences')) return;
        if (request.method() === 'GET') asked.add(page);
        // Other settings of the account go the same way.
        else if (request.postDataJSON().zubi) uploads.push(request.postData() ?? '');
      });
    }
    for (const { page } of [laptop, tablet]) await page.clock.runFor(95_000);
    await expect.poll(() => asked.size).toBe(2);
    expect(uploads).toEqual([]);
  });
});
