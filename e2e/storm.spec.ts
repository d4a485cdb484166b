/*
 * Lets four devices of three accounts write at once while a further loop breaks the server, then
 * checks what each conversation has kept. The devices share one log of what was done, and their
 * readings are judged against it. Order counts at the end: faults are mended, sockets dropped and
 * pending edits finished before the conversations are compared, since a fault still at work would
 * look like a loss.
 */
import { seededRandom } from '../src/testing/random.ts';
import { expect, test } from './device.ts';
import { Sailor, StormLog, weather } from './storm.ts';

// The same weather for every change, unless another is asked for: what fails is then due to the change.
const seed = Number(process.env.OSMIRE_STORM_SEED ?? 20270101);
const seconds = Number(process.env.OSMIRE_STORM_SECONDS ?? 60);

test('after a storm nothing is lost, doubled or unreadable', async ({
  join,
  addDevice,
  server,
}) => {
  // Grows with the storm: the default 60 seconds give 240,000 + 180,000 ms, which is seven
  // minutes.
  test.setTimeout(240_000 + seconds * 3000);
  const [mina, sara, omid] = await Promise.all([join('mina'), join('sara'), join('omid')]);
  const phone = await addDevice(mina.account, mina.recoveryKey);
  const direct = await mina.device.meet('sara');
  const group = await mina.device.createGroup('Crew', ['sara', 'omid']);
  const toSara = { dialogId: direct, title: 'sara' };
  const toCrew = { dialogId: group, title: 'Crew' };

  const log = new StormLog();
  let streams = 0;
  const randomStream = () => {
    streams += 1;
    return seededRandom(seed + streams);
  };
  const friends = [
    new Sailor('mina', mina.device, [toSara, toCrew], log, randomStream()),
    new Sailor('mina', phone, [toCrew, toSara], log, randomStream()),
    new Sailor(
      'sara',
      sara.device,
      [{ dialogId: direct, title: 'mina' }, toCrew],
      log,
      randomStream(),
    ),
  ];
  const crew = [...friends, new Sailor('omid', omid.device, [toCrew], log, randomStream())];

  const end = Date.now() + seconds * 1000;
  async function blow(random: () => number): Promise<void> {
    while (Date.now() < end) {
      // Drawn before the choice below, so a round takes three numbers from the stream whichever
      // way it goes. With 14 kinds of weather, 0.5 gives index 7.
      const fault = weather[Math.floor(random() * weather.length)];
      if (random() < 0.15) await server.dropSockets();
      else if (fault !== undefined) await server.breakOn(fault);
      await new Promise((resolve) => setTimeout(resolve, random() * 400));
    }
  }

  async function compare(dialogId: number, readers: readonly Sailor[]): Promise<void> {
    for (const sailor of readers) {
      await expect
        .poll(async () => log.findFaults(dialogId, await sailor.read(dialogId)), {
          timeout: 30_000,
          message: `What ${sailor.name} reads ${dialogId === direct ? 'of the other' : 'in the group'}`,
        })
        .toEqual([]);
    }
    // The log judges order among the messages of one device. Whether those of different writers
    // stand in the same order everywhere shows when the readers are compared with each other.
    await expect(async () => {
      const [first, ...others] = await Promise.all(readers.map((sailor) => sailor.read(dialogId)));
      for (const lines of others) expect(lines).toEqual(first);
    }).toPass({ timeout: 30_000 });
  }

  await test.step(`OSMIRE_STORM_SEED=${seed} npx playwright test storm`, async () => {
    await Promise.all([blow(randomStream()), ...crew.map((sailor) => sailor.sail(end))]);
    await server.mend();
    await server.dropSockets();
    // Without at least four confirmed messages, the comparisons below could pass on next to
    // nothing.
    expect(log.size).toBeGreaterThanOrEqual(crew.length);
    await expect(async () => {
      for (const sailor of crew) await sailor.finish();
      expect(crew.flatMap(({ unfinishedEdits }) => unfinishedEdits)).toEqual([]);
      // After a quick storm, some forty things are left to do, one after the other.
    }).toPass({ timeout: 180_000 });
    await compare(direct, friends);
    await compare(group, crew);
  });
});
