import { describeApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { deleteDialog } from '@/messaging/api/dialogs';
import { forgetConversation } from '@/messaging/store/forgetMessages';
import { currentSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';

/** Both leave the conversation once the server has done it, and take its texts off this device. */
export function useDeleteConversation(dialogId: number, leave: () => void) {
  async function clearHistory() {
    const session = currentSession();
    try {
      await deleteDialog(dialogId, 'self');
    } catch (error) {
      toast.error('Could not clear history', describeApiError(error));
      return;
    }
    if (session?.ended.aborted !== false) return;
    toast.success('History cleared');
    // The list says until when the history is gone; what was said since then stays.
    void queryClient.invalidateQueries({ queryKey: queryKeys.dialogs });
    leave();
  }

  async function deleteConversation() {
    const session = currentSession();
    try {
      await deleteDialog(dialogId, 'everyone');
    } catch (error) {
      toast.error('Could not delete conversation', describeApiError(error));
      return;
    }
    if (session?.ended.aborted !== false) return;
    toast.success('Conversation deleted');
    leave();
    forgetConversation(session.userId, dialogId).catch(() => undefined);
    void queryClient.invalidateQueries({ queryKey: queryKeys.dialogs });
  }
  return { clearHistory, deleteConversation };
}
