import { listedDialog } from '@/api/listedDialog';
import { onServerEvents } from '@/api/serverEvents';
import type { ChatMessage } from '@/contract/messages';
import { isTakenCall } from '@/messaging/dialogs/callEvent';
import { reportRead } from '@/messaging/dialogs/reportRead';
import { whenAccountLeaves } from '@/session/accounts';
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
  linesOfOthers: readonly ChatMessage[];
}

let last: LastCall | null = null;
whenAccountLeaves(() => {
  last = null;
});

useCallStore.subscribe(({ status, dialogId }, before) => {
  if (status === before.status || status === 'idle') return;
  if (before.status === 'idle') last = { dialogId, hasTalked: false, linesOfOthers: [] };
  if (last !== null && status === 'active') last.hasTalked = true;
});

function readIfAlone(dialogId: number, lines: readonly ChatMessage[]): void {
  // The list does not count the others, but the server does.
  const missed = lines.filter((line) => !isTakenCall(line));
  // What was written before or meanwhile stays unread.
  const areAlone = listedDialog(dialogId)?.unreadCount === missed.length;
  if (lines.length > 0 && areAlone) reportRead(dialogId);
}

onServerEvents({
  new_message: (message) => {
    const { type, dialogId, senderId } = message;
    if (type !== 'call' || dialogId !== last?.dialogId) return;
    if (senderId !== currentUserId()) last.linesOfOthers = [...last.linesOfOthers, message];
    if (!last.hasTalked) return;
    const { linesOfOthers } = last;
    last = null;
    // Once everybody has heard of the message: the list counts it first.
    queueMicrotask(() => readIfAlone(dialogId, linesOfOthers));
  },
});
