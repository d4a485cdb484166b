import { type Call, idParam, requireUserId } from '../../http.ts';
import type { World } from '../../world.ts';
import { type Membership, memberIdsOf, requireMembership } from './conversations.ts';
import { tellOfDialog } from './newDialogs.ts';

export interface DialogCall extends Membership {
  world: World;
  userId: number;
}

/** Of a call whose path names a conversation: the caller, who must be a member. */
export function requireDialogCall(call: Call): DialogCall {
  const world = call.get('world');
  const userId = requireUserId(call);
  return { world, userId, ...requireMembership(world, idParam(call, 'id'), userId) };
}

/** The socket event names only the conversation; clients read it again. */
export function announceDialog(world: World, dialogId: number, event: string): void {
  world.hub.toUsers(memberIdsOf(world, dialogId), event, { dialogId });
  tellOfDialog(world, dialogId, event);
}

export function limitParam(call: Call, fallback: number, largest = 1000): number {
  const limit = Number(call.req.query('limit') || fallback);
  return Number.isInteger(limit) && limit > 0 ? Math.min(limit, largest) : fallback;
}
