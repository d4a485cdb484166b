/*
 * Provides the three ways to end a conversation: clearing its history, leaving it, and deleting it
 * for everyone. Each runs its request through `attempt` and stops if that reports failure, so the
 * success notice and the `leave` callback come only afterwards. Clearing and deleting also tell
 * the dialog data that something has changed.
 */
import type { DialogDetail } from '@/contract/dialogs';
import type { ConversationEnd } from '@/conversation/actions/EndConversationDialog';
import { wordingOf } from '@/conversation/group-info/groupWording';
import { text } from '@/i18n/text';
import { dialogChanged, dialogListChanged } from '@/messaging/api/dialogChanged';
import { deleteDialog } from '@/messaging/api/dialogs';
import { clearHistory } from '@/messaging/dialogs/clearHistory';
import { leaveConversation, leaveGroup } from '@/messaging/dialogs/ownDepartures';
import { forgetConversation } from '@/messaging/store/forgetMessages';
import { currentUserId } from '@/session/authStore';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';

/** Each leads out of the conversation once the server has done it. What is deleted goes from this device as well. */
export function useEndConversation(
  { dialogId, type }: DialogDetail,
  leave: () => void,
): Record<ConversationEnd, () => Promise<void>> {
  async function clear() {
    const isDone = await attempt(text('Could not clear history'), (userId) =>
      clearHistory(userId, dialogId),
    );
    if (!isDone) return;
    toast.success('History cleared');
    // The list says until when the history is gone; what was said since then stays.
    void dialogChanged(dialogId);
    leave();
  }

  async function leaveForGood() {
    const isDone = await attempt(text('Action failed'), (userId) => leaveGroup(userId, dialogId));
    if (!isDone) return;
    toast.success(wordingOf(type).left);
    leave();
  }

  async function deleteConversation() {
    // Read before the request is awaited, so that the texts removed later are those of the account
    // that asked, even if the session changes meanwhile.
    const userId = currentUserId();
    const remove = () => leaveConversation(dialogId, () => deleteDialog(dialogId, 'everyone'));
    if (!(await attempt(text('Could not delete conversation'), remove)) || userId === null) return;
    toast.success('Conversation deleted');
    leave();
    // The server has already deleted the conversation and the user has left it, so a failure to
    // forget it locally is passed over silently.
    forgetConversation(userId, dialogId).catch(() => undefined);
    void dialogListChanged();
  }
  // The keys are the values of `ConversationEnd`, so callers can index by the chosen end. The key
  // `leave` is the request to leave, not the callback of that name.
  return { clear, delete: deleteConversation, leave: leaveForGood };
}
