import { type QueryKey, queryOptions, replaceEqualDeep } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary } from '@/contract/dialogs';
import { getDialogs } from '@/messaging/api/dialogs';
import { readFirst, whenLineIsFree } from '@/messaging/api/readFirst';
import { forgetCleared } from '@/messaging/store/forgetMessages';
import { readSyncCursor } from '@/messaging/store/syncCursor';
import { currentSession } from '@/session/session';
import { withKnownLastMessages } from './knownLastMessages';

/**
 * Rows that say the same stay the same objects wherever they stand now. Compared place by place, one new message would
 * make the whole list new, for the screen and for what is saved.
 */
function keepRows(before: unknown, after: unknown): unknown {
  // What a screen selects from the list passes here too.
  if (!Array.isArray(before) || !Array.isArray(after)) return replaceEqualDeep(before, after);
  const rows = new Map((before as DialogSummary[]).map((row) => [row.dialogId, row]));
  return (after as DialogSummary[]).map((row) => replaceEqualDeep(rows.get(row.dialogId), row));
}

queryClient.setQueryDefaults(queryKeys.dialogs, { structuralSharing: keepRows });

/** The list of conversations. */
export const dialogsQuery = () =>
  queryOptions({
    queryKey: queryKeys.dialogs,
    queryFn: async ({ signal }) => {
      // Whoever has just opened a conversation waits for its messages, and the list weighs half a megabyte. Whoever has
      // changed something in the list waits for that.
      const { data, isInvalidated } = queryClient.getQueryState(queryKeys.dialogs) ?? {};
      if (data !== undefined && !isInvalidated) await whenLineIsFree();
      const session = currentSession();
      // What changes after this list was made is found behind this place, however far another tab goes meanwhile.
      if (session !== null) readSyncCursor(session.userId);
      const dialogs = await readFirst(getDialogs(signal));
      if (signal.aborted) return dialogs;
      forgetCleared(dialogs);
      return withKnownLastMessages(dialogs);
    },
  });

/** For somebody who waits after a press. Without a network, a query that is tried again would last until there is one. */
const triedOnce = () => ({ ...dialogsQuery(), retry: false });

export const knownDialogs = (): Promise<DialogSummary[]> =>
  queryClient.ensureQueryData(triedOnce());

/** Settles when the list has this conversation, or the server has none such. */
export async function whenListed(dialogId: number): Promise<void> {
  const isIt = (dialog: DialogSummary) => dialog.dialogId === dialogId;
  if (!(await knownDialogs()).some(isIt)) await readDialogsNow();
}

/** As the server has them now. */
export async function readDialogsNow(): Promise<DialogSummary[]> {
  const queryKey: QueryKey = queryKeys.dialogs;
  // Marked like this, the list gives way to nothing else.
  await queryClient.invalidateQueries({ queryKey, refetchType: 'none' });
  return queryClient.fetchQuery(triedOnce());
}
