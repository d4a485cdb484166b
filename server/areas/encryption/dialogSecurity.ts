/*
 * Shows and changes the protection level of conversations. The level of a direct conversation can
 * only go up to "ratchet", and raiseLevel is the one place here that does it, reached from the
 * routes through requireLevel and for all conversations of an account through raiseLevelsOf.
 * Requests to encrypt are a field on the dialog row, set by one person and cleared by a withdrawal
 * or by the raise itself. Each change is saved before it is announced to the members.
 */
import type { SecurityLevel } from '../../../src/contract/dialogs.ts';
import type { DialogSecurity } from '../../../src/contract/encryption.ts';
import {
  type Api,
  answer,
  type Call,
  idParam,
  Refusal,
  readBody,
  requireUserId,
} from '../../http.ts';
import { isReady, keysOf } from '../../rows/accountKeys.ts';
import {
  type DialogRow,
  findDialog,
  memberIdsOf,
  membershipsOf,
  peerIdOf,
  requireMembership,
  saveDialog,
} from '../../rows/conversations.ts';
import { displayNameOf } from '../../rows/people.ts';
import type { World } from '../../world.ts';
import { tellOfDialog } from '../dialogs/dialogNews.ts';

function toPerson(world: World, id: number): NonNullable<DialogSecurity['changedBy']> {
  return { id, displayName: displayNameOf(world, id) };
}

/**
 * The result depends on the viewer, as "me" and "peer" swap places between the two people. Without
 * a peer, as in a group, canChange is false and the peer field is absent.
 */
function securityFor(world: World, dialog: DialogRow, viewerId: number): DialogSecurity {
  const { encryptionRequestBy: askedBy } = dialog;
  const peerId = dialog.type === 'direct' ? peerIdOf(world, dialog.id, viewerId) : undefined;
  return {
    dialogId: dialog.id,
    level: dialog.securityLevel,
    canChange: peerId !== undefined,
    me: { ready: isReady(keysOf(world, viewerId)) },
    ...(peerId !== undefined && {
      peer: { ready: isReady(keysOf(world, peerId)), displayName: displayNameOf(world, peerId) },
    }),
    ...(askedBy !== null && { request: { by: toPerson(world, askedBy) } }),
  };
}

function announceSecurity(
  world: World,
  dialog: DialogRow,
  change: Pick<DialogSecurity, 'changedBy' | 'previousLevel'> = {},
): void {
  const userIds = memberIdsOf(world, dialog.id);
  // The view is built anew for each member, since one person's "me" is the other one's "peer". The
  // change is the same for everybody.
  for (const userId of userIds) {
    const security = { ...securityFor(world, dialog, userId), ...change };
    world.hub.toUser(userId, 'dialog_security_changed', security);
  }
  tellOfDialog(world, dialog.id, 'dialog.security_changed');
}

function everyoneIsReady(world: World, dialogId: number): boolean {
  return memberIdsOf(world, dialogId).every((userId) => isReady(keysOf(world, userId)));
}

/** A direct conversation is encrypted from the moment both people have published their keys, for good. */
function raiseLevel(world: World, dialog: DialogRow, changedBy: number): boolean {
  // False means that nothing was raised, which includes a conversation that is at "ratchet"
  // already. Callers that need to tell the two apart must look at the level themselves, as
  // requireLevel does.
  if (dialog.type !== 'direct' || dialog.securityLevel === 'ratchet') return false;
  if (!everyoneIsReady(world, dialog.id)) return false;
  // Read before the level is overwritten, because the announcement names both the old and the new
  // one.
  const previousLevel = dialog.securityLevel;
  dialog.securityLevel = 'ratchet';
  // A waiting request is fulfilled by the raise, so it must not remain open afterwards.
  dialog.encryptionRequestBy = null;
  saveDialog(world, dialog);
  announceSecurity(world, dialog, { changedBy: toPerson(world, changedBy), previousLevel });
  return true;
}

/**
 * Goes through the conversations of an account and raises each one whose other side is ready too.
 * If the account itself is not ready, none could be raised, so it stops before reading them.
 */
