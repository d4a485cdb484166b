/*
 * Offers the ways to start a conversation: the assistant, tiles for groups, channels and contacts,
 * and one search over people and bots. Typed text goes through the search hook to both lookups,
 * whose results come back together and are shown as rows. Choosing a person, a bot or the
 * assistant ends in leaveFor, which closes the dialog and navigates, whereas a tile closes it and
 * calls the parent's handler. While a person or the assistant is being opened, a shared busy state
 * blocks the other rows.
 */
import { useState } from 'react';
import { sharePersonalLink } from '@/account/personalLink';
import { describeError } from '@/api/errors';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { moveThroughRows } from '@/chat-list/search/moveThroughRows';
import type { UserSearchHit } from '@/contract/users';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { dialogListChanged } from '@/messaging/api/dialogChanged';
import { createSavedMessages } from '@/messaging/api/dialogs';
import { searchUsers } from '@/messaging/api/people';
import { botPath } from '@/messaging/bots/botInbox';
import { type BotDirectoryEntry, searchBotDirectory } from '@/messaging/bots/botInboxApi';
import { assistantName, assistantSubtitle } from '@/messaging/dialogs/dialogDisplay';
import { useAuthStore } from '@/session/authStore';
import { classNames } from '@/ui/classNames';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Spinner } from '@/ui/controls/Spinner';
import {
  AiIcon,
  ChannelIcon,
  ChevronEndIcon,
  ContactIcon,
  type IconComponent,
  PeopleIcon,
  ShareIcon,
} from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { Modal } from '@/ui/overlays/Modal';
import { PersonRow } from '@/ui/search/ResultRow';
import { SearchInput } from '@/ui/search/SearchInput';
import { failureOf, listOf, useTypedSearch } from '@/ui/search/useTypedSearch';
import { BotResultRow } from './BotResultRow';
import { useOpenFromDialog } from './useOpenFromDialog';
import { useOpening } from './useOpening';
import './newConversation.css';

/**
 * The three handlers are optional, and a tile without its handler is not shown.
 */
interface NewChatDialogProps {
  open: boolean;
  onClose: () => void;
  onNewGroup?: () => void;
  onNewChannel?: () => void;
  onOpenContacts?: () => void;
}

/**
 * A failure can stand beside results, since one of the two lookups may succeed while the other
 * fails.
 */
interface Found {
  people: UserSearchHit[];
  bots: BotDirectoryEntry[];
  failure?: unknown;
}

/**
 * The result to begin with, before any search has answered. One constant keeps it the same object
 * on every render.
 */
const nobody: Found = { people: [], bots: [] };

/**
 * The signal goes to both lookups, so aborting one search covers the two requests.
 */
async function findPeopleAndBots(query: string, signal: AbortSignal): Promise<Found> {
  // allSettled waits for both and does not reject, where Promise.all would lose the bots if the
  // search for people failed. If people fail and two bots are found, the two bots are listed and
  // no error is shown.
  const [people, bots] = await Promise.allSettled([
    searchUsers(query, signal),
    searchBotDirectory(query, signal),
  ]);
  return { people: listOf(people), bots: listOf(bots), failure: failureOf(people, bots) };
}

interface Tile {
  Icon: IconComponent;
  label: string;
  /**
   * Undefined is allowed here so that the list can be written out in full and filtered afterwards.
   */
  onSelect: (() => void) | undefined;
}

