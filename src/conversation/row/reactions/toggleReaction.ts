import { listedDialog } from '@/api/listedDialog';
import { emojiBurst } from '@/appearance/celebrate';
import type { ChatMessage, MessageReactions } from '@/contract/messages';
import { CapabilityError } from '@/crypto/protocol/capabilities';
import { TaskChains } from '@/lib/taskChains';
import { sendControlEvent } from '@/messaging/send/controlEvents';
import { isSignedIn } from '@/session/session';
import { haptic } from '@/ui/haptics';
import { toast } from '@/ui/overlays/toast';
import { rememberRecentReaction } from './recentReactions';
import { sendMessageReaction } from './sendMessageReaction';

/** A double click is a double tap as well: the second of the two must not take the heart back. */
const DEBOUNCE_MS = 450;

export const HEART = '\u2764\ufe0f';

export interface ScreenPoint {
  x: number;
  y: number;
  /** Of the message, when it ends at that point. */
  height?: number;
}

/** By message: a row may be drawn anew between two taps. */
const latestToggle = { messageId: 0, at: Number.NEGATIVE_INFINITY };

/** A reaction may be sent again when its answer is lost, and must not come behind the one that takes it back. */
const sending = new TaskChains<number>();

async function send(
  { dialogId, id: messageId, reactions }: ChatMessage,
  myId: number,
  emoji: string,
  active: boolean,
): Promise<void> {
  const dialog = listedDialog(dialogId);
  const dialogType = dialog?.type ?? 'direct';
  const peer = dialog?.participant;
  const peerUserId = peer?.id ?? null;
  const isOnServer = reactions?.[emoji]?.userIds.includes(myId) === true;
  const request = { myId, dialogId, dialogType, peerUserId, messageId, emoji, active, isOnServer };
  await sendMessageReaction(request, (plaintext) =>
    sendControlEvent({
      myId,
      dialogId,
      dialogType,
      peerUserId,
      peerPublicKey: peer?.publicKey ?? null,
      peerPqPublicKey: peer?.pqPublicKey ?? null,
      plaintext,
    }),
  );
}

/** Adds the own reaction to a message, or takes it back. Emoji fly out of `point`. */
export function toggleReaction(
  message: ChatMessage,
  myId: number,
  reactions: MessageReactions,
  emoji: string,
  point?: ScreenPoint,
): void {
  const now = performance.now();
  if (message.id <= 0) return;
  if (latestToggle.messageId === message.id && now - latestToggle.at < DEBOUNCE_MS) return;
  Object.assign(latestToggle, { messageId: message.id, at: now });
  const active = !reactions[emoji]?.userIds.includes(myId);
  if (active) {
    haptic(10);
    rememberRecentReaction(emoji);
    if (point) emojiBurst(point.x, point.y, emoji);
  }
  const isSent = sending.run(message.id, () => send(message, myId, emoji, active));
  isSent.catch((error: unknown) => {
    if (!isSignedIn(myId)) return;
    if (error instanceof CapabilityError) {
      toast.error('Reaction not sent', 'This contact’s security details could not be verified.');
    } else {
      toast.error('Reaction failed', 'The message state will be reconciled automatically.');
    }
  });
}
