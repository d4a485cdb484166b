import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { ChatMessage } from '@/contract/messages';
import { useActiveBranchStore } from '@/conversation/categories/activeBranchStore';
import { categoriesQuery } from '@/conversation/categories/storedCategories';

interface BranchFilter {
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
    return branch && category ? { ids: new Set(category.messageIds), since: branch.since } : null;
  }, [branch, data]);
}

/** A message that is still being sent belongs to every branch. */
export const isInBranch = ({ ids, since }: BranchFilter, { id }: ChatMessage) =>
  id <= 0 || id > since || ids.has(id);
