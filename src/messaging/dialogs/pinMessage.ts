import { dialogChanged } from '@/messaging/api/dialogChanged';
import { setPinnedMessage } from '@/messaging/api/dialogs';
import { isSignedIn } from '@/session/session';

/** Null: no message is pinned any more. */
export async function pinMessage(
  userId: number,
  dialogId: number,
  messageId: number | null,
): Promise<void> {
  await setPinnedMessage(dialogId, messageId);
  if (!isSignedIn(userId)) return;
  // The news of it may be late, or be lost with the line.
  void dialogChanged(dialogId, { pinnedMessageId: messageId });
}
