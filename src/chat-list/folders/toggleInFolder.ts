/*
 * Adds a conversation to a folder or takes it out, depending on what the folder holds now, then
 * invalidates the cached folder list.
 */
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { ChatFolder } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { addDialogToFolder, removeDialogFromFolder } from '@/messaging/api/folders';
import { attempt } from '@/ui/overlays/attempt';

export const refreshFolders = () => queryClient.invalidateQueries({ queryKey: queryKeys.folders });

/** Puts a conversation into one of the user's own folders, or takes it out. */
export async function toggleInFolder(
  { id, dialogIds }: ChatFolder,
  dialogId: number,
): Promise<void> {
  // A folder whose id is not a number is left as it is, without a message.
  if (typeof id !== 'number') return;
  // A folder without dialogIds counts as not holding the conversation, so that case adds it.
  const change = dialogIds?.includes(dialogId) ? removeDialogFromFolder : addDialogToFolder;
  await attempt(text('Could not update folder'), async () => {
    await change(id, dialogId);
    await refreshFolders();
  });
}
