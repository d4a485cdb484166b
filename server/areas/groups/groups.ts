/*
 * Serves the HTTP routes that create groups and channels, list and change their members, and
 * change their settings. A request passes from reading the body, through checks of the caller's
 * membership and rank, to a change of a member or dialog row, which is then saved and announced.
 * The checks throw a `Refusal`, so a handler that reaches its change has passed them all. Joining
 * and leaving are handed to `enterGroup` and `leaveGroup`, while roles, mutes and settings are
 * changed here. Bodies are awaited before any row is loaded, so no other request runs between
 * loading a row and saving it.
 */
import type {
  GroupMember,
  GroupRole,
  GroupRoster,
  GroupSettings,
  JoinPolicy,
  NewChannel,
  NewGroup,
} from '../../../src/contract/groups.ts';
import {
  type Api,
  answer,
  type Call,
  idParam,
  Refusal,
  readBody,
  requireUserId,
  textField,
} from '../../http.ts';
import {
  canViewMembers,
  findMember,
  isManager,
  type MemberRow,
  type Membership,
  membersOf,
  type Permissions,
  permissionNames,
  permissionsOf,
  requireManager,
  requirePermission,
  saveDialog,
  saveMember,
} from '../../rows/conversations.ts';
import { avatarOf, personOf } from '../../rows/people.ts';
import { findUserByName } from '../../rows/users.ts';
import type { World } from '../../world.ts';
import { type DialogCall, requireDialogCall } from '../dialogs/dialogCalls.ts';
import { readDescription, readHandle, readTitle } from '../dialogs/dialogInfo.ts';
import { announceDialog } from '../dialogs/dialogNews.ts';
import { createGroup } from '../dialogs/newDialogs.ts';
import { enterGroup, leaveGroup, logMemberEvent } from './memberships.ts';

/**
 * The waits, in seconds, that the settings route accepts; 45 matches none of them. As 0 is a valid
 * choice, the result of a lookup must be compared with `undefined` and not tested for truth.
 */
const slowModes: GroupSettings['slowModeSeconds'][] = [0, 10, 30, 60, 300, 3600];
/**
 * The type is gone at run time, so this list is what a policy sent by a client is held against.
 */
const joinPolicies: JoinPolicy[] = ['open', 'approval', 'closed'];

/**
 * The route fixes the type, so a body cannot choose it. Every name is looked up before
 * `createGroup` runs, and one unknown name refuses the whole request, so no group is left with
 * only some of its people.
 */
async function addGroup(call: Call, type: 'group' | 'channel'): Promise<Response> {
  const body = await readBody<NewGroup & NewChannel>(call);
  const ownerId = requireUserId(call);
  const world = call.get('world');
  // A missing list, or something that is not a list, counts as nobody invited and is not refused;
  // the group then starts with its owner alone.
  const names = Array.isArray(body.participantUsernames) ? body.participantUsernames : [];
  const members = names.map((name) => {
    const user = findUserByName(world, String(name));
    if (user === undefined) throw new Refusal(404, `@${name} was not found.`);
    return user.id;
  });
  // The set drops repeats and keeps the first place of each id, so the owner stays at the front
  // even when also named as a participant: owner 7 with names that lead to 9, 7 and 9 gives [7,
  // 9].
  const { id } = createGroup(world, [...new Set([ownerId, ...members])], {
    type,
    title: readTitle(body.title),
    description: readDescription(body.description),
    publicUsername: readHandle(world, body.publicUsername ?? body.username),
    isPublic: body.isPublic === true,
  });
  return answer(call, { id });
}

/**
 * Takes all of the names or none: with one known and one unknown name, 1 is less than 2 and the
 * request is refused. A missing, null or empty value has no known name and is refused too, so
 * callers never get an empty change.
 */
function readPermissions(raw: unknown): Permissions {
  const entries = Object.entries((raw ?? {}) as Record<string, unknown>);
  const known = entries.filter(([name]) => permissionNames.some((known) => known === name));
  if (known.length === 0 || known.length < entries.length) {
    throw new Refusal(400, 'This permission is not known.');
  }
  // Only a literal `true` grants; 1 or "true" becomes false. Permissions that were not sent stay
  // absent from the result, which lets callers spread it over the stored ones without resetting
  // the others.
  return Object.fromEntries(known.map(([name, allowed]) => [name, allowed === true]));
}

