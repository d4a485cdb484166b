import {
  type PointerEvent,
  type TouchEvent,
  type UIEvent,
  useCallback,
  useLayoutEffect,
  useRef,
  useState,
  type WheelEvent,
} from 'react';
import { flushSync } from 'react-dom';
import type { ChatMessage } from '@/contract/messages';
import { reportScrollPosition } from '@/media/load/fastScroll';
import { dialogEntry } from '@/messaging/store/messageStore';
import { noteReadingPlace } from '@/messaging/store/releaseMessages';
import { noteListWidth } from './boxHeights';
import { setShownList } from './jumpToMessage';
import { ListScroll, type ScrollState } from './listScroll';
import { readScrollPlace, saveScrollPlace } from './scrollPlaces';

const DAY_SHOWN_MS = 900;
const SAVE_PLACE_MS = 140;
/** Over the field, between it and the last message. */
const COMPOSER_GAP = 16;

/** Where a day begins, its own label says so; two on top of each other would be read as a fault. */
function coversDayMark(chip: HTMLElement, list: HTMLElement): boolean {
  const { top } = chip.getBoundingClientRect();
  return [...list.getElementsByClassName('day-mark')].some((mark) => {
    const place = mark.getBoundingClientRect();
    return place.bottom > top && place.top < top + 1.5 * place.height;
  });
}

/** Shows the day that is being read over the list, for a moment. */
function dayLabel(chip: HTMLElement, list: HTMLElement) {
  let hiding: ReturnType<typeof setTimeout> | undefined;
  const hide = () => {
    clearTimeout(hiding);
    delete chip.dataset.shown;
  };
  const show = (day: string) => {
    clearTimeout(hiding);
    if (coversDayMark(chip, list)) return hide();
    chip.textContent = day;
    chip.dataset.shown = '';
    hiding = setTimeout(hide, DAY_SHOWN_MS);
  };
  return { show, hide };
}

/** Keeps as much room under the last message as the field covers, and calls back with each new size. */
function followSizes(
  list: HTMLElement,
  flow: HTMLElement,
  composer: Element | null,
  onChange: () => void,
): () => void {
  const sizes = new ResizeObserver(() => {
    noteListWidth(list.clientWidth);
    const top = composer?.getBoundingClientRect().top ?? Number.POSITIVE_INFINITY;
    const covered = Math.max(0, list.getBoundingClientRect().bottom - top);
    list.parentElement?.style.setProperty(
      '--chat-composer-space',
      covered > 0 ? `${Math.ceil(covered + COMPOSER_GAP)}px` : '0px',
    );
    onChange();
  });
  for (const observed of [list.parentElement, list, flow, composer]) {
    // With its padding: the bars above may grow, and the newest message would be pushed out of sight.
    if (observed !== null) sizes.observe(observed, { box: 'border-box' });
  }
  return () => sizes.disconnect();
}

const atEnd: ScrollState = { follows: true, seesNewest: true };

interface ListedMessages {
  /** All that are loaded. */
  items: readonly ChatMessage[];
  /** Those of them that have a row. */
  messages: readonly ChatMessage[];
  hidden: ReadonlySet<number>;
  hasMore: boolean;
  /** Some of them have to be opened before one knows whether they show anything. */
  isOpening: boolean;
  loadOlder: () => Promise<void>;
}

interface ListPlace {
  me: number;
  dialogId: number;
  /** Of the branch that is being read; null for all messages. */
  branchId: string | null;
  /** Whether the list is on the page, and not what stands there instead. */
  isShown: boolean;
  /** Whether there is a composer, under which the messages scroll. */
  composerReady: boolean;
}

