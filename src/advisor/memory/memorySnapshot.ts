import type { VoiceMemoryRecord } from '@/contract/voice';
import type { MemoryGraph } from './graph/memoryGraph';
import type { ContextSource } from './sources/advisorScope';
import type { BoardSnapshot } from './sources/boardSnapshot';
import type { ConversationMemory } from './sources/conversationMemory';

/** All that the advisor remembers of one account at the moment. It is replaced, never changed. */
export interface MemoryInputs {
  readonly userId: number;
  readonly sourceId: ContextSource;
  readonly savedDialogId: number;
  /** The conversations that it was made of. */
  readonly ids: readonly number[];
  readonly conversations: readonly ConversationMemory[];
  readonly boards: readonly BoardSnapshot[];
  readonly voiceMemories: readonly VoiceMemoryRecord[];
  readonly voiceIndexTruncated: boolean;
}

export interface MemorySnapshot extends MemoryInputs {
  readonly graph: MemoryGraph;
}
