/*
 * Draws the scrolling part of the sidebar and decides what stands in it: placeholders, a failure,
 * an empty state or the rows, with the assistant above and discovered bots below. The inbox comes
 * in ready and filtered; useSteadyInbox then keeps its order while a pointer is down, which
 * holdWhilePressed announces through holdRows. One scroller element is shared by the scroll
 * memory, the pull to refresh and the rows. Conversations and bot chats are read by two queries
 * that can fail apart, so each has its own way to try again.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { readFailure } from '@/api/readFailure';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { holdRows, useSteady } from '@/chat-list/rows/heldRows';
import type { BotInboxEntry } from '@/contract/bots';
import type { DialogSummary } from '@/contract/dialogs';
import { formatNumber, translate } from '@/i18n/translate';
import { searchForName } from '@/lib/searchText';
import { settledWithin } from '@/lib/settledWithin';
import type { InboxEntry } from '@/messaging/bots/botInbox';
import { savedMessagesSearchText } from '@/messaging/dialogs/dialogDisplay';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { ComposeIcon, MessagesSquare, SearchIcon, WifiOffIcon } from '@/ui/icons';
import { ArchivedRows } from './ArchivedRows';
import { AssistantRow } from './AssistantRow';
import { BotDiscovery, useBotDiscovery } from './BotDiscovery';
import { InboxRows } from './InboxRows';
import { type Inbox, keyOfEntry } from './inbox';
import { PullIndicator } from './PullIndicator';
import { RowPlaceholders } from './RowPlaceholders';
import { usePullToRefresh } from './usePullToRefresh';

/** A tap becomes a click after the page has heard that the finger has left: on a slow phone, a good while later. */
const CLICK_WITHIN_MS = 500;
/**
 * The scroll position is stored after a rest of this many milliseconds, and not at each scroll
 * event.
 */
const SCROLL_NOTE_MS = 160;
const PULL_PATIENCE = 10_000;

interface InboxRegionProps {
  inbox: Inbox;
  dialogsQuery: UseQueryResult<DialogSummary[]>;
  botsQuery: UseQueryResult<BotInboxEntry[]>;
  search: string;
  unreadOnly: boolean;
  isAllFolder: boolean;
  /** Names what was chosen of the list: another folder, search or filter is another one. */
  view: string;
  activeKey: string | null;
  onShowAll: () => void;
  onNewChat: () => void;
  onSearchEverywhere: () => void;
}

/** As long as the rows are held, each stays in its place and tells what is new in its conversation. */
function useSteadyInbox(inbox: Inbox, view: string): Inbox {
  const steady = useSteady(inbox, view);
  if (steady === inbox) return inbox;
  const all = [...inbox.main, ...inbox.archived];
  // Both parts go into the map, so an entry that was archived in the meantime is still found from
  // its old place.
  const now = new Map(all.map((entry) => [keyOfEntry(entry), entry]));
  // An entry that has gone from the inbox keeps its last known state until the rows are released;
  // a new one appears after that.
  const renew = (entry: InboxEntry) => now.get(keyOfEntry(entry)) ?? entry;
  return { main: steady.main.map(renew), archived: steady.archived.map(renew) };
}

/**
 * Runs at each press in the region. The hold ends with a cancelled pointer, a context menu, the
 * click after the release, or CLICK_WITHIN_MS after it if no click comes. The listeners are on the
 * window because the pointer may be released outside the list.
 */
function holdWhilePressed(): void {
  const release = holdRows();
  const released = new AbortController();
  const { signal } = released;
  // Aborting removes every listener of this press at once. The release waits for a timer because
  // the click is heard here in the capture phase, before the row gets it; moving the rows first
  // could put another one under the click.
  const end = () => {
    released.abort();
    setTimeout(release);
  };
  window.addEventListener('pointercancel', end, { signal });
  // The menu of the browser keeps the release of a right press to itself.
  window.addEventListener('contextmenu', end, { signal });
  const awaitClick = () => {
    window.addEventListener('click', end, { capture: true, signal });
    setTimeout(end, CLICK_WITHIN_MS);
  };
  window.addEventListener('pointerup', awaitClick, { signal, once: true });
}

