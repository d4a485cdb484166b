import './messageList.css';
import {
  type MouseEvent,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type WheelEvent,
} from 'react';
import { useSearchParams } from 'react-router';
import type { ChatMessage } from '@/contract/messages';
import { usePrivateReactions } from '@/conversation/row/reactions/usePrivateReactions';
import { ArticleReaderLayer } from '@/conversation/row/text/ArticleReaderLayer';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { isPositiveId } from '@/lib/ids';
import { useContactNames, withContactName } from '@/messaging/dialogs/contactNames';
import { useSeenSync } from '@/messaging/dialogs/useSeenSync';
import { withProvenSender } from '@/messaging/guards/provenSender';
import { useActiveMessages } from '@/messaging/sync/useActiveMessages';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { CountBadge } from '@/ui/controls/CountBadge';
import { EmptyState } from '@/ui/controls/EmptyState';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { ArrowDownIcon, ChatIcon, FolderIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';
import { ArrivalAnnouncement } from './ArrivalAnnouncement';
import { expectedBoxHeight } from './boxHeights';
import { jumpToMessage } from './jumpToMessage';
import { BubblesToCome, ListSkeleton } from './ListSkeleton';
import { MessageBox, type RowSettings } from './MessageBox';
import { groupIntoBoxes, type MessageBoxContent, rowKey } from './messageBoxes';
import { RestOfBranch } from './RestOfBranch';
import { TypingIndicator } from './TypingIndicator';
import { useArrival, useCountBelow } from './useArrival';
import { useBranchMessages } from './useBranchMessages';
import { useFarPlace } from './useFarPlace';
import { useFirstUnread } from './useFirstUnread';
import { useGaps } from './useGaps';
import { useListKeys } from './useListKeys';
import { useListScroll } from './useListScroll';
import { useRosterOfVisit } from './useRosterOfVisit';
import { useShownMessages } from './useShownMessages';

interface MessageListProps {
  dialogId: number;
  isDirect: boolean;
  /** Neither a channel nor unknown. */
  isPrivate?: boolean;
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

const noMessages: readonly ChatMessage[] = [];

/** Whoever was writing goes on after a press on the messages. On touch screens this would hold the keyboard open. */
function keepCaret(event: MouseEvent<HTMLElement>): void {
  const isWriting = document.activeElement?.matches('textarea, input, [contenteditable]');
  const isForField = event.target instanceof Element && event.target.closest('input, textarea');
  if (isWriting && !isForField && matchMedia('(pointer: fine)').matches) event.preventDefault();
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

interface NoMessagesProps {
  isSaved: boolean;
  isDirect: boolean;
  /** One folder of the conversation is shown. */
  isFolder: boolean;
  isReadOnly: boolean | undefined;
}

function NoMessages({ isSaved, isDirect, isFolder, isReadOnly }: NoMessagesProps) {
  if (isFolder) {
    return (
      <EmptyState
        icon={<FolderIcon />}
        title={translate('Nothing in this folder yet')}
        description={translate('While it is open, new messages are kept in it.')}
      />
    );
  }
  const greeting = isDirect
    ? translate('Say hello — your messages are end-to-end encrypted from the very first one.')
    : translate('Be the first to post in this conversation.');
  const invitation = isSaved
    ? translate('A place of your own: write a note, or keep a file here.')
    : greeting;
  return (
    <EmptyState
      icon={<ChatIcon />}
      title={translate('No messages yet')}
      description={isReadOnly ? undefined : invitation}
    />
  );
}

interface JumpButtonProps {
  count: number;
  onJump: (isByKey: boolean) => void;
  /** It lies over the list, which does not hear of this wheel. */
  onWheel: (event: WheelEvent) => void;
}

/** Leads to the newest message, and says how many have come below what is being read. */
function JumpButton({ count, onJump, onWheel }: JumpButtonProps) {
  const label =
    count > 0
      ? translate(plural(count, 'Jump to {0} new message', 'Jump to {0} new messages'), [count])
      : translate('Jump to latest messages');
  return (
    <IconButton
      className="jump-button"
      variant="surface"
      label={label}
      onMouseDown={keepCaret}
      onWheel={onWheel}
      onClick={({ currentTarget }) => onJump(currentTarget.matches(':focus-visible'))}
    >
      <ArrowDownIcon />
      <CountBadge count={count} />
    </IconButton>
  );
}

/** The messages of one conversation. Mount it afresh for each: its place and its unread line belong to one visit. */
export function MessageList(props: MessageListProps) {
  const { dialogId, isDirect, isPrivate, canModerate, isReadOnly, onSharedMemory, onBranch } =
    props;
  const { savedMessages = false, composerReady = true } = props;
  useLanguage();
  const me = useAuthStore(({ user }) => user?.id ?? 0);
  const { items, hasMore, loading, isChecked, loadingOlder, error, loadOlder, retry } =
    useActiveMessages(dialogId);
  const hidden = useHiddenMessagesStore((state) => state.hidden);
  const roster = useRosterOfVisit(dialogId, !isDirect && !loading);
  const contactNames = useContactNames(!isDirect && !loading);
  const { messages: shown, isOpening } = useShownMessages(items, me);
  const all = useMemo(() => {
    const wanted = hidden.size === 0 ? shown : shown.filter(({ id }) => !hidden.has(id));
    return wanted.map((message) =>
      withContactName(isDirect ? message : withProvenSender(message, roster), contactNames),
    );
  }, [shown, hidden, isDirect, roster, contactNames]);
  const { branchId, messages, missing, giveUp } = useBranchMessages(dialogId, all);
  const isBranch = branchId !== null;
  const boxes = useBoxes(messages);

  const [parameters] = useSearchParams();
  const isLoaded = !loading && error === null;
  const isForMessage = parameters.has('message');
  const isPlaceAwaited = useFarPlace({ me, dialogId, isLoaded, isForMessage });
  const isShown = isLoaded && !isPlaceAwaited;
  const place = { me, dialogId, branchId, isShown, composerReady };
  const listed = { items, messages, hidden, hasMore, isOpening, loadOlder };
  const { list, flow, dayChip, ...scrolling } = useListScroll(place, listed);
  const { scroll, onRowsDrawn, follows, seesNewest, targetId } = scrolling;

  // Each message that arrives has to be opened too, and is news all the same.
  const [wasOpened, setWasOpened] = useState(false);
  if (!wasOpened && isChecked && !isOpening) setWasOpened(true);
  const isReady = isChecked && wasOpened;
  const [readBranch, setReadBranch] = useState<string | null>();
  const isRead = isReady && !isOpening && missing.length === 0;
  if (isRead && readBranch !== branchId) setReadBranch(branchId);
  const isAwaited = messages.length === 0 && readBranch !== branchId;
  const [hadPlaceholders, setHadPlaceholders] = useState(loading);
  if (isAwaited && !hadPlaceholders) setHadPlaceholders(true);
  const reader = { me, isGroup: !isDirect };
  const { firstUnreadId, unreadCount } = useFirstUnread(dialogId, messages, reader, isReady);
  // Events count as unread for the server, so it hears of them too. Reported sooner, nothing would be unread.
  useSeenSync(dialogId, isShown && seesNewest && firstUnreadId !== null ? items : noMessages);

  // Whatever comes shows in each branch; what another branch ends with is no news.
  const arrival = useArrival(all.at(-1), isReady);
  const isOwnArrival = arrival?.senderId === me;
  // What waits for a connection stands below all that others have sent meanwhile. Without a word of theirs, older
  // pages may still bring one.
  const fromOthers = all.findLast(({ senderId }) => senderId !== me) ?? all[0];
  const news = useArrival(fromOthers, isReady);
  const isOwnNews = news?.senderId === me;
  const countBelow = useCountBelow(news, isOwnNews, follows, unreadCount);

  // Whoever writes wants to see what they wrote.
  useLayoutEffect(() => {
    if (arrival !== null && isOwnArrival) scroll.current?.goToEnd();
  }, [arrival, isOwnArrival, scroll]);

  /** The message of the address that the list has been to. */
  const visitedId = useRef(0);
  useEffect(() => {
    const linkedId = Number(parameters.get('message'));
    if (!isShown || !isPositiveId(linkedId)) return;
    // Each change of the address leads there again, be it a panel that opens: that leaves no folder.
    const staysInFolder = visitedId.current === linkedId;
    let isLatest = true;
    void jumpToMessage(linkedId, dialogId, { staysInFolder }).then((isThere) => {
      // The next change leads there in its place.
      if (!isLatest) return;
      if (!isThere && visitedId.current !== linkedId) {
        toast.info('Message is unavailable', 'It may have been removed.');
      }
      visitedId.current = linkedId;
    });
    return () => {
      isLatest = false;
    };
  }, [isShown, parameters, dialogId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other boxes may have moved those that are read
  useLayoutEffect(onRowsDrawn, [boxes, onRowsDrawn]);

  const gaps = useGaps(dialogId, isBranch ? noMessages : messages);
  const privateReactions = usePrivateReactions(dialogId, isDirect ? 'direct' : 'group');
  const settings = useMemo<RowSettings>(
    () => ({
      myId: me,
      isGroup: !isDirect,
      isPrivate,
      canModerate,
      isReadOnly,
      onSharedMemory,
      onBranch,
      privateReactions,
      firstUnreadId: firstUnreadId ?? 0,
      gaps,
      scroll,
      onBoxShown: onRowsDrawn,
    }),
    [
      me,
      isDirect,
      isPrivate,
      canModerate,
      isReadOnly,
      onSharedMemory,
      onBranch,
      privateReactions,
      firstUnreadId,
      gaps,
      scroll,
      onRowsDrawn,
    ],
  );
  const keys = useListKeys(
    () => scroll.current?.release(true),
    () => scroll.current?.goToEnd(),
  );

  if (loading || isPlaceAwaited) {
    return (
      // The messages come into the same element: a new one would fade in from nothing, once more.
      <div className="message-list">
        <ListSkeleton />
      </div>
    );
  }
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
        key={branchId}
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
        {...scrolling.handlers}
        onMouseDown={keepCaret}
      >
        <div ref={flow} className="message-flow">
          {missing.length > 0 && (
            <RestOfBranch
              dialogId={dialogId}
              missing={missing}
              messages={messages}
              scroll={scroll}
              onGone={giveUp}
            />
          )}
          {/* On a new device the first messages have to be opened before one knows which of them show anything. */}
          {isAwaited && missing.length === 0 && <BubblesToCome />}
          {messages.length === 0 && !isAwaited && missing.length === 0 && (
            <NoMessages
              isSaved={savedMessages}
              isDirect={isDirect}
              isFolder={isBranch}
              isReadOnly={isReadOnly}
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
        <JumpButton
          count={countBelow}
          onWheel={(event) => {
            scrolling.handlers.onWheel(event);
            list.current?.scrollBy({ top: event.deltaY });
          }}
          onJump={(isByKey) => {
            if (isByKey) keys.focusLast(list.current);
            else scroll.current?.goToEnd();
          }}
        />
      )}
      <ArticleReaderLayer />
      <ArrivalAnnouncement message={isOwnNews ? null : news} isPrivate={isPrivate} />
    </div>
  );
}
