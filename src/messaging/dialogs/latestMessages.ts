import { create } from 'zustand';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { ChatMessage } from '@/contract/messages';
import { TaskChains } from '@/lib/taskChains';
import { getMessages } from '@/messaging/api/messages';
import { readFirst } from '@/messaging/api/readFirst';
import { whenAccountLeaves } from '@/session/accounts';
import { currentSession } from '@/session/session';
import { applyMessageToDialogList } from './dialogList';

interface LatestMessages {
  byDialog: Readonly<Record<number, ChatMessage>>;
  note: (message: ChatMessage) => void;
}

/**
 * What has arrived since the start, the latest of each conversation. The message store keeps nothing of
 * conversations that nobody has opened, and the list shows their texts as well.
 */
export const useLatestMessages = create<LatestMessages>()((set) => ({
  byDialog: {},
  note: (message) =>
    set(({ byDialog }) => {
      const before = byDialog[message.dialogId];
      const isOlder = before !== undefined && message.id > 0 && message.id < before.id;
      return isOlder ? {} : { byDialog: { ...byDialog, [message.dialogId]: message } };
    }),
}));

/** By conversation: the time of the message that was asked for. */
const asked = new Map<number, string>();
/** So many are read at a time. */
const LINES = 4;
const lines = new TaskChains<number>();

/** A new device has the rows of the list without the messages in them. It reads those as they come into view. */
export function fetchLatestMessage(dialogId: number, createdAt: string): void {
  const session = currentSession();
  if (session === null || asked.get(dialogId) === createdAt) return;
  asked.set(dialogId, createdAt);
  void lines.run(dialogId % LINES, async () => {
    if (session.ended.aborted) return;
    try {
      const { messages } = await readFirst(getMessages(dialogId, { limit: 1 }, session.ended));
      const message = messages.at(-1);
      if (message === undefined || session.ended.aborted) return;
      useLatestMessages.getState().note(message);
      // By its id, the next start finds the text among the stored ones.
      queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
        applyMessageToDialogList(dialogs, message),
      );
    } catch {
      // Whoever sees the row again asks again.
      asked.delete(dialogId);
    }
  });
}

whenAccountLeaves(() => {
  asked.clear();
  useLatestMessages.setState({ byDialog: {} });
});
