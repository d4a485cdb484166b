import { useSyncExternalStore } from 'react';
import { usePageCovered } from './pageCover';

function subscribe(notify: () => void): () => void {
  document.addEventListener('visibilitychange', notify);
  return () => document.removeEventListener('visibilitychange', notify);
}

/** Whether the screens of the app are looked at: the page is not in the background, nor behind a call. */
export function usePageVisible(): boolean {
  const isCovered = usePageCovered();
  return useSyncExternalStore(subscribe, () => !document.hidden) && !isCovered;
}
