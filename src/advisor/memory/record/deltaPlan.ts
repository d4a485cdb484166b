import { latestTime } from '@/advisor/memory/sources/conversationHistory';
import type { ConversationMemory } from '@/advisor/memory/sources/conversationMemory';
import type { DialogSummary } from '@/contract/dialogs';

interface LastMessage {
  createdAt: string;
  type: string;
  content: string;
  e2eeHmac?: string | null;
}

const FNV_START = 2_166_136_261;
const FNV_PRIME = 16_777_619;

/** Changes with the last message. Stored records hold these: another way to make them reads everything again. */
export function memoryPreviewSignature(message: LastMessage | null | undefined): string {
  if (!message) return '';
  const { createdAt, type, content, e2eeHmac } = message;
  let hash = FNV_START;
  for (const character of [createdAt, type, content, e2eeHmac ?? ''].join('|')) {
    hash = Math.imul(hash ^ character.charCodeAt(0), FNV_PRIME);
  }
  return (hash >>> 0).toString(16).padStart(8, '0');
}

const rowsById = (dialogs: readonly DialogSummary[]) =>
  new Map(dialogs.map((dialog) => [dialog.dialogId, dialog]));

export function attachPreviewSignatures(
  conversations: readonly ConversationMemory[],
  dialogs: readonly DialogSummary[],
): ConversationMemory[] {
  const rows = rowsById(dialogs);
  return conversations.map((conversation) => ({
    ...conversation,
    previewSignature: memoryPreviewSignature(rows.get(conversation.dialogId)?.lastMessage),
  }));
}

/** Up to when a conversation has been read. */
export function memoryWatermark(conversation: ConversationMemory): string | undefined {
  const { lastSeenAt = '', memoryRecords = [] } = conversation;
  return Number.isNaN(Date.parse(lastSeenAt)) ? latestTime(memoryRecords) : lastSeenAt;
}

export interface MemorySyncPlan {
  dialogId: number;
  /** What is newer than `since`, or the newest page again, which replaces what it covers. */
  mode: 'delta' | 'reconcile';
  since?: string;
}

/** Which conversations have to be read again, and how. */
export function planMemoryDeltaSync(
  conversations: readonly ConversationMemory[],
  dialogs: readonly DialogSummary[],
  ids: readonly number[],
): MemorySyncPlan[] {
  const kept = new Map(conversations.map((conversation) => [conversation.dialogId, conversation]));
  const rows = rowsById(dialogs);
  return ids.flatMap((dialogId): MemorySyncPlan[] => {
    const reconcile = { dialogId, mode: 'reconcile' } as const;
    const known = kept.get(dialogId);
    if (known === undefined) return [reconcile];
    const read = Date.parse(memoryWatermark(known) ?? '');
    // Messages of the same millisecond may have come after it.
    const delta = () => {
      const since = new Date(Math.max(0, read - 1)).toISOString();
      return { dialogId, mode: 'delta', since } as const;
    };
    const row = rows.get(dialogId);
    if (row === undefined) return [Number.isNaN(read) ? reconcile : delta()];
    const { lastMessage } = row;
    if (!lastMessage) {
      return known.previewSignature || known.memoryRecords?.length ? [reconcile] : [];
    }
    const latest = Date.parse(lastMessage.createdAt);
    if (Number.isNaN(read) || Number.isNaN(latest)) return [reconcile];
    if (latest > read) return [delta()];
    return memoryPreviewSignature(lastMessage) === known.previewSignature ? [] : [reconcile];
  });
}
