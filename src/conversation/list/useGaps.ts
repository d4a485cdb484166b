import { useMemo } from 'react';
import type { ChatMessage } from '@/contract/messages';
import { emptyDialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { findGaps } from '@/messaging/store/readHistory';

/** The messages before which others are missing; the same set for as long as these stay the same. */
export function useGaps(dialogId: number, messages: readonly ChatMessage[]): ReadonlySet<number> {
  const history = useMessageStore(({ byDialog }) => byDialog[dialogId]) ?? emptyDialogEntry;
  const ids = findGaps(history, messages).join();
  return useMemo(() => new Set(ids === '' ? [] : ids.split(',').map(Number)), [ids]);
}
