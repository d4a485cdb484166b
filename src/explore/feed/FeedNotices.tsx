/*
 * Shows a failed load or research of the feed as an alert with a retry button, followed by
 * whatever notices the parent passes in.
 */
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { useExploreLabels } from '@/explore/labels';
import { useVisit } from '@/explore/visit';
import { Button } from '@/ui/controls/Button';
import { ErrorIcon } from '@/ui/icons';
import { useWhenConnected } from '@/ui/useWhenConnected';

/** Lies over the stories: whatever happens while somebody reads, they stay where they are. */
export function FeedNotices({ children }: { children: ReactNode }) {
  const { labels } = useExploreLabels();
  const { feed } = useVisit();
  const { isFailed, failure, posts } = useStore(feed);
  // The condition asks for an empty list too: `loadExploreFeed` replaces the posts with the first
  // page, which would take a reader's stories away unasked.
  useWhenConnected(isFailed && posts.length === 0, () => void feed.loadExploreFeed());
  return (
    <div className="feed-notices">
      {isFailed && (
        <div role="alert" className="feed-failure">
          <ErrorIcon size={20} />
          <p>{failure || labels.error}</p>
          <Button variant="subtle" onClick={() => void feed.loadExploreFeed()}>
            {labels.retry}
          </Button>
        </div>
      )}
      {children}
    </div>
  );
}
