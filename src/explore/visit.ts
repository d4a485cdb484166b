import { createContext, useContext } from 'react';
import { createExploreFeed, type ExploreFeed } from './feed/exploreFeed';
import type { PostOrder } from './feed/postList';
import { createStoryReader, type StoryReader } from './reader/storyReader';
import { createStoryActions, type StoryActions } from './story/storyActions';

/** What belongs to one visit of one person. Each part of the screen follows only what it shows. */
interface ExploreVisit {
  userId: number;
  feed: ExploreFeed;
  stories: StoryActions;
  reader: StoryReader;
}

export function createVisit(userId: number, order: PostOrder): ExploreVisit {
  const feed = createExploreFeed(userId, order);
  const reader = createStoryReader();
  feed.subscribe(({ posts }) => {
    const { postId } = reader.getState();
    // Its player has gone with the story: nobody could stop the voice.
    if (postId !== null && !posts.some(({ id }) => id === postId)) reader.stop();
  });
  return { userId, feed, stories: createStoryActions(userId, feed), reader };
}

const VisitContext = createContext<ExploreVisit | null>(null);

export const ExploreVisitProvider = VisitContext.Provider;

export function useVisit(): ExploreVisit {
  const visit = useContext(VisitContext);
  if (visit === null) throw new Error('Stories are shown by the Explore screen alone.');
  return visit;
}
