/*
 * Routes by which people enter a group on their own, and by which managers see and answer requests
 * and read the member log. What a join leads to depends on the dialog's policy: entry at once, a
 * refusal, or a request that waits for a manager. Approval and open entry both end in enterGroup,
 * which does the logging and the announcing.
 */
import type { JoinAnswer } from '../../../src/contract/dialogs.ts';
import type { JoinRequest, MemberLogEntry } from '../../../src/contract/groups.ts';
import {
  type Api,
  answer,
  type Call,
  idParam,
  limitParam,
  Refusal,
  readBody,
  requireUserId,
} from '../../http.ts';
import { findDialog, findMember, requireManager } from '../../rows/conversations.ts';
import { avatarOf, displayNameOf, personOf } from '../../rows/people.ts';
import { requireDialogCall } from '../dialogs/dialogCalls.ts';
import { addRequest, settleRequest, whoAsks } from './joinRequests.ts';
import { byDialog, enterGroup, memberLogTable } from './memberships.ts';

function join(call: Call): Response {
  const userId = requireUserId(call);
  const world = call.get('world');
  const dialogId = idParam(call, 'id');
  const dialog = findDialog(world, dialogId);
  // Checked before the dialog's own settings, so a member of a private or closed group gets the
  // ordinary answer instead of a refusal.
  if (findMember(world, dialogId, userId) !== undefined)
    return answer<JoinAnswer>(call, { dialogId });
  // A dialog that does not exist and one that is not public give the same answer, so nobody learns
  // from it that a private one exists.
  if (dialog?.isPublic !== true) throw new Refusal(404, 'This conversation was not found.');
  if (dialog.joinPolicy === 'closed') throw new Refusal(403, 'Nobody can join here at the moment.');
  if (dialog.joinPolicy === 'open') {
    enterGroup(world, dialog, userId, userId);
    return answer<JoinAnswer>(call, { dialogId });
  }
  // Any policy other than closed and open ends here, as a request.
  addRequest(world, dialogId, userId);
  return answer<JoinAnswer>(call, { dialogId, pending: true });
}

export function addJoiningRoutes(api: Api): void {
  api.post('/api/chat/dialogs/:id/join', join);
  api.post('/api/chat/channels/:id/join', join);

  api.get('/api/chat/dialogs/:id/join-requests', (call) => {
    const viewerId = requireUserId(call);
    const world = call.get('world');
    const { dialog } = requireManager(world, idParam(call, 'id'), viewerId);
    return answer<{ requests: JoinRequest[] }>(call, {
      requests: whoAsks(world, dialog.id).map((userId) => ({
        id: userId,
        username: personOf(world, userId).username,
        displayName: displayNameOf(world, userId),
        avatarUrl: avatarOf(world, userId, viewerId),
      })),
    });
  });

  api.patch('/api/chat/dialogs/:id/join-requests/:userId', async (call) => {
    const { action } = await readBody<{ action: 'approve' | 'reject' }>(call);
    const actorId = requireUserId(call);
    const world = call.get('world');
    const { dialog } = requireManager(world, idParam(call, 'id'), actorId);
    const userId = idParam(call, 'userId');
    // This must come before settleRequest, or a misspelt action would use up the request without
    // answering it.
    if (action !== 'approve' && action !== 'reject') throw new Refusal(400, 'Approve or reject.');
    // Removing the row is also the test that the request was still open: of two managers who
    // answer, the second gets the 404. The later call of settleRequest inside enterGroup then
    // finds nothing and sends no second news.
    if (!settleRequest(world, dialog.id, userId)) {
      throw new Refusal(404, 'This request was withdrawn or answered already.');
    }
    if (action === 'approve') enterGroup(world, dialog, userId, actorId);
    return answer(call, {});
  });

  api.get('/api/chat/dialogs/:id/member-log', (call) => {
    const { world, dialog, userId } = requireDialogCall(call);
    requireManager(world, dialog.id, userId);
    // The negative slice takes rows from the end and the reversal below puts the last one first:
    // of entries 1, 2 and 3 with a limit of 2, the answer is 3, 2.
    const newest = world
      .table(memberLogTable)
      .where(byDialog, dialog.id)
      .slice(-limitParam(call, 100));
    return answer<{ entries: MemberLogEntry[] }>(call, {
      entries: newest.reverse().map((entry) => ({
        id: entry.id,
        event: entry.event,
        username: personOf(world, entry.userId).username,
        ...(entry.actorId !== entry.userId && {
          actorUsername: personOf(world, entry.actorId).username,
        }),
        createdAt: entry.createdAt,
      })),
    });
  });
}
