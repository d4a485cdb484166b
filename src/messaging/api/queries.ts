/*
 * Ties each cache key to the function that reads its data. Screens, tests and one-time fetches
 * that use these options share one cache entry, and the refresh functions find it by its key, so
 * key and reading must be about the same id.
 */
import { queryOptions } from '@tanstack/react-query';
import { queryKeys } from '@/api/queryKeys';
import { getDialog, getDialogInfo } from './dialogs';
import { getFolders } from './folders';
import { getGroupRoster, getJoinRequests, getMemberLog } from './groups';
import { getContacts, getUserProfile } from './people';

/**
 * Counts as fresh for 600,000 ms, ten minutes, unless dialogChanged or news of the server marks it
 * stale sooner.
 */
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
    // Without the signal, a reading runs to its end even when the last screen that wanted it has
    // gone.
    queryFn: () => getGroupRoster(dialogId),
  });

export const joinRequestsQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.joinRequests(dialogId),
    queryFn: () => getJoinRequests(dialogId),
  });

/**
 * Overrides the default of 100 in getMemberLog.
 */
const LOG_LENGTH = 150;

export const memberLogQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.memberLog(dialogId),
    queryFn: () => getMemberLog(dialogId, LOG_LENGTH),
  });

/**
 * getContacts takes no arguments, so it can be passed as it is and ignores the query context.
 */
export const contactsQuery = () =>
  queryOptions({ queryKey: queryKeys.contacts, queryFn: getContacts });

export const foldersQuery = () =>
  queryOptions({ queryKey: queryKeys.folders, queryFn: getFolders });

export const userProfileQuery = (userId: number) =>
  queryOptions({
    queryKey: queryKeys.userProfile(userId),
    queryFn: ({ signal }) => getUserProfile(userId, signal),
  });
