/*
 * Follows a group through members who are added, removed, leave and return, on six devices of five
 * accounts. `isIn` holds the devices that must receive the next line and `said` keeps the whole
 * talk in order, so each change of members has to reach `isIn` before `say` is called again. At
 * the end, reloaded pages must show all of `said`, and those who were away must show gaps in it.
 */
import { type Device, expect, test } from './device.ts';

test('a group keeps its members together while people come, go and return', async ({
  join,
  addDevice,
}) => {
  test.setTimeout(240_000);
  const [mina, sara, omid, leila, reza] = await Promise.all([
    join('mina'),
    join('sara'),
    join('omid'),
    join('leila'),
    join('reza'),
  ]);
  // A second device of Mina's account, so its lines also count as hers.
  const phone = await addDevice(mina.account, mina.recoveryKey);

  await mina.device.createGroup('Picnic', ['sara', 'omid', 'leila']);
  const isIn = new Set<Device>([mina.device, phone, sara.device, omid.device, leila.device]);
  const said: string[] = [];
  const enter = (device: Device) => device.open('Picnic');
  /** Everybody in the group reads what somebody says. */
  const say = async (device: Device, text: string) => {
    await device.write(text);
    // Added before the devices are asked, because each of them waits for the last entry of `said`.
    said.push(`${device.username}: ${text}`);
    await Promise.all([...isIn].map((each) => each.expectNewest(said.at(-1))));
  };
  await Promise.all([...isIn].map(enter));
  await say(mina.device, 'Who brings what?');
  await say(sara.device, 'Bread');
  await say(omid.device, 'Tea');
  await say(leila.device, 'Olives');
  await say(phone, 'I forgot the cheese');
  // `say` compares only the newest line. This compares the whole list, order included.
  for (const device of isIn) await expect.poll(() => device.read()).toEqual(said);

  await mina.device.addMember('reza');
  isIn.add(reza.device);
  await enter(reza.device);
  await say(reza.device, 'Hello all');
  await say(sara.device, 'Welcome');

  await phone.removeMember('omid');
  isIn.delete(omid.device);
  await say(sara.device, 'A surprise for Omid');
  await say(mina.device, 'Cake!');
  await expect(omid.device.page.getByText('surprise')).toBeHidden();

  await leila.device.leaveGroup();
  isIn.delete(leila.device);
  await say(reza.device, 'Leila is travelling');
  await say(phone, 'A pity');

  await mina.device.addMember('omid');
  isIn.add(omid.device);
  await omid.device.page.reload();
  await enter(omid.device);
  await say(omid.device, 'What did I miss?');
  await say(sara.device, 'Nothing at all');

  for (const device of [mina.device, phone, sara.device]) {
    await device.page.reload();
    await enter(device);
    await device.expectHistory(said);
  }
  // Whoever is no member at the moment gets no keys for what is said then.
  const without = (first: string, back: string) => {
    // Hides the lines from `first` up to but not including `back` and keeps who wrote them: `sara:
    // A surprise for Omid` becomes `sara: Sent before you joined`. Both arguments must be whole
    // lines of `said`, since `indexOf` gives -1 for others. For Reza this covers the five lines
    // before his first, for Omid the four between his removal and his return.
    const [from, to] = [said.indexOf(first), said.indexOf(back)];
    return said.map((line, i) =>
      i >= from && i < to ? line.replace(/: .*/, ': Sent before you joined') : line,
    );
  };
  const beforeReza = without('mina: Who brings what?', 'reza: Hello all');
  await reza.device.expectHistory(beforeReza);
  const withoutOmid = without('sara: A surprise for Omid', 'omid: What did I miss?');
  await omid.device.expectHistory(withoutOmid);
});
