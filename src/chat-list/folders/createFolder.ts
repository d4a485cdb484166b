/*
 * Creates custom and smart folders through doOnce, handing it a key for the job, the work itself
 * and a way to find a folder that an earlier try may have made. Both functions take the user id to
 * tie the job to that user's session through its ended value.
 */
import { doOnce, inList } from '@/api/doOnce';
import type { ChatFolder, SmartFolderKey } from '@/contract/dialogs';
import {
  addDialogToFolder,
  createCustomFolder,
  createSmartFolder,
  getFolders,
} from '@/messaging/api/folders';
import { requireSession } from '@/session/session';

/** Makes a folder, with this conversation in it, once, however often it has to be tried. */
export function createFolder(userId: number, name: string, dialogId?: number): Promise<ChatFolder> {
  const { before, find } = inList(
    getFolders,
    (folder) => folder.type === 'custom' && folder.name === name,
  );
  // Used after creating and after finding, so both ways end with the conversation in the folder.
  // Without a dialogId the folder is passed on unchanged.
  const fill = async (folder: ChatFolder) => {
    if (dialogId !== undefined && typeof folder.id === 'number') {
      await addDialogToFolder(folder.id, dialogId);
    }
    return folder;
  };
  return doOnce(requireSession(userId).ended, ['folder', name, dialogId], {
    before,
    work: async () => fill((await createCustomFolder(name)).folder),
    // The folder may be there without its conversation.
    find: async (known) => {
      const folder = await find(known);
      return folder && fill(folder);
    },
  });
}

export function switchOnFolder(userId: number, smartKey: SmartFolderKey): Promise<ChatFolder> {
  // Smart folders are recognised by their key alone, so no name is needed to find one again.
  return doOnce(requireSession(userId).ended, ['smart folder', smartKey], {
    ...inList(getFolders, (folder) => folder.smartKey === smartKey),
    work: async () => (await createSmartFolder(smartKey)).folder,
  });
}
