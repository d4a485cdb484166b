import { showBranch, useActiveBranchStore } from './activeBranchStore';
import { readCachedCategories } from './cachedCategories';
import {
  addCustomCategory,
  addMessageTo,
  assignMessageToCategory,
  type CategoriesDocument,
  type DialogCategory,
  type NewCategory,
  removeCategory,
} from './categoriesDocument';
import { changeCategories } from './storedCategories';

/** Gives the id of the new category. Fails when there is one of that name. */
export async function createFolder(dialogId: number, category: NewCategory): Promise<string> {
  let folder: DialogCategory | undefined;
  await changeCategories(dialogId, (stored) => {
    if (stored.categories.some(({ id }) => id === folder?.id)) return stored;
    const { document, error } = addCustomCategory(stored, category);
    if (error !== undefined) throw new Error(error);
    // Made again, it is the same one: somebody is in it already.
    folder ??= document.categories.at(-1);
    return folder ? { ...document, categories: [...stored.categories, folder] } : document;
  });
  return folder?.id ?? '';
}

export function putIntoFolder(dialogId: number, categoryId: string, messageId: number) {
  return changeCategories(dialogId, (stored) => addMessageTo(stored, categoryId, messageId));
}

export async function deleteFolder(dialogId: number, categoryId: string): Promise<void> {
  await changeCategories(dialogId, (stored) => removeCategory(stored, categoryId));
  const branch = useActiveBranchStore.getState().active[dialogId];
  if (branch?.categoryId === categoryId) showBranch(dialogId, null);
}

/** Files messages that have no category yet. */
export async function fileMessages(
  dialogId: number,
  categoryId: string,
  messageIds: readonly number[],
): Promise<void> {
  const file = (document: CategoriesDocument) =>
    messageIds.reduce((filed, id) => assignMessageToCategory(filed, categoryId, id), document);
  // The server is asked only when there seems to be something to do.
  const known = readCachedCategories(dialogId);
  if (known !== undefined && file(known) !== known) await changeCategories(dialogId, file);
}
