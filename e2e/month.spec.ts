import { test as base, type Device, expect } from './device.ts';

const DAY = 24 * 3600_000;

const test = base.extend<{ passDay: () => Promise<void> }>({
  openBrowser: async ({ openBrowser }, use) => {
    await use(async (options) => {
      const page = await openBrowser(options);
      // Before the app starts: timers that it had already could not be stopped any more.
      await page.context().clock.install();
      return page;
    });
  },

  // A night as devices sleep through it: their timers stand still, and every connection is gone. With
  // `fastForward` instead, pages that are opened after 24 days may find a clock that has stopped.
  passDay: async ({ browser, server }, use) => {
    let passed = 0;
    await use(async () => {
      passed += DAY;
      const now = Date.now() + passed;
      const clocks = browser.contexts().map(({ clock }) => clock.setSystemTime(now));
      await Promise.all([server.moveClock(DAY), ...clocks]);
      await server.dropSockets();
    });
  },
});

interface Conversation {
  /** Of a group; a conversation of two has the name of the other one. */
  title?: string;
  people: string[];
  /** What its people have read in it so far. */
  said: string[];
}

test('a month passes, and everybody still understands everybody', async ({
  join,
  addDevice,
  passDay,
  server,
}) => {
  test.setTimeout(600_000);
  const [mina, sara, omid] = await Promise.all([join('mina'), join('sara'), join('omid')]);
  const [phone, tablet] = await Promise.all([
    addDevice(mina.account, mina.recoveryKey),
    addDevice(sara.account, sara.recoveryKey),
  ]);
  const laptop = mina.device;
  const inUse = new Set([laptop, phone, sara.device, tablet, omid.device]);
  const setOffline = ({ page }: Device, isOffline: boolean) => page.context().setOffline(isOffline);

  const devicesIn = ({ people }: Conversation) =>
    [...inUse].filter(({ username }) => people.includes(username));
  const enter = (device: Device, { title, people }: Conversation) =>
    device.open(title ?? people.find((name) => name !== device.username) ?? '');
  const open = (place: Conversation) =>
    Promise.all(devicesIn(place).map((device) => enter(device, place)));
  const everybodyReads = async (place: Conversation, line: string) => {
    place.said.push(line);
    await Promise.all(devicesIn(place).map((device) => device.expectNewest(line)));
  };
  const say = async (device: Device, place: Conversation, text: string) => {
    await device.write(text);
    await everybodyReads(place, `${device.username}: ${text}`);
  };
  const readEverything = async (device: Device, place: Conversation) => {
    await enter(device, place);
    await device.expectHistory(place.said);
  };

  const chat: Conversation = { people: ['mina', 'sara'], said: [] };
  const club = { title: 'Book club', people: ['mina', 'sara', 'omid'], said: [] };
  await laptop.meet('sara');
  await laptop.createGroup(club.title, ['sara', 'omid']);
  let day = 0;
  const live = async (days: number) => {
    for (const last = day + days; day < last; ) {
      await passDay();
      day += 1;
      // The pages of the others stay open for the whole month.
      await sara.device.page.reload();
      await open(chat);
      await say(inUse.has(phone) && day % 2 ? phone : laptop, chat, `How was day ${day}?`);
      await say(sara.device, chat, `Day ${day} was good`);
      await open(club);
      await say([...inUse][day % inUse.size] ?? laptop, club, `I am on page ${day}`);
    }
  };

  await open(club);
  await say(omid.device, club, 'See you next month');
  // One device is closed and put into a drawer, another one stays behind with its page open.
  await tablet.page.goto('about:blank');
  await setOffline(omid.device, true);
  for (const device of [tablet, omid.device]) inUse.delete(device);
  await live(11);

  await test.step('one of them has no network for a week', async () => {
    await open(chat);
    await setOffline(phone, true);
    inUse.delete(phone);
    await phone.write('You should see this view');
    // The copies for devices without a session would hide that the sessions have broken down.
    await server.withhold('e2eeRecipientCopy');
    await live(7);
    await server.mend();
    // A page that is never closed has renewed the keys with which others begin to write.
    expect(await sara.device.app.keyAgeOf('mina')).toBeLessThan(8);
    await open(chat);
    inUse.add(phone);
    await setOffline(phone, false);
    await everybodyReads(chat, 'mina: You should see this view');
  });
  await live(12);

  const letters: Conversation = { people: ['sara', 'omid'], said: [] };
  await sara.device.meet('omid');
  await say(sara.device, letters, 'Are you coming back?');
  await live(5);

  await test.step('those who were away read everything', async () => {
    await server.withhold('e2eeRecipientCopy', 'historyCiphertext');
    await setOffline(omid.device, false);
    // The letter was written for keys a month old, which are replaced at once.
    await expect.poll(() => sara.device.app.keyAgeOf('omid')).toBeLessThan(1);
    for (const place of [letters, club]) await readEverything(omid.device, place);
    await server.mend();
    await tablet.page.goto('/chat');
    for (const device of [tablet, omid.device]) inUse.add(device);
    for (const place of [letters, club, chat]) {
      const devices = devicesIn(place);
      await Promise.all(devices.map((device) => readEverything(device, place)));
      for (const [i, device] of devices.entries()) await say(device, place, `Good to be here ${i}`);
    }
  });
});