export function raiseLevelsOf(world: World, userId: number): void {
  if (!isReady(keysOf(world, userId))) return;
  for (const { dialogId } of membershipsOf(world, userId)) {
    const dialog = findDialog(world, dialogId);
    if (dialog !== undefined) raiseLevel(world, dialog, userId);
  }
}

/**
 * Being a member is checked before the type, so somebody outside the conversation does not learn
 * what kind it is.
 */
function requireDirect(call: Call): { world: World; dialog: DialogRow; userId: number } {
  const world = call.get('world');
  const userId = requireUserId(call);
  const { dialog } = requireMembership(world, idParam(call, 'id'), userId);
  if (dialog.type !== 'direct') {
    throw new Refusal(400, 'Only a direct conversation has a protection of its own.');
  }
  return { world, dialog, userId };
}

function requireLevel(world: World, dialog: DialogRow, userId: number): void {
  // The second half does the work: raiseLevel raises the level if it can, and only its failure
  // leads to the refusal.
  if (dialog.securityLevel === 'ratchet' || raiseLevel(world, dialog, userId)) return;
  throw new Refusal(409, 'Both people must set up end-to-end encryption first.', 'E2EE_REQUIRED');
}

async function requireRatchetInBody(call: Call): Promise<void> {
  const { level } = await readBody<{ level: SecurityLevel }>(call);
  if (level !== 'ratchet') throw new Refusal(400, 'Encryption can only be strengthened.');
}

export function addDialogSecurityRoutes(api: Api): void {
  api.get('/api/e2ee/dialogs/:id/security', (call) => {
    const userId = requireUserId(call);
    const { dialog } = requireMembership(call.get('world'), idParam(call, 'id'), userId);
    return answer(call, securityFor(call.get('world'), dialog, userId));
  });

  api.put('/api/e2ee/dialogs/:id/security', async (call) => {
    await requireRatchetInBody(call);
    const { world, dialog, userId } = requireDirect(call);
    requireLevel(world, dialog, userId);
    return answer(call, securityFor(world, dialog, userId));
  });

  api.post('/api/e2ee/dialogs/:id/encryption-request', async (call) => {
    await requireRatchetInBody(call);
    const { world, dialog, userId } = requireDirect(call);
    if (dialog.savedMessages) throw new Refusal(400, 'There is nobody to ask here.');
    // Asking again while a request waits, or when encryption is on already, changes nothing and
    // sends no news. The first request stands, whoever of the two asks next.
    if (dialog.securityLevel !== 'ratchet' && dialog.encryptionRequestBy === null) {
      dialog.encryptionRequestBy = userId;
      saveDialog(world, dialog);
      announceSecurity(world, dialog);
    }
    return answer(call, securityFor(world, dialog, userId));
  });

  api.post('/api/e2ee/dialogs/:id/encryption-request/accept', (call) => {
    const { world, dialog, userId } = requireDirect(call);
    // Tested first, so that the one who asked cannot accept in place of the other.
    if (dialog.encryptionRequestBy === userId) {
      throw new Refusal(403, 'Only the other person can accept your request.');
    }
    // Raising the level clears the request. A null request at "ratchet" therefore means that the
    // goal is reached, and a repeated accept gets the normal answer; only at a lower level does it
    // count as withdrawn.
    if (dialog.encryptionRequestBy === null && dialog.securityLevel !== 'ratchet') {
      throw new Refusal(409, 'This request was withdrawn.');
    }
    requireLevel(world, dialog, userId);
    return answer(call, securityFor(world, dialog, userId));
  });

  api.delete('/api/e2ee/dialogs/:id/encryption-request', (call) => {
    const { world, dialog, userId } = requireDirect(call);
    // Either of the two can end the request, not just the one who made it. With no request
    // waiting, nothing is saved or announced.
    if (dialog.encryptionRequestBy !== null) {
      dialog.encryptionRequestBy = null;
      saveDialog(world, dialog);
      announceSecurity(world, dialog);
    }
    return answer(call, securityFor(world, dialog, userId));
  });
}
