/*
 * Checks the pure functions behind the feed: merging, ordering, the time window, search,
 * visibility and short counts. Times are built from a fixed `now`, which is also handed to the
 * functions that need one, so the real clock plays no part. Posts start from a neutral default and
 * name only what matters to the case, and most orders are compared as joined ids.
 */
import { expect, test } from 'vitest';
import type { ExplorePost } from '@/contract/explore';
import {
  exploreNewsTime,
  filterByPublishedWindow,
  formatExploreCount,
  matchesExploreSearch,
  mergeExplorePosts,
  type PostOrder,
  sortExplorePosts,
  visibleExplorePosts,
} from './postList';

const now = Date.parse('2026-05-10T12:00:00Z');
/**
 * A negative number gives a time after `now`.
 */
const ago = (hours: number) => new Date(now - hours * 3_600_000).toISOString();
const source = (published_at: string) => ({ url: '', title: '', publisher: '', published_at });

function post(id: string, more: Partial<ExplorePost> = {}): ExplorePost {
  return {
    id,
    title: id,
    content: '',
    topic: '',
    category_label: '',
    persona_name: '',
    tags: [],
    language: 'en',
    image_url: null,
    sources: [],
    created_at: ago(0),
    likes_count: 0,
    liked: false,
    ...more,
  };
}

const ids = (posts: readonly ExplorePost[]) => posts.map(({ id }) => id).join();

test('a post that comes again keeps its place and the like of its reader', () => {
  const list = [post('a', { liked: true, likes_count: 3 }), post('b', { likes_count: 2 })];
  const incoming = [
    post('c'),
    post('a', { title: 'New', likes_count: 5 }),
    post('b', { likes_count: undefined }),
    post('c', { title: 'Again' }),
  ];
  // 'c' comes twice and its first version wins. 'a' takes the new title and count but stays liked,
  // though the incoming one says false. 'b' comes without a count and keeps its 2.
  const merged = mergeExplorePosts(list, incoming, true);
  expect(merged).toMatchObject([
    { id: 'c', title: 'c' },
    { id: 'a', title: 'New', liked: true, likes_count: 5 },
    { id: 'b', likes_count: 2 },
  ]);
  expect(ids(mergeExplorePosts(list, incoming, false))).toBe('a,b,c');

  // A list of 300 is full: a new post at the end is cut off again, while one at the front pushes
  // out '299' and leaves '298' last.
  const full = Array.from({ length: 300 }, (_, place) => post(`${place}`));
  expect(mergeExplorePosts(full, [post('new')], false)).toEqual(full);
  expect(mergeExplorePosts(full, [post('new')], true).at(-1)?.id).toBe('298');
});

test.each<[PostOrder | undefined, string]>([
  // Scores: 1.79, 1.34, 1, 0.93 and 0.41.
  ['recommended', 'few,loved,b,old,day'],
  ['popular', 'old,loved,few,b,day'],
  ['discovered', 'day,b,few,loved,old'],
  [undefined, 'b,few,day,loved,old'],
])('%s puts them in the order %s', (order, expected) => {
  // 'few' has 3 likes and is a quarter of a day old: (1 + ln 4) / 1.25 ** 1.3 is about 1.79. The
  // -3 likes of 'day' count as 0, and its source is a day old though it was written just now, so
  // it comes last by score and first by discovery.
  const posts = [
    post('day', { created_at: ago(0), sources: [source(ago(24))], likes_count: -3 }),
    post('old', { created_at: ago(72), likes_count: 100 }),
    post('loved', { created_at: ago(24), likes_count: 9 }),
    post('few', { created_at: ago(6), likes_count: 3 }),
    // Published tomorrow: no better than now.
    post('b', { created_at: ago(1), sources: [source(ago(-24)), source('')] }),
  ];
  expect(ids(sortExplorePosts(posts, order, now))).toBe(expected);
});

test('equals go by when they were written, then by id', () => {
  // One source time and no likes make the ranks equal. 'a' was written an hour earlier and goes
  // last; 'b' and 'c' differ by id alone.
  const sources = [source(ago(5))];
  const posts = [
    post('c', { sources, created_at: ago(2) }),
    post('b', { sources, created_at: ago(2) }),
    post('a', { sources, created_at: ago(3) }),
  ];
  expect(ids(sortExplorePosts(posts, 'recommended', now))).toBe('b,c,a');
});

test('a window holds what was published in it, and nothing from the future or from nowhere', () => {
  const posts = [
    post('day', { sources: [source(ago(20))] }),
    post('week', { created_at: ago(100) }),
    post('tomorrow', { sources: [source(ago(-20))] }),
    post('never', { created_at: 'soon' }),
  ];
  // A time that cannot be read counts as 0, which keeps 'never' out of the bounded windows. 'all'
  // checks no time and returns all four.
  expect(exploreNewsTime(posts[3] as ExplorePost)).toBe(0);
  expect(ids(filterByPublishedWindow(posts, 'day', now))).toBe('day');
  expect(ids(filterByPublishedWindow(posts, 'month', now))).toBe('day,week');
  expect(filterByPublishedWindow(posts, 'all', now)).toHaveLength(4);
});

test('Persian words are found with and without their joiner, and posts that are none are hidden', () => {
  // The title has the joiner and the first search does not. 'BOOK' finds the tag 'Books' by a part
  // of it and without regard to case, and an empty search matches.
  const story = post('a', { language: 'fa', title: 'کتاب‌خانه', tags: ['Books'] });
  expect(['کتابخانه', ' کتاب‌خانه ', 'BOOK', ''].every((s) => matchesExploreSearch(story, s))).toBe(
    true,
  );
  expect(matchesExploreSearch(story, 'maps')).toBe(false);

  const posts = [
    story,
    post('b', { language: 'fa', content: 'گزارش تازه‌ای از X درباره Y' }),
    post('c', { language: 'fa', content: 'گزارش تازهای از X درباره Y' }),
    post('d', { language: 'fa', content: 'گزارش تازه‌ای از X\n درباره Y' }),
    post('e'),
  ];
  // 'b' and 'c' hold the filler sentence, with and without the joiner. 'd' stays because `.*` does
  // not cross its line break, and 'e' goes because it is in English.
  expect(ids(visibleExplorePosts(posts, 'k', 'k', 'manual', 'fa'))).toBe('a,d');
  expect(visibleExplorePosts(posts, 'k', 'other', 'manual', 'fa')).toEqual([]);
  expect(visibleExplorePosts(posts, 'k', 'k', 'declined', 'fa')).toEqual([]);
});

test('large numbers are short', () => {
  // 1250 is 1.25K, and one decimal rounds it up to 1.3K; 999 is below the compact form.
  expect([999, 1250].map((count) => formatExploreCount(count, 'en'))).toEqual(['999', '1.3K']);
  expect(formatExploreCount(999, 'fa')).toBe('۹۹۹');
});
