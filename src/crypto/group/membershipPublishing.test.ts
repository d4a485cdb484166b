/*
 * Runs signing, single changes and reconciliation against a test server, and checks both the
 * reported result and the newest state read back from it. The tests share the owner and the group,
 * which are made anew before each one, so the first state signed in a test has epoch 1. Later
 * epochs show how many links were really added.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { vaultStores } from '@/storage/localVault';
import { createTestGroup } from '@/testing/conversations';
import { withUnreadable } from '@/testing/disk';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import {
  latestGroupState,
  publishGroupState,
  publishGroupStateAfterChange,
  type RosterEntry,
  reconcileGroupState,
} from './membershipPublishing';

let owner: Person;
let dialogId: number;
const [BEA, CEM, DAN] = [1001, 1002, 1003];
let me: number;

/**
 * Only `me` gets a role that reconciling accepts; the others are plain members.
 */
const listed = (...ids: number[]): RosterEntry[] =>
  ids.map((id) => ({ id, role: id === me ? 'owner' : 'member' }));
const publish = (members: number[], admins = [me]) =>
  publishGroupState(me, dialogId, { members, admins });
const signedMembers = async () => (await latestGroupState(dialogId))?.members;

beforeEach(async () => {
  owner = await registerPerson();
  me = owner.userId;
  dialogId = await createTestGroup([me]);
  await actAs(owner);
});

test('each change is the next link of the history, and nothing is signed twice', async () => {
  // The repeated id and the negative one are dropped, and so is CEM, an admin who is not among the
  // members.
  expect(await publish([me, BEA, BEA, -1], [me, CEM])).toEqual({ published: true, epoch: 1 });
  expect(await latestGroupState(dialogId)).toMatchObject({ members: [me, BEA], admins: [me] });
  // Order does not count: the lists are compared as sets.
  expect(await publish([BEA, me])).toEqual({ published: false, reason: 'unchanged' });
  const change = { kind: 'role', memberId: BEA, role: 'admin' } as const;
  const roster = listed(me, BEA);
  const promoted = await publishGroupStateAfterChange(me, dialogId, roster, change);
  expect(promoted).toEqual({ published: true, epoch: 2 });
  expect(await latestGroupState(dialogId)).toMatchObject({ admins: [me, BEA] });
  // The right to sign comes from the previous state, so an admin can still sign away their own
  // role. The next attempt is refused.
  expect(await publish([me, BEA], [BEA])).toEqual({ published: true, epoch: 3 });
  expect(await publish([me])).toEqual({ published: false, reason: 'not_admin' });
});

test('a group without a history gets it with the first change', async () => {
  const change = { kind: 'role', memberId: BEA, role: 'admin' } as const;
  const result = await publishGroupStateAfterChange(me, dialogId, listed(me, BEA), change);
  // The list is signed first as epoch 1, then the promotion on top of it as epoch 2.
  expect(result).toEqual({ published: true, epoch: 2 });
});

test.each([0, 2])(
  'a change made while the list shows %i of 3 members signs nobody out',
  async (shown) => {
    await publish([me, BEA, CEM]);
    // The change is applied to the signed members, not to this list, so CEM stays although neither
    // length shows them.
    const roster = listed(me, BEA, CEM).slice(0, shown);
    const change = { kind: 'add', memberId: DAN } as const;
    await publishGroupStateAfterChange(me, dialogId, roster, change);
    expect(await signedMembers()).toEqual([me, BEA, CEM, DAN]);
  },
);

test('the server’s list makes nobody an admin, nor takes it from them', async () => {
  await publish([me, BEA, CEM], [me, BEA]);
  const roster: RosterEntry[] = [
    { id: me, role: 'owner' },
    { id: BEA, role: 'member' },
    { id: CEM, role: 'admin' },
  ];
  const add = { kind: 'add', memberId: DAN } as const;
  await publishGroupStateAfterChange(me, dialogId, roster, add);
  expect(await latestGroupState(dialogId)).toMatchObject({ epoch: 2, admins: [me, BEA] });
});

