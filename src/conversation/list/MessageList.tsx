import './messageList.css';
import {
  type MouseEvent,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { useSearchParams } from 'react-router';
import type { ChatMessage } from '@/contract/messages';
import { usePrivateReactions } from '@/conversation/row/reactions/usePrivateReactions';
import { ArticleReaderLayer } from '@/conversation/row/text/ArticleReaderLayer';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { isPositiveId } from '@/lib/ids';
import { timeOf } from '@/lib/timeOf';
import { reportScrollPosition } from '@/media/load/fastScroll';
import { useActiveMessages } from '@/messaging/dialogs/useActiveMessages';
import { useSeenSync } from '@/messaging/dialogs/useSeenSync';
import { withProvenSender } from '@/messaging/guards/provenSender';
import { noteReadingPlace } from '@/messaging/store/releaseMessages';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { CountBadge } from '@/ui/controls/CountBadge';
import { EmptyState } from '@/ui/controls/EmptyState';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { ArrowDownIcon, ChatIcon } from '@/ui/icons';
import { ArrivalAnnouncement } from './ArrivalAnnouncement';
import { expectedBoxHeight, noteListWidth } from './boxHeights';
import { jumpToMessage, setRowFinder } from './jumpToMessage';
import { BubblesToCome, ListSkeleton } from './ListSkeleton';
import { ListScroll, type ScrollState } from './listScroll';
import { MessageBox, type RowSettings } from './MessageBox';
import { groupIntoBoxes, type MessageBoxContent, rowKey } from './messageBoxes';
import { readScrollPlace, saveScrollPlace } from './scrollPlaces';
import { TypingIndicator } from './TypingIndicator';
import { isInBranch, useBranchFilter } from './useBranchFilter';
import { useListKeys } from './useListKeys';
import { useShownMessages } from './useShownMessages';

const DAY_SHOWN_MS = 900;
const SAVE_PLACE_MS = 140;
/** Over the field, between it and the last message. */
const COMPOSER_GAP = 16;

interface MessageListProps {
  dialogId: number;
  isDirect: boolean;
  /** The user is owner or admin here. */
  canModerate: boolean;
  /** Only others may write here. */
  isReadOnly?: boolean;
  savedMessages?: boolean;
  /** Whether there is a composer, under which the messages scroll. */
  composerReady?: boolean;
  onSharedMemory?: ((messageId: number, text: string) => void) | undefined;
  onBranch?: ((messageId: number) => void) | undefined;
}

const nothingSeen: readonly ChatMessage[] = [];

/** Whoever was writing goes on after a press on the messages. On touch screens this would hold the keyboard open. */
function keepCaret(event: MouseEvent<HTMLElement>): void {
  const isWriting = document.activeElement?.matches('textarea, input, [contenteditable]');
  const isForField = event.target instanceof Element && event.target.closest('input, textarea');
  if (isWriting && !isForField && matchMedia('(pointer: fine)').matches) event.preventDefault();
}

/** Where a day begins, its own label says so; two on top of each other would be read as a fault. */
function coversDayMark(chip: HTMLElement, list: HTMLElement): boolean {
  const { top } = chip.getBoundingClientRect();
  return [...list.getElementsByClassName('day-mark')].some((mark) => {
    const place = mark.getBoundingClientRect();
    return place.bottom > top && place.top < top + 1.5 * place.height;
  });
}

/** Boxes that begin where they began the last time. */
function useBoxes(messages: readonly ChatMessage[]): readonly MessageBoxContent[] {
  const [held, hold] = useState(() => ({ messages, boxes: groupIntoBoxes(messages) }));
  if (held.messages === messages) return held.boxes;
  const next = { messages, boxes: groupIntoBoxes(messages, held.boxes) };
  hold(next);
  return next.boxes;
}

/** Of the boxes that fill the window at the end. Rows may be half as high as expected. */
function firstBoxAtEnd(boxes: readonly MessageBoxContent[]): number {
  let room = 1.5 * window.innerHeight;
  let place = boxes.length;
  while (place > 0 && room > 0) {
    place -= 1;
    room -= expectedBoxHeight(boxes[place] as MessageBoxContent);
  }
  return place;
}

/** The last message that has come since the list was opened. */
function useArrival(messages: readonly ChatMessage[], isOpen: boolean): ChatMessage | null {
  const last = messages.at(-1);
  const [seen, setSeen] = useState({ last, isOpen, arrival: null as ChatMessage | null });
  if (seen.last !== last || seen.isOpen !== isOpen) {
    // An earlier one comes last when the last one is deleted, and a sent one when the server has taken it.
    const isNews =
      seen.isOpen &&
      isOpen &&
      last !== undefined &&
      (seen.last === undefined ||
        (rowKey(last) !== rowKey(seen.last) &&
          timeOf(last.createdAt) >= timeOf(seen.last.createdAt)));
    setSeen({ last, isOpen, arrival: isNews ? last : seen.arrival });
  }
  return seen.arrival;
}

/** The messages of one conversation. Mount it afresh for each: its place and its unread line belong to one visit. */
export function MessageList(props: MessageListProps) {
  const { dialogId, isDirect, canModerate, isReadOnly, onSharedMemory, onBranch } = props;
  const { savedMessages = false, composerReady = true } = props;
  useLanguage();
  const me = useAuthStore(({ user }) => user?.id ?? 0);
  const { items, hasMore, loading, isChecked, loadingOlder, error, loadOlder, retry } =
    useActiveMessages(dialogId);
  const hidden = useHiddenMessagesStore((state) => state.hidden);
  const branch = useBranchFilter(dialogId);
  const { messages: shown, isOpening } = useShownMessages(items, me);
  const messages = useMemo(() => {
    const wanted =
      hidden.size === 0 && branch === null
        ? shown
        : shown.filter(
            (message) =>
              !hidden.has(message.id) && (branch === null || isInBranch(branch, message)),
          );
    return isDirect ? wanted : wanted.map(withProvenSender);
  }, [shown, hidden, branch, isDirect]);
  const boxes = useBoxes(messages);

  const [{ follows, seesNewest }, setScrollState] = useState<ScrollState>({
    follows: true,
    seesNewest: true,
  });
  // Each message that arrives has to be opened too, and is news all the same.
  const [wasOpened, setWasOpened] = useState(false);
  if (!wasOpened && isChecked && !isOpening) setWasOpened(true);
  const isReady = isChecked && wasOpened;
  const [firstUnreadId, setFirstUnreadId] = useState<number | null>(null);
  if (isReady && firstUnreadId === null) {
    const isUnread = ({ id, senderId, isRead, seenAt }: ChatMessage) =>
      id > 0 && senderId !== me && !isRead && !seenAt;
    setFirstUnreadId(messages.find(isUnread)?.id ?? 0);
  }
  // Events count as unread for the server, so it hears of them too. Reported sooner, nothing would be unread.
  useSeenSync(dialogId, seesNewest && firstUnreadId !== null ? items : nothingSeen);

  const arrival = useArrival(messages, isReady);
  const isOwnArrival = arrival?.senderId === me;
  const [newCount, setNewCount] = useState({ arrival, count: 0 });
  if (newCount.arrival !== arrival || (follows && newCount.count > 0)) {
    const isNews = newCount.arrival !== arrival && !follows && !isOwnArrival;
    setNewCount({ arrival, count: follows ? 0 : newCount.count + Number(isNews) });
  }

  const list = useRef<HTMLElement>(null);
  const flow = useRef<HTMLDivElement>(null);
  const dayChip = useRef<HTMLParagraphElement>(null);
  const scroll = useRef<ListScroll | null>(null);
  const [startPlace] = useState(() => readScrollPlace(me, dialogId));
  /** The message that somebody jumps to is drawn with what is around it, wherever the list stands. */
  const [targetId, setTargetId] = useState(() => Number(startPlace?.id ?? 0));
  const latest = useRef({ items, hidden, messages, loadOlder, hasMore, isOpening });
  useLayoutEffect(() => {
    latest.current = { items, hidden, messages, loadOlder, hasMore, isOpening };
  });

  const isAwaited = messages.length === 0 && !isReady;
  const [hadPlaceholders, setHadPlaceholders] = useState(loading);
  if (isAwaited && !hadPlaceholders) setHadPlaceholders(true);
  const isShown = !loading && error === null;
  useLayoutEffect(() => {
    const element = list.current;
    if (!isShown || element === null || flow.current === null) return;
    let savePlace: ReturnType<typeof setTimeout> | undefined;
    let hideDay: ReturnType<typeof setTimeout> | undefined;
    // A message that is no longer among those that were kept leads nowhere. Others may still have to be read.
    const isKept = latest.current.items.some(
      ({ id }) => String(id) === startPlace?.id && !latest.current.hidden.has(id),
    );
    const start = isKept ? startPlace : null;
    const keeper = new ListScroll(element, start, {
      onChange: setScrollState,
      onNearStart: () => {
        const { hasMore, isOpening, loadOlder } = latest.current;
        // The list is short until those that are at hand have been opened.
        if (hasMore && !isOpening) void loadOlder();
      },
      onDay: (day) => {
        const chip = dayChip.current;
        if (chip === null) return;
        clearTimeout(hideDay);
        if (coversDayMark(chip, element)) {
          delete chip.dataset.shown;
          return;
        }
        chip.textContent = day;
        chip.dataset.shown = '';
        hideDay = setTimeout(() => delete chip.dataset.shown, DAY_SHOWN_MS);
      },
      onPlace: (place) => {
        clearTimeout(savePlace);
        savePlace = setTimeout(() => saveScrollPlace(me, dialogId, place), SAVE_PLACE_MS);
      },
    });
    scroll.current = keeper;
    const composer = composerReady ? document.querySelector('[data-chat-composer]') : null;
    const sizes = new ResizeObserver(() => {
      noteListWidth(element.clientWidth);
      const top = composer?.getBoundingClientRect().top ?? Number.POSITIVE_INFINITY;
      const covered = Math.max(0, element.getBoundingClientRect().bottom - top);
      element.parentElement?.style.setProperty(
        '--chat-composer-space',
        covered > 0 ? `${Math.ceil(covered + COMPOSER_GAP)}px` : '0px',
      );
      keeper.settle();
    });
    for (const observed of [element.parentElement, element, flow.current, composer]) {
      // With its padding: the bars above may grow, and the newest message would be pushed out of sight.
      if (observed !== null) sizes.observe(observed, { box: 'border-box' });
    }
    keeper.settle();
    const stopFinding = setRowFinder((id) => {
      if (!latest.current.messages.some((message) => message.id === id)) return false;
      flushSync(() => setTargetId(id));
      keeper.goToRow(id);
      return true;
    });
    return () => {
      clearTimeout(savePlace);
      clearTimeout(hideDay);
      const place = keeper.currentPlace();
      saveScrollPlace(me, dialogId, place);
      noteReadingPlace(dialogId, place && Number(place.id));
      stopFinding();
      sizes.disconnect();
      keeper.stop();
      scroll.current = null;
    };
  }, [isShown, dialogId, me, composerReady, startPlace]);

  // Whoever writes wants to see what they wrote.
  useLayoutEffect(() => {
    if (arrival !== null && isOwnArrival) scroll.current?.goToEnd();
  }, [arrival, isOwnArrival]);

  const [parameters] = useSearchParams();
  useEffect(() => {
    const id = Number(parameters.get('message'));
    if (isShown && isPositiveId(id)) void jumpToMessage(id, dialogId);
  }, [isShown, parameters, dialogId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other boxes may have moved those that are read
  useLayoutEffect(() => scroll.current?.onRowsDrawn(), [boxes]);

  const privateReactions = usePrivateReactions(dialogId, isDirect ? 'direct' : 'group');
  const onBoxShown = useCallback(() => scroll.current?.onRowsDrawn(), []);
  const settings = useMemo<RowSettings>(
    () => ({
      myId: me,
      isGroup: !isDirect,
      canModerate,
      isReadOnly,
      onSharedMemory,
      onBranch,
      privateReactions,
      firstUnreadId: firstUnreadId ?? 0,
      onBoxShown,
    }),
    [
      me,
      isDirect,
      canModerate,
      isReadOnly,
      onSharedMemory,
      onBranch,
      privateReactions,
      firstUnreadId,
      onBoxShown,
    ],
  );
  const keys = useListKeys(
    () => scroll.current?.release(true),
    () => scroll.current?.goToEnd(),
  );
  const touchY = useRef(0);

  if (loading) return <ListSkeleton />;
  if (error !== null) {
    return (
      <EmptyState
        className="flex-1"
        title={translate('Couldn’t load this conversation')}
        description={error}
        action={<Button onClick={retry}>{translate('Try again')}</Button>}
      />
    );
  }
  const targetBox =
    targetId > 0 ? boxes.findIndex((box) => box.messages.some(({ id }) => id === targetId)) : -1;
  const firstAtEnd = firstBoxAtEnd(boxes);
  const isEager = (place: number) =>
    place >= firstAtEnd || (targetBox >= 0 && Math.abs(place - targetBox) <= 1);
  return (
    <div className="message-list" data-more-below={!follows || undefined}>
      <section
        ref={list}
        data-chat-scroll=""
        className="message-scroll"
        role="log"
        aria-live="off"
        aria-label={translate('Messages')}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the one stop of the Tab key for all messages
        tabIndex={0}
        onFocus={keys.onFocus}
        onKeyDown={keys.onKeyDown}
        onScroll={({ currentTarget }) => {
          reportScrollPosition(currentTarget.scrollTop);
          scroll.current?.onScroll();
        }}
        onScrollEnd={() => scroll.current?.onScrollEnd()}
        onWheel={({ deltaY }) => scroll.current?.release(deltaY < 0)}
        onPointerDown={() => scroll.current?.release(false)}
        onMouseDown={keepCaret}
        onTouchStart={({ touches }) => {
          touchY.current = touches[0]?.clientY ?? 0;
        }}
        onTouchMove={({ touches }) => {
          const y = touches[0]?.clientY ?? 0;
          if (y > touchY.current + 2) scroll.current?.release(true);
          touchY.current = y;
        }}
      >
        <div ref={flow} className="message-flow">
          {/* On a new device the first messages have to be opened before one knows which of them show anything. */}
          {isAwaited && <BubblesToCome />}
          {messages.length === 0 && isReady && (
            <EmptyState
              icon={<ChatIcon />}
              title={translate('No messages yet')}
              description={
                savedMessages
                  ? translate('A place of your own: write a note, or keep a file here.')
                  : isDirect
                    ? translate(
                        'Say hello — your messages are end-to-end encrypted from the very first one.',
                      )
                    : translate('Be the first to post in this conversation.')
              }
            />
          )}
          {boxes.map((box, place) => (
            <MessageBox
              key={box.key}
              box={box}
              eager={isEager(place)}
              awaited={hadPlaceholders && place === boxes.length - 1}
              arrivingKey={arrival !== null && place === boxes.length - 1 ? rowKey(arrival) : null}
              settings={settings}
            />
          ))}
          <TypingIndicator dialogId={dialogId} isDirect={isDirect} />
        </div>
        <span ref={keys.end} tabIndex={-1} />
      </section>
      <p ref={dayChip} aria-hidden="true" className="day-mark day-chip" />
      {loadingOlder && (
        <div className="older-spinner">
          <Spinner />
        </div>
      )}
      {!follows && (
        <IconButton
          className="jump-button"
          variant="surface"
          label={
            newCount.count > 0
              ? translate(
                  plural(newCount.count, 'Jump to {0} new message', 'Jump to {0} new messages'),
                  [newCount.count],
                )
              : translate('Jump to latest messages')
          }
          onMouseDown={keepCaret}
          onClick={({ currentTarget }) => {
            if (currentTarget.matches(':focus-visible')) keys.focusLast(list.current);
            else scroll.current?.goToEnd();
          }}
        >
          <ArrowDownIcon />
          <CountBadge count={newCount.count} />
        </IconButton>
      )}
      <ArticleReaderLayer />
      <ArrivalAnnouncement message={isOwnArrival ? null : arrival} />
    </div>
  );
}
