import type { Reminder } from '@/tools/reminders/reminderService';
import type { MemoryGraph } from './graph/memoryGraph';
import type { MemorySnapshot } from './memorySnapshot';
import type { ContextSource } from './sources/advisorScope';

export interface MemoryMapSettings {
  /** The conversation of Saved Messages. */
  savedDialogId: number;
  sourceId: ContextSource;
  includeBoards: boolean;
  /** What the person has written down for the advisor, one note a line. */
  facts: string;
  /** The open ones. */
  reminders: readonly Reminder[];
  /** AI is on, and may read Saved Messages at least. */
  isActive: boolean;
  /** The settings above have been read: nothing is built before. */
  isReady: boolean;
  /** The map is on the screen. */
  isShown: boolean;
}

export interface MemoryMapStatus {
  building: boolean;
  syncing: boolean;
  /** Conversations that have been read, while a map is built. */
  progress: { done: number; total: number } | null;
  /** Empty when all is well; through `translateIfString`. */
  error: string;
  /** When what the map is made of was stored, in milliseconds. */
  savedAt: number | null;
  saveError: string;
}

export interface MemoryMap extends MemoryMapStatus {
  /** Null while there is none, and while what there is may not be shown. */
  graph: MemoryGraph | null;
  /** What may be quoted from. */
  permittedDialogIds: readonly number[];
  permittedBoardIds: readonly string[];
  /** Brings the map up to date now. Rejects with what the person should read. */
  refresh: () => Promise<void>;
  /** For a question: what is remembered now, built when needed, with its graph. */
  ensureMemoryGraph: (force?: boolean) => Promise<MemorySnapshot>;
}

export function useMemoryMap(_settings: MemoryMapSettings): MemoryMap {
  const isNotBuilt = () => Promise.reject(new Error('The memory map cannot be built yet.'));
  return {
    building: false,
    syncing: false,
    progress: null,
    error: '',
    savedAt: null,
    saveError: '',
    graph: null,
    permittedDialogIds: [],
    permittedBoardIds: [],
    refresh: isNotBuilt,
    ensureMemoryGraph: isNotBuilt,
  };
}
