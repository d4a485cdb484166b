import { useSyncExternalStore } from 'react';

function subscribe(notify: () => void): () => void {
  document.addEventListener('visibilitychange', notify);
  return () => document.removeEventListener('visibilitychange', notify);
}

/** Whether the page is the one that is looked at, and not in the background. */
export const usePageVisible = () => useSyncExternalStore(subscribe, () => !document.hidden);
