import { useCallback, useState } from 'react';
import type { MediaEdits } from './mediaEdits';

const LONGEST_HISTORY = 40;

export type ChangeEdits = (make: (edits: MediaEdits) => MediaEdits) => void;

interface History {
  edits: MediaEdits;
  past: readonly MediaEdits[];
  /** The next change can be undone on its own. */
  isStepNew: boolean;
}

/** What was done to a file so far. All that one press of a finger or key changes is undone together. */
export function useEditHistory(initial: MediaEdits) {
  const [{ edits, past }, set] = useState<History>({ edits: initial, past: [], isStepNew: true });

  const beginStep = useCallback(
    () => set((now) => (now.isStepNew ? now : { ...now, isStepNew: true })),
    [],
  );
  const change: ChangeEdits = useCallback(
    (make) =>
      set((now) => {
        const next = make(now.edits);
        if (next === now.edits) return now;
        const longer = now.isStepNew ? [...now.past, now.edits].slice(-LONGEST_HISTORY) : now.past;
        return { edits: next, past: longer, isStepNew: false };
      }),
    [],
  );
  const undo = useCallback(
    () =>
      set((now) => {
        const last = now.past.at(-1);
        return last ? { edits: last, past: now.past.slice(0, -1), isStepNew: true } : now;
      }),
    [],
  );
  return { edits, canUndo: past.length > 0, beginStep, change, undo };
}
