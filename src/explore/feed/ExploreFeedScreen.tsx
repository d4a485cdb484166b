/*
 * Draws the explore page and ties its controls to the feed, the stories and the reader of the
 * current visit. Consent, tab, topic and language make up a view, and a change of its key tells
 * the feed to show another list, while search and time window only filter the posts already held.
 * New posts wait apart until somebody asks for them. As long as the dialog of interests or of
 * sites is open, the list stays with the consent from before.
 */
import './feed.css';
import {
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { useStore } from 'zustand';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { isMotionOff } from '@/appearance/perfStore';
import { ExploreConsentModal } from '@/explore/interests/ExploreConsentModal';
import { feedTopics, isChoiceOpen, isValidTopicLabel } from '@/explore/interests/exploreConsent';
import { useExploreConsent } from '@/explore/interests/exploreConsentStore';
import { topicName, useExploreLabels } from '@/explore/labels';
import { ReferenceSitesDialog } from '@/explore/sites/ReferenceSitesDialog';
import { ShareStoryDialog } from '@/explore/story/ShareStoryDialog';
import { formatExploreDate } from '@/explore/story/storyText';
import { useVisit } from '@/explore/visit';
import { translate } from '@/i18n/translate';
import { onPageEvent } from '@/lib/pageEvents';
import { useBusy } from '@/page/useBusy';
import { MainNavDock } from '@/ui/controls/MainNavDock';
import { type FeedView, keyOf } from './exploreFeed';
import { FeedControls } from './FeedControls';
import { FeedHeader } from './FeedHeader';
import { FeedNotices } from './FeedNotices';
import type { useFeedChoices } from './feedChoices';
import { NewPosts, TitleEnd } from './NewPosts';
import {
  type FeedTab,
  filterByPublishedWindow,
  matchesExploreSearch,
  type PostOrder,
  visibleExplorePosts,
} from './postList';
import { ResearchForm } from './ResearchForm';
import { StoryList } from './StoryList';
import { useAutomaticResearch } from './useAutomaticResearch';

/** The colours behind the page rest while stories are read. */
function useStillBackdrop(): void {
  // A layout effect sets the attribute before the browser paints, and its cleanup removes it when
  // the screen is left.
  useLayoutEffect(() => {
    const root = document.documentElement;
    root.toggleAttribute('data-still-backdrop', true);
    return () => void root.toggleAttribute('data-still-backdrop', false);
  }, []);
}

/** The dialog of interests stays until its person closes it, also when what they do there answers its question. */
function usePreferencesDialog() {
  const consent = useExploreConsent(({ value }) => value);
  const [isOpen, setOpen] = useState(() => isChoiceOpen(consent));
  // Set while rendering, so React renders again before it draws, and `!isOpen` keeps that from
  // looping. While the mode is pending, closing has no effect, since the next render opens the
  // dialog again.
  if (consent.mode === 'pending' && !isOpen) setOpen(true);
  return [isOpen, setOpen] as const;
}

export function ExploreFeedScreen({ choices }: { choices: ReturnType<typeof useFeedChoices> }) {
  const { labels, language, rtl } = useExploreLabels();
  const { userId, feed, stories, reader } = useVisit();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const listId = useId();
  const scroller = useRef<HTMLDivElement>(null);
  const [arePreferencesOpen, openPreferences] = usePreferencesDialog();
  const [areSitesOpen, openSites] = useState(false);
  const [isTitleSeen, seeTitle] = useState(false);
  useStillBackdrop();
  const isHeld = arePreferencesOpen || areSitesOpen;
  const consent = useExploreConsent(({ value }) => value);
  // What is being changed in a dialog counts once that is closed.
  const [settled, settle] = useState(consent);
  // Taken over while rendering, so nothing is drawn with the old consent after a dialog closes.
  // The comparison is by reference: the store must give the same object until something changes,
  // or this would never settle.
  if (!isHeld && settled !== consent) settle(consent);

  const [tab, setTab] = useState<FeedTab>('foryou');
  const [chosenTopic, chooseTopic] = useState('');
  const [search, setSearch] = useState('');
  const [isResearchOpen, openResearch] = useState(false);
  // The lists are filtered by a value that may lag behind the typing, so the search field stays
  // quick.
  const wanted = useDeferredValue(search);
  const interests = feedTopics(settled);
  // A chosen topic that is no longer among the interests counts as none. The choice itself is
  // kept, so it holds again if the topic comes back.
  const selectedTopic = interests.includes(chosenTopic) ? chosenTopic : '';
  // With the interests Ships and Boats, choosing Ships gives `topics` just that one, and choosing
  // none gives both.
  const view: FeedView = {
    tab,
    selectedTopic,
    language,
    mode: settled.mode,
    topics: selectedTopic ? [selectedTopic] : interests,
    referenceSites: settled.referenceSites,
  };
  const key = keyOf(userId, view);
  const state = useStore(feed);
  const { posts, pending, isBusy } = state;
  const researchAnew = useAutomaticResearch(view, isHeld);

  // An effect event sees the latest view without being a dependency. The view is a new object in
  // each render, and as a dependency it would run the effect every time.
  const showView = useEffectEvent(() => {
    stories.openShare(null);
    feed.show(view);
  });
  // Before anything of the old list is drawn under the new choice.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says all that makes another list
  useLayoutEffect(() => {
    // Runs also when a dialog closes with the key unchanged, so `feed.show` has to bear being
    // called again with an equal view.
    if (!isHeld) showView();
  }, [key, isHeld]);
  // The function itself is the cleanup. React calls it without its object, so it must not rely on
  // `this`.
  useEffect(() => feed.close, [feed]);

  useEffect(
    () =>
      onPageEvent('osmire:explore-purged', () => {
        // The ids in the event are not passed on, so the feed must know by itself what was purged.
        // The share dialog closes on every purge, as its story may be among those that went.
        feed.dropPurged();
        stories.openShare(null);
      }),
    [feed, stories],
  );

  // Selecting a boolean keeps the screen from rendering at each change in the reader: it does so
  // only when this flips.
  const isReading = useStore(reader, ({ status }) => status === 'playing' || status === 'loading');
  useBusy('explore-research', isBusy);
  useBusy('explore-reading', isReading);

  const { window, order } = choices;
  const { mode } = settled;
  const allowed = useMemo(
    () => visibleExplorePosts(posts, state.key, key, mode, language),
    [posts, state.key, key, mode, language],
  );
  // Kept apart from the step before, so typing or another time window repeats only this filter.
  const visible = useMemo(
    () =>
      filterByPublishedWindow(
        allowed.filter((post) => matchesExploreSearch(post, wanted)),
        window,
      ),
    [allowed, wanted, window],
  );
  // Chosen by the same rule as the posts on show, but without search and time window, so new posts
  // are offered also while a filter is set.
  const waiting = useMemo(
    () => visibleExplorePosts(pending, state.key, key, mode, language),
    [pending, state.key, key, mode, language],
  );

  const toTop = () =>
    scroller.current?.scrollTo({ top: 0, behavior: isMotionOff() ? 'instant' : 'smooth' });

  /** Without anything to look for, people choose it first. */
  function research(topic?: string) {
    // A topic that is given needs no interests, but a pending or declined consent leads to the
    // dialog even then. In a general feed without topics, `research('Boats')` runs while
    // `research()` opens the preferences.
    if (
      mode === 'pending' ||
      mode === 'declined' ||
      (topic === undefined && interests.length === 0)
    ) {
      openPreferences(true);
    } else void feed.runExploreResearch(topic);
  }

  function submitResearch(typed: string) {
    // What cannot be a topic is not looked for. The call without one researches the interests, or
    // opens the preferences when there are none.
    if (!isValidTopicLabel(typed)) return research();
    setSearch('');
    // Matches the stored topic as well as its name in the current language, whatever the case:
    // "ships" finds Ships.
    const interest = interests.find((one) =>
      [one, topicName(one, labels)].some((name) => name.toLowerCase() === typed.toLowerCase()),
    );
    // For a new topic, or the one already selected, the list needs no change and research starts
    // directly. A known interest goes out in its stored spelling, not as it was typed.
    if (interest === undefined || interest === selectedTopic) return research(interest ?? typed);
    // Its stories come first. Then it is looked for as if it had never been.
    researchAnew();
    // This changes the key and so brings up the list of the topic. Research is not called here,
    // since the automatic one takes it from there.
    chooseTopic(interest);
  }

  function chooseOrder(next: PostOrder) {
    choices.setOrder(next);
    // The new order is in the page before the scrolling starts, which would otherwise begin over
    // the old list.
    flushSync(() => feed.orderBy(next));
    toTop();
  }

  function chooseTab(next: FeedTab) {
    setTab(next);
    // Trending also sets the order to recommended, in the saved choice and in the feed. Other tabs
    // leave the order as it is.
    if (next !== 'trending') return;
    choices.setOrder('recommended');
    feed.orderBy('recommended');
  }

  function showPending() {
    // Rendered at once, so the new posts are in the page and the button has gone before the focus
    // moves. Only the heading with a `tabindex` is looked for, which passes over the one in the
    // intro.
    flushSync(feed.showPendingPosts);
    // The button that had the focus is gone.
    scroller.current?.querySelector<HTMLElement>('h2[tabindex]')?.focus({ preventScroll: true });
    // The focus was set without scrolling, so this is the only movement.
    toTop();
  }

  // One element for two places: beside the title of the list while that is seen, else among the
  // notices. `isTitleSeen` decides, so it is never in both.
  const newPosts = <NewPosts posts={waiting} onShow={showPending} />;

  // Resets just the two filters that hide posts already held. Tab, topic and order stay.
  const clearFilters = () => {
    setSearch('');
    choices.setWindow('all');
  };

  // Topics and list go by the settled consent, but the number of sites is taken from the current
  // one, so it changes while the dialog is still open.
  return (
    <div className="explore" dir={rtl ? 'rtl' : 'ltr'}>
      <FeedHeader
        onPreferences={() => openPreferences(true)}
        onSites={() => openSites(true)}
        onRefresh={() => research()}
      />
      <div ref={scroller} className="feed" data-feed>
        <header className="feed-intro">
          <p>{translate('FOR THE CURIOUS')}</p>
          <h2>{translate(isSimple ? 'News & topics' : 'Discover something new.')}</h2>
          <time>{formatExploreDate(new Date().toISOString(), language, true)}</time>
        </header>
        <FeedControls
          search={search}
          onSearch={setSearch}
          order={order}
          onOrder={chooseOrder}
          window={window}
          onWindow={choices.setWindow}
          tab={tab}
          onTab={chooseTab}
          topics={interests}
          topic={selectedTopic}
          onTopic={chooseTopic}
          onAddTopic={() => openPreferences(true)}
          isResearchOpen={isResearchOpen}
          onResearch={() => openResearch(!isResearchOpen)}
          siteCount={consent.referenceSites.length}
          onSites={() => openSites(true)}
          controls={listId}
        />
        {isResearchOpen && <ResearchForm onSubmit={submitResearch} />}
        <StoryList
          id={listId}
          scroller={scroller}
          posts={visible}
          title={
            selectedTopic ? topicName(selectedTopic, labels) : translate('The latest discoveries')
          }
          titleEnd={
            <TitleEnd scroller={scroller} onSeen={seeTitle}>
              {isTitleSeen && newPosts}
            </TitleEnd>
          }
          isFiltered={search !== '' || window !== 'all'}
          hasTopics={interests.length > 0}
          onClearFilters={clearFilters}
          onResearch={() => research()}
        />
      </div>
      <FeedNotices>{!isTitleSeen && newPosts}</FeedNotices>
      <MainNavDock
        active="explore"
        labels={{ explore: labels.title }}
        onExploreActive={() => {
          // Not awaited, so the way to the top begins while the feed is still loading.
          void feed.loadExploreFeed();
          toTop();
        }}
      />
      <ExploreConsentModal open={arePreferencesOpen} onClose={() => openPreferences(false)} />
      <ReferenceSitesDialog userId={userId} open={areSitesOpen} onClose={() => openSites(false)} />
      <ShareStoryDialog />
      {/* biome-ignore lint/a11y/useMediaCaption: it reads aloud what stands on the page */}
      <audio ref={reader.attach} hidden playsInline preload="auto" />
    </div>
  );
}
