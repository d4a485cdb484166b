/*
 * Plays changes of membership through against a test server and compares three things: what the
 * server lists, what the admins have signed, and what a device has noted for itself. Faults are
 * set for single paths and methods, so that a request fails between two steps of one press, such
 * as signing and adding. People are registered afresh in each test, and actAs decides whose device
 * the following calls run on. Notices on the screen are collected where a warning, or its absence,
 * is part of the result.
 */
import { expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { isOpenToAll } from '@/crypto/group/membershipCheck';
import {
  latestGroupState,
  publishGroupState,
  reconcileGroupState,
} from '@/crypto/group/membershipPublishing';
import { getGroupSecurity } from '@/crypto/keyServer';
import { joinDialog } from '@/messaging/api/dialogs';
import { addGroupMember, getGroupRoster, membersOf } from '@/messaging/api/groups';
import { rosterQuery } from '@/messaging/api/queries';
import { createTestChannel, createTestGroup } from '@/testing/conversations';
import { read, write } from '@/testing/groupMembers';
import { requestLog, serve, whenQuiet } from '@/testing/network';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import type { Fault } from '../../../server/faults';
import {
  addMember,
  approveRequest,
  changeGroupInfo,
  changeJoinPolicy,
  changeRole,
  removeMember,
  startGroup,
} from './groupMembership';
import { leaveGroup } from './ownDepartures';

test('who has been removed is removed, and signed off, although the list of members cannot be read', async () => {
  const [ada, bea, cem] = [await registerPerson(), await registerPerson(), await registerPerson()];
  const group = await createTestGroup([ada.userId, bea.userId, cem.userId]);
  await actAs(ada);
  const members = [ada.userId, bea.userId, cem.userId];
  // Gives the removal a signed list to start from, since the server's own list cannot be read
  // below.
  await publishGroupState(ada.userId, group, { members, admins: [ada.userId] });
  const path = `/api/chat/groups/${group}/members`;
  // Only GET is refused, so the removal itself gets through. Nine times is meant to outlast
  // repeated attempts.
  await controlServer({ fault: { path, method: 'GET', kind: 'refuse', status: 400, times: 9 } });
  await removeMember(ada.userId, group, cem.userId);
  expect((await latestGroupState(group))?.members).toEqual([ada.userId, bea.userId]);
});

test('a server that calls a new private group open lets nobody in', async () => {
  const ada = await registerPerson();
  await actAs(ada);
  const isOpen = async (isPublic: boolean) => {
    const group = await startGroup(ada.userId, { title: 'Hut', isPublic }, []);
    // The server's answer is bent to say public and open for both groups. What tells them apart is
    // the note that startGroup saves on the device for a private group alone.
    const security = { ...(await getGroupSecurity(group)), isPublic: true, joinPolicy: 'open' };
    return isOpenToAll(ada.userId, group, security as typeof security & { joinPolicy: 'open' });
  };
  expect([await isOpen(false), await isOpen(true)]).toEqual([false, true]);
});

test('a closed group becomes open on the device of the admin who opens it, and nowhere else', async () => {
  const [ada, bea] = [await registerPerson(), await registerPerson()];
  await actAs(ada);
  const group = await startGroup(ada.userId, { title: 'Club', isPublic: true }, []);
  const isOpenFor = async ({ userId }: Person) =>
    isOpenToAll(userId, group, await getGroupSecurity(group));
  const states: boolean[][] = [];
  // Approval comes first, so both have met the group as closed before it opens. The change to open
  // is then noted under Ada's id only, which is why Bea still gets false in the second round.
  for (const joinPolicy of ['approval', 'open', 'closed'] as const) {
    await changeJoinPolicy(ada.userId, group, joinPolicy);
    states.push([await isOpenFor(ada), await isOpenFor(bea)]);
  }
  expect(states).toEqual([
    [false, false],
    [true, false],
    [false, false],
  ]);
});

test('a group is open only once an admin has made it public and open to all', async () => {
  const ada = await registerPerson();
  await actAs(ada);
  const group = await startGroup(ada.userId, { title: 'Hut', isPublic: false }, []);
  /** Whatever was saved, the server calls it open. */
  const isOpen = async () => {
    const security = await getGroupSecurity(group);
    // The spread comes first, so the two claims replace whatever the server really said. Any false
    // below therefore comes from the device's own note.
    return isOpenToAll(ada.userId, group, { ...security, isPublic: true, joinPolicy: 'open' });
  };
  // Each step names the note expected after it. The first sets the policy to open, but the group
  // is still private, so it stays closed; the second makes it public, finds the policy open and
  // notes it as open. The third changes only the title, which returns before any note is made, so
  // the group stays open.
  const steps: [save: () => Promise<void>, isOpen: boolean][] = [
    [() => changeJoinPolicy(ada.userId, group, 'open'), false],
    [() => changeGroupInfo(ada.userId, group, { isPublic: true }), true],
    [() => changeGroupInfo(ada.userId, group, { title: 'Cabin' }), true],
    [() => changeJoinPolicy(ada.userId, group, 'approval'), false],
    [() => changeGroupInfo(ada.userId, group, { isPublic: true }), false],
    [() => changeJoinPolicy(ada.userId, group, 'open'), true],
    [() => changeGroupInfo(ada.userId, group, { isPublic: false }), false],
  ];
  // Saving is not a GET, so this meets the read of the other half of the condition. Without
  // askAgain the failure would count as "not open", and the second step would note the group as
  // closed.
  const fault = {
    path: '/api/chat/',
    method: 'GET',
    times: 1,
    kind: 'refuse',
    status: 503,
  } as const;
  for (const [place, [save, expected]] of steps.entries()) {
    // One failed request closes no group to those who may join it.
    await controlServer({ fault });
    await save();
    expect(await isOpen(), `after step ${place + 1}`).toBe(expected);
  }
});

test('an approval that fails is taken back by who has just signed it, unless the person is in', async () => {
  const [ada, bea] = [await registerPerson(), await registerPerson()];
  await actAs(ada);
  const group = await startGroup(ada.userId, { title: 'Club', isPublic: true }, [
    { id: bea.userId, username: bea.username },
  ]);
  await changeRole(ada.userId, group, bea.userId, 'admin');
  // With this policy joinDialog leaves a request behind instead of letting the person in, so there
  // is something to approve.
  await changeJoinPolicy(ada.userId, group, 'approval');
  const ask = async () => {
    const person = await registerPerson();
    await actAs(person);
    await joinDialog(group);
    return person;
  };
  const isSigned = async ({ userId }: Person) =>
    (await latestGroupState(group))?.members.includes(userId);
  const approve = async (admin: Person, person: Person) => {
    await actAs(admin);
    // Both outcomes become a boolean, so that a refused approval is a result to compare and does
    // not end the test.
    const isDone = await approveRequest(admin.userId, group, person.userId).then(
      () => true,
      () => false,
    );
    // letIn does not wait for its own taking back, so requests may still be running after the
    // approval has failed.
    await whenQuiet();
    return [isDone, await isSigned(person)];
  };
  const breakAnswer = (kind: 'refuse' | 'lose-answer', { userId }: Person) => {
    const path = `/api/chat/dialogs/${group}/join-requests/${userId}`;
    return controlServer({ fault: { path, method: 'PATCH', kind, status: 400, times: 1 } });
  };

  const refused = await ask();
  await breakAnswer('refuse', refused);
  // Only the first value is compared, because the signature may not be taken back yet; the next
  // line polls for that.
  expect((await approve(ada, refused))[0]).toBe(false);
  await expect.poll(() => isSigned(refused)).toBe(false);

  const unheard = await ask();
  // The answer is lost here, not the approval. Had that reached letIn as an error, the first value
  // would be false, so the loss must be settled before.
  await breakAnswer('lose-answer', unheard);
  expect(await approve(ada, unheard)).toEqual([true, true]);

  // This request is approved twice. The second attempt fails, but letIn takes back only a
  // signature it has just made, and only for somebody the server does not list, so the person
  // stays signed.
  const wanted = await ask();
  expect(await approve(ada, wanted)).toEqual([true, true]);
  // The other admin still has the request on the screen.
  expect(await approve(bea, wanted)).toEqual([false, true]);
});

test('somebody whom the search does not find is added by name, and signed in', async () => {
  const [ada, bea] = [await registerPerson(), await registerPerson()];
  await actAs(ada);
  const group = await startGroup(ada.userId, { title: 'Hut', isPublic: false }, []);
  // With no search result addMember has no id to sign beforehand. It must add by name first and
  // find the id in the list of members afterwards.
  serve('/api/chat/users/search', () => ({ users: [] }));
  // The list from before is still on its way to somebody else.
  const before = await getGroupRoster(group);
  // A query for the same key shares the request that is already running. If signAdded read through
  // the query, it would get this list from before, without Bea, and could only warn.
  const late = new Promise<typeof before>((resolve) => setTimeout(resolve, 500, before));
  void queryClient.fetchQuery({ ...rosterQuery(group), queryFn: () => late });
  // The capitals differ from the registered name on purpose: isCalled compares both in lower case.
  await addMember(ada.userId, group, { username: bea.username.toUpperCase() });
  serve('/api/chat/users/search');
  expect((await latestGroupState(group))?.members).toEqual([ada.userId, bea.userId]);
});

// The last value is spread over the fault built below. An empty object thus means one refusal with
// 503, while the third row replaces the path by a pattern and the fifth changes only the status.
test.each<[string, string, Partial<Fault>]>([
  ['POST', 'state', {}],
  ['POST', 'state', { kind: 'lose-answer' }],
  ['GET', 'state', { path: '/api/e2ee/groups/*/state', isRoute: true }],
  ['GET', 'state-chain', {}],
  ['GET', 'state-chain', { status: 429 }],
])('one failed request costs a newcomer nothing: %s %s', async (method, path, fault) => {
  const [ada, bea] = [await registerPerson(), await registerPerson()];
  await actAs(ada);
  const group = await startGroup(ada.userId, { title: 'Hut', isPublic: false }, []);
  await controlServer({
    fault: {
      path: `/api/e2ee/groups/${group}/${path}`,
      method,
      kind: 'refuse',
      status: 503,
      times: 1,
      ...fault,
    },
  });
  await addMember(ada.userId, group, { id: bea.userId, username: bea.username });
  expect((await latestGroupState(group))?.members).toEqual([ada.userId, bea.userId]);
});

test('what cannot be signed is not done, and the same press does it again', async () => {
  const [ada, bea, cem] = [await registerPerson(), await registerPerson(), await registerPerson()];
  const { userId: dan, username } = await registerPerson();
  await actAs(ada);
  const group = await startGroup(ada.userId, { title: 'Hut', isPublic: false }, [
    { id: dan, username },
  ]);
  const path = `/api/e2ee/groups/${group}/state`;
  // Refuses far more often than a request is tried again, so no signature gets through until the
  // faults are cleared.
  await controlServer({ fault: { path, method: 'POST', kind: 'refuse', status: 503, times: 99 } });
  const add = ({ userId: id, username }: Person) => addMember(ada.userId, group, { id, username });
  /** Nobody knows their id before they are in. */
  const addUnknown = ({ username }: Person) => addMember(ada.userId, group, { username });
  serve('/api/chat/users/search', () => ({ users: [] }));
  const promote = () => changeRole(ada.userId, group, dan, 'admin');
  // The three fail at different points. Bea is signed before she is added, so the server is never
  // asked to add her. Cem has no known id, so he is added first and only his signature fails.
  // Dan's new role is set, then put back to member. This is why nothing is claimed about Cem in
  // the checks that follow.
  const attempts = await Promise.allSettled([add(bea), addUnknown(cem), promote()]);
  expect(attempts.map(({ status }) => status)).toEqual(['rejected', 'rejected', 'rejected']);
  const members = membersOf(await getGroupRoster(group));
  expect(members.find(({ id }) => id === bea.userId)).toBeUndefined();
  expect(members.find(({ id }) => id === dan)?.role).toBe('member');

  await controlServer({ clear: true });
  await add(bea);
  // The server may have Cem already. It is asked to add him once more all the same, because only
  // then does signAdded look up his id and sign him.
  await addUnknown(cem);
  await promote();
  serve('/api/chat/users/search');
  // Ada, Dan, Bea and Cem: the repeated adding must not list Cem twice.
  expect(membersOf(await getGroupRoster(group))).toHaveLength(4);
  // Dan was in the group before Bea and Cem but is expected last, so the signed list does not
  // follow the order of joining.
  expect(await latestGroupState(group)).toMatchObject({
    members: [ada.userId, bea.userId, cem.userId, dan],
    admins: [ada.userId, dan],
  });
});

test('another role lets nobody into a group, unless anybody may come in', async () => {
  const [ada, eve] = [await registerPerson(), await registerPerson()];
  await actAs(ada);
  const promoteStranger = async (isPublic: boolean) => {
    const group = await startGroup(ada.userId, { title: 'Hut', isPublic }, []);
    // The server lists her, whoever has let her in.
    await addGroupMember(group, { username: eve.username });
    const promoting = changeRole(ada.userId, group, eve.userId, 'admin');
    // A change that succeeds resolves to undefined, so the first value is either the code of the
    // error or undefined.
    const code = await promoting.catch((error) => error.code);
    return [code, (await latestGroupState(group))?.members];
  };
  expect(await promoteStranger(false)).toEqual(['GROUP_STATE_UNAUTHORISED', [ada.userId]]);
  expect(await promoteStranger(true)).toEqual([undefined, [ada.userId, eve.userId]]);
});

test.each<[string, Partial<Fault>]>([
  ['was busy for a moment', { times: 1 }],
  ['had signed it already', { times: 1, kind: 'lose-answer' }],
  ['was busy for longer', { times: 99 }],
  ['kept no lists', { times: 99, status: 400, code: 'FEATURE_DISABLED' }],
])(
  'the first list of a group names whom its founder has chosen, though the server %s',
  async (_, fault) => {
    const notices: string[] = [];
    setNoticeDisplay(({ title }) => notices.push(title));
    const people = [await registerPerson(), await registerPerson(), await registerPerson()];
    const [ada, bea, cem] = people as [Person, Person, Person];
    const eve = await registerPerson();
    await actAs(ada);
    // The id of the group is not known until startGroup returns, and the first signature is sent
    // before that, so the path has to be a pattern.
    const path = '/api/e2ee/groups/*/state';
    await controlServer({
      fault: {
        path,
        isRoute: true,
        method: 'POST',
        kind: 'refuse',
        status: 503,
        ...fault,
      } as Fault,
    });
    const group = await startGroup(ada.userId, { title: 'Hut', isPublic: false }, [
      { id: bea.userId, username: bea.username },
    ]);
    // Cem comes in through the founder's own press, while the fault may still hold. He belongs in
    // the signed list as much as Bea, who was chosen at the start.
    await addMember(ada.userId, group, { id: cem.userId, username: cem.username });
    await write(ada, group, 'Only for us');
    await controlServer({ clear: true });
    // Added past addMember, so nothing signs for Eve. From here the server lists four people, and
    // a signed list copied from the server would wrongly include her.
    await addGroupMember(group, { username: eve.username });
    await write(ada, group, 'Who is that?');
    // Three people without Eve, and a single notice about her. The notice that startGroup shows
    // for a failed signature must not appear in any of the four cases.
    expect((await latestGroupState(group))?.members).toEqual(people.map(({ userId }) => userId));
    expect(notices).toEqual(['Not everybody in this group is approved']);
  },
);

test('where the server keeps no lists, a founder writes on to a group to which others have added people', async () => {
  const [ada, bea] = [await registerPerson(), await registerPerson()];
  await actAs(ada);
  const path = '/api/e2ee/groups/*/state';
  const off = { kind: 'refuse', status: 400, code: 'FEATURE_DISABLED', times: 99 } as const;
  // Stays in force until Bea has read the message, so no list can be signed at any point in
  // between.
  await controlServer({ fault: { path, isRoute: true, method: 'POST', ...off } as Fault });
  const group = await startGroup(ada.userId, { title: 'Hut', isPublic: false }, []);
  await addGroupMember(group, { username: bea.username });
  const wire = await write(ada, group, 'Welcome');
  expect(await read(bea, group, ada, wire)).toBe('Welcome');
  await controlServer({ clear: true });
});

test('who leaves and is let in again at once can read, though their leaving is signed meanwhile', async () => {
  const [ada, bea] = [await registerPerson(), await registerPerson()];
  const group = await createTestGroup([ada.userId, bea.userId]);
  await actAs(ada);
  const members = [ada.userId, bea.userId];
  await publishGroupState(ada.userId, group, { members, admins: [ada.userId] });
  await actAs(bea);
  // Bea's leaving does not sign her off by itself. Ada's list still names her, so the adding below
  // finds her signed already and letIn gets false for isNew.
  await leaveGroup(bea.userId, group);
  await actAs(ada);
  const path = `/api/chat/groups/${group}/members`;
  // Holds the adding open for a second, long enough for the reconciling to come between letIn's
  // first look at the signatures and the server's answer.
  await controlServer({ fault: { path, method: 'POST', kind: 'delay', ms: 1000, times: 1 } });
  const adding = addMember(ada.userId, group, { id: bea.userId, username: bea.username });
  // Once this request is out, letIn has passed its first signMembership. Reconciling any earlier
  // would make Bea's signature a new one and miss the case.
  await expect.poll(() => requestLog.at(-1)).toBe(`POST ${path}`);
  // Stands for a device that saw the members while Bea was out: it is given Ada alone, and so
  // signs Bea off.
  await reconcileGroupState(ada.userId, group, [{ id: ada.userId, role: 'owner' }]);
  expect((await latestGroupState(group))?.members).toEqual([ada.userId]);
  await adding;
  // Bea is back only because letIn signs once more after the answer when its first signature was
  // not new.
  expect((await latestGroupState(group))?.members).toEqual(members);
});

test('nobody signs who follows a channel', async () => {
  const notices: string[] = [];
  setNoticeDisplay(({ title }) => notices.push(title));
  const [ada, bea] = [await registerPerson(), await registerPerson()];
  await actAs(ada);
  const channel = await createTestChannel([ada.userId]);
  await addMember(ada.userId, channel, { id: bea.userId, username: bea.username });
  await removeMember(ada.userId, channel, bea.userId);
  // Both calls go through the same signing steps as in a group, and removeMember would warn if
  // signing failed. For a channel these must end quietly.
  expect(notices).toEqual([]);
});
