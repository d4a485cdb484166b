import { expect, test } from 'vitest';
import { isOpenToAll } from '@/crypto/group/membershipCheck';
import { latestGroupState, publishGroupState } from '@/crypto/group/membershipPublishing';
import { getGroupSecurity } from '@/crypto/keyServer';
import { createTestGroup } from '@/testing/conversations';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { changeJoinPolicy, removeMember, startGroup } from './groupMembership';

test('who has been removed is removed, and signed off, although the list of members cannot be read', async () => {
  const [ada, bea, cem] = [await registerPerson(), await registerPerson(), await registerPerson()];
  const group = await createTestGroup([ada.userId, bea.userId, cem.userId]);
  await actAs(ada);
  const members = [ada.userId, bea.userId, cem.userId];
  await publishGroupState(ada.userId, group, { members, admins: [ada.userId] });
  const path = `/api/chat/groups/${group}/members`;
  await controlServer({ fault: { path, method: 'GET', kind: 'refuse', status: 400, times: 9 } });
  await removeMember(ada.userId, group, cem.userId);
  expect((await latestGroupState(group))?.members).toEqual([ada.userId, bea.userId]);
});

test('a server that calls a new private group open lets nobody in', async () => {
  const ada = await registerPerson();
  await actAs(ada);
  const isOpen = async (isPublic: boolean) => {
    const group = await startGroup(ada.userId, { title: 'Hut', isPublic }, []);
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
