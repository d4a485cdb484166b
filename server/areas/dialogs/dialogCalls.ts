import { type Call, idParam, requireUserId } from '../../http.ts';
import { type Membership, requireMembership } from '../../rows/conversations.ts';
import type { World } from '../../world.ts';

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
