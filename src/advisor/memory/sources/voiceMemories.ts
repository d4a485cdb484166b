/*
 * Brings the remembered voice transcripts up to date. An index of ids and times is fetched first
 * and compared with what is known; missing or changed records are then fetched in batches, and the
 * result follows the order of the index.
 */
import { askAgain } from '@/api/askAgain';
import type { VoiceMemoryIndexEntry, VoiceMemoryRecord } from '@/contract/voice';
import { fetchVoiceMemoryBatch, fetchVoiceMemoryIndex } from '@/media/voice/voiceApi';
import { cancelled } from './conversationHistory';
import { inPool } from './inPool';

interface VoiceMemories {
  memories: VoiceMemoryRecord[];
  /** There are more than these. */
  truncated: boolean;
}

const BATCH = 50;
const BATCHES_AT_ONCE = 4;

/**
 * An undefined record matches nothing, so an unknown note counts as changed.
 */
const isSame = (a: VoiceMemoryIndexEntry | undefined, b: VoiceMemoryIndexEntry) =>
  a?.messageId === b.messageId && a.dialogId === b.dialogId && a.updatedAt === b.updatedAt;

/** What was said in voice messages of these conversations. What has not changed stays the same object. */
export async function loadVoiceMemories(
  known: readonly VoiceMemoryRecord[],
  dialogIds: readonly number[],
  signal: AbortSignal,
): Promise<VoiceMemories> {
  if (dialogIds.length === 0) return { memories: [], truncated: false };
  const throwIfCancelled = () => {
    if (signal.aborted) throw cancelled();
  };
  try {
    const { results, truncated } = await askAgain(() => fetchVoiceMemoryIndex(dialogIds, signal));
    throwIfCancelled();
    const wanted = new Set(dialogIds);
    const index = results.filter(({ dialogId }) => wanted.has(dialogId));
    const memories = new Map(known.map((memory) => [memory.messageId, memory]));
    const missing = index.filter((entry) => !isSame(memories.get(entry.messageId), entry));
    // For 120 missing notes this gives three batches, of 50, 50 and 20 ids.
    const batches = Array.from({ length: Math.ceil(missing.length / BATCH) }, (_, place) =>
      missing.slice(place * BATCH, (place + 1) * BATCH).map(({ messageId }) => messageId),
    );
    await inPool(BATCHES_AT_ONCE, batches, async (messageIds) => {
      throwIfCancelled();
      const answer = await askAgain(() => fetchVoiceMemoryBatch(messageIds, signal));
      const asked = new Set(messageIds);
      for (const memory of answer.results) {
        // Records that were not asked for are ignored, so they cannot replace known objects.
        if (asked.has(memory.messageId)) memories.set(memory.messageId, memory);
      }
    });
    // Compared once more: a note that did not come back, or came with another time than the index
    // gave, is left out.
    const found = index.flatMap((entry) => {
      const memory = memories.get(entry.messageId);
      return memory !== undefined && isSame(memory, entry) ? [memory] : [];
    });
    return { memories: found, truncated };
  } finally {
    // After an abort, the cancellation replaces any other error or result.
    throwIfCancelled();
  }
}
