/*
 * Builds a sample world by acting out the scenes through real pages, one browser for each person,
 * under a clock that is first set back and then moves forward day by day. The clock fixture shifts
 * the server and the browsers together, so what people do gets past times. Scenes, stories and
 * folders come in that order; then the real time returns, the server writes its sample folder, and
 * the README receives the credentials of the accounts.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { test as base, expect } from '../e2e/device.ts';
import { act } from './acts.ts';
import { groups, type Name, people, pet, type Scene, scenes, stories } from './conversations.ts';
import { enter, PASSWORD, type Person } from './person.ts';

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
    // Midnight in UTC, taken once, so that a run across midnight keeps counting its days from the
    // same one.
    const today = Date.now() - (Date.now() % DAY);
    let offset = 0;
    const pass = async (milliseconds: number) => {
      offset += milliseconds;
      const now = Date.now() + offset;
      // The browsers are set to an absolute time but the server is moved by a distance, so both
      // agree only while every shift goes through here.
      const clocks = browser.contexts().map(({ clock }) => clock.setSystemTime(now));
      await Promise.all([server.moveClock(milliseconds), ...clocks]);
    };
    await use({
      now: () => Date.now() + offset,
      pass,
      goTo: async (daysAgo, time) => {
        // For 3 days ago at 16:30 this is 72 − 16.5 = 55.5 hours before today's midnight, in UTC.
        const wanted = today - daysAgo * DAY + Date.parse(`1970-01-01T${time}Z`);
        const distance = wanted - Date.now() - offset;
        // The first step leads into the past; later on, a scene may have taken longer than planned.
        if (distance > 0 || offset === 0) await pass(distance);
      },
      // Leaves the offset at 0, after which goTo would again accept a step into the past.
      end: () => pass(-offset),
    });
  },
});

test('a world with a past', async ({ openBrowser, server, clock }) => {
  // The first scene has to be the oldest: accounts are made at its day, and the countdown of days
  // below starts from it.
  await clock.goTo(scenes[0]?.daysAgo ?? 0, '16:30');
  const everybody = new Map<Name, Person>();
  for (const name of names) {
    const { displayName } = people[name];
    await server.addAccount({ username: name, displayName, password: PASSWORD });
  }
  const arrivals = names.map(async (name) => {
    const page = await openBrowser();
    // A new browser knows nothing of earlier shifts, so it gets the shifted time before the person
    // enters.
    await page.context().clock.install({ time: clock.now() });
    everybody.set(name, await enter(page, name));
  });
  await Promise.all(arrivals);
  // The cast holds only because all arrivals have been awaited.
  const person = (name: Name) => everybody.get(name) as Person;
  const places = new Map<string, number>();

  async function placeOf(where: Scene['where']): Promise<number> {
    // Sorting makes a pair the same place in either order: both ['omid', 'mina'] and ['mina',
    // 'omid'] give 'mina,omid'. Groups go by their own key, and each place is created just once,
    // at its first scene.
    const key = typeof where === 'string' ? where : where.toSorted().join();
    const known = places.get(key);
    if (known !== undefined) return known;
    let dialogId: number;
    if (typeof where === 'string') {
      const { title, members, photo } = groups[where];
      const [founder, ...others] = members;
      const owner = person(founder);
      await owner.page.goto('/chat');
      dialogId = await owner.createGroup(title, others);
      await owner.chooseOption('Group info');
      await owner.button('Edit').click();
      const info = owner.page.getByRole('dialog', { name: owner.say('Group info') });
      await info.locator('input[type=file]').setInputFiles(await owner.take(photo, 240, 240));
      await expect(owner.page.getByText(owner.say('Group photo updated'))).toBeVisible();
      await owner.closeDialog('Group info');
    } else {
      const [first, second] = where;
      await person(first).page.goto('/chat');
      dialogId = await person(first).meet(second);
    }
    places.set(key, dialogId);
    return dialogId;
  }

  async function play({ daysAgo, time, where, acts, unreadBy = [] }: Scene): Promise<void> {
    await clock.goTo(daysAgo, time);
    await server.dropSockets();
    const dialogId = await placeOf(where);
    const present = typeof where === 'string' ? groups[where].members : where;
    // Whoever shall keep unread messages leaves the app before the first act, and is left out of
    // both rounds of visits.
    await Promise.all(unreadBy.map((name) => person(name).page.goto('about:blank')));
    const readers = present.filter((name) => !unreadBy.includes(name)).map(person);
    await Promise.all(readers.map((reader) => reader.visit(dialogId)));
    for (const [name, what] of acts) {
      await act(person(name), what, dialogId, person);
      // Time passes as if the message had been typed: 20 characters take 30 + 30 = 60 seconds, any
      // act that is not plain text 45.
      await clock.pass(typeof what === 'string' ? 30_000 + what.length * 1500 : 45_000);
    }
    // Those who had to leave for a screen come back and read the rest.
    await Promise.all(readers.map((reader) => reader.visit(dialogId)));
  }

  for (let daysAgo = scenes[0]?.daysAgo ?? 0; daysAgo > 0; daysAgo -= 1) {
    await test.step(`${daysAgo} days ago`, async () => {
      // The pet is cared for on each of its last days, before the scenes. A scene set before 07:00
      // on such a day would start late, since goTo does not turn back.
      if (daysAgo <= pet.days) {
        await clock.goTo(daysAgo, '07:00');
        await person(pet.of).app.spendDayWithPet(pet.name);
      }
      // Scenes of one day play in the order of the list, so their times should ascend. A scene of
      // day 0 is not reached, as the countdown ends at 1.
      for (const scene of scenes) if (scene.daysAgo === daysAgo) await play(scene);
    });
  }

  await test.step('stories', async () => {
    await clock.goTo(1, '21:00');
    for (const { by, photo, caption } of stories) {
      const author = person(by);
      await author.page.goto('/chat');
      const picture = await author.take(photo, 900, 1600);
      await author.page.getByLabel(author.say('Add story photo')).setInputFiles(picture);
      await author.field('Story caption').fill(caption);
      await author.button('Share story').click();
      await expect(author.page.getByText(author.say('Story published'))).toBeVisible();
    }
  });

  await test.step('folders', async () => {
    const mina = person('mina');
    // No page is opened first: this relies on the earlier steps leaving Mina where the button is
    // in view.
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
  // Clears the folder of the previous run, so that none of its files stay among the new ones.
  rmSync(target, { recursive: true, force: true });
  await server.writeSampleTo(target);
  let text = readFileSync(readme, 'utf8');
  for (const { name, recoveryKey } of everybody.values()) {
    // Keeps the first two cells of the table row that starts with the name and replaces the rest
    // of that line. A name without such a row changes nothing.
    text = text.replace(
      new RegExp(`(\\| \`${name}\` \\|[^|]*\\|).*`),
      `$1 \`${PASSWORD}\` | \`${recoveryKey}\` |`,
    );
  }
  writeFileSync(readme, text);
});
