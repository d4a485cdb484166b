import { expect, test } from 'vitest';
import { createTestGroup } from '@/testing/conversations';
import { chooseSeed, seededRandom } from '@/testing/random';
import type { RosterEntry } from './membershipPublishing';
import { handleGroupMembershipEvent } from './senderKeyReceipt';
import {
  actAs,
  addMember,
  leave,
  type Person,
  read,
  registerPerson,
  removeMember,
  write,
} from './testGroup';

const seed = chooseSeed();

test(`five people come and go, and read what was written while they belonged (VITE_SEED=${seed})`, {
  timeout: 120_000,
}, async () => {
  const random = seededRandom(seed);
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)] as T;
  const people: Person[] = [];
  while (people.length < 5) people.push(await registerPerson());
  const [owner, ...others] = people as [Person, ...Person[]];
  const members = new Set([owner, ...others.slice(0, 2)]);
  const ids = () => [...members].map(({ userId }) => userId);
  const dialogId = await createTestGroup(ids());
  const roster = (): RosterEntry[] =>
    ids().map((id) => ({ id, role: id === owner.userId ? 'owner' : 'member' }));

  const sent: { by: Person; text: string; wire: string; readers: Set<Person> }[] = [];
  const readSomething = async (reader: Person) => {
    for (const [i, { by, text, wire, readers }] of sent.entries()) {
      const opened = read(reader, dialogId, by, wire, { id: i + 1 }).catch((error) => error.code);
      expect(await opened).toBe(readers.has(reader) ? text : 'GROUP_SENDER_KEY_MISSING');
    }
  };

  for (let turn = 0; turn < 30; turn += 1) {
    const event = random();
    if (event < 0.3) {
      const person = pick(others);
      const isMember = members.has(person);
      const action = !isMember ? 'added' : random() < 0.4 ? 'left' : 'removed';
      if (action === 'added') await addMember(owner, dialogId, roster(), person);
      else if (action === 'removed') await removeMember(owner, dialogId, roster(), person);
      else await leave(person, dialogId);
      if (isMember) members.delete(person);
      else members.add(person);
      for (const witness of members) {
        // The others are offline, and find out when they come back.
        if (random() < 0.5) continue;
        await actAs(witness);
        const affectedUserId = person.userId;
        await handleGroupMembershipEvent(witness.userId, { dialogId, action, affectedUserId });
      }
    } else if (event < 0.8) {
      const by = pick([...members]);
      const text = `message ${turn}`;
      sent.push({ by, text, wire: await write(by, dialogId, text), readers: new Set(members) });
    } else {
      await readSomething(pick(people));
    }
  }
  for (const person of people) await readSomething(person);
});
