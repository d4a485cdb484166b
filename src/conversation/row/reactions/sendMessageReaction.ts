import { CapabilityError } from '@/crypto/capabilities';
import { encodePrivateControlPayload } from '@/crypto/payload/privatePayload';
import { nextReactionTime, storePrivateReaction } from '@/crypto/payload/privateReactions';
import { setMessageReaction } from '@/messaging/api/messages';
import {
  chooseReactionRoute,
  type ReactionRoute,
  type ReactionTarget,
} from './chooseReactionRoute';

interface ReactionRequest extends ReactionTarget {
  messageId: number;
  emoji: string;
  /** False takes the reaction back. */
  active: boolean;
}

/** Resolves once the server has taken the sealed event for the other person. */
type ControlSender = (plaintext: string) => Promise<void>;

/** Sends a reaction so that as few as possible learn of it. */
export async function sendMessageReaction(
  request: ReactionRequest,
  sendControl: ControlSender,
): Promise<{ route: ReactionRoute }> {
  const { myId, dialogId, messageId, emoji, active } = request;
  const route = await chooseReactionRoute(request).catch((error: unknown) => {
    if (error instanceof CapabilityError) throw error;
    return 'server' as const;
  });
  if (route === 'server') {
    await setMessageReaction(messageId, emoji, active);
    return { route };
  }
  const place = { userId: myId, dialogId, messageId, reactorId: myId, emoji };
  const at = await nextReactionTime(place);
  const control = { kind: 'reaction', targetMessageId: messageId, emoji, active, at } as const;
  await sendControl(encodePrivateControlPayload(control));
  await storePrivateReaction({ ...place, active, at });
  return { route };
}
