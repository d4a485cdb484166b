import {
  nextReactionTime,
  readPrivateReactions,
  storePrivateReaction,
} from '@/crypto/payload/privateReactions';
import { CapabilityError } from '@/crypto/protocol/capabilities';
import { encodePrivateControlPayload } from '@/crypto/protocol/privatePayload';
import { setMessageReaction } from '@/messaging/api/messages';
import { requireSession } from '@/session/session';
import { chooseReactionRoute, type ReactionTarget } from './chooseReactionRoute';

interface ReactionRequest extends ReactionTarget {
  messageId: number;
  emoji: string;
  /** False takes the reaction back. */
  active: boolean;
  /** The server names the person for this emoji. */
  isOnServer: boolean;
}

/** Resolves once the server has taken the sealed event for the other person. */
type ControlSender = (plaintext: string) => Promise<void>;

async function sendSealed(request: ReactionRequest, sendControl: ControlSender): Promise<void> {
  const { myId, dialogId, messageId, emoji, active } = request;
  const place = { userId: myId, dialogId, messageId, reactorId: myId, emoji };
  const at = await nextReactionTime(place);
  const control = { kind: 'reaction', targetMessageId: messageId, emoji, active, at } as const;
  await sendControl(encodePrivateControlPayload(control));
  await storePrivateReaction({ ...place, active, at });
}

function tellServer({ myId, messageId, emoji, active }: ReactionRequest): Promise<unknown> {
  requireSession(myId);
  return setMessageReaction(messageId, emoji, active);
}

/** It may have come by another way than one would take today, or by both. */
async function takeBack(request: ReactionRequest, sendControl: ControlSender): Promise<void> {
  const { myId, dialogId, messageId, emoji, isOnServer } = request;
  const sealed = (await readPrivateReactions(myId, dialogId))[messageId]?.[emoji];
  if (isOnServer) await tellServer(request);
  if (sealed?.userIds.includes(myId)) await sendSealed(request, sendControl);
}

/** Sends a reaction so that as few as possible learn of it. */
export async function sendMessageReaction(
  request: ReactionRequest,
  sendControl: ControlSender,
): Promise<void> {
  if (!request.active) return takeBack(request, sendControl);
  const route = await chooseReactionRoute(request).catch((error: unknown) => {
    if (error instanceof CapabilityError) throw error;
    return 'server' as const;
  });
  if (route === 'encrypted') await sendSealed(request, sendControl);
  else await tellServer(request);
}
