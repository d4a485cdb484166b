import { doOnce } from '@/api/doOnce';
import { queryClient } from '@/api/queryClient';
import type { DialogSummary } from '@/contract/dialogs';
import { deleteDialog } from '@/messaging/api/dialogs';
import { requireSession } from '@/session/session';
import { dialogsQuery } from './dialogsQuery';

/**
 * Clears the history for this account. A lost answer must not clear it again: what has arrived meanwhile, nobody has
 * seen. Another press may, for whoever presses sees it.
 */
export function clearHistory(userId: number, dialogId: number): Promise<boolean> {
  const query = { ...dialogsQuery(), retry: false };
  const clearedAt = (dialogs: readonly DialogSummary[]) =>
    dialogs.find((dialog) => dialog.dialogId === dialogId)?.clearedAt ?? null;
  return doOnce(requireSession(userId).ended, crypto.randomUUID(), {
    before: async () => clearedAt(await queryClient.ensureQueryData(query)),
    work: async () => {
      await deleteDialog(dialogId, 'self');
      return true;
    },
    find: async (before) => {
      const dialogs = await queryClient.fetchQuery({ ...query, staleTime: 0 });
      return clearedAt(dialogs) !== before || undefined;
    },
  });
}
