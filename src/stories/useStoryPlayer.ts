/*
 * Keeps the place in the story groups and the reasons to stand still, and derives from them
 * whether the clock runs. When it does, one effect reports the view and sets the timer that
 * advances; when any reason to stop appears, its cleanup drops the timer. The component has to
 * answer each picture with `noteLoaded` or `noteFailed`, since without the first a story never
 * starts.
 */
import { useEffect, useRef, useState } from 'react';
import type { StoryGroup } from '@/contract/stories';
import { usePageVisible } from '@/page/usePageVisible';
import { useLatest } from '@/ui/useLatest';
import { useWhenConnected } from '@/ui/useWhenConnected';
import { nextPlace, previousPlace } from './playList';
import { markStoryViewed } from './storiesApi';

const SHOWN_MS = 6000;

interface StoryPlayer {
  groups: readonly StoryGroup[];
  initialGroup: number;
  myId: number | undefined;
  /** While something lies over the picture. */
  isCovered: boolean;
  onEnd: () => void;
}

/** Shows one story after the other. Each has its time from the moment its picture can be seen, and anew after a pause. */
export function useStoryPlayer(player: StoryPlayer) {
  const { groups, initialGroup, myId, isCovered, onEnd } = player;
  const [place, setPlace] = useState({ group: initialGroup, story: 0 });
  const [isPaused, setPaused] = useState(false);
  const [isHeld, setHeld] = useState(false);
  // Kept together with its story's id, so turning the page needs no reset: the stored result no
  // longer matches and the phase falls back to loading. A late event of an earlier picture cannot
  // start the new story either.
  const [picture, setPicture] = useState<{ storyId: number; isShown: boolean } | null>(null);
  const isVisible = usePageVisible();
  const reported = useRef(new Set<number>());
  const group = groups[place.group];
  const story = group?.stories[place.story];
  const isOwn = story !== undefined && story.userId === myId;
  const state = picture !== null && picture.storyId === story?.id ? picture : null;
  const isRunning = state?.isShown === true && !isPaused && !isHeld && !isCovered && isVisible;

  const tryAgain = () => setPicture(null);
  // A picture that failed is tried again by itself when the connection returns.
  useWhenConnected(state?.isShown === false, tryAgain);

  function advance() {
    const next = nextPlace(groups, place);
    if (next) setPlace(next);
    else onEnd();
  }
  const before = previousPlace(groups, place);
  const goOn = useLatest(advance);

  const storyId = story?.id;
  const isNew = story !== undefined && !isOwn && !story.viewed;
  useEffect(() => {
    if (!isRunning || storyId === undefined) return;
    const seen = reported.current;
    if (isNew && !seen.has(storyId)) {
      // Noted before the request is answered, so that a pause and resume in the meantime sends no
      // second report. A failure takes the id out again.
      seen.add(storyId);
      // Whoever goes on looking reports it once more.
      markStoryViewed(storyId).catch(() => seen.delete(storyId));
    }
    // The whole time each run: pausing after five seconds and resuming gives six more, not one.
    const timer = setTimeout(goOn, SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isRunning, storyId, isNew, goOn]);

  const turnByKey = useLatest((event: KeyboardEvent) => {
    // `event.repeat` keeps a key that is held down from racing through the stories; with a
    // modifier the key belongs to the browser.
    if (isCovered || !isVisible || event.repeat || event.ctrlKey || event.metaKey || event.altKey)
      return;
    const isRtl = document.documentElement.dir === 'rtl';
    if (event.key === (isRtl ? 'ArrowLeft' : 'ArrowRight')) advance();
    else if (event.key === (isRtl ? 'ArrowRight' : 'ArrowLeft') && before) setPlace(before);
  });
  useEffect(() => {
    document.addEventListener('keydown', turnByKey);
    return () => document.removeEventListener('keydown', turnByKey);
  }, [turnByKey]);

  return {
    group,
    story,
    storyIndex: place.story,
    isOwn,
    isRunning,
    isPaused,
    togglePause: () => setPaused(!isPaused),
    setHeld,
    advance,
    back: before && (() => setPlace(before)),
    /** Of the picture: still loading, on the screen, or not to be had. */
    phase: state === null ? 'loading' : state.isShown ? 'shown' : 'failed',
    noteLoaded: (id: number) => setPicture({ storyId: id, isShown: true }),
    noteFailed: (id: number) => setPicture({ storyId: id, isShown: false }),
    tryAgain,
  } as const;
}
