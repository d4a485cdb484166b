import { queryOptions, replaceEqualDeep } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary } from '@/contract/dialogs';
import { withKnownLastMessages } from '@/messaging/dialogs/knownLastMessages';
import { forgetCleared } from '@/messaging/store/loadMessages';
import { readSyncCursor } from '@/messaging/sync/syncCursor';
import { currentSession } from '@/session/session';
import { getDialog, getDialogInfo, getDialogs } from './dialogs';
import { getFolders } from './folders';
import { getGroupRoster, getJoinRequests, getMemberLog } from './groups';
import { getContacts, getUserProfile } from './people';
import { readFirst, whenLineIsFree } from './readFirst';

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

export const dialogsQuery = () =>
  queryOptions({
    queryKey: queryKeys.dialogs,
    queryFn: async ({ signal }) => {
      // Whoever has just opened a conversation waits for its messages, and the list weighs half a megabyte.
      if (queryClient.getQueryData(queryKeys.dialogs) !== undefined) await whenLineIsFree();
      const session = currentSession();
      // What changes after this list was made is found behind this place, however far another tab goes meanwhile.
      if (session !== null) readSyncCursor(session.userId);
      const dialogs = await readFirst(getDialogs(signal));
      if (signal.aborted) return dialogs;
      forgetCleared(dialogs);
      return withKnownLastMessages(dialogs);
    },
  });

export const dialogQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.dialog(dialogId),
    queryFn: ({ signal }) => getDialog(dialogId, signal),
    staleTime: 600_000,
  });

export const dialogInfoQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.dialogInfo(dialogId),
    queryFn: ({ signal }) => getDialogInfo(dialogId, signal),
  });

export const rosterQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.groupMembers(dialogId),
    queryFn: () => getGroupRoster(dialogId),
  });

export const joinRequestsQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.joinRequests(dialogId),
    queryFn: () => getJoinRequests(dialogId),
  });

const LOG_LENGTH = 150;

export const memberLogQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.memberLog(dialogId),
    queryFn: () => getMemberLog(dialogId, LOG_LENGTH),
  });

export const contactsQuery = () =>
  queryOptions({ queryKey: queryKeys.contacts, queryFn: getContacts });

export const foldersQuery = () =>
  queryOptions({ queryKey: queryKeys.folders, queryFn: getFolders });

export const userProfileQuery = (userId: number) =>
  queryOptions({
    queryKey: queryKeys.userProfile(userId),
    queryFn: ({ signal }) => getUserProfile(userId, signal),
  });
