import type { ExplorePost } from '@/contract/explore';
import { onPageEvent } from '@/lib/pageEvents';
import { whenAccountLeaves } from '@/session/accounts';

/** First pages by the key of their list, so that coming back asks nothing of the server. */
export const exploreFeedCache = new Map<string, readonly ExplorePost[]>();

/** Taken back by the server. They never return while the page lives. */
const purgedExplorePostIds = new Set<string>();

export const withoutPurged = (posts: readonly ExplorePost[]): ExplorePost[] =>
  posts.filter(({ id }) => !purgedExplorePostIds.has(id));

export function changeCachedPost(id: string, changes: Partial<ExplorePost>): void {
  for (const [key, posts] of exploreFeedCache) {
    exploreFeedCache.set(key, withChanges(posts, id, changes));
  }
}

export const withChanges = (
  posts: readonly ExplorePost[],
  id: string,
  changes: Partial<ExplorePost>,
): readonly ExplorePost[] => posts.map((post) => (post.id === id ? { ...post, ...changes } : post));

onPageEvent('osmire:explore-purged', (ids) => {
  for (const id of [ids].flat()) if (typeof id === 'string') purgedExplorePostIds.add(id);
  for (const [key, posts] of exploreFeedCache) exploreFeedCache.set(key, withoutPurged(posts));
});

whenAccountLeaves(() => exploreFeedCache.clear());