/**
 * Builds the public view of one member as the viewer may see it, which is why the viewer's id goes
 * along to `avatarOf`. The mute is worked out by comparing times, so it ends by itself without a
 * write, and a `mutedUntil` of 0 reads as not muted. The permissions are computed from dialog and
 * member together, not copied from the member's row.
 */
function memberFor(world: World, { dialog, member }: Membership, viewerId: number): GroupMember {
  const { username, displayName, platformRole } = personOf(world, member.userId);
  return {
    id: member.userId,
    username,
    display_name: displayName,
    avatar_url: avatarOf(world, member.userId, viewerId),
    role: member.role,
    platformRole,
    joinedAt: member.joinedAt,
    muted: member.mutedUntil > world.now(),
    permissions: permissionsOf({ dialog, member }),
  };
}

/** The member whom the path names, whom the caller must stand above. */
function requireSubordinate(call: Call): DialogCall & { target: MemberRow } {
  // The caller's own membership and rank are settled before the target is looked up, so the answer
  // about whether somebody is a member comes after those checks.
  const found = requireDialogCall(call);
  const { world, dialog, userId, member } = found;
  requireManager(world, dialog.id, userId);
  const target = findMember(world, dialog.id, idParam(call, 'userId'));
  if (target === undefined) throw new Refusal(404, 'This person is not a member.');
  // The owner is out of reach for everyone, the owner included. A target who is a manager can be
  // handled only by the owner, so one admin cannot act on another, nor on themselves through this
  // check.
  if (target.role === 'owner' || (isManager(target) && member.role !== 'owner')) {
    throw new Refusal(403, 'You cannot do this to the owner or an admin.');
  }
  return { ...found, target };
}

/**
 * Groups and channels are created at separate addresses but share all the routes below, which tell
 * them apart by `dialog.type` where it matters.
 */