/** Where the list was, it is again when it comes back. */
function useScrollMemory(scroller: RefObject<HTMLElement | null>): () => void {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A layout effect restores the position before the browser paints, so the list does not jump
  // from the top.
  useLayoutEffect(() => {
    const view = scroller.current;
    if (view === null) return;
    const { sidebarScrollTop, setSidebarScrollTop } = useChatUiStore.getState();
    // Without a place to return to, the page need not be measured before its first picture.
    if (sidebarScrollTop > 0) view.scrollTop = sidebarScrollTop;
    // The element is kept in view because the ref may be empty by now. The timer has to be cleared
    // first: firing later, it would find no element and store 0 over the position saved here.
    return () => {
      clearTimeout(timer.current);
      setSidebarScrollTop(view.scrollTop);
    };
  }, [scroller]);
  // Each scroll event starts the wait anew, so the store is written once the list has come to
  // rest.
  return () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      useChatUiStore.getState().setSidebarScrollTop(scroller.current?.scrollTop ?? 0);
    }, SCROLL_NOTE_MS);
  };
}

function EmptyInbox({
  search,
  unreadOnly,
  onShowAll,
  onNewChat,
  onSearchEverywhere,
}: Pick<
  InboxRegionProps,
  'search' | 'unreadOnly' | 'onShowAll' | 'onNewChat' | 'onSearchEverywhere'
>) {
  const icon = <MessagesSquare />;
  // The search is asked about first: with both a search and the unread filter, the way out that is
  // offered is the wider search, not the removal of the filter.
  if (search !== '') {
    return (
      <EmptyState
        icon={icon}
        title={translate('No matching chats')}
        description={`${translate('Try a different search.')} ${translate('To find a message, search in its conversation.')}`}
        action={
          <Button variant="subtle" leftIcon={<SearchIcon />} onClick={onSearchEverywhere}>
            {translate('Search people and groups')}
          </Button>
        }
      />
    );
  }
  if (unreadOnly) {
    return (
      <EmptyState
        icon={icon}
        title={translate('You’re all caught up')}
        description={translate('There are no unread conversations in this folder.')}
        action={
          <Button variant="subtle" onClick={onShowAll}>
            {translate('Show all chats')}
          </Button>
        }
      />
    );
  }
  return (
    <EmptyState
      icon={icon}
      title={translate('No conversations yet')}
      description={translate('Start a new conversation to begin messaging securely.')}
      action={
        <Button variant="subtle" leftIcon={<ComposeIcon />} onClick={onNewChat}>
          {translate('New conversation')}
        </Button>
      }
    />
  );
}

/** The assistant's row stands above the list, whose arrow keys know only its own rows. */
function crossToAssistant(event: KeyboardEvent): void {
  const { key, target, currentTarget } = event;
  const assistant = currentTarget.querySelector<HTMLElement>('.assistant-row > button');
  const first = currentTarget.querySelector<HTMLElement>('.inbox-rows a');
  // Down leads from the assistant to the first row, Up the other way. If the starting element does
  // not exist, from is null, equals no target, and the key is left alone.
  const [from, to] = key === 'ArrowDown' ? [assistant, first] : [first, assistant];
  // A key that a row has already handled comes here with its default prevented and must not move
  // the focus twice.
  if (event.defaultPrevented || !/^Arrow(Down|Up)$/.test(key) || target !== from) return;
  event.preventDefault();
  to?.focus();
}

/** What is there already can be read without a network, too. */
const hasFailed = (reading: UseQueryResult) =>
  reading.data === undefined ? readFailure(reading) !== null : reading.isError;

