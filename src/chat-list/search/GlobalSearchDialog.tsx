/*
 * Shows a dialog with one search field and up to four sections of results: conversations, public
 * rooms, people and bots. What is typed goes through useTypedSearch to findEverything, which asks
 * four directories at once and merges their answers into one Found. Pressing a row either leaves
 * for a conversation or joins a room first, and both ways share one disabled flag, so that a
 * second press cannot start while the first is under way. The keyboard works on the same lists:
 * Enter opens a first result that needs no joining, and the arrow keys move the focus through the
 * rows.
 */
import { type ReactNode, useState } from 'react';
import { describeError } from '@/api/errors';
import { listedDialog, listedDialogs } from '@/api/listedDialog';
import { BotResultRow } from '@/chat-list/new-conversation/BotResultRow';
import { useOpenFromDialog } from '@/chat-list/new-conversation/useOpenFromDialog';
import { useOpening } from '@/chat-list/new-conversation/useOpening';
import type { JoinAnswer } from '@/contract/dialogs';
import type { DialogSearchHit, PublicRoomHit } from '@/contract/search';
import type { UserSearchHit } from '@/contract/users';
import { text } from '@/i18n/text';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { searchForName, typedUsername } from '@/lib/searchText';
import { dialogChanged } from '@/messaging/api/dialogChanged';
import { joinDialog, searchPublicRooms } from '@/messaging/api/dialogs';
import { joinChannel } from '@/messaging/api/groups';
import { searchDialogDirectory, searchUserDirectory } from '@/messaging/api/searchApi';
import { botPath } from '@/messaging/bots/botInbox';
import { type BotDirectoryEntry, searchBotDirectory } from '@/messaging/bots/botInboxApi';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { mayBePlain } from '@/messaging/guards/placement';
import { Avatar } from '@/ui/controls/Avatar';
import { Badge } from '@/ui/controls/Badge';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { ChatIcon, HashIcon, PeopleIcon, PersonIcon, XIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { Handle, PersonRow, ResultRow } from '@/ui/search/ResultRow';
import { SearchInput } from '@/ui/search/SearchInput';
import { failureOf, listOf, useTypedSearch } from '@/ui/search/useTypedSearch';
import { moveThroughRows } from './moveThroughRows';
import './results.css';

interface GlobalSearchDialogProps {
  open: boolean;
  onClose: () => void;
  /** What has been typed before it opened. */
  initialQuery?: string;
}

/**
 * The failure can stand beside filled lists, since one directory may fail while the others answer.
 */
interface Found {
  dialogs: DialogSearchHit[];
  rooms: PublicRoomHit[];
  people: UserSearchHit[];
  bots: BotDirectoryEntry[];
  failure?: unknown;
}

/**
 * One constant object, so that the search gets the same empty value with every render.
 */
const nothing: Found = { dialogs: [], rooms: [], people: [], bots: [] };

/** The conversations that this device knows: without a connection, nobody else can be asked. */
function findListed(query: string): DialogSearchHit[] {
  const isWanted = searchForName(typedUsername(query));
  // Name and username are matched as one text with a line break between them. A dialog without a
  // type counts as direct, and the participant key is left out altogether when there is none.
  return listedDialogs()
    .filter((dialog) =>
      isWanted(`${getDialogDisplayInfo(dialog).name}\n${dialog.participant?.username ?? ''}`),
    )
    .map(({ dialogId, type = 'direct', participant }) => ({
      dialogId,
      type,
      ...(participant && { participant }),
    }));
}

async function findEverything(query: string, signal: AbortSignal): Promise<Found> {
  // With allSettled, a directory that fails does not take the answers of the other three with it.
  const [dialogs, people, rooms, bots] = await Promise.allSettled([
    searchDialogDirectory(query, signal),
    searchUserDirectory(query, signal),
    searchPublicRooms(query, signal),
    searchBotDirectory(query, signal),
  ]);
  // Only a rejected request falls back to the listed dialogs. An answer without hits stays empty.
  const conversations = dialogs.status === 'rejected' ? findListed(query) : listOf(dialogs);
  // Compares room ids with dialog ids: if conversation 12 is among the hits, room 12 is dropped
  // from the public rooms, and so is any room that the user is already a member of.
  const isShown = (id: number) => conversations.some(({ dialogId }) => dialogId === id);
  return {
    dialogs: conversations,
    // A public channel is found among the conversations, too.
    rooms: listOf(rooms).filter(({ id, isMember }) => !isMember && !isShown(id)),
    people: listOf(people),
    bots: listOf(bots),
    failure: failureOf(dialogs, people, rooms, bots),
  };
}

/**
 * Stands in where a row has no picture of its own. Every type other than a channel gets the people
 * icon.
 */
function TypeTile({ type }: { type: DialogSearchHit['type'] }) {
  const Icon = type === 'channel' ? HashIcon : PeopleIcon;
  return (
    <span className="type-tile">
      <Icon size={18} />
    </span>
  );
}

/**
 * Without rows there is no heading either, so the dialog can render all four sections
 * unconditionally.
 */
function Section({ title, rows }: { title: string; rows: ReactNode[] }) {
  if (rows.length === 0) return null;
  return (
    <section aria-label={title}>
      <h2 className="result-title">{title}</h2>
      {rows}
    </section>
  );
}

/**
 * The rows take out the hit and spread the rest into ResultRow, so whatever is added here besides
 * the hit reaches ResultRow as a prop.
 */
interface HitProps<Hit> {
  hit: Hit;
  disabled: boolean;
  onPress: () => void;
}

/**
 * A public username takes the detail line before the last message does, so a conversation with
 * such a name never shows message text here.
 */
function ConversationHit({ hit, ...row }: HitProps<DialogSearchHit>) {
  const { dialogId, type, title, participant, publicUsername, discoverable, lastMessage } = hit;
  // May be missing for a hit that the list does not hold. The name then comes from the hit alone,
  // and its last message is shown as it came.
  const known = listedDialog(dialogId);
  const name = title || (known && getDialogDisplayInfo(known).name) || participant?.username || '';
  // What is encrypted, the server cannot have read: words that it shows there are its own.
  const isGenuine = !known?.lastMessage || mayBePlain(known.type, known.lastMessage.createdAt);
  return (
    <ResultRow
      {...row}
      picture={
        participant ? (
          <Avatar src={participant.avatarUrl} name={name} size={36} isNamedBeside />
        ) : (
          <TypeTile type={type} />
        )
      }
      name={name}
      // The assistant is a conversation with oneself.
      role={known?.savedMessages ? null : participant?.platformRole}
      end={<ChatIcon size={18} />}
    >
      {publicUsername ? (
        <span className="result-detail">
          <Handle name={publicUsername} />
          {discoverable && ` · ${translate('Public channel')}`}
        </span>
      ) : (
        lastMessage &&
        isGenuine && (
          <span dir="auto" className="result-detail">
            {lastMessage}
          </span>
        )
      )}
    </ResultRow>
  );
}

function memberCountText({ type, memberCount }: PublicRoomHit): string {
  // The formatted text fills the placeholder, while the plural form is chosen by the raw number.
  const count = [formatNumber(memberCount)];
  if (type === 'channel') {
    return translate(plural(memberCount, '{0} subscriber', '{0} subscribers'), count);
  }
  return translate(plural(memberCount, '{0} member', '{0} members'), count);
}

/**
 * A pending request outranks the policy: a room that needs approval reads “Pending” rather than
 * “Request” once it has been asked.
 */
function joinLabel({ joinPending, joinPolicy }: PublicRoomHit): string {
  if (joinPending) return translate('Pending');
  if (joinPolicy === 'closed') return translate('Closed');
  return joinPolicy === 'approval' ? translate('Request') : translate('Join');
}

function RoomHit({ hit, ...row }: HitProps<PublicRoomHit>) {
  const { type, title, avatarUrl, publicUsername } = hit;
  return (
    <ResultRow
      {...row}
      picture={
        avatarUrl ? (
          <Avatar src={avatarUrl} name={title} size={36} isNamedBeside />
        ) : (
          <TypeTile type={type} />
        )
      }
      name={title}
      end={<Badge className="join-badge">{joinLabel(hit)}</Badge>}
    >
      <span className="result-detail">
        {publicUsername && (
          <>
            <Handle name={publicUsername} />
            {' · '}
          </>
        )}
        {memberCountText(hit)}
      </span>
    </ResultRow>
  );
}

function SearchOverlay({ open, onClose, initialQuery = '' }: GlobalSearchDialogProps) {
  useLanguage();
  // The initial query is read on mounting only. A later change of the prop does not touch what has
  // been typed.
  const [typed, setTyped] = useState(initialQuery);
  const [isJoining, setJoining] = useState(false);
  const { leaveFor, openPerson, openingId } = useOpenFromDialog(open, onClose);
  // While closed, it searches for an empty text, whatever the field still holds.
  const search = useTypedSearch(open ? typed : '', nothing, findEverything, 220);
  const { dialogs, rooms, people, bots } = search.found;
  // Covers both slow ways out of the dialog, joining and opening a person. It disables the rows of
  // all sections and also stops Enter.
  const disabled = isJoining || openingId !== null;
  const isEmpty = dialogs.length + rooms.length + people.length + bots.length === 0;
  const label = translate('Search people, bots and conversations');

  // Runs toJoin and acts on its answer. A pending one shows ifPending in a toast and closes the
  // dialog, and any other leads into the conversation. The failure text is what attempt is given
  // for the case that something in between throws.
  async function join(failure: string, toJoin: () => Promise<JoinAnswer>, ifPending: string) {
    // Set before the first await, so the rows are disabled while the request is on its way.
    setJoining(true);
    await attempt(failure, async () => {
      const { pending, dialogId } = await toJoin();
      if (pending) {
        toast.success('Request sent', ifPending);
        onClose();
      } else {
        // Awaited before leaving, so the chat route opens only when this has finished. If it
        // rejects, the dialog does not navigate.
        await dialogChanged(dialogId);
        leaveFor(`/chat/${dialogId}`);
      }
    });
    // Comes after the awaited attempt, so the rows stay disabled until the answer has been dealt
    // with.
    setJoining(false);
  }

  // A discoverable hit is a channel that has to be joined before its chat can open, so it takes
  // the way through join. All others are left for directly.
  function openConversation({ dialogId, discoverable }: DialogSearchHit) {
    if (!discoverable) leaveFor(`/chat/${dialogId}`);
    else {
      void join(
        text('Could not open conversation'),
        () => joinChannel(dialogId),
        translate('A channel administrator will review it.'),
      );
    }
  }

  function joinRoom({ id, title, joinPending }: PublicRoomHit) {
    // A room that has already been asked gets no second request.
    if (joinPending) return;
    void join(
      text('Could not open that room'),
      () => joinDialog(id),
      translate('An administrator of {0} will review it.', [title]),
    );
  }

  /** What stands first, unless that means to join something. */
  function openFirst() {
    // Only the first entries matter, in the order of the sections. A discoverable conversation at
    // the top makes Enter do nothing, even if a person is found below it. A person opens only
    // without conversations and rooms, because rooms stand above people and pressing one would
    // join it.
    const [conversation] = dialogs;
    const [person] = people;
    // While a search is running, the first row may still change, so Enter waits for the result.
    if (disabled || search.isSearching) return;
    if (conversation) {
      if (!conversation.discoverable) openConversation(conversation);
    } else if (person && rooms.length === 0) void openPerson(person);
  }

  // The order of the checks decides what is said. If the rooms fail but one person is found, the
  // row is shown and the failure stays unmentioned. Only with nothing at all found does the
  // failure come before “No results”. Null leaves the status paragraph empty, which its class then
  // hides.
  function hint(): string | null {
    if (!search.isLongEnough) return translate('Type at least two characters to search.');
    if (!isEmpty || search.isSearching) return null;
    if (search.found.failure) return describeError(search.found.failure);
    return translate('No results for “{0}”.', [search.query]);
  }

  // The arrow key handler sits on the element around both field and results, because
  // moveThroughRows looks for its stops inside the element it is attached to. Disabled rows are
  // not among them.
  return (
    <Modal open={open} onClose={onClose} placement="top" size="lg" bare ariaLabel={label}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the field and the rows in it */}
      <div className="search-all" onKeyDown={moveThroughRows}>
        <SearchInput
          autoFocus
          value={typed}
          maxLength={64}
          placeholder={translate('Search people, bots and conversations…')}
          aria-label={label}
          rightSlot={
            <>
              {search.isSearching && <Spinner className="me-3 shrink-0" />}
              <kbd className="max-sm:hidden">esc</kbd>
              <IconButton label={translate('Close')} className="sm:hidden" onClick={onClose}>
                <XIcon />
              </IconButton>
            </>
          }
          onType={setTyped}
          onKeyDown={(event) => {
            // Other keys pass on to the surrounding element, which handles the arrows.
            if (event.key !== 'Enter') return;
            // The same key would press the button that gets the focus back.
            event.preventDefault();
            openFirst();
          }}
        />
        <div className="search-results">
          <p role="status" className="empty:hidden px-2.5 py-6 text-center text-muted">
            {hint()}
          </p>
          <Section
            title={translate('Conversations')}
            rows={dialogs.map((hit) => (
              <ConversationHit
                key={hit.dialogId}
                hit={hit}
                disabled={disabled}
                onPress={() => openConversation(hit)}
              />
            ))}
          />
          <Section
            title={translate('Public groups and channels')}
            rows={rooms.map((hit) => (
              <RoomHit key={hit.id} hit={hit} disabled={disabled} onPress={() => joinRoom(hit)} />
            ))}
          />
          <Section
            title={translate('People')}
            rows={people.map((person) => (
              <PersonRow
                key={person.id}
                person={person}
                disabled={disabled}
                end={openingId === person.id ? <Spinner /> : <PersonIcon size={18} />}
                onPress={() => openPerson(person)}
              />
            ))}
          />
          <Section
            title={translate('Bots')}
            rows={bots.map((bot) => (
              <BotResultRow
                key={bot.id}
                bot={bot}
                disabled={disabled}
                onSelect={() => leaveFor(botPath(bot.handle))}
              />
            ))}
          />
        </div>
      </div>
    </Modal>
  );
}

/** Looks everywhere at once: in conversations, public rooms, people and bots. */
export function GlobalSearchDialog(props: GlobalSearchDialogProps) {
  // A new key makes React mount a new overlay, which starts again from initialQuery and with no
  // join under way.
  return <SearchOverlay key={useOpening(props.open)} {...props} />;
}
