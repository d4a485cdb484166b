/*
 * Wraps the server's story endpoints in functions and the reading ones in query options. The
 * readers turn a missing field into an empty list, so their callers need no null check. The query
 * functions pass on the signal of TanStack Query, which can thus cancel a request that is no
 * longer wanted.
 */
import { queryOptions } from '@tanstack/react-query';
import { answerField } from '@/api/answerField';
import { repeatRemoval } from '@/api/askAgain';
import { apiDelete, apiGet, apiPost, apiUpload, type UploadOptions } from '@/api/client';
import type { Story, StoryGroup, StoryViewEntry } from '@/contract/stories';

/** Of others, an entry for each author. */
export async function getStoryFeed(signal?: AbortSignal): Promise<StoryGroup[]> {
  return (await answerField(apiGet('/api/stories/feed', { signal }), 'groups')) ?? [];
}

export async function getMyStories(signal?: AbortSignal): Promise<Story[]> {
  return (await answerField(apiGet('/api/stories/me', { signal }), 'stories')) ?? [];
}

export function uploadStory(image: File, caption: string, options?: UploadOptions) {
  const form = new FormData();
  form.append('image', image);
  // An empty caption is not sent at all, so whoever compares captions has to treat a missing one
  // as empty, as `publishStory` does.
  if (caption !== '') form.append('caption', caption);
  return apiUpload<{ story: Story }>('/api/stories', form, options);
}

export const markStoryViewed = (storyId: number) =>
  apiPost<unknown>(`/api/stories/${storyId}/view`);

export const deleteStory = (storyId: number) =>
  repeatRemoval(() => apiDelete(`/api/stories/${storyId}`));

export async function getStoryViewers(
  storyId: number,
  signal?: AbortSignal,
): Promise<StoryViewEntry[]> {
  const path = `/api/stories/${storyId}/viewers`;
  return (await answerField(apiGet(path, { signal }), 'viewers')) ?? [];
}

/**
 * Keys match by their beginning, so refreshing `['stories']` reaches the feed, the own stories and
 * the viewers alike. A new key has to begin the same way to be included.
 */
export const storyQueryKeys = {
  all: ['stories'],
  feed: ['stories', 'feed'],
  mine: ['stories', 'mine'],
  viewers: (storyId: number) => ['stories', 'viewers', storyId],
};

/**
 * For thirty seconds a component that mounts gets the cached list without a new request, unless
 * the query has been invalidated.
 */
const FRESH_MS = 30_000;

export const storyFeedQuery = queryOptions({
  queryKey: storyQueryKeys.feed,
  queryFn: ({ signal }) => getStoryFeed(signal),
  staleTime: FRESH_MS,
  retry: 1,
});

export const myStoriesQuery = queryOptions({
  queryKey: storyQueryKeys.mine,
  queryFn: ({ signal }) => getMyStories(signal),
  staleTime: FRESH_MS,
  retry: 1,
});

/**
 * Stale at once, so opening the list of viewers again asks the server anew while the cached
 * entries can already be shown.
 */
export const storyViewersQuery = (storyId: number) =>
  queryOptions({
    queryKey: storyQueryKeys.viewers(storyId),
    queryFn: ({ signal }) => getStoryViewers(storyId, signal),
    staleTime: 0,
  });