function NewChatSheet({
  open,
  onClose,
  onNewGroup,
  onNewChannel,
  onOpenContacts,
}: NewChatDialogProps) {
  useLanguage();
  const isSimple = useEasyModeStore((state) => state.enabled);
  // Needed for the invitation link, and empty when there is no user.
  const username = useAuthStore(({ user }) => user?.username ?? '');
  const [typed, setTyped] = useState('');
  const [isAssistantOpening, setAssistantOpening] = useState(false);
  const { leaveFor, openPerson, openingId } = useOpenFromDialog(open, onClose);
  // A closed dialog searches for nothing, even though the typed text stays in state until the next
  // opening remounts the sheet.
  const search = useTypedSearch(open ? typed : '', nobody, findPeopleAndBots);
  const { people, bots, failure } = search.found;
  // Covers both slow ways out, a person's chat and the assistant. It disables the assistant button
  // and the result rows, and it stops Enter in the search field.
  const isBusy = openingId !== null || isAssistantOpening;

  // The conversation is created first, because its id is needed for the path, and the list is
  // refreshed before the chat opens. If the dialog was closed in the meantime, leaveFor does
  // nothing.
  async function openAssistant() {
    setAssistantOpening(true);
    await attempt(text('Could not open Osmire Assistant.'), async () => {
      const { dialogId } = await createSavedMessages();
      await dialogListChanged();
      leaveFor(`/chat/${dialogId}`);
    });
    // Comes after the attempt, so the button's spinner lasts for the whole of creating, refreshing
    // and leaving.
    setAssistantOpening(false);
  }

  // Enter in the search field opens the topmost result. People come before bots, as on screen:
  // with one person and three bots it opens the person, with no person the first bot, and with
  // neither it does nothing.
  function openFirst() {
    const [person] = people;
    const [bot] = bots;
    // During a search the rows are hidden behind a spinner, so Enter would open something the user
    // cannot see.
    if (isBusy || search.isSearching) return;
    // Not awaited: openPerson keeps track of its own progress through openingId, which puts the
    // spinner in that person's row.
    if (person) void openPerson(person);
    else if (bot) leaveFor(botPath(bot.handle));
  }

  // Labels are translated where the button is drawn. The untranslated label serves as the React
  // key, so it has to be unique among the tiles.
  const tiles: Tile[] = [
    { Icon: PeopleIcon, label: text('New group'), onSelect: onNewGroup },
    { Icon: ChannelIcon, label: text('New channel'), onSelect: onNewChannel },
    { Icon: ContactIcon, label: text('Contacts'), onSelect: onOpenContacts },
  ].filter(({ onSelect }) => onSelect !== undefined);

  // Shared by two empty states, the one before a search and the one without matches.
  const invite = (
    <Button variant="subtle" leftIcon={<ShareIcon />} onClick={() => sharePersonalLink(username)}>
      {translate('Invite a friend')}
    </Button>
  );
  const assistantIcon = isAssistantOpening ? <Spinner size={22} /> : <AiIcon size={22} />;
  // The order of cases in the results matters. A running search comes first, then text that is too
  // short, then a failure with both lists empty, and only then "No matches", which would be untrue
  // if a lookup had failed.
  return (
    <Modal
      open={open}
      onClose={onClose}
      size="sm"
      title={isSimple ? translate('New chat') : translate('New conversation')}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the field and the rows in it */}
      <div className="grid grid-cols-1 gap-3" onKeyDown={moveThroughRows}>
        <div className={classNames('start-tiles', isSimple && 'start-tiles-simple')}>
          <button
            type="button"
            className={isSimple ? 'start-tile control' : 'start-assistant control'}
            disabled={isBusy}
            onClick={openAssistant}
          >
            <span className="start-assistant-icon">{assistantIcon}</span>
            <span className={classNames('result-text', isSimple && 'justify-items-center')}>
              <span className="font-semibold">{assistantName()}</span>
              {!isSimple && <span className="result-detail">{assistantSubtitle()}</span>}
            </span>
            {!isSimple && <ChevronEndIcon size={18} className="result-end" />}
          </button>
          {tiles.map(({ Icon, label, onSelect }) => (
            <button
              key={label}
              type="button"
              className="start-tile control"
              onClick={() => {
                // The dialog closes before the parent's handler runs, so whatever that opens comes
                // after the closing.
                onClose();
                onSelect?.();
              }}
            >
              <Icon size={22} className="text-accent-ink" />
              {translate(label)}
            </button>
          ))}
        </div>
        <SearchInput
          autoFocus
          value={typed}
          maxLength={64}
          placeholder={translate('Search people and bots')}
          onType={setTyped}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return;
            // The same key would press the button that gets the focus back.
            event.preventDefault();
            openFirst();
          }}
        />
        <div className="start-results">
          {search.isSearching ? (
            <Spinner className="mx-auto my-8" size={24} />
          ) : !search.isLongEnough ? (
            <EmptyState
              title={translate('Find people and bots')}
              description={translate('Search by name or @username to start a conversation.')}
              action={invite}
            />
          ) : people.length + bots.length === 0 && failure ? (
            <p role="status" className="py-8 text-center text-muted">
              {describeError(failure)}
            </p>
          ) : people.length + bots.length === 0 ? (
            <EmptyState
              title={translate('No matches')}
              description={translate('No people or bots found for “{0}”.', [search.query])}
              action={invite}
            />
          ) : (
            <>
              {people.map((person) => (
                <PersonRow
                  key={person.id}
                  person={person}
                  size={42}
                  disabled={isBusy}
                  end={openingId === person.id && <Spinner />}
                  onPress={() => openPerson(person)}
                />
              ))}
              {bots.length > 0 && <h3 className="result-title">{translate('Bots')}</h3>}
              {bots.map((bot) => (
                <BotResultRow
                  key={bot.id}
                  bot={bot}
                  disabled={isBusy}
                  onSelect={() => leaveFor(botPath(bot.handle))}
                />
              ))}
            </>
          )}
        </div>
      </div>
    </Modal>
  );
}

/** Where every new conversation begins: with a person, a bot, the assistant or many people. */
export function NewChatDialog(props: NewChatDialogProps) {
  // A new key on each opening discards the typed text and the busy state of the last one, while
  // closing keeps the key and so the content.
  return <NewChatSheet key={useOpening(props.open)} {...props} />;
}
