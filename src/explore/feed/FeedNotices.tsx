import { useMemo } from 'react';
import { useStore } from 'zustand';
import type { ExplorePost } from '@/contract/explore';
import { useExploreLabels } from '@/explore/labels';
import { AuthorBadge } from '@/explore/story/AuthorBadge';
import { storyAuthorBadge } from '@/explore/story/authorMark';
import { useVisit } from '@/explore/visit';
import { plural, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { ErrorIcon } from '@/ui/icons';

interface FeedNoticesProps {
  pending: readonly ExplorePost[];
  onShowPending: () => void;
}

/** Lies over the stories: whatever happens while somebody reads, they stay where they are. */
export function FeedNotices({ pending, onShowPending }: FeedNoticesProps) {
  const { labels, language } = useExploreLabels();
  const { feed } = useVisit();
  const { isFailed, failure } = useStore(feed);
  const marks = useMemo(
    () =>
      pending
        .slice(0, 3)
        .map((post) => [post.id, storyAuthorBadge(post, language === 'fa')] as const),
    [pending, language],
  );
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
      {pending.length > 0 && (
        <button type="button" className="feed-new" onClick={onShowPending}>
          <span>
            {marks.map(([id, mark]) => (
              <AuthorBadge key={id} mark={mark} />
            ))}
          </span>
          {translate(plural(pending.length, 'Show {0} post', 'Show {0} posts'), [pending.length])}
        </button>
      )}
    </div>
  );
}
