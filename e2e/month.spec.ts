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
  id: number;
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
  const owners = new Map([
    [laptop, 'mina'],
    [phone, 'mina'],
    [sara.device, 'sara'],
    [tablet, 'sara'],
    [omid.device, 'omid'],
  ]);
  const inUse = new Set(owners.keys());
  const setOffline = ({ page }: Device, isOffline: boolean) => page.context().setOffline(isOffline);

  const conversation = (id: number, ...people: string[]) => ({ id, people, said: [] as string[] });
  const devicesIn = ({ people }: Conversation) =>
    [...inUse].filter((device) => people.includes(owners.get(device) ?? ''));
  const open = (place: Conversation) =>
    Promise.all(devicesIn(place).map((device) => device.app.openConversation(place.id)));
  const everybodyReads = async (place: Conversation, line: string) => {
    place.said.push(line);
    const newest = devicesIn(place).map(({ messages }) => messages.last());
    await Promise.all(newest.map((message) => expect(message).toHaveText(line)));
  };
  const say = async (device: Device, place: Conversation, text: string) => {
    await device.app.send(text);
    await everybodyReads(place, `${owners.get(device)}: ${text}`);
  };
  const readEverything = async (device: Device, place: Conversation) => {
    await device.app.openConversation(place.id);
    while (await device.app.scrollUp());
    await expect(device.messages).toHaveText(place.said);
  };

  const chat = conversation(await laptop.app.writeTo('sara'), 'mina', 'sara');
  const groupId = await laptop.app.createGroup('Book club', ['sara', 'omid']);
  const club = conversation(groupId, 'mina', 'sara', 'omid');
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
    await phone.app.send('You should see this view');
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

  const letters = conversation(await sara.device.app.writeTo('omid'), 'sara', 'omid');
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
