/*
 * Reads, creates, renames, deletes and fills the folders of conversations. Changes to an existing
 * folder are repeated when needed, but creating one is not: if only the answer were lost, a second
 * POST could make a second folder.
 */
import { answerField } from '@/api/answerField';
import { repeatIfLost, repeatRemoval } from '@/api/askAgain';
import { apiDelete, apiGet, apiPatch, apiPost } from '@/api/client';
import type { ChatFolder, SmartFolderKey } from '@/contract/dialogs';

const CHAT = '/api/chat';

export function getFolders(): Promise<ChatFolder[]> {
  return answerField(apiGet(`${CHAT}/folders`), 'folders');
}

export function createCustomFolder(name: string): Promise<{ folder: ChatFolder }> {
  return apiPost(`${CHAT}/folders`, { type: 'custom', name });
}

export function createSmartFolder(smartKey: SmartFolderKey): Promise<{ folder: ChatFolder }> {
  return apiPost(`${CHAT}/folders`, { type: 'smart', smartKey });
}

/**
 * A repeat sends the same name again, so it does no harm if the first try has already arrived.
 */
export function renameFolder(folderId: number, name: string): Promise<unknown> {
  return repeatIfLost(() => apiPatch(`${CHAT}/folders/${folderId}`, { name }));
}

export function deleteFolder(folderId: number): Promise<unknown> {
  return repeatRemoval(() => apiDelete(`${CHAT}/folders/${folderId}`));
}

/**
 * Here the conversation goes in the body, whereas removing it puts both ids in the path.
 */
export function addDialogToFolder(folderId: number, dialogId: number): Promise<unknown> {
  return repeatIfLost(() => apiPost(`${CHAT}/folders/${folderId}/dialogs`, { dialogId }));
}

export function removeDialogFromFolder(folderId: number, dialogId: number): Promise<unknown> {
  return repeatRemoval(() => apiDelete(`${CHAT}/folders/${folderId}/dialogs/${dialogId}`));
}
