import type { DataTag, QueryKey } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import type { CategoriesDocument } from './categoriesDocument';

/** The branches of a conversation as the query cache holds them. */
export interface LoadedCategories {
  document: CategoriesDocument;
  generatedBy: number | null;
  generatedByName: string | undefined;
  generatedAt: string | null;
  messageCount: number;
  /** The newest message that the last AI sorting covered. */
  coveredTo: number | null;
  /** Stored so that only the two people can read them. */
  encrypted: boolean;
  /** Stored, but not readable with the keys of this device. */
  locked: boolean;
}

export const categoriesQueryKey = (dialogId: number) =>
  ['ai-categories', dialogId] as unknown as DataTag<QueryKey, LoadedCategories>;

/** Never asks the server. */
export const readCachedCategories = (dialogId: number): CategoriesDocument | undefined =>
  queryClient.getQueryData(categoriesQueryKey(dialogId))?.document;
