import { doOnce } from '@/api/doOnce';
import type { DialogSummary } from '@/contract/dialogs';
import { deleteDialog } from '@/messaging/api/dialogs';
import { requireSession } from '@/session/session';
import { knownDialogs, readDialogsNow } from './dialogsQuery';

/**
 * Clears the history for this account. A lost answer must not clear it again: what has arrived meanwhile, nobody has
 * seen. Another press may, for whoever presses sees it.
 */
export function clearHistory(userId: number, dialogId: number): Promise<boolean> {
  const clearedAt = (dialogs: readonly DialogSummary[]) =>
    dialogs.find((dialog) => dialog.dialogId === dialogId)?.clearedAt ?? null;
  return doOnce(requireSession(userId).ended, crypto.randomUUID(), {
    before: async () => clearedAt(await knownDialogs()),
    work: async () => {
      await deleteDialog(dialogId, 'self');
      return true;
    },
    find: async (before) => clearedAt(await readDialogsNow()) !== before || undefined,
  });
}
