import type { ChatMessage } from '@/contract/messages';
import { useMessageStore } from '@/messaging/store/messageStore';

/** Every row that quotes another asks after each change; searching thousands of messages each time would show. */
const indexes = new WeakMap<readonly ChatMessage[], ReadonlyMap<number, ChatMessage>>();

export function findLoadedMessage(dialogId: number, id: number): ChatMessage | undefined {
  const items = useMessageStore.getState().byDialog[dialogId]?.items;
  if (items === undefined) return undefined;
  let index = indexes.get(items);
  if (index === undefined) {
    index = new Map(items.map((message) => [message.id, message]));
    indexes.set(items, index);
  }
  return index.get(id);
}

/** The message with this id, as long as the conversation has it loaded. */
export function useLoadedMessage(
  dialogId: number,
  id: number | null | undefined,
): ChatMessage | undefined {
  return useMessageStore(() => (id ? findLoadedMessage(dialogId, id) : undefined));
}
