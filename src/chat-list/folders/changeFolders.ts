import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { ChatFolder } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { addDialogToFolder, removeDialogFromFolder } from '@/messaging/api/folders';
import { attempt } from '@/ui/overlays/attempt';

const refreshFolders = () => queryClient.invalidateQueries({ queryKey: queryKeys.folders });

/** Shows the folders as they are after the change. A part of what failed may be done. */
export async function changeFolders(
  failure: string,
  change: (userId: number) => Promise<unknown>,
): Promise<boolean> {
  const isDone = await attempt(failure, async (userId) => {
    await change(userId);
    await refreshFolders();
  });
  // Without a network this lasts until there is one.
  if (!isDone) void refreshFolders();
  return isDone;
}

/** Puts a conversation into one of the user's own folders, or takes it out. */
export async function toggleInFolder(
  { id, dialogIds }: ChatFolder,
  dialogId: number,
): Promise<void> {
  if (typeof id !== 'number') return;
  const change = dialogIds?.includes(dialogId) ? removeDialogFromFolder : addDialogToFolder;
  await changeFolders(text('Could not update folder'), () => change(id, dialogId));
}
