/*
 * Keeps the stories of one visit in a store and runs the requests that fill it. `show` picks a
 * list by its key and takes it from the cache or loads its first page; research and further pages
 * then add to it. New stories from research wait in `pending` while others are on the screen, so
 * that the list does not shift. Two abort controllers, one for the first page and one for research
 * or more pages, decide whose result may still be written. Work that has lost its place must leave
 * the state alone.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ExplorePost, ExploreRefreshEvent } from '@/contract/explore';
import type { ExploreConsent } from '@/explore/interests/exploreConsent';
import { type Language, translate } from '@/i18n/translate';
import { currentSession } from '@/session/session';
import { fetchExploreFeed } from './exploreApi';
import { changeCachedPost, exploreFeedCache, withChanges, withoutPurged } from './feedCache';
import {
  exploreFeedKey,
  type FeedTab,
  mergeExplorePosts,
  type PostOrder,
  sortExplorePosts,
} from './postList';
import { refreshExploreWithRetry } from './researchStream';
import { describeExploreError, describeResearch } from './researchWording';

/** Which stories are asked for. */
export interface FeedView {
  tab: FeedTab;
  /** Empty for all interests. */
  selectedTopic: string;
  language: Language;
  mode: ExploreConsent['mode'];
  topics: readonly string[];
  referenceSites: readonly string[];
}

interface FeedState {
  /** Of the list that `posts` belong to. */
  key: string;
  /** Ordered when they were loaded. They keep their places until the reader asks for something else. */
  posts: readonly ExplorePost[];
  /** New ones, which wait until somebody wants to see them. */
  pending: readonly ExplorePost[];
  /**
   * True while a first page, research or a further page is running.
   */
  isBusy: boolean;
  /** `idle`, `searching`, `generating`, or a step that the server tells of. */
  phase: string;
  /** What research is doing, for people. */
  progress: string;
  isFailed: boolean;
  /** Of the last research that failed. */
  failure: string;
  /**
   * Set when neither a further page nor the research after it brought a new story.
   */
  hasEnded: boolean;
}

/**
 * Leaves out `key`, `progress` and the failure, which `show` treats on their own.
 */
const empty = { posts: [], pending: [], hasEnded: false, isBusy: false, phase: 'idle' } as const;

export interface ExploreFeed extends StoreApi<FeedState> {
  /** Shows another list, or none while it has no topics. */
  show: (view: FeedView) => void;
  loadExploreFeed: () => Promise<void>;
  runExploreResearch: (topic?: string) => Promise<void>;
  loadMoreExplore: () => Promise<void>;
  stopExploreResearch: () => void;
  mergeIncomingPosts: (posts: readonly ExplorePost[]) => void;
  showPendingPosts: () => void;
  orderBy: (order: PostOrder) => void;
  changePost: (id: string, changes: Partial<ExplorePost>) => void;
  dropPurged: () => void;
  /** Ends everything that runs. */
  close: () => void;
}

/**
 * The sort order is not part of the key, so another order keeps the same list and the same cache
 * entry.
 */
export const keyOf = (userId: number, view: FeedView): string =>
  exploreFeedKey(
    userId,
    view.tab,
    view.selectedTopic,
    view.language,
    view.mode,
    view.topics,
    view.referenceSites,
  );

/**
 * An event may carry one post, several, both or none: `post` a with `posts` b and c gives a, b, c,
 * and none gives an empty list.
 */
const postsOf = ({ post, posts = [] }: ExploreRefreshEvent) => (post ? [post, ...posts] : posts);

