/*
 * Offers the person's own boards for sharing, narrowed by a search, and reports the choice through
 * `onChoose`. It depends on two reads: `own` supplies the candidates and `linked` tells which of
 * them are in the conversation already. `list` goes through the possible states in a fixed order,
 * from loading and failures to an empty result and the rows. The search field stands outside it
 * and so stays in place throughout.
 */
import { useState } from 'react';
import { readFailure } from '@/api/readFailure';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { searchFor } from '@/lib/searchText';
import { Button } from '@/ui/controls/Button';
import { BoardsIcon, SendIcon } from '@/ui/icons';
import { SearchInput } from '@/ui/search/SearchInput';
import { accessUnknown, type useChatBoards } from './useChatBoards';

interface OwnBoardsProps {
  boards: ReturnType<typeof useChatBoards>;
  onChoose: (boardId: string) => void;
  onCreate: () => void;
}

/** The boards that somebody may bring into the conversation: their own. */
export function OwnBoards({ boards, onChoose, onCreate }: OwnBoardsProps) {
  useLanguage();
  const [search, setSearch] = useState('');
  const { own, linked, isBusy } = boards;

  function list() {
    if (own.isLoading || linked.isLoading) {
      return <p role="status">{translate('Loading boards…')}</p>;
    }
    // Asked before the own boards are looked at: when the linked boards could not be read, nothing
    // is offered, even if the person's own boards have arrived.
    if (readFailure(linked)) return <p role="alert">{translate(accessUnknown)}</p>;
    const isWanted = searchFor(search);
    // The optional chaining skips the filter too when there is no data. So `undefined` means that
    // the boards are not known, and an empty array that none fits; the two cases below rely on
    // this difference.
    const offered = own.data?.boards.filter(
      ({ role, archived, title }) => role === 'owner' && !archived && isWanted(title),
    );
    if (offered === undefined) {
      return (
        <Button variant="subtle" onClick={() => own.refetch()}>
          {translate('Could not load boards. Retry')}
        </Button>
      );
    }
    if (offered.length === 0) {
      return (
        <div className="chat-boards-none">
          <p>
            {search
              ? translate('No boards match that search.')
              : translate('You have no boards to share yet.')}
          </p>
          <Button variant="subtle" onClick={onCreate}>
            {translate('Create one now')}
          </Button>
        </div>
      );
    }
    // A board that is linked already keeps its row and can be chosen again; only its small line
    // differs.
    return (
      <ul>
        {offered.map(({ id, title, color, cards, completed }) => (
          <li key={id} data-board-color={color}>
            <button
              type="button"
              className="list-row"
              disabled={isBusy}
              onClick={() => onChoose(id)}
            >
              <span className="board-tile">
                <BoardsIcon />
              </span>
              <span>
                <b>
                  <bdi>{title}</bdi>
                </b>
                <small>
                  {linked.data?.boards.some((board) => board.id === id)
                    ? translate('Already in this chat · send board card')
                    : translate(
                        plural(cards, '{0} task · {1} complete', '{0} tasks · {1} complete'),
                        [cards, completed],
                      )}
                </small>
              </span>
              <SendIcon size={18} />
            </button>
          </li>
        ))}
      </ul>
    );
  }

  return (
    <>
      <SearchInput
        type="search"
        aria-label={translate('Find your boards')}
        placeholder={translate('Find your boards…')}
        value={search}
        onType={setSearch}
      />
      {list()}
    </>
  );
}
