/*
 * Puts the administration area together and defines two of its groups of routes: who belongs to
 * the staff, and who may use AI. Reading the roster takes a named permission, while changing it
 * takes the owner role, however many permissions an admin holds. A change first stores its rows,
 * and its audit entry comes last. `addAdminArea` registers these routes beside those for staff,
 * members and the audit log.
 */
import {
  type AdminEntry,
  type AdminPermission,
  type AdminRoster,
  type AiAccessList,
  adminPermissions,
  type SetPermissionsRequest,
} from '../../../src/contract/admin.ts';
import type { PlatformRole } from '../../../src/contract/users.ts';
import { idField, listField } from '../../fields.ts';
import {
  type Api,
  answer,
  type Call,
  idParam,
  limitParam,
  Refusal,
  readBody,
  searchParam,
  textField,
} from '../../http.ts';
import { addUserChange } from '../../journal.ts';
import { aiAccessTable, decideAiAccess, hasAiAccess } from '../../rows/aiAccess.ts';
import { peopleAround } from '../../rows/conversations.ts';
import { personOf } from '../../rows/people.ts';
import { type UserRow, updateUser, usersTable } from '../../rows/users.ts';
import type { World } from '../../world.ts';
import { addAuditRoutes, writeAudit } from './audit.ts';
import { addMemberRoutes, requireAccount, searchAccounts, toListed } from './members.ts';
import { addStaffRoutes, requireStaff, staffPermissions, staffTable } from './staff.ts';

/**
 * The type predicate lets `filter` narrow the rows, so that `role` in the roster needs no cast to
 * leave out 'user'.
 */
const isStaff = (user: UserRow): user is UserRow & { platformRole: 'owner' | 'admin' } =>
  user.platformRole !== 'user';

/** The role stands beside the name wherever others see it. */
function setRole(world: World, userId: number, platformRole: PlatformRole): void {
  updateUser(world, userId, { platformRole });
  // The account stands in this list itself, beside the people around it, so that its own clients
  // hear of the new role too.
  addUserChange(world, userId, [userId, ...peopleAround(world, userId)]);
}

/**
 * Someone without a staff role gets the general refusal of `requireStaff`; an admin gets the one
 * below, even with 'admins.manage'.
 */
function requireOwner(call: Call): World {
  if (requireStaff(call).platformRole === 'owner') return call.get('world');
  throw new Refusal(403, 'Only an owner can do this.');
}

/** The account whose permissions an owner changes. */
function requireEditable(world: World, userId: number): UserRow {
  const user = requireAccount(world, userId);
  // This applies to the caller too, so owners can neither demote each other nor themselves through
  // these routes.
  if (user.platformRole !== 'owner') return user;
  throw new Refusal(403, 'Owners hold every permission.');
}

function addRosterRoutes(api: Api): void {
  api.get('/api/admin/admins', (call) => {
    requireStaff(call, 'admins.manage');
    const world = call.get('world');
    // The sort compares role names in descending order, which puts 'owner' before 'admin', and
    // then ids: admin 2, owner 5 and admin 3 come out as 5, 2, 3.
    const admins = world
      .table(usersTable)
      .all()
      .filter(isStaff)
      .map(
        (user): AdminEntry => ({
          ...toListed(user),
          role: user.platformRole,
          permissions: staffPermissions(world, user),
        }),
      )
      .sort((a, b) => b.role.localeCompare(a.role) || a.id - b.id);
    return answer<AdminRoster>(call, { admins, availablePermissions: [...adminPermissions] });
  });

  api.post('/api/admin/admins', async (call) => {
    const body = await readBody<SetPermissionsRequest>(call);
    const world = requireOwner(call);
    const user = requireEditable(world, idField(body, 'userId'));
    // The cast checks nothing at run time; the test below is what turns away unknown names.
    const wished = listField(body, 'permissions', adminPermissions.length) as AdminPermission[];
    if (!wished.every((permission) => adminPermissions.includes(permission))) {
      throw new Refusal(400, 'This permission is not known.');
    }
    // Filtering the known list instead of the wished one gives a fixed order and drops duplicates.
    // An empty wish is valid and makes an admin without permissions.
    const permissions = adminPermissions.filter((permission) => wished.includes(permission));
    world.table(staffTable).set(user.id, permissions);
    if (user.platformRole !== 'admin') setRole(world, user.id, 'admin');
    writeAudit(call, 'admin.permissions', user.id, permissions.join(', '));
    return answer(call, {});
  });

  api.delete('/api/admin/admins/:id', (call) => {
    const world = requireOwner(call);
    const user = requireEditable(world, idParam(call, 'id'));
    world.table(staffTable).delete(user.id);
    // For an account that is not an admin the role stays as it is, but the audit entry is written
    // all the same.
    if (user.platformRole === 'admin') setRole(world, user.id, 'user');
    writeAudit(call, 'admin.revoke', user.id);
    return answer(call, {});
  });
}

/**
 * Serves both granting and revoking. Revoking stores a decision with `granted: false` instead of
 * removing the row, because an account without a decision has access.
 */
function decideAccess(call: Call, granted: boolean, note: string | null): Response {
  const staff = requireStaff(call, 'ai.configure');
  const world = call.get('world');
  const user = requireAccount(world, idParam(call, 'id'));
  decideAiAccess(world, user.id, { granted, decidedById: staff.id, note });
  writeAudit(call, granted ? 'ai.grant' : 'ai.revoke', user.id, note);
  return answer(call, {});
}

function addAiAccessRoutes(api: Api): void {
  api.get('/api/admin/ai-access', (call) => {
    requireStaff(call, 'ai.configure');
    const world = call.get('world');
    // The limit cuts the search result before access is looked at, so `members` is a subset of the
    // accounts in `candidates`.
    const users = searchAccounts(world, searchParam(call)).slice(0, limitParam(call, 200));
    return answer<AiAccessList>(call, {
      enabled: true,
      candidates: users.map((user) => ({
        ...toListed(user),
        granted: hasAiAccess(world, user.id),
      })),
      members: users
        .filter((user) => hasAiAccess(world, user.id))
        .map((user) => {
          // Without a decision, the account has had it from its beginning.
          const decision = world.table(aiAccessTable).get(user.id);
          return {
            userId: user.id,
            grantedAt: decision?.decidedAt ?? user.createdAt,
            grantedByUsername: decision ? personOf(world, decision.decidedById).username : null,
          };
        }),
    });
  });

  api.post('/api/admin/ai-access/:id', async (call) => {
    const body = await readBody<{ note?: string }>(call);
    return decideAccess(call, true, body.note === undefined ? null : textField(body, 'note', 500));
  });
  api.delete('/api/admin/ai-access/:id', (call) => decideAccess(call, false, null));
}

export function addAdminArea(api: Api): void {
  addStaffRoutes(api);
  addMemberRoutes(api);
  addRosterRoutes(api);
  addAiAccessRoutes(api);
  addAuditRoutes(api);
}
