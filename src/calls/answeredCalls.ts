import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { onServerEvents } from '@/api/serverEvents';
import { reportRead } from '@/messaging/dialogs/dialogNews';
import { useCallStore } from './callStore';

/*
 * A call leaves a line in its conversation. Whoever has just talked there has no news in it, and would otherwise find a
 * number at the name after each call.
 */

let talkedIn: number | null = null;

useCallStore.subscribe(({ status, dialogId }) => {
  if (status === 'active') talkedIn = dialogId;
});

function readIfAlone(dialogId: number): void {
  const dialogs = queryClient.getQueryData(queryKeys.dialogs);
  const count = dialogs?.find((dialog) => dialog.dialogId === dialogId)?.unreadCount;
  // What was written before or meanwhile stays unread.
  if (count === 1) reportRead(dialogId);
}

onServerEvents({
  new_message: ({ type, dialogId }) => {
    if (type !== 'call' || dialogId !== talkedIn) return;
    talkedIn = null;
    // Once everybody has heard of the message: the list counts it first.
    queueMicrotask(() => readIfAlone(dialogId));
  },
});
