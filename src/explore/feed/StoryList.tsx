/*
 * Draws the titled list of stories together with its states: placeholders while stories are
 * awaited, a hint with one action when there are none, and an end line or a button for more below
 * the last one. Posts and filters come from the parent, while the busy flag, phase and end come
 * from the feed. The cards sit inside `KeptPlace`, which holds the reader's position when the list
 * changes.
 */
import type { ReactNode, RefObject } from 'react';
import { useStore } from 'zustand';
import type { ExplorePost } from '@/contract/explore';
import { useExploreLabels } from '@/explore/labels';
import { ExploreStoryCard } from '@/explore/story/ExploreStoryCard';
import { useVisit } from '@/explore/visit';
import { plural, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Skeleton } from '@/ui/controls/Skeleton';
import { ResearchIcon } from '@/ui/icons';
import { KeptPlace } from './KeptPlace';
import { formatExploreCount, MOST_POSTS } from './postList';

interface StoryListProps {
  id: string;
  scroller: RefObject<HTMLElement | null>;
  /**
   * Drawn in the order given, and the first becomes the lead card.
   */
  posts: readonly ExplorePost[];
  title: string;
  titleEnd: ReactNode;
  /**
   * Makes an empty list offer to clear the filters instead of offering research.
   */
  isFiltered: boolean;
  /**
   * Decides two things: whether a feed without a key counts as loading, and whether the empty list
   * offers to find stories or to choose topics.
   */
  hasTopics: boolean;
  onClearFilters: () => void;
  onResearch: () => void;
}

/**
 * The filters are looked at first, so `hasTopics` matters here only when nothing is filtered.
 */
function NoStories(props: StoryListProps) {
  const { isFiltered, hasTopics, onClearFilters, onResearch } = props;
  const { labels } = useExploreLabels();
  return (
    <EmptyState
      icon={<ResearchIcon size={26} />}
      title={isFiltered ? translate('No stories match your filters') : labels.empty}
      action={
        isFiltered ? (
          <Button variant="secondary" onClick={onClearFilters}>
            {translate('Clear filters')}
          </Button>
        ) : (
          <Button onClick={onResearch}>
            {translate(hasTopics ? 'Find stories' : 'Choose topics')}
          </Button>
        )
      }
    />
  );
}

export function StoryList(props: StoryListProps) {
  const { id, scroller, posts, title } = props;
  const { labels, language } = useExploreLabels();
  const { feed } = useVisit();
  // `key` is '' until the feed has been told what to show.
  const { key, isBusy, phase, hasEnded } = useStore(feed);
  // Any phase but 'generating' reads as searching, the other steps named by the server included.
  const work = phase === 'generating' ? labels.generating : labels.searching;
  // Counts the posts passed in, so those that wait in the feed are not part of it.
  const count = `${formatExploreCount(posts.length, language)} ${translate(plural(posts.length, 'story', 'stories'))}`;
  const isEmpty = posts.length === 0;
  // The first picture is drawn before the list hears that its stories are on their way.
  const isAwaited = isBusy || (key === '' && props.hasTopics);
  return (
    <section id={id} className="feed-stories" aria-label={title}>
      <header className="feed-title">
        <h2 tabIndex={-1}>
          <bdi>{title}</bdi>
        </h2>
        <span role="status">{isBusy ? work : !isEmpty && count}</span>
        {props.titleEnd}
      </header>
      {isEmpty && isAwaited && (
        <div className="feed-list" aria-hidden="true">
          {['first', 'second', 'third', 'fourth'].map((place) => (
            <Skeleton key={place} rounded="xl" className="h-80" />
          ))}
        </div>
      )}
      {isEmpty && !isAwaited && <NoStories {...props} />}
      <KeptPlace scroller={scroller}>
        {posts.map((post, place) => (
          <ExploreStoryCard key={post.id} post={post} isLead={place === 0} />
        ))}
      </KeptPlace>
      {!isEmpty && (
        <footer className="feed-end">
          {hasEnded ? (
            <p>{translate('You have reached the end of the feed.')}</p>
          ) : (
            <Button
              variant="secondary"
              disabled={isBusy || posts.length >= MOST_POSTS}
              onClick={() => void feed.loadMoreExplore()}
            >
              {isBusy ? work : labels.loadMore}
            </Button>
          )}
        </footer>
      )}
    </section>
  );
}