/** Joins `ListScroll` to the elements of the list, and remembers where somebody reads for their next visit. */
export function useListScroll(
  { me, dialogId, branchId, isShown, composerReady }: ListPlace,
  listed: ListedMessages,
) {
  const list = useRef<HTMLElement>(null);
  const flow = useRef<HTMLDivElement>(null);
  const dayChip = useRef<HTMLParagraphElement>(null);
  const scroll = useRef<ListScroll | null>(null);
  const [{ follows, seesNewest }, setScrollState] = useState(atEnd);
  const [targetId, setTargetId] = useState(() => Number(readScrollPlace(me, dialogId)?.id ?? 0));
  const latest = useRef(listed);
  useLayoutEffect(() => {
    latest.current = listed;
  });

  useLayoutEffect(() => {
    const element = list.current;
    if (!isShown || !element || !flow.current || !dayChip.current) return;
    const day = dayLabel(dayChip.current, element);
    let savePlace: ReturnType<typeof setTimeout> | undefined;
    // A branch begins with its newest message, and leaves the place among all of them as it was.
    const isBranch = branchId !== null;
    const startPlace = isBranch ? null : readScrollPlace(me, dialogId);
    setTargetId(Number(startPlace?.id ?? 0));
    setScrollState(atEnd);
    // A message that is no longer among those that were kept leads nowhere. Others may still have to be read.
    const isKept = latest.current.items.some(
      ({ id }) => String(id) === startPlace?.id && !latest.current.hidden.has(id),
    );
    const keeper = new ListScroll(element, isKept ? startPlace : null, {
      onChange: setScrollState,
      onNearStart: () => {
        const { messages, hasMore, isOpening, loadOlder } = latest.current;
        // What is missing before messages that somebody has jumped to is fetched where it belongs.
        const { nextBeforeId } = dialogEntry(dialogId);
        const isFound = messages.some(({ id }) => id > 0 && id < (nextBeforeId ?? 0));
        // The list is short until those that are at hand have been opened.
        if (hasMore && !isBranch && !isOpening && !isFound) void loadOlder();
      },
      onDay: day.show,
      onPlace: (place) => {
        if (isBranch) return;
        clearTimeout(savePlace);
        savePlace = setTimeout(() => saveScrollPlace(me, dialogId, place), SAVE_PLACE_MS);
      },
    });
    scroll.current = keeper;
    const composer = composerReady ? document.querySelector('[data-chat-composer]') : null;
    const stopSizes = followSizes(element, flow.current, composer, () => keeper.settle());
    keeper.settle();
    const leave = setShownList({
      dialogId,
      show: (id) => {
        if (!latest.current.messages.some((message) => message.id === id)) return false;
        flushSync(() => setTargetId(id));
        keeper.goToRow(id);
        return true;
      },
      mayShow: (id) => {
        const { items, hidden, isOpening } = latest.current;
        if (hidden.has(id)) return false;
        // What has just been loaded is drawn with the next frame.
        return isOpening || items !== dialogEntry(dialogId).items;
      },
    });
    return () => {
      clearTimeout(savePlace);
      day.hide();
      if (!isBranch) {
        const place = keeper.currentPlace();
        saveScrollPlace(me, dialogId, place);
        noteReadingPlace(dialogId, place && Number(place.id));
      }
      leave();
      stopSizes();
      keeper.stop();
      scroll.current = null;
    };
  }, [isShown, dialogId, branchId, me, composerReady]);

  const onRowsDrawn = useCallback(() => scroll.current?.onRowsDrawn(), []);
  const touchY = useRef(0);
  const handlers = {
    onScroll: ({ currentTarget }: UIEvent) => {
      reportScrollPosition(currentTarget.scrollTop);
      scroll.current?.onScroll();
    },
    onScrollEnd: () => scroll.current?.onScrollEnd(),
    onWheel: ({ deltaY }: WheelEvent) => {
      scroll.current?.release(deltaY < 0);
      scroll.current?.endAim();
    },
    onPointerMove: ({ target }: PointerEvent) => {
      if ((target as Element).closest('a, button')) scroll.current?.aim();
    },
    onPointerDown: () => {
      scroll.current?.release(false);
      scroll.current?.aim();
    },
    onTouchStart: ({ touches }: TouchEvent) => {
      touchY.current = touches[0]?.clientY ?? 0;
    },
    onTouchMove: ({ touches }: TouchEvent) => {
      const y = touches[0]?.clientY ?? 0;
      if (y > touchY.current + 2) scroll.current?.release(true);
      touchY.current = y;
    },
  };
  return {
    list,
    flow,
    dayChip,
    scroll,
    onRowsDrawn,
    handlers,
    follows,
    seesNewest,
    /** The message that somebody jumps to is drawn with what is around it, wherever the list stands. */
    targetId,
  };
}