export function addGroupRoutes(api: Api): void {
  api.post('/api/chat/groups', (call) => addGroup(call, 'group'));
  api.post('/api/chat/channels', (call) => addGroup(call, 'channel'));

  api.get('/api/chat/groups/:id/members', (call) => {
    const { world, userId, dialog, member } = requireDialogCall(call);
    if (!canViewMembers({ dialog, member })) {
      throw new Refusal(403, 'Only the owner and admins see who follows this channel.');
    }
    // The dialog and the viewer stay the same for the whole roster while the member changes. Only
    // a group offers permissions to choose from; for other types that list is empty, though the
    // stored defaults are still sent.
    return answer<GroupRoster>(call, {
      members: membersOf(world, dialog.id).map((each) =>
        memberFor(world, { dialog, member: each }, userId),
      ),
      settings: {
        availablePermissions: dialog.type === 'group' ? permissionNames : [],
        defaultPermissions: dialog.defaultPermissions,
        slowModeSeconds: dialog.slowModeSeconds,
        joinPolicy: dialog.joinPolicy,
      },
    });
  });

  api.post('/api/chat/groups/:id/members', async (call) => {
    const username = textField(await readBody<{ username: string }>(call), 'username');
    const { world, userId, dialog, member } = requireDialogCall(call);
    if (dialog.type === 'direct') throw new Refusal(400, 'Nobody can be added here.');
    // This asks for a permission and not for a rank, unlike the routes that change a member, which
    // go through `requireSubordinate`.
    requirePermission({ dialog, member }, 'addMembers');
    const user = findUserByName(world, username);
    if (user === undefined) throw new Refusal(404, 'This person was not found.');
    // The newcomer comes first and the person who adds them second; swapping the two ids would
    // still compile, as both are numbers.
    enterGroup(world, dialog, user.id, userId);
    // Counted after `enterGroup`, so that the number reflects what that call did.
    return answer(call, { participantCount: membersOf(world, dialog.id).length });
  });

  // Serves both leaving and removing: the caller leaves when the path holds their own id, and
  // removes somebody when it holds another.
  api.delete('/api/chat/groups/:id/members/:userId', (call) => {
    const { world, userId, dialog, member } = requireDialogCall(call);
    if (dialog.type === 'direct') throw new Refusal(400, 'Nobody can leave a direct conversation.');
    const targetId = idParam(call, 'userId');
    // Only the refusals of `requireSubordinate` matter here, so its result is dropped. It must not
    // run for the caller's own id, because a plain member has no rank and could then never leave.
    // The owner is stopped separately, which keeps the group from losing its owner this way.
    if (targetId !== userId) requireSubordinate(call);
    else if (member.role === 'owner') throw new Refusal(409, 'The owner cannot leave.');
    // Both ids are passed on; they are equal when somebody leaves and differ when somebody is
    // removed.
    leaveGroup(world, dialog, targetId, userId);
    return answer(call, {});
  });

  api.patch('/api/chat/groups/:id/members/:userId', async (call) => {
    const { role } = await readBody<{ role: GroupRole }>(call);
    const { world, userId, dialog, member, target } = requireSubordinate(call);
    // `requireSubordinate` lets an admin through against a plain member, so without this line
    // admins could appoint other admins.
    if (member.role !== 'owner') throw new Refusal(403, 'Only the owner can change roles.');
    // "owner" is refused like any unknown word, so ownership cannot be handed over through this
    // route.
    if (role !== 'admin' && role !== 'member') throw new Refusal(400, 'This role is not known.');
    target.role = role;
    saveMember(world, target);
    logMemberEvent(
      world,
      dialog.id,
      role === 'admin' ? 'promoted' : 'demoted',
      target.userId,
      userId,
    );
    announceDialog(world, dialog.id, 'dialog_updated');
    return answer(call, {});
  });

  // One request makes one kind of change. When `permissions` is present, `muteSeconds` is ignored,
  // even if it is valid; to do both, a client sends two requests.
  api.patch('/api/chat/groups/:id/members/:userId/restrictions', async (call) => {
    const { muteSeconds, permissions } = await readBody<{
      muteSeconds: number;
      permissions: Permissions;
    }>(call);
    const { world, userId, dialog, target } = requireSubordinate(call);
    if (permissions !== undefined) {
      // Merged over the member's present permissions, so naming one of them leaves the rest as
      // they were.
      target.permissions = { ...target.permissions, ...readPermissions(permissions) };
    } else if (Number.isSafeInteger(muteSeconds) && (muteSeconds as number) >= 0) {
      const muted = muteSeconds !== 0;
      // Seconds become milliseconds on the world's clock: 600 gives now plus 600,000. Zero lifts
      // the mute by storing 0, which lies before any present time. A new mute replaces the old end
      // and does not add to it.
      target.mutedUntil = muted ? world.now() + (muteSeconds as number) * 1000 : 0;
      logMemberEvent(world, dialog.id, muted ? 'muted' : 'unmuted', target.userId, userId);
    } else throw new Refusal(400, 'The restriction is not valid.');
    // Both branches meet here, and an invalid restriction has thrown before this point, so nothing
    // is stored or announced for it.
    saveMember(world, target);
    announceDialog(world, dialog.id, 'dialog_updated');
    return answer(call, {});
  });

  api.patch('/api/chat/groups/:id/settings', async (call) => {
    const change = await readBody<GroupSettings>(call);
    // Gives `undefined` both for a setting that was not sent and for one that is not allowed; the
    // chain below treats the two alike.
    const slowMode = slowModes.find((seconds) => seconds === change.slowModeSeconds);
    const joinPolicy = joinPolicies.find((policy) => policy === change.joinPolicy);
    const world = call.get('world');
    const { dialog } = requireManager(world, idParam(call, 'id'), requireUserId(call));
    // The first setting that fits is the only one applied, in the order permissions, slow mode,
    // join policy. A body with a slow mode of 30 and the policy "closed" changes only the slow
    // mode.
    if (change.defaultPermissions !== undefined) {
      const permissions = readPermissions(change.defaultPermissions);
      // The defaults that the request does not name keep their values.
      dialog.defaultPermissions = { ...dialog.defaultPermissions, ...permissions };
    } else if (slowMode !== undefined) dialog.slowModeSeconds = slowMode;
    else if (joinPolicy !== undefined) dialog.joinPolicy = joinPolicy;
    else throw new Refusal(400, 'This setting is not valid.');
    // Saved before it is announced, so that whoever reads the dialog because of the news finds the
    // new settings.
    saveDialog(world, dialog);
    announceDialog(world, dialog.id, 'dialog_updated');
    return answer(call, {});
  });
}
