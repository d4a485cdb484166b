/*
 * Puts the sidebar together: it joins conversations and bot chats into one inbox and narrows it by
 * folder, search and the unread filter. The queries and stores feed inboxOf, whose result goes to
 * InboxRegion for drawing and to the shortcuts for their targets. Search text and filter live in
 * ChatSidebar, while the chosen folder lives in a store. Dialogs open through the controls of
 * useListDialogs, which buttons, shortcuts, page events and the address all share. The address is
 * read once at the first render and cleaned afterwards.
 */
import {
  type KeyboardEvent,
  memo,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useLocation, useMatch, useNavigate } from 'react-router';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { FolderBar } from '@/chat-list/folders/FolderBar';
import { allFolder, useChatFolders } from '@/chat-list/folders/folders';
import { UnreadSummaryBanner } from '@/chat-list/unread-summary/UnreadSummaryBanner';
import { translate, useLanguage } from '@/i18n/translate';
import { onPageEvent } from '@/lib/pageEvents';
import { useBotInbox } from '@/messaging/bots/botInbox';
import { useDialogs } from '@/messaging/dialogs/dialogHooks';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { setInstallPlace } from '@/page/installPlace';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { MainNavDock } from '@/ui/controls/MainNavDock';
import { TextInput } from '@/ui/forms/TextInput';
import { ComposeIcon, SearchIcon } from '@/ui/icons';
import { DirectConnectSlot } from './DirectConnectSlot';
import { InboxRegion } from './InboxRegion';
import { inboxOf, isAllFolder, unreadTotalOf } from './inbox';
import { ListDialogs, useListDialogs } from './ListDialogs';
import { ListHeader } from './ListHeader';
import { StoriesSlot } from './StoriesSlot';
import { sectionOf } from './section';
import { showUnreadTotal } from './unreadTitle';
import { useListShortcuts } from './useListShortcuts';
import './pane.css';

/** What the address asks the list for; it goes from there once the list has taken it. */
function useAddressRequests() {
  const { pathname, search, hash } = useLocation();
  const navigate = useNavigate();
  // The initial function of useState runs for the first render alone, so the request survives when
  // the address is cleaned and the component renders again.
  const [asked] = useState(() => {
    const query = new URLSearchParams(search);
    return { isComposing: query.get('compose') === '1', contactQuery: query.get('add') ?? '' };
  });
  // An effect event sees the current address without being a dependency, so the effect below can
  // run once, at mounting.
  const clearAddress = useEffectEvent(() => {
    const query = new URLSearchParams(search);
    // A request to add somebody drops the whole query and the hash: /chat?add=mina becomes /chat.
    // A request to compose removes just itself, so /chat?compose=1&x=2 becomes /chat?x=2. Both
    // replace the history entry, or going back would lead to the request again.
    if (query.get('add')) {
      navigate(pathname, { replace: true });
    } else if (query.has('compose')) {
      query.delete('compose');
      navigate({ pathname, search: query.toString(), hash }, { replace: true });
    }
  });
  useEffect(() => clearAddress(), []);
  return asked;
}

/**
 * Names the open conversation as the rows do: "12" for /chat/12, and "bot:" with the id for a bot,
 * whose address carries its handle. The result is null while the bots are loading or when no bot
 * has that handle. Code that needs a dialog id turns the key into a number, which gives NaN for a
 * bot.
 */
function useActiveKey(): string | null {
  const bot = useMatch('/chat/bots/talk/:botHandle')?.params.botHandle;
  const dialog = useMatch('/chat/:dialogId')?.params.dialogId;
  const { data: bots } = useBotInbox();
  if (bot !== undefined) {
    const open = bots?.find(({ handle }) => handle === bot);
    return open ? `bot:${open.id}` : null;
  }
  return dialog ?? null;
}

/**
 * These stand in until data arrives. A new array at each render would make every useMemo that
 * depends on it run again.
 */
const none: never[] = [];
const onlyAll = [allFolder];

/** From the search to what it has found, past stories and folders. */
function goToFirstRow(event: KeyboardEvent): void {
  // Takes the first link or button in the region, which may be the assistant's row. Without one,
  // the key keeps its usual effect in the field.
  const row = document.querySelector<HTMLElement>('.inbox-region :is(a, button)');
  if (event.key !== 'ArrowDown' || row === null) return;
  event.preventDefault();
  row.focus();
}

