import { describeApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { ChatFolder } from '@/contract/dialogs';
import { addDialogToFolder, removeDialogFromFolder } from '@/messaging/api/folders';
import { toast } from '@/ui/overlays/toast';

export const refreshFolders = () => queryClient.invalidateQueries({ queryKey: queryKeys.folders });

/** Puts a conversation into one of the user's own folders, or takes it out. */
export async function toggleInFolder(
  { id, dialogIds }: ChatFolder,
  dialogId: number,
): Promise<void> {
  if (typeof id !== 'number') return;
  const change = dialogIds?.includes(dialogId) ? removeDialogFromFolder : addDialogToFolder;
  try {
    await change(id, dialogId);
    await refreshFolders();
  } catch (error) {
    toast.error('Could not update folder', describeApiError(error));
  }
}
