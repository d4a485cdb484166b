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
  const phone = await addDevice(mina.account, mina.recoveryKey);

  const group = await mina.device.app.createGroup('Picnic', ['sara', 'omid', 'leila']);
  const isIn = new Set<Device>([mina.device, phone, sara.device, omid.device, leila.device]);
  const said: string[] = [];
  const enter = (device: Device) => device.app.openConversation(group);
  /** Everybody in the group reads what somebody says. */
  const say = async (device: Device, name: string, text: string) => {
    await device.app.send(text);
    const line = `${name}: ${text}`;
    said.push(line);
    await Promise.all([...isIn].map((each) => expect(each.messages.last()).toHaveText(line)));
  };
  await Promise.all([...isIn].map(enter));
  await say(mina.device, 'mina', 'Who brings what?');
  await say(sara.device, 'sara', 'Bread');
  await say(omid.device, 'omid', 'Tea');
  await say(leila.device, 'leila', 'Olives');
  await say(phone, 'mina', 'I forgot the cheese');
  for (const device of isIn) await expect(device.messages).toHaveText(said);

  await mina.device.app.addPerson('reza');
  isIn.add(reza.device);
  await enter(reza.device);
  await say(reza.device, 'reza', 'Hello all');
  await say(sara.device, 'sara', 'Welcome');

  await phone.app.removePerson('omid');
  isIn.delete(omid.device);
  await say(sara.device, 'sara', 'A surprise for Omid');
  await say(mina.device, 'mina', 'Cake!');
  await expect(omid.device.page.getByText('surprise')).toBeHidden();

  await leila.device.app.leaveGroup();
  isIn.delete(leila.device);
  await say(reza.device, 'reza', 'Leila is travelling');
  await say(phone, 'mina', 'A pity');

  await mina.device.app.addPerson('omid');
  isIn.add(omid.device);
  await omid.device.page.reload();
  await enter(omid.device);
  await say(omid.device, 'omid', 'What did I miss?');
  await say(sara.device, 'sara', 'Nothing at all');

  for (const device of [mina.device, phone, sara.device]) {
    await device.page.reload();
    await enter(device);
    await expect(device.messages).toHaveText(said);
  }
  // Whoever is no member at the moment gets no keys for what is said then.
  const without = (first: string, back: string) => {
    const [from, to] = [said.indexOf(first), said.indexOf(back)];
    return said.map((line, i) => (i >= from && i < to ? /: \(awaiting-key\)$/ : line));
  };
  const beforeReza = without('mina: Who brings what?', 'reza: Hello all');
  await expect(reza.device.messages).toHaveText(beforeReza);
  const withoutOmid = without('sara: A surprise for Omid', 'omid: What did I miss?');
  await expect(omid.device.messages).toHaveText(withoutOmid);
});
