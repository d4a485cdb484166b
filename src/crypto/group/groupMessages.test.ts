/*
 * Runs group encryption from end to end: test people register, write to a group and open each
 * other's wires, while requests are made to fail, lag or report skipped members. What counts is
 * who can read a wire and whom the sender lists as skipped. Calls of `encryptGroupMessage` depend
 * on the account that is signed in, so `actAs` goes before them where the acting person has
 * changed. The last test plays random turns and compares the outcome with its own record of who
 * belonged when.
 */
import { expect, test } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { healPeerIdentityChange } from '@/crypto/direct/identityChange';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { listSenderKeyDistributions } from '@/crypto/keyServer';
import { useAuthStore } from '@/session/authStore';
import { createTestGroup } from '@/testing/conversations';
import { addMember, leave, read, removeMember, write } from '@/testing/groupMembers';
import { requestLog, serve } from '@/testing/network';
import { actAs, equip, type Person, registerPerson, registerTestAccount } from '@/testing/people';
import { chooseSeed, seededRandom } from '@/testing/random';
import { controlServer } from '@/testing/world';
import { encryptGroupMessage } from './groupMessages';
import { handleGroupMembershipEvent } from './membershipEvents';
import type { RosterEntry } from './membershipPublishing';
import { sealSenderKey } from './senderKeyDistribution';

/**
 * Printed in the title of the random test, so that a failing run shows which sequence it drew.
 */
const seed = chooseSeed();

test('a member whom the key does not reach gets it with a later message', async () => {
  const [ali, bea, cem] = [await registerPerson(), await registerPerson(), await registerPerson()];
  const { id: newcomerId } = await registerTestAccount();
  const pair = await createTestGroup([ali.userId, newcomerId]);
  // With the newcomer as the only other member, the key would reach nobody, and the message is
  // refused. In the larger group below, the same newcomer is merely listed as skipped.
  await expect(write(ali, pair, 'Hello?')).rejects.toMatchObject({
    code: 'GROUP_MEMBERS_NOT_READY',
    message: '1 member(s) have not finished setting up encryption',
  });

  const people = [ali, bea, cem].map(({ userId }) => userId);
  const dialogId = await createTestGroup([...people, newcomerId]);
  const send = async (text: string) => {
    await actAs(ali);
    const { identity, userId } = ali;
    const { wire, skippedUserIds } = await encryptGroupMessage(identity, userId, dialogId, text);
    return { wire, key: JSON.parse(wire).d, skippedUserIds };
  };
  const path = `/api/e2ee/groups/${dialogId}/sender-key`;
  // The server claims to have passed over `bea`, although she has published keys. She must then
  // count as undelivered, next to the newcomer, for whom nothing could be sealed.
  serve(path, () => ({ skipped: [bea.userId] }));
  const { wire, key, skippedUserIds } = await send('one');
  expect(skippedUserIds).toEqual([bea.userId, newcomerId]);
  serve(path);
  // The membership is unchanged, so the key stays in use and `completeKey` hands it to those still
  // lacking it. A replaced key would fail the comparison with `key`.
  expect(await send('two')).toMatchObject({ key, skippedUserIds: [newcomerId] });

  await controlServer({ actAs: newcomerId });
  const newcomer = await equip(newcomerId);
  expect(await send('three')).toMatchObject({ key, skippedUserIds: [] });
  // The first message was written before the newcomer had any keys, yet the key that arrives with
  // the third one opens it too.
  expect(await read(newcomer, dialogId, ali, wire)).toBe('one');
});

test.each([
  ['GET', 'prekeys/bundle'],
  ['POST', 'groups/ID/sender-key'],
])('one failed request keeps nobody from reading: %s %s', async (method, route) => {
  const [ali, bea, cem] = [await registerPerson(), await registerPerson(), await registerPerson()];
  const dialogId = await createTestGroup([ali.userId, bea.userId, cem.userId]);
  const path = `/api/e2ee/${route.replace('ID', String(dialogId))}`;
  // Set up after the group exists and before the write, so that the single refusal hits the
  // distribution of the key. Both readers must still get it from this one message.
  await controlServer({ fault: { path, method, kind: 'refuse', status: 503, times: 1 } });
  const wire = await write(ali, dialogId, 'hello');
  for (const reader of [bea, cem]) expect(await read(reader, dialogId, ali, wire)).toBe('hello');
});

test('new keys of a member wait for the user, and keep nobody else from reading', async () => {
  const [ali, bea, cem] = [await registerPerson(), await registerPerson(), await registerPerson()];
  const dialogId = await createTestGroup([ali.userId, bea.userId, cem.userId]);
  await write(ali, dialogId, 'hello');
  await actAs(bea);
  const newBea = await equip(bea.userId, 100);
  await actAs(ali);
  const send = () => encryptGroupMessage(ali.identity, ali.userId, dialogId, 'hello again');
  const blocked = await send();
  // The changed identity holds back `bea` alone; the message itself goes out, and `cem` reads it.
  expect(blocked.skippedBecauseIdentityChanged).toEqual([bea.userId]);
  expect(pendingIdentityChanges.isPending(bea.userId)).toBe(true);
  expect(await read(cem, dialogId, ali, blocked.wire)).toBe('hello again');

  await actAs(ali);
  await healPeerIdentityChange(ali.identity, ali.userId, bea.userId, null, {
    approval: 'user-confirmed',
  });
  expect((await send()).skippedUserIds).toEqual([]);
  // Sent while `bea` was held back. The key was kept and not replaced, so receiving it after the
  // confirmation opens this message as well.
  expect(await read(newBea, dialogId, ali, blocked.wire)).toBe('hello again');
});

