import type { ExplorePost } from '@/contract/explore';
import type { ExploreConsent } from '@/explore/interests/exploreConsent';
import type { Language } from '@/i18n/translate';
import { foldText, searchFor } from '@/lib/searchText';
import { timeOf } from '@/lib/timeOf';

export const postOrders = ['recommended', 'news_date', 'popular', 'discovered'] as const;
export type PostOrder = (typeof postOrders)[number];

export const timeWindows = ['all', 'day', 'week', 'month'] as const;
export type TimeWindow = (typeof timeWindows)[number];

export type FeedTab = 'foryou' | 'trending';

export const MOST_POSTS = 300;

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const windowDays: Record<Exclude<TimeWindow, 'all'>, number> = { day: 1, week: 7, month: 30 };

/** When the newest of its sources was published, else when it was written; 0 when nobody knows. */
export function exploreNewsTime({ sources, created_at }: ExplorePost): number {
  // Not by `Math.max(...)`: thousands of arguments are more than a call can take.
  const published = sources.reduce((last, one) => Math.max(last, timeOf(one.published_at)), 0);
  return published || timeOf(created_at);
}

/**
 * Known posts keep their place and whether the reader likes them: their own press may be newer than what comes. The
 * list is cut before anybody orders it, so a full one takes nothing more at its end.
 */
export function mergeExplorePosts(
  list: readonly ExplorePost[],
  incoming: readonly ExplorePost[],
  newFirst: boolean,
): ExplorePost[] {
  const known = new Map(list.map((post) => [post.id, post]));
  const added = new Map<string, ExplorePost>();
  for (const post of incoming) {
    const before = known.get(post.id);
    if (before) {
      const likes_count = post.likes_count ?? before.likes_count;
      known.set(post.id, { ...before, ...post, liked: before.liked, likes_count });
    } else if (!added.has(post.id)) added.set(post.id, post);
  }
  const kept = [...known.values()];
  const merged = newFirst ? [...added.values(), ...kept] : [...kept, ...added.values()];
  return merged.slice(0, MOST_POSTS);
}

export const likesOf = ({ likes_count = 0 }: Pick<ExplorePost, 'likes_count'>): number =>
  Number.isFinite(likes_count) ? Math.max(0, likes_count) : 0;

export function sortExplorePosts(
  posts: readonly ExplorePost[],
  order: PostOrder = 'news_date',
  now = Date.now(),
): ExplorePost[] {
  const ranked = posts.map((post) => {
    const newsTime = Math.min(now, exploreNewsTime(post));
    const created = timeOf(post.created_at);
    const likes = likesOf(post);
    const age = (now - newsTime) / DAY;
    const ranks: Record<PostOrder, number> = {
      recommended: (1 + Math.log1p(likes)) / (1 + age) ** 1.3,
      popular: likes,
      discovered: created,
      news_date: newsTime,
    };
    return { post, rank: ranks[order], newsTime, created };
  });
  ranked.sort(
    (a, b) =>
      b.rank - a.rank ||
      b.newsTime - a.newsTime ||
      b.created - a.created ||
      a.post.id.localeCompare(b.post.id),
  );
  return ranked.map(({ post }) => post);
}

export function filterByPublishedWindow(
  posts: readonly ExplorePost[],
  window: TimeWindow,
  now = Date.now(),
): readonly ExplorePost[] {
  if (window === 'all') return posts;
  const since = now - windowDays[window] * DAY;
  return posts.filter((post) => {
    const newsTime = exploreNewsTime(post);
    return newsTime > 0 && newsTime <= now && newsTime >= since;
  });
}

export function matchesExploreSearch(post: ExplorePost, search: string): boolean {
  const { title, content, category_label, persona_name, tags } = post;
  return [title, content, category_label, persona_name, ...tags].some(searchFor(search.trim()));
}

/** What the server writes where it has found nothing to tell. */
const noStory = new RegExp(foldText('گزارش تازه‌ای از .* درباره|خلاصهٔ تولیدشده با هوش مصنوعی نیست'));

const isStory = ({ title, content }: ExplorePost) =>
  !noStory.test(foldText(`${title}\n${content}`));

/** Nothing while another list is on its way. */
export function visibleExplorePosts(
  posts: readonly ExplorePost[],
  loadedKey: string,
  currentKey: string,
  mode: ExploreConsent['mode'],
  language: Language,
): readonly ExplorePost[] {
  if (loadedKey !== currentKey || mode === 'pending' || mode === 'declined') return [];
  return posts.filter((post) => post.language === language && (language !== 'fa' || isStory(post)));
}

/** Two states of the screen with the same key show the same list. */
export function exploreFeedKey(
  userId: number,
  tab: FeedTab,
  selectedTopic: string,
  language: Language,
  mode: ExploreConsent['mode'],
  topics: readonly string[],
  referenceSites: readonly string[],
): string {
  const view = [userId, tab, selectedTopic, language, mode, topics];
  return JSON.stringify(view) + JSON.stringify(referenceSites);
}

const countFormats = new Map<string, Intl.NumberFormat>();

export function formatExploreCount(count: number, language: Language): string {
  const notation = count >= 1000 ? 'compact' : 'standard';
  const key = language + notation;
  const format =
    countFormats.get(key) ??
    new Intl.NumberFormat(language === 'fa' ? 'fa-IR' : 'en', {
      notation,
      maximumFractionDigits: 1,
    });
  countFormats.set(key, format);
  return format.format(count);
}
