/*
 * Pins down the table of rights, the precedence of a personal permission over the role, and which
 * typed text counts as a user name.
 */
import { expect, test } from 'vitest';
import type { GroupRole } from '@/contract/groups';
import { typedUsername } from '@/lib/searchText';
import { isUsername } from './AddMember';
import { actionsOn, mayAddMembers } from './memberRights';

const permissions = {
  sendMessages: true,
  sendMedia: true,
  addMembers: false,
  pinMessages: true,
  changeInfo: true,
};

test.each<[me: GroupRole, other: GroupRole, allowed: string]>([
  ['owner', 'admin', 'changeRole restrict remove'],
  ['owner', 'member', 'changeRole restrict remove'],
  ['admin', 'owner', ''],
  ['admin', 'admin', ''],
  ['admin', 'member', 'restrict remove'],
  ['member', 'member', ''],
])('what the role %s may do to the role %s: %s', (role, otherRole, allowed) => {
  const [me, other] = [
    { id: 1, role },
    { id: 2, role: otherRole },
  ];
  // Joining makes the order of the actions count too; an empty string stands for no action.
  expect(actionsOn(me, other).join(' ')).toBe(allowed);
  // Nobody may act on themselves, whatever the role, and an unknown viewer may do nothing.
  expect([...actionsOn(me, { ...other, id: 1 }), ...actionsOn(undefined, other)]).toEqual([]);
});

test('an own permission to add people counts more than the role', () => {
  expect(mayAddMembers({ id: 1, role: 'admin', permissions })).toBe(false);
  expect(
    mayAddMembers({ id: 1, role: 'member', permissions: { ...permissions, addMembers: true } }),
  ).toBe(true);
  // Without permissions of their own the role decides.
  expect([
    mayAddMembers({ id: 1, role: 'admin' }),
    mayAddMembers({ id: 1, role: 'member' }),
  ]).toEqual([true, false]);
});

// Covers the edges: two characters are too few, 30 fit and 31 do not. Outer spaces and one leading
// @ are dropped, a second @ is not.
test.each([
  ['@ab', false],
  [' @abc ', true],
  ['ab-c', false],
  ['a'.repeat(30), true],
  ['a'.repeat(31), false],
  ['@@abc', false],
])('“%s” can be added as a user name: %s', (typed, isOne) => {
  expect(isUsername(typedUsername(typed))).toBe(isOne);
});
