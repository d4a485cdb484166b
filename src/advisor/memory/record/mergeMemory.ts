import type { ConversationMemory, MemoryRecord } from '@/advisor/memory/sources/conversationMemory';
import { timeOf } from '@/lib/timeOf';
import { compactConversationMemory, type KeptConversation } from './compactMemory';

function isSameRecord(a: MemoryRecord | undefined, b: MemoryRecord): a is MemoryRecord {
  return (
    a !== undefined &&
    a.text === b.text &&
    a.sender === b.sender &&
    a.username === b.username &&
    a.fileName === b.fileName &&
    a.createdAt === b.createdAt &&
    a.saved === b.saved &&
    a.revision === b.revision
  );
}

function mergeRecords(
  known: readonly MemoryRecord[],
  fresh: readonly MemoryRecord[],
  removed: ReadonlySet<number>,
): MemoryRecord[] {
  const before = new Map(known.map((record) => [record.messageId, record]));
  const merged = new Map(before);
  for (const messageId of removed) merged.delete(messageId);
  for (const record of fresh) {
    const same = before.get(record.messageId);
    merged.set(record.messageId, isSameRecord(same, record) ? same : record);
  }
  return [...merged.values()].sort((a, b) => a.messageId - b.messageId);
}

const nothing: ReadonlySet<number> = new Set();

/**
 * Puts what was read again into what is kept. `removals` are the messages of each conversation that the reading has
 * covered; of those in `reconciled` the newest page was read, whatever is kept of it.
 */
export function mergeConversationMemory(
  kept: readonly ConversationMemory[],
  fresh: readonly ConversationMemory[],
  removals: ReadonlyMap<number, ReadonlySet<number>>,
  reconciled: ReadonlySet<number> = nothing,
): KeptConversation[] {
  const news = new Map(fresh.map((conversation) => [conversation.dialogId, conversation]));
  const merged = kept.map((known) => {
    const { dialogId, memoryRecords = [] } = known;
    const read = news.get(dialogId);
    // One that was never read is read far back by the next building of the map, unless it seems to be known.
    if (read === undefined || [known, read].some(({ status }) => status === 'unavailable')) {
      return known;
    }
    const isLater = timeOf(read.lastSeenAt) > timeOf(known.lastSeenAt);
    const { lastSeenAt } = reconciled.has(dialogId) || isLater ? read : known;
    const { lastSeenAt: _, ...others } = known;
    const previewSignature = read.previewSignature ?? known.previewSignature;
    return {
      ...others,
      dialog: read.dialog,
      status: read.status,
      unreadable: read.unreadable,
      historyTruncated: known.historyTruncated || read.historyTruncated,
      ...(lastSeenAt !== undefined && { lastSeenAt }),
      ...(previewSignature !== undefined && { previewSignature }),
      memoryRecords: mergeRecords(
        memoryRecords,
        read.memoryRecords ?? [],
        removals.get(dialogId) ?? nothing,
      ),
    };
  });
  return compactConversationMemory(merged);
}