test('a group key travels with a copy for keys that the member really has, not for any that the server names', async () => {
  const [ali, bea] = [await registerPerson(), await registerPerson()];
  await actAs(ali);
  // Only the post-quantum key varies between the two calls, while the identity key remains that of
  // `bea`. The one belonging to `ali` is a valid key of the wrong person: sealing still succeeds,
  // but without the extra copy.
  const sealFor = (pqPublicKey: string) => {
    const member = { id: bea.userId, identityKey: bea.identity.publicKeyB64, pqPublicKey };
    return sealSenderKey(ali.identity, ali.userId, 1, 'distribution', 'seed', member);
  };
  expect(await sealFor(bea.pqPublicKeyB64)).toHaveProperty('historyCiphertext');
  expect(await sealFor(ali.pqPublicKeyB64)).not.toHaveProperty('historyCiphertext');
});

test('messages are read while a new key goes out', async () => {
  const [ali, bea] = [await registerPerson(), await registerPerson()];
  const dialogId = await createTestGroup([ali.userId, bea.userId]);
  const [one, two] = [await write(ali, dialogId, 'one'), await write(ali, dialogId, 'two')];
  expect(await read(bea, dialogId, ali, one)).toBe('one');
  const path = `/api/e2ee/groups/${dialogId}/sender-key`;
  await controlServer({ fault: { path, method: 'POST', times: 1, kind: 'delay', ms: 2000 } });
  const events: string[] = [];
  // Not awaited, because the read has to happen while this write is held up.
  const sending = write(bea, dialogId, 'three').then(() => events.push('sent'));
  // Waits until the key is really on its way. Reading sooner could finish before the exchange
  // begins and would prove nothing.
  await expect.poll(() => requestLog.at(-1)).toBe(`POST ${path}`);
  events.push(await read(bea, dialogId, ali, two));
  await sending;
  // If reading waited for the key exchange to end, the order would be 'sent', 'two'.
  expect(events).toEqual(['two', 'sent']);
});

test('a key that is still on its way when its owner signs out goes to nobody', async () => {
  const [ali, bea] = [await registerPerson(), await registerPerson()];
  const dialogId = await createTestGroup([ali.userId, bea.userId]);
  await actAs(ali);
  const sending = encryptGroupMessage(ali.identity, ali.userId, dialogId, 'hello');
  // Runs before the pending call can receive any answer, so the account changes in the middle of
  // the exchange.
  useAuthStore.setState({ user: { id: bea.userId } as CurrentUser });
  await expect(sending).rejects.toMatchObject({ code: 'ACCOUNT_CHANGED' });
  // Includes collected distributions, so that a key which had been sent and already fetched would
  // show up too.
  const { distributions } = await listSenderKeyDistributions(dialogId, { includeCollected: true });
  expect(distributions).toEqual([]);
});

test(`five people come and go, and read what was written while they belonged (VITE_SEED=${seed})`, {
  timeout: 120_000,
}, async () => {
  const random = seededRandom(seed);
  // `random()` stays below 1, so the index stays inside the list: 0.6 with four entries gives 2.
  // An empty list would yield undefined, which cannot happen here, as the owner never leaves.
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)] as T;
  const people: Person[] = [];
  while (people.length < 5) people.push(await registerPerson());
  const [owner, ...others] = people as [Person, ...Person[]];
  const members = new Set([owner, ...others.slice(0, 2)]);
  const ids = () => [...members].map(({ userId }) => userId);
  const dialogId = await createTestGroup(ids());
  // Built from `members` at the time of the call. The turns below call it before they update the
  // set, so it describes the group as it was before the change.
  const roster = (): RosterEntry[] =>
    ids().map((id) => ({ id, role: id === owner.userId ? 'owner' : 'member' }));

  const sent: { by: Person; text: string; wire: string; readers: Set<Person> }[] = [];
  // Goes through the whole list on every call, so a message opened in an earlier turn must open
  // again. Whoever did not belong when it was written must get the error, even after joining or
  // coming back later.
  const readSomething = async (reader: Person) => {
    for (const [i, { by, text, wire, readers }] of sent.entries()) {
      const opened = read(reader, dialogId, by, wire, { id: i + 1 }).catch((error) => error.code);
      expect(await opened).toBe(readers.has(reader) ? text : 'GROUP_SENDER_KEY_MISSING');
    }
  };

  for (let turn = 0; turn < 30; turn += 1) {
    // Three in ten turns change the membership, five write and two read: 0.85, for example, leads
    // to a read.
    const event = random();
    if (event < 0.3) {
      const person = pick(others);
      const isMember = members.has(person);
      // The second number is drawn for a member only. Adding or dropping a draw anywhere shifts
      // the rest of the sequence, and a known seed then plays a different story.
      const action = !isMember ? 'added' : random() < 0.4 ? 'left' : 'removed';
      if (action === 'added') await addMember(owner, dialogId, roster(), person);
      else if (action === 'removed') await removeMember(owner, dialogId, roster(), person);
      else await leave(person, dialogId);
      // Updated before the witnesses are chosen: somebody just added may be one of them, and
      // somebody who has gone may not.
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
      // `readers` is a copy. The live set would let later arrivals and departures rewrite who was
      // entitled to this message.
      sent.push({ by, text, wire: await write(by, dialogId, text), readers: new Set(members) });
    } else {
      await readSomething(pick(people));
    }
  }
  // Includes those who are outside the group at the end: they must still read what was written
  // while they belonged, and nothing else.
  for (const person of people) await readSomething(person);
});
