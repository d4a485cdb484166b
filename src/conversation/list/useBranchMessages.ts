import { useCallback, useMemo, useState } from 'react';
import type { ChatMessage } from '@/contract/messages';
import { emptyDialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { hasRead } from '@/messaging/store/readHistory';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { isInBranch, missingInBranch, useBranchFilter } from './useBranchFilter';

const nothing: readonly number[] = [];

interface BranchMessages {
  /** The branch that is being read; null for all messages. */
  branchId: string | null;
  /** Its messages, as far back as none of them is missing. */
  messages: readonly ChatMessage[];
  /** Those before them that have yet to be fetched, oldest first. */
  missing: readonly number[];
  /** For those of them that nobody can fetch. */
  giveUp: (messageIds: readonly number[]) => void;
}

/** What the list shows of all messages at hand. */
export function useBranchMessages(dialogId: number, all: readonly ChatMessage[]): BranchMessages {
  const branch = useBranchFilter(dialogId);
  const history = useMessageStore(({ byDialog }) => byDialog[dialogId]) ?? emptyDialogEntry;
  const hidden = useHiddenMessagesStore((state) => state.hidden);
  const [gone, setGone] = useState<ReadonlySet<number>>(() => new Set());
  const missing = useMemo(
    () =>
      branch === null
        ? nothing
        : missingInBranch(branch, history).filter((id) => !hidden.has(id) && !gone.has(id)),
    [branch, history, hidden, gone],
  );
  const lastMissing = missing.at(-1) ?? 0;
  const messages = useMemo(() => {
    const shown = all.filter((message) => {
      // What is still being sent belongs to every branch.
      if (message.id <= 0) return true;
      // What a branch has fetched has nothing around it: among all messages, each would stand between two gaps.
      if (branch === null) return hasRead(history, message.id);
      return message.id > lastMissing && isInBranch(branch, message);
    });
    // The same list is not put in order anew whenever something else is known of its history.
    return shown.length === all.length ? all : shown;
  }, [branch, all, history, lastMissing]);
  const giveUp = useCallback(
    (messageIds: readonly number[]) => setGone((before) => new Set([...before, ...messageIds])),
    [],
  );
  return { branchId: branch?.categoryId ?? null, messages, missing, giveUp };
}
