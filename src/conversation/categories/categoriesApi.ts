/*
 * Reads, replaces and deletes the stored categories of one conversation, with a single server path
 * for all three requests.
 */
import { answerField } from '@/api/answerField';
import { apiDelete, apiGet, apiPut } from '@/api/client';
import type { CategoriesRecord, CategoriesUpdate } from '@/contract/ai';

const categoriesOf = (dialogId: number) => `/api/ai/categories/${dialogId}`;

/**
 * The signal lets the caller cancel the read; the answer is unwrapped to its categories field.
 */
export function getAiCategories(
  dialogId: number,
  signal?: AbortSignal,
): Promise<CategoriesRecord | null> {
  return answerField(apiGet(categoriesOf(dialogId), { signal }), 'categories');
}

export function putAiCategories(dialogId: number, document: CategoriesUpdate): Promise<unknown> {
  return apiPut(categoriesOf(dialogId), document);
}

export function deleteAiCategories(dialogId: number): Promise<unknown> {
  return apiDelete(categoriesOf(dialogId));
}
