/*
 * Holds the folder definitions, the query that reads the folders, and the rules for which
 * conversations belong to which folder. The filter and the unread total share one membership test,
 * so a folder's count matches the conversations it shows.
 */
import { useQuery } from '@tanstack/react-query';
import type { ChatFolder, DialogSummary, SmartFolderKey } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { foldersQuery } from '@/messaging/api/queries';

export const allFolder: ChatFolder = { id: 'all', name: text('All'), type: 'all' };

interface SmartFolder {
  key: SmartFolderKey;
  name: string;
  description: string;
}

export const smartFolderDefinitions: readonly SmartFolder[] = [
  { key: 'personal', name: text('Personal'), description: text('Direct messages') },
  { key: 'groups', name: text('Groups'), description: text('Group chats') },
  { key: 'channels', name: text('Channels'), description: text('Channels') },
];

const typeOfSmartFolder: Readonly<Record<SmartFolderKey, DialogSummary['type']>> = {
  personal: 'direct',
  groups: 'group',
  channels: 'channel',
};

export function useChatFolders() {
  // An answer counts as fresh for 60 seconds, so components mounting within that time reuse it.
  // Invalidating the query still refetches at once where it is in use.
  return useQuery({ ...foldersQuery(), staleTime: 60_000 });
}

function isDialogInFolder(dialog: DialogSummary, folder: ChatFolder): boolean {
  if (folder.type === 'all') return true;
  if (folder.type === 'smart') {
    const type = folder.smartKey && typeOfSmartFolder[folder.smartKey];
    // A kind that this version does not know must not hide conversations.
    return type === undefined || dialog.type === type;
  }
  return folder.dialogIds?.includes(dialog.dialogId) ?? false;
}

export function filterDialogsByFolder(
  dialogs: readonly DialogSummary[],
  folder: ChatFolder | undefined,
): readonly DialogSummary[] {
  // Returns the very array it was given, not a copy, when there is nothing to filter out.
  if (folder === undefined || folder.type === 'all') return dialogs;
  return dialogs.filter((dialog) => isDialogInFolder(dialog, folder));
}

export function folderUnreadTotal(dialogs: readonly DialogSummary[], folder: ChatFolder): number {
  // Adds up messages, not conversations: unread counts of 2, 0 and 5 give 7, and an empty folder
  // gives 0.
  return filterDialogsByFolder(dialogs, folder).reduce(
    (total, { unreadCount }) => total + unreadCount,
    0,
  );
}
