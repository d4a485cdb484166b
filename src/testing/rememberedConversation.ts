import type { ConversationMemory } from '@/advisor/memory/sources/conversationMemory';

interface Said {
  messageId: number;
  sender: string;
  text: string;
}

/** A channel as the advisor remembers it, with so many messages; `say` gives what each of them is. */
export function rememberedConversation(
  dialogId: number,
  now: string,
  count: number,
  say: (place: number) => Said,
): ConversationMemory {
  return {
    dialogId,
    dialog: `Channel ${dialogId}`,
    type: 'channel',
    status: 'available',
    unreadable: 0,
    recentMessages: [],
    historyTruncated: false,
    lastSeenAt: now,
    memoryRecords: Array.from({ length: count }, (_, place) => ({
      ...say(place),
      dialogId,
      createdAt: now,
      saved: false,
      revision: 1,
    })),
  };
}