test('of changes made at the same moment, each is signed', async () => {
  await publish([me]);
  const add = (memberId: number) =>
    publishGroupStateAfterChange(me, dialogId, listed(me), { kind: 'add', memberId });
  // All may build on epoch 1, but one link can follow it. Whoever gets a 409 reads the history
  // again and signs anew, which three rivals need at most twice, within the four retries.
  await Promise.all([BEA, CEM, DAN].map(add));
  expect(await signedMembers()).toEqual([me, BEA, CEM, DAN]);
});

test('whom an admin has just let in stays, though the server does not list them yet', async () => {
  await publish([me]);
  const change = { kind: 'add', memberId: BEA } as const;
  await publishGroupStateAfterChange(me, dialogId, listed(me), change);
  const reconcile = () => reconcileGroupState(me, dialogId, listed(me));
  expect(await reconcile()).toMatchObject({ reason: 'unchanged' });
  // Only the date is faked, so real timers keep running. After 60,000 ms the arrival is no longer
  // younger than the limit, and BEA is signed out.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  onTestFinished(() => void vi.useRealTimers());
  expect(await reconcile()).toMatchObject({ published: true });
});

test('an admin’s device follows the list when people go, and lets nobody in for it', async () => {
  await publish([me, BEA, CEM]);
  const reconcile = (ids: number[], openJoin = false) =>
    reconcileGroupState(me, dialogId, listed(...ids), { openJoin });
  expect(await reconcile([me, BEA, CEM, DAN])).toMatchObject({ reason: 'unchanged' });
  // CEM goes at once: they were in the first link, so no later link counts as their arrival and no
  // waiting time protects them.
  await reconcile([me, BEA]);
  expect(await signedMembers()).toEqual([me, BEA]);

  // The server lists somebody again who was removed.
  expect(await reconcile([me, BEA, CEM])).toMatchObject({ reason: 'unchanged' });
  await reconcile([me, BEA, CEM, DAN], true);
  expect(await signedMembers()).toEqual([me, BEA, CEM, DAN]);

  // Refused for the role in the list, before any history is read.
  const asMember = reconcileGroupState(BEA, dialogId, listed(me, BEA));
  expect(await asMember).toMatchObject({ reason: 'not_admin' });
});

test('failures are told apart', async () => {
  await publish([me]);
  const path = `/api/e2ee/groups/${dialogId}/state`;
  // A 403 is a conflict only when posting; while reading it is a plain error. The 409 comes back
  // as it is, since only `publishGroupStateAfterChange` tries again.
  for (const [method, status, code, reason] of [
    ['POST', 409, undefined, 'conflict'],
    ['POST', 403, undefined, 'conflict'],
    ['POST', 400, 'FEATURE_DISABLED', 'disabled'],
    ['GET', 503, undefined, 'disabled'],
    ['GET', 403, undefined, 'error'],
  ] as const) {
    await controlServer({ fault: { path, method, times: 1, kind: 'refuse', status, code } });
    expect(await publish([me, BEA]), `${method} ${status}`).toMatchObject({ reason });
  }
  // An identity that cannot be read is an error, not a missing one.
  const unread = await withUnreadable(vaultStores.identities, () => publish([me, BEA]));
  expect(unread).toMatchObject({ reason: 'error' });
  // Epoch 2 shows that none of the failed attempts left a link behind.
  expect(await publish([BEA], [BEA])).toEqual({ published: true, epoch: 2 });
  const stranger = await registerPerson();
  // The identity is looked up before the history and the rights, so the empty lists do not matter
  // here.
  expect(
    await publishGroupState(stranger.userId + 1, dialogId, { members: [], admins: [] }),
  ).toEqual({ published: false, reason: 'no_identity' });
});
