import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { ChatMessage } from '@/contract/messages';
import { useActiveBranchStore } from '@/conversation/categories/activeBranchStore';
import { categoriesQuery } from '@/conversation/categories/storedCategories';
import type { DialogMessages } from '@/messaging/store/messageStore';
import { hasRead } from '@/messaging/store/readHistory';

interface BranchFilter {
  categoryId: string;
  ids: ReadonlySet<number>;
  /** Whatever came after this message shows as well. */
  since: number;
}

/** The branch of the conversation that is being read; null for all messages. */
export function useBranchFilter(dialogId: number): BranchFilter | null {
  const branch = useActiveBranchStore(({ active }) => active[dialogId]);
  const { data } = useQuery({ ...categoriesQuery(dialogId), enabled: Boolean(branch) });
  return useMemo(() => {
    const category = data?.document.categories.find(({ id }) => id === branch?.categoryId);
    return branch && category ? { ...branch, ids: new Set(category.messageIds) } : null;
  }, [branch, data]);
}

/** What was deleted is no part of a branch that is opened later. */
export const isInBranch = ({ ids, since }: BranchFilter, { id, isDeleted }: ChatMessage) =>
  id > since || (ids.has(id) && !isDeleted);

/** The messages of a branch that this device has yet to fetch, oldest first. */
export function missingInBranch(
  { ids, since }: BranchFilter,
  history: DialogMessages,
): readonly number[] {
  const known = new Set(history.items.map(({ id }) => id));
  return [...ids].filter((id) => id <= since && !known.has(id) && !hasRead(history, id));
}
