import { useSyncExternalStore } from 'react';

const narrow = window.matchMedia('(max-width: 700px)');

function subscribe(listener: () => void): () => void {
  narrow.addEventListener('change', listener);
  return () => narrow.removeEventListener('change', listener);
}

/** Whether a workflow is read from top to bottom here, and its sheets come from below. */
export const useNarrowScreen = (): boolean => useSyncExternalStore(subscribe, () => narrow.matches);
