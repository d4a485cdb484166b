import { queryOptions } from '@tanstack/react-query';
import { queryKeys } from '@/api/queryKeys';
import { withKnownLastMessages } from '@/messaging/dialogs/knownLastMessages';
import { forgetCleared } from '@/messaging/store/loadMessages';
import { getDialog, getDialogs } from './dialogs';
import { getFolders } from './folders';
import { getGroupRoster } from './groups';
import { getContacts, getUserProfile } from './people';

export const dialogsQuery = () =>
  queryOptions({
    queryKey: queryKeys.dialogs,
    queryFn: async ({ signal }) => {
      const dialogs = await getDialogs(signal);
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

export const rosterQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.groupMembers(dialogId),
    queryFn: () => getGroupRoster(dialogId),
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