/** The part of the list that scrolls. */
export function InboxRegion({
  inbox,
  dialogsQuery,
  botsQuery,
  search,
  unreadOnly,
  isAllFolder,
  view,
  activeKey,
  onShowAll,
  onNewChat,
  onSearchEverywhere,
}: InboxRegionProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const { main, archived } = useSteadyInbox(inbox, view);
  const discovery = useBotDiscovery(search, botsQuery.data ?? [], {
    isOffered: isAllFolder,
    unreadOnly,
  });
  // The list is made of both queries, so a pull reads both again.
  const { distance, handlers } = usePullToRefresh(scroller, () =>
    settledWithin(PULL_PATIENCE, dialogsQuery.refetch(), botsQuery.refetch()),
  );
  const noteScroll = useScrollMemory(scroller);
  const [isAtTop, setAtTop] = useState(true);

  const { data: dialogs, isPending } = dialogsQuery;
  const isError = hasFailed(dialogsQuery);
  // The row is a way to a conversation that does not exist yet. It waits until the dialogs are
  // known, as it would otherwise flash up for somebody who has that conversation, and it goes once
  // one of them holds the saved messages. A search has to match its text, too.
  const showsAssistant =
    dialogs !== undefined &&
    !isError &&
    !dialogs.some(({ savedMessages }) => savedMessages) &&
    isAllFolder &&
    !unreadOnly &&
    searchForName(search)(savedMessagesSearchText());
  // Counts the archive as well, so a list with nothing but archived conversations is not called
  // empty.
  const isEmpty = main.length + archived.length === 0;
  // The assistant's row may be the one that somebody looks for.
  const hasFound = search !== '' && showsAssistant;

  // The order of the cases matters. A reading that is pending may already count as failed, and
  // then no placeholders are shown. A failure fills the region just when there is no row at all:
  // bot chats that did load stay visible although the dialogs did not.
  let content: ReactNode;
  if (isPending && !isError) {
    content = <RowPlaceholders />;
  } else if (isError && isEmpty) {
    content = (
      <EmptyState
        icon={<WifiOffIcon />}
        title={translate('Couldn’t load chats')}
        description={translate('Check your connection and try again.')}
        action={
          <Button variant="subtle" onClick={() => void dialogsQuery.refetch()}>
            {translate('Retry')}
          </Button>
        }
      />
    );
  } else if (isEmpty && !hasFound && discovery.found.length === 0 && !discovery.isSearching) {
    content = (
      <EmptyInbox
        search={search}
        unreadOnly={unreadOnly}
        onShowAll={onShowAll}
        onNewChat={onNewChat}
        onSearchEverywhere={onSearchEverywhere}
      />
    );
  } else {
    content = (
      <>
        <InboxRows label="Chats" entries={main} scroller={scroller} activeKey={activeKey} />
        {archived.length > 0 && (
          <ArchivedRows entries={archived} scroller={scroller} activeKey={activeKey} />
        )}
      </>
    );
  }
  return (
    <>
      {isSimple && (
        <h2 className="section-title flex items-center gap-2 pt-1 max-[17rem]:hidden">
          {translate('Chats')}
          <span className="font-normal">{formatNumber(main.length + Number(showsAssistant))}</span>
        </h2>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the rows in it */}
      <div
        ref={scroller}
        className="inbox-region"
        data-at-top={isAtTop || undefined}
        onScroll={({ currentTarget }) => {
          // Some browsers report a negative position while the list bounces at its upper end,
          // which still counts as the top.
          setAtTop(currentTarget.scrollTop <= 0);
          noteScroll();
        }}
        onPointerDownCapture={holdWhilePressed}
        onKeyDown={crossToAssistant}
        {...handlers}
      >
        <PullIndicator distance={distance} />
        {showsAssistant && <AssistantRow />}
        {content}
        <BotDiscovery {...discovery} />
        {hasFailed(botsQuery) && (
          <Button
            variant="ghost"
            fullWidth
            className="my-2"
            onClick={() => void botsQuery.refetch()}
          >
            {translate('Could not load bot chats. Tap to retry.')}
          </Button>
        )}
      </div>
    </>
  );
}