/** The list of stories of one visit, and all that changes it. */
export function createExploreFeed(userId: number, firstOrder: PostOrder): ExploreFeed {
  const store = createStore<FeedState>()(() => ({
    ...empty,
    key: '',
    progress: '',
    isFailed: false,
    failure: '',
  }));
  const { getState: now, setState: set } = store;
  // Kept outside the store; `orderBy` changes it and sorts again.
  let order = firstOrder;
  let view: FeedView | null = null;
  // One first page and one research or further page at a time: a new one ends the one before.
  let loading: AbortController | null = null;
  let researching: AbortController | null = null;
  /** What the reader has changed while a page was on its way, which does not know of it. */
  const changed = new Map<string, Partial<ExplorePost>>();

  // Everything goes into one `set`, so no listener sees a story moved out of `pending` but not yet
  // in `posts`.
  const setPosts = (posts: readonly ExplorePost[], more: Partial<FeedState> = {}) =>
    set({ posts: withoutPurged(posts), ...more });

  const query = (offset: number) => ({
    topics: view?.topics ?? [],
    language: view?.language,
    referenceSites: view?.referenceSites ?? [],
    trending: view?.tab === 'trending',
    offset,
  });

  /** Also over when the account leaves. */
  const signalOf = (work: AbortController) =>
    AbortSignal.any([work.signal, currentSession(userId)?.ended ?? AbortSignal.abort()]);

  // Emptying the slots matters as much as aborting: work that ends later finds that it no longer
  // holds its slot and leaves `isBusy` and `phase` alone.
  function endAll(): void {
    loading?.abort();
    researching?.abort();
    loading = null;
    researching = null;
  }

  /** Research or a further page: the list is busy until it is over, and hears of its failure. */
  async function research(work: (signal: AbortSignal) => Promise<void>): Promise<void> {
    researching?.abort();
    const mine = new AbortController();
    const signal = signalOf(mine);
    researching = mine;
    set({ isBusy: true, isFailed: false, phase: 'searching' });
    try {
      await work(signal);
    } catch (error) {
      // Stopped or replaced work may reject as well, and that is no failure to show.
      if (!signal.aborted) {
        set({ isFailed: true, failure: describeExploreError(error), progress: '' });
      }
    }
    // Another run, or none, holds the slot by now, and the flags belong to whoever emptied or took
    // it.
    if (researching !== mine) return;
    researching = null;
    // A first page may still be loading, and then the list stays busy.
    set({ isBusy: loading !== null, phase: 'idle' });
  }

  // Built at the moment of the call, so `exclude` names the stories held then, the waiting ones
  // included.
  const request = (topics: readonly string[]) => ({
    topics: [...topics],
    language: view?.language ?? 'en',
    exclude: [...now().posts, ...now().pending].map(({ id }) => id),
    referenceSites: [...(view?.referenceSites ?? [])],
    force: true as const,
  });

  // Spreading the store in lets the feed itself be passed to `useStore`.
  const feed: ExploreFeed = {
    ...store,

    show(next) {
      const key = keyOf(userId, next);
      // Asking for the list that is already shown changes nothing, so repeated calls do not load
      // again.
      if (key === now().key) return;
      // Comes before the new view is set, or an answer for the old list could be written into the
      // new one.
      endAll();
      view = next;
      set({ ...empty, key, isFailed: false });
      if (next.topics.length === 0) return;
      const cached = exploreFeedCache.get(key) ?? [];
      // A cached list is sorted by the present order and shown without a request.
      if (cached.length > 0) setPosts(sortExplorePosts(cached, order));
      else void feed.loadExploreFeed();
    },

    async loadExploreFeed() {
      if (view === null || view.topics.length === 0) return;
      loading?.abort();
      const mine = new AbortController();
      const signal = signalOf(mine);
      loading = mine;
      // From here on `changed` collects only what happens during this request. If the reader likes
      // a story meanwhile and the answer still says it is not liked, the like is laid over it
      // below.
      changed.clear();
      set({ isBusy: true, isFailed: false });
      try {
        const answer = await fetchExploreFeed(query(0), signal);
        // An answer can still come through after the abort, and it must not reach the list or the
        // cache.
        signal.throwIfAborted();
        const latest = answer.map((post) => ({ ...post, ...changed.get(post.id) }));
        setPosts(sortExplorePosts(latest, order), { pending: [], hasEnded: false });
        // Reads the posts back from the store, so the cache gets them sorted and without the
        // purged ones. The key still fits, since `show` would have aborted this signal.
        exploreFeedCache.set(now().key, now().posts);
      } catch {
        if (!signal.aborted) set({ isFailed: true });
      }
      // A newer load has taken over, and the busy flag is now its concern.
      if (loading !== mine) return;
      loading = null;
      set({ isBusy: researching !== null });
    },

    runExploreResearch(topic) {
      // Without a topic all topics of the view are searched; a given one replaces them for this
      // run only.
      const topics = topic === undefined ? (view?.topics ?? []) : [topic];
      set({ progress: translate('Searching news and web sources…') });
      return research((signal) =>
        refreshExploreWithRetry(request(topics), signal, (event) => {
          // Events may still arrive after a stop, and must not add stories or progress.
          if (signal.aborted) return;
          feed.mergeIncomingPosts(postsOf(event));
          const progress = describeResearch(event);
          if (progress !== null) set({ progress });
          if (event.status) set({ phase: event.status });
        }),
      );
    },

    async loadMoreExplore() {
      if (now().isBusy || view === null || view.topics.length === 0) return;
      const { topics } = view;
      /** At the end, so that nothing moves. Gives how many are new. */
      const append = (incoming: readonly ExplorePost[]) => {
        const { posts, pending } = now();
        // A story that already waits is left out, or it would stand in both lists.
        const waiting = new Set(pending.map(({ id }) => id));
        const fresh = incoming.filter(({ id }) => !waiting.has(id));
        setPosts(mergeExplorePosts(posts, sortExplorePosts(fresh, order), false));
        // With 20 posts before and 23 after, this gives 3; a page of known stories gives 0.
        return now().posts.length - posts.length;
      };
      await research(async (signal) => {
        const { posts, pending } = now();
        // The offset counts waiting stories too: 20 shown and 3 waiting ask for what follows the
        // first 23.
        const page = await fetchExploreFeed(query(posts.length + pending.length), signal);
        signal.throwIfAborted();
        // Research starts only when the page brought nothing new.
        if (append(page) > 0) return;
        set({ phase: 'generating' });
        let received = 0;
        await refreshExploreWithRetry(request(topics), signal, (event) => {
          if (signal.aborted) return;
          received += append(postsOf(event));
          if (event.status) set({ phase: event.status });
        });
        // An error thrown above skips this line, so a failed search does not mark the end.
        if (received === 0) set({ hasEnded: true });
      });
    },

    stopExploreResearch() {
      endAll();
      set({ isBusy: false, phase: 'idle', progress: translate('Research stopped.') });
    },

    mergeIncomingPosts(incoming) {
      if (incoming.length === 0) return;
      const { posts, pending } = now();
      // Splits what comes in: with a and b shown, incoming b and c update b in its place and send
      // c to wait.
      const known = new Set(posts.map(({ id }) => id));
      const fresh = incoming.filter(({ id }) => !known.has(id));
      const updated = mergeExplorePosts(
        posts,
        incoming.filter(({ id }) => known.has(id)),
        true,
      );
      // With nothing on the screen there is no place to lose, so the stories are shown at once.
      if (posts.length === 0) return setPosts(sortExplorePosts(fresh, order));
      setPosts(updated, {
        pending: sortExplorePosts(withoutPurged(mergeExplorePosts(pending, fresh, true)), order),
      });
    },

    showPendingPosts() {
      const { posts, pending } = now();
      // Sorts the joined list as a whole, so the waiting stories land where the order puts them
      // and not simply on top.
      setPosts(sortExplorePosts(mergeExplorePosts(posts, pending, true), order), { pending: [] });
    },

    orderBy(next) {
      order = next;
      const { posts, pending } = now();
      setPosts(sortExplorePosts(posts, order), { pending: sortExplorePosts(pending, order) });
    },

    changePost(id, changes) {
      // Adds to earlier changes of the same story, so a second one does not drop the first.
      changed.set(id, { ...changed.get(id), ...changes });
      changeCachedPost(id, changes);
      set(({ posts }) => ({ posts: withChanges(posts, id, changes) }));
    },

    dropPurged() {
      const { posts, pending } = now();
      // `setPosts` filters only `posts`, which is why the waiting ones are filtered here.
      setPosts(posts, { pending: withoutPurged(pending) });
    },

    close() {
      endAll();
      // Without a key, a later `show` of the same view is not taken for a repeat and fills the
      // list again.
      set({ key: '' });
    },
  };
  return feed;
}
