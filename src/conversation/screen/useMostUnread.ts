import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';

/** The most messages that were unread here since the conversation was opened: it is read soon after. */
export function useMostUnread(dialogId: number): number {
  const { data: count = 0 } = useQuery({
    ...dialogsQuery(),
    select: (dialogs) => dialogs.find((dialog) => dialog.dialogId === dialogId)?.unreadCount ?? 0,
  });
  const [most, setMost] = useState({ dialogId, count });
  if (most.dialogId !== dialogId || most.count < count) setMost({ dialogId, count });
  return most.count;
}
