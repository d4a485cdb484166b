import { create } from 'zustand';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { describeApiError } from '@/api/errors';
import { isSignedIn } from '@/session/session';
import type { Reminder } from '@/tools/reminders/reminderService';
import { removedSince } from './forget/removals';
import { withoutForgotten } from './forget/withoutForgotten';
import type { MemoryGraph } from './graph/memoryGraph';
import type { MemoryInputs } from './memorySnapshot';
import type { ContextSource } from './sources/advisorScope';

export interface MemoryMapSettings {
  /** The conversation of Saved Messages. */
  savedDialogId: number;
  sourceId: ContextSource;
  includeBoards: boolean;
  /** What the person has written down for the advisor, one note a line. */
  facts: string;
  /** The open ones: the same list for as long as they stay the same. */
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
  /** When what the map is made of was stored, in milliseconds; null while it has changed since. */
  savedAt: number | null;
  saveError: string;
}

interface MapState extends MemoryMapStatus {
  /** Null while no advisor is open. */
  settings: MemoryMapSettings | null;
  inputs: MemoryInputs | null;
  graph: MemoryGraph | null;
  /** What the graph was made of. That may be behind `inputs`: it is made when somebody looks at it or asks. */
  madeOf: MemoryInputs | null;
}

const idle: MemoryMapStatus = {
  building: false,
  syncing: false,
  progress: null,
  error: '',
  savedAt: null,
  saveError: '',
};

export const useMapState = create<MapState>()(() => ({
  ...idle,
  settings: null,
  inputs: null,
  graph: null,
  madeOf: null,
}));

export const patchMap = (patch: Partial<MapState>) => useMapState.setState(patch);

export const dropMap = () => patchMap({ ...idle, inputs: null, graph: null, madeOf: null });

/** Whether what is remembered belongs to this account, and may be read still. */
export const mayKeep = ({ userId, ids }: MemoryInputs) =>
  isSignedIn(userId) && ids.every(hasAiConsentForDialog);

/** Whether it is also what the advisor is set to now. */
export function isCurrentFor(
  inputs: MemoryInputs | null,
  settings: MemoryMapSettings | null,
): inputs is MemoryInputs {
  return (
    inputs !== null &&
    inputs.sourceId === settings?.sourceId &&
    inputs.savedDialogId === settings.savedDialogId &&
    mayKeep(inputs)
  );
}

/** What was read, or stored, at that time, without all that was taken away since. */
export const withoutForgottenSince = (inputs: MemoryInputs, time: number): MemoryInputs =>
  withoutForgotten(inputs, removedSince(inputs.userId, time));

export const messageOf = (error: unknown, otherwise: string) =>
  error instanceof Error && error.message !== '' ? describeApiError(error) : otherwise;