/** The list of conversations, and the way to everything else. */
export const ChatSidebar = memo(function ChatSidebar() {
  const language = useLanguage();
  const section = sectionOf(useLocation().pathname);
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const dialogsQuery = useDialogs();
  const botsQuery = useBotInbox();
  const dialogs = dialogsQuery.data ?? none;
  const bots = botsQuery.data ?? none;
  const folders = useChatFolders().data ?? onlyAll;
  const archived = useChatPrefsStore((state) => state.archived);
  const muted = useChatPrefsStore((state) => state.muted);
  const activeFolderId = useChatUiStore((state) => state.activeFolderId);
  const { setActiveFolderId } = useChatUiStore.getState();
  const [search, setSearch] = useState('');
  const [unreadOnly, setUnreadOnly] = useState(false);
  const { isComposing, contactQuery } = useAddressRequests();
  const { openDialogs, controls } = useListDialogs({
    newChat: isComposing,
    contacts: contactQuery !== '',
  });
  const activeKey = useActiveKey();
  const searchField = useRef<HTMLInputElement>(null);

  // A stored folder that no longer exists falls back to the first one.
  const folder = folders.find(({ id }) => id === activeFolderId) ?? folders[0];
  const inbox = useMemo(
    () => inboxOf(dialogs, bots, archived, { folder, search, unreadOnly }),
    [dialogs, bots, archived, folder, search, unreadOnly],
  );

  // Who has searched here in vain and found it elsewhere comes back to the list, and not to "No matching chats".
  const [openedKey, setOpenedKey] = useState(activeKey);
  // Setting state while rendering makes React render again at once, before the children show the
  // old state. The condition is needed to end this: after setOpenedKey both keys are equal. The
  // search is cleared just when a conversation was opened and the inbox is empty, so a search with
  // results stays.
  if (openedKey !== activeKey) {
    setOpenedKey(activeKey);
    if (activeKey !== null && inbox.main.length + inbox.archived.length === 0) setSearch('');
  }

  const unreadTotal = useMemo(
    () => unreadTotalOf(dialogs, bots, [muted, archived]),
    [dialogs, bots, muted, archived],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: another language writes the title anew
  useLayoutEffect(() => showUnreadTotal(unreadTotal), [unreadTotal, language]);

  // The shortcuts that go by number count the rows above the archive, in the order of the inbox.
  useListShortcuts({
    entries: inbox.main,
    onSearch: controls.search.open,
    onHelp: controls.help.open,
  });
  useEffect(() => {
    // One abort removes both listeners, when the sidebar goes or the controls change.
    const mounted = new AbortController();
    onPageEvent('osmire:open-new-chat', controls.newChat.open, mounted.signal);
    onPageEvent('osmire:open-global-search', controls.search.open, mounted.signal);
    return () => mounted.abort();
  }, [controls]);

  // Unread counts of 3, 0 and 2 give 5 messages in 2 conversations. Archived bots are left out of
  // both.
  const botUnread = useMemo(() => {
    const counts = bots.filter((bot) => !bot.archived).map(({ unreadCount }) => unreadCount);
    return {
      messages: counts.reduce((sum, count) => sum + count, 0),
      conversations: counts.filter((count) => count > 0).length,
    };
  }, [bots]);

  return (
    <>
      <ListHeader
        section={section}
        onOpenContacts={controls.contacts.open}
        onOpenDirectConnect={controls.direct.open}
      />
      <search className="px-3.5 pb-2">
        <TextInput
          ref={searchField}
          type="search"
          dir="auto"
          aria-label={translate('Search chats and bots')}
          placeholder={translate('Search chats and bots')}
          maxLength={64}
          autoComplete="off"
          spellCheck={false}
          leftIcon={<SearchIcon size={18} />}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
          onKeyDown={goToFirstRow}
        />
      </search>
      <StoriesSlot isListReady={!dialogsQuery.isPending} />
      <DirectConnectSlot onOpen={controls.direct.open} />
      <FolderBar
        folders={folders}
        dialogs={dialogs}
        activeId={activeFolderId}
        onSelect={setActiveFolderId}
        onManage={controls.folders.open}
        unreadOnly={unreadOnly}
        onUnreadOnlyChange={setUnreadOnly}
        botUnread={botUnread}
      />
      <UnreadSummaryBanner openDialogId={Number(activeKey) || null} />
      <div className="inbox">
        <InboxRegion
          inbox={inbox}
          dialogsQuery={dialogsQuery}
          botsQuery={botsQuery}
          search={search}
          unreadOnly={unreadOnly}
          isAllFolder={isAllFolder(folder)}
          view={`${folder?.id} ${unreadOnly} ${search}`}
          activeKey={activeKey}
          onShowAll={() => setUnreadOnly(false)}
          onNewChat={controls.newChat.open}
          onSearchEverywhere={controls.searchFurther.open}
        />
        <button
          type="button"
          className="new-chat-button"
          aria-label={isSimple ? undefined : translate('New conversation')}
          title={translate('New conversation')}
          onClick={controls.newChat.open}
        >
          <ComposeIcon size={22} />
          {isSimple && <span>{translate('New chat')}</span>}
        </button>
      </div>
      {activeKey === null && <div ref={setInstallPlace} className="install-place" />}
      <MainNavDock active={section} />
      <ListDialogs
        openDialogs={openDialogs}
        controls={controls}
        contactQuery={contactQuery}
        searchQuery={openDialogs.searchFurther ? search.trim() : ''}
      />
    </>
  );
});
