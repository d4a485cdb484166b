import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useVisit } from '@/explore/visit';
import type { FeedView } from './exploreFeed';

const SETTLED_MS = 400;

/**
 * Looks for news of each choice of topics once a visit, after its stories have been shown. Gives what makes it forget
 * for which it has.
 */
export function useAutomaticResearch(view: FeedView, isHeld: boolean): () => void {
  const { userId, feed } = useVisit();
  const [researched] = useState(() => new Set<string>());
  const isBusy = useStore(feed, (state) => state.isBusy);
  const hasTopics = view.topics.length > 0;
  const signature = JSON.stringify([userId, view.topics, view.language, view.referenceSites]);

  useEffect(() => {
    if (isBusy || isHeld || !hasTopics || researched.has(signature)) return;
    const timer = setTimeout(() => {
      researched.add(signature);
      void feed.runExploreResearch();
    }, SETTLED_MS);
    return () => clearTimeout(timer);
  }, [feed, researched, signature, isBusy, isHeld, hasTopics]);

  return () => researched.clear();
}
