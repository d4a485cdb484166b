import { create } from 'zustand';
import type { ChatMessage } from '@/contract/messages';
import { isDeletedForMe } from '@/messaging/store/asShown';
import { whenAccountLeaves } from '@/session/accounts';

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
      return isOlder && !isDeletedForMe(before)
        ? {}
        : { byDialog: { ...byDialog, [message.dialogId]: message } };
    }),
}));

whenAccountLeaves(() => useLatestMessages.setState({ byDialog: {} }));
