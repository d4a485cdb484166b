/*
 * Lists accounts for the staff, shows one in detail, and bans, unbans or deletes it. The two reads
 * ask for 'members.view', while the three changes go through `requireTarget`, which hands over the
 * account once its checks have passed. Each change then updates the rows and writes its audit
 * entry last. Ban reasons have a table of their own, apart from the user row, and go away with the
 * ban or the account.
 */
import type {
  AccountActionRequest,
  MemberDetailRecord,
  MemberListPage,
  MemberSummary,
} from '../../../src/contract/admin.ts';
import { searchForName } from '../../../src/lib/searchText.ts';
import {
  type Api,
  answer,
  type Call,
  idParam,
  limitParam,
  Refusal,
  readBody,
  requireRecentProof,
  type Sent,
  searchParam,
  textField,
} from '../../http.ts';
import { findDialog, membershipsOf } from '../../rows/conversations.ts';
import { messagesSentBy } from '../../rows/messages.ts';
import { personOf } from '../../rows/people.ts';
import {
  deleteUser,
  findUser,
  type UserRow,
  updateUser,
  usersTable,
  whenAccountDeleted,
} from '../../rows/users.ts';
import { endAllSessions } from '../../sessions.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';
import { ownProfile } from '../accounts/profile.ts';
import { devicesOf } from '../encryption/devices.ts';
import { memberLogTable } from '../groups/memberships.ts';
import { writeAudit } from './audit.ts';
import { requireStaff, staffPermissions } from './staff.ts';

const LONGEST_REASON = 500;

/** For the staff: the banned person does not learn it. */
const banReasonsTable = defineTable<string>('banReasons');

/**
 * These fields are shared by the member list, the roster and the AI access list. An absent
 * `lastIp` becomes null, because JSON would leave out an undefined one.
 */
export const toListed = (user: UserRow) => ({
  id: user.id,
  username: user.username,
  displayName: user.displayName,
  avatarUrl: user.avatarUrl,
  role: user.platformRole,
  lastIp: user.lastIp ?? null,
});

/**
 * The stored `lastSeenAt` can lag behind while a connection lasts, so an account that is online
 * counts as seen right now.
 */
const toSummary = (world: World, user: UserRow): MemberSummary => ({
  ...toListed(user),
  bannedAt: user.bannedAt,
  joinedAt: user.createdAt,
  lastSeenAt: world.hub.isOnline(user.id) ? world.isoNow() : user.lastSeenAt,
});

/** By their ids; `query` may stand in the username or the shown name. */
export function searchAccounts(world: World, query: string): UserRow[] {
  // The matcher is made once and then tried on both names of each account. An account without a
  // display name is tried with an empty text in its place.
  const isWanted = searchForName(query);
  return world
    .table(usersTable)
    .filter((user) => [user.username, user.displayName].some((name) => isWanted(name ?? '')))
    .sort((a, b) => a.id - b.id);
}

export function requireAccount(world: World, userId: number): UserRow {
  const user = findUser(world, userId);
  if (user === undefined) throw new Refusal(404, 'This account does not exist.');
  return user;
}

/**
 * Newest entries come first. The title is null if the conversation is no longer found, and the
 * actor is null if the account acted on itself.
 */
function historyOf(world: World, userId: number): MemberDetailRecord['membershipHistory'] {
  return world
    .table(memberLogTable)
    .filter((entry) => entry.userId === userId)
    .reverse()
    .map(({ id, event, dialogId, actorId, createdAt }) => ({
      id,
      event,
      dialogId,
      dialogTitle: findDialog(world, dialogId)?.title ?? null,
      actorUsername: actorId === userId ? null : personOf(world, actorId).username,
      createdAt,
    }));
}

/**
 * Gathers the detail afresh for each request from the tables of several areas. Of each device it
 * passes on just the label and the last activity.
 */
function detailOf(world: World, user: UserRow): MemberDetailRecord {
  return {
    member: {
      ...toSummary(world, user),
      banReason: world.table(banReasonsTable).get(user.id) ?? null,
      bio: ownProfile(world, user).bio,
      dialogCount: membershipsOf(world, user.id).length,
      messageCount: messagesSentBy(world, user.id).length,
      devices: devicesOf(world, user.id).map(({ label, lastActiveAt }) => ({
        label,
        lastActiveAt,
      })),
      permissions: staffPermissions(world, user),
    },
    membershipHistory: historyOf(world, user.id),
  };
}

