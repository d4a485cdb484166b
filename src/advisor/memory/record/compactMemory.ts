import { recordsPerConversation } from '@/advisor/memory/graph/fromConversations';
import type { ConversationMemory, MemoryRecord } from '@/advisor/memory/sources/conversationMemory';
import { cutText } from '@/lib/texts';
import { coverSpoilers } from '@/messaging/dialogs/previewWords';

/** A conversation as it is kept: without lines for a question, and always with records. */
export interface KeptConversation extends ConversationMemory {
  memoryRecords: MemoryRecord[];
}

/**
 * What has been compacted once stays the same object. The graph knows by that which texts it has read, and each message
 * that arrives brings all of them along.
 */
const compactRecords = new WeakSet<MemoryRecord>();
const compactConversations = new WeakSet<ConversationMemory>();

const isKept = (conversation: ConversationMemory): conversation is KeptConversation =>
  compactConversations.has(conversation);

function compactRecord(record: MemoryRecord): MemoryRecord {
  if (compactRecords.has(record)) return record;
  const { dialogId, messageId, sender, username, text, createdAt, saved, fileName, revision } =
    record;
  const compact = {
    dialogId,
    messageId,
    sender: cutText(sender, 60),
    ...(username !== undefined && { username: cutText(username, 60) }),
    // Maps that were stored long ago have them as they were written.
    text: cutText(coverSpoilers(text), 1200),
    createdAt: cutText(createdAt, 64),
    saved,
    ...(fileName && { fileName: cutText(fileName, 200) }),
    revision: revision || 0,
  };
  compactRecords.add(compact);
  return compact;
}

function compactConversation(conversation: ConversationMemory, most: number): KeptConversation {
  if (isKept(conversation) && conversation.memoryRecords.length <= most) return conversation;
  const { memoryRecords = [], lastSeenAt, previewSignature } = conversation;
  const compact: KeptConversation = {
    dialogId: conversation.dialogId,
    dialog: cutText(conversation.dialog, 100),
    type: cutText(conversation.type, 24),
    status: conversation.status,
    unreadable: conversation.unreadable,
    historyTruncated: conversation.historyTruncated === true,
    recentMessages: [],
    ...(lastSeenAt && { lastSeenAt: cutText(lastSeenAt, 64) }),
    ...(previewSignature !== undefined && { previewSignature: cutText(previewSignature, 32) }),
    memoryRecords: memoryRecords.slice(-most).map(compactRecord),
  };
  compactConversations.add(compact);
  return compact;
}

/** So much of each conversation as is kept when there are so many. */
export function compactConversationMemory(
  conversations: readonly ConversationMemory[],
): KeptConversation[] {
  const most = recordsPerConversation(conversations.length);
  return conversations.map((conversation) => compactConversation(conversation, most));
}
