import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { onServerEvents } from '@/api/serverEvents';
import { reportRead } from '@/messaging/dialogs/dialogNews';
import { currentUserId } from '@/session/authStore';
import { useCallStore } from './callStore';

/*
 * A call leaves a line in its conversation. Whoever has just talked there has no news in it, and would otherwise find a
 * number at the name after each call.
 */

interface LastCall {
  dialogId: number | null;
  hasTalked: boolean;
  /** Two people who call each other at once leave two lines. */
  linesOfOthers: number;
}

let last: LastCall | null = null;

useCallStore.subscribe(({ status, dialogId }, before) => {
  if (status === before.status || status === 'idle') return;
  if (before.status === 'idle') last = { dialogId, hasTalked: false, linesOfOthers: 0 };
  if (last !== null && status === 'active') last.hasTalked = true;
});

function readIfAlone(dialogId: number, lines: number): void {
  const dialogs = queryClient.getQueryData(queryKeys.dialogs);
  const count = dialogs?.find((dialog) => dialog.dialogId === dialogId)?.unreadCount;
  // What was written before or meanwhile stays unread.
  if (lines > 0 && count === lines) reportRead(dialogId);
}

onServerEvents({
  new_message: ({ type, dialogId, senderId }) => {
    if (type !== 'call' || dialogId !== last?.dialogId) return;
    if (senderId !== currentUserId()) last.linesOfOthers += 1;
    if (!last.hasTalked) return;
    const { linesOfOthers } = last;
    last = null;
    // Once everybody has heard of the message: the list counts it first.
    queueMicrotask(() => readIfAlone(dialogId, linesOfOthers));
  },
});
