/*
 * Checks that changes in conversations survive lost answers. Each test starts in a fresh world
 * with a group of two, then lets the server do its work but lose the answer. What counts
 * afterwards is the state read back from the server, or the error that is let through.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { deleteDialog, getDialogs, pinDialog } from '@/messaging/api/dialogs';
import {
  addGroupMember,
  createGroup,
  getGroupRoster,
  membersOf,
  removeGroupMember,
  updateMemberRestrictions,
} from '@/messaging/api/groups';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';
import { setUnauthorizedHandler } from './client';

let me: number;
let bea: number;
let groupId: number;

beforeEach(async () => {
  enterFreshWorld();
  // Bea has to exist before the group can name her as a participant.
  bea = (await registerTestAccount({ username: 'bea' })).id;
  me = (await registerTestAccount()).id;
  const group = { title: 'Hikers', isPublic: false, participantUsernames: ['bea'] };
  groupId = (await createGroup(group)).id;
});
// The handler and its session are module state of the client and would outlast the test.
afterEach(() => setUnauthorizedHandler(null));

const lose = (times: number) =>
  controlServer({ fault: { path: '/api/chat/', kind: 'lose-answer', times } });
const members = async () => membersOf(await getGroupRoster(groupId));

test.each<[string, () => Promise<unknown>, () => Promise<boolean>]>([
  ['pinning', () => pinDialog(groupId), async () => (await getDialogs())[0]?.pinnedAt != null],
  [
    'muting a member',
    () => updateMemberRestrictions(groupId, bea, { muteSeconds: 900 }),
    async () => (await members()).some(({ muted }) => muted),
  ],
  [
    'removing a member',
    () => removeGroupMember(groupId, bea),
    async () => (await members()).length === 1,
  ],
  [
    'deleting a conversation',
    () => deleteDialog(groupId, 'everyone'),
    async () => (await getDialogs()).length === 0,
  ],
])('what is done has not failed, though its answers were lost: %s', async (_, change, isDone) => {
  // The first try and its repeat both lose their answer; the third gets through, after pauses of
  // 300 and 1000 ms.
  await lose(2);
  await change();
  expect(await isDone()).toBe(true);
});

test('who has left a group has left it, and is let in again once', async () => {
  await controlServer({ actAs: bea });
  await lose(1);
  await removeGroupMember(groupId, bea);
  expect(await getDialogs()).toEqual([]);
  await controlServer({ actAs: me });
  await lose(1);
  // A count of 2 shows that the lost answer did not add her twice.
  expect(await addGroupMember(groupId, { username: 'bea' })).toMatchObject({ participantCount: 2 });
});

test('nothing is repeated in the name of whoever has signed in since, and no refusal is doubted', async () => {
  let session = 1;
  setUnauthorizedHandler(
    () => undefined,
    () => session,
  );
  await lose(1);
  const pinned = pinDialog(groupId);
  // Falls within the first pause of 300 ms: the session is compared again after it, and the lost
  // answer is reported instead of repeated.
  setTimeout(() => {
    session = 2;
  }, 100);
  await expect(pinned).rejects.toMatchObject({ code: 'OFFLINE' });
  // No answer was lost before this 404, so it is not taken as a sign that the removal had worked.
  await expect(removeGroupMember(groupId, 999_999)).rejects.toMatchObject({ status: 404 });
});