/** The account that the path names, after every check that keeps a slip from hitting the wrong one. */
async function requireTarget(
  call: Call,
  permission: 'members.moderate' | 'members.delete',
): Promise<{ world: World; target: UserRow; body: Sent<AccountActionRequest> }> {
  const body = await readBody<AccountActionRequest>(call);
  const staff = requireStaff(call, permission);
  const world = call.get('world');
  const target = requireAccount(world, idParam(call, 'id'));
  // Admin 4 cannot act on admin 7, but an owner can. Nobody can act on themselves or on an owner,
  // not even another owner.
  const isProtected =
    target.id === staff.id ||
    target.platformRole === 'owner' ||
    (target.platformRole === 'admin' && staff.platformRole !== 'owner');
  // Comes before the username check, so that confirming the right name does not help with a
  // protected account.
  if (isProtected) throw new Refusal(403, 'You cannot do this to this account.');
  if (body.confirmUsername !== target.username) {
    throw new Refusal(400, 'The username does not match.');
  }
  // Stands last, so that staff are asked to prove themselves again only for a request that has
  // passed the other checks.
  requireRecentProof(call);
  return { world, target, body };
}

export function addMemberRoutes(api: Api): void {
  api.get('/api/admin/members', (call) => {
    requireStaff(call, 'members.view');
    const world = call.get('world');
    const found = searchAccounts(world, searchParam(call));
    // A missing or unreadable offset becomes NaN and then 0, '2.9' becomes 2 and '-5' becomes 0.
    // An offset past the end gives an empty page, with `total` still complete.
    const offset = Math.max(0, Math.trunc(Number(call.req.query('offset')) || 0));
    return answer<MemberListPage>(call, {
      members: found
        .slice(offset, offset + limitParam(call, 25))
        .map((user) => toSummary(world, user)),
      total: found.length,
    });
  });

  api.get('/api/admin/members/:id', (call) => {
    requireStaff(call, 'members.view');
    const world = call.get('world');
    return answer<MemberDetailRecord>(
      call,
      detailOf(world, requireAccount(world, idParam(call, 'id'))),
    );
  });

  api.post('/api/admin/members/:id/ban', async (call) => {
    const { world, target, body } = await requireTarget(call, 'members.moderate');
    // The empty default stands before the spread, so a reason that was sent replaces it, and a
    // request without one is read as an empty text.
    const reason = textField({ reason: '', ...body }, 'reason', LONGEST_REASON).trim();
    // Banning an account again keeps the time of the first ban, while the reason below is
    // replaced.
    updateUser(world, target.id, { bannedAt: target.bannedAt ?? world.isoNow() });
    world.table(banReasonsTable).set(target.id, reason);
    // `bannedAt` stops the next sign-in; sessions that are already open have to be ended
    // separately, and connected sockets close with them.
    endAllSessions(world, target.id);
    writeAudit(call, 'member.ban', target.id, reason);
    return answer(call, {});
  });

  api.delete('/api/admin/members/:id/ban', async (call) => {
    const { world, target } = await requireTarget(call, 'members.moderate');
    updateUser(world, target.id, { bannedAt: null });
    world.table(banReasonsTable).delete(target.id);
    writeAudit(call, 'member.unban', target.id);
    return answer(call, {});
  });

  api.delete('/api/admin/members/:id', async (call) => {
    const { world, target } = await requireTarget(call, 'members.delete');
    deleteUser(world, target.id);
    endAllSessions(world, target.id);
    // `target` was read before the deletion, so the username is still at hand. It goes into the
    // note because the id no longer leads to an account.
    writeAudit(call, 'member.delete', target.id, target.username);
    return answer(call, {});
  });
}

// Registered when the module loads, not by `addMemberRoutes`. It removes the reason of a banned
// account that is deleted without having been unbanned first.
whenAccountDeleted((world, userId) => {
  world.table(banReasonsTable).delete(userId);
});
