import { type Call, Refusal, readBody } from '../../http.ts';
import { hasAiAccess } from '../../rows/aiAccess.ts';
import { requireMembership } from '../../rows/conversations.ts';
import { requireUser } from '../../rows/users.ts';
import type { World } from '../../world.ts';

export interface AiCall {
  world: World;
  userId: number;
  body: Record<string, unknown>;
}

/** Of a request that carries texts of people: they agreed, and the account may use AI. */
export async function readAiCall(call: Call): Promise<AiCall> {
  const world = call.get('world');
  const userId = requireUser(call).id;
  const body = await readBody(call);
  if (!hasAiAccess(world, userId)) {
    throw new Refusal(403, 'Osmire AI Pro is required to use AI features.', 'AI_NOT_GRANTED');
  }
  if (body.e2eeConsent !== true) {
    throw new Refusal(403, 'Allow AI in this chat first.', 'E2EE_CONSENT_REQUIRED');
  }
  return { world, userId, body };
}

/** The conversations whose texts a request carries are the caller's own. */
export function requireOwnDialogs({ world, userId }: AiCall, dialogIds: readonly unknown[]): void {
  for (const dialogId of dialogIds) requireMembership(world, Number(dialogId), userId);
}
