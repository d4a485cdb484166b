/*
 * Reads one board by its id through the query cache and draws it as a link with title, small lane
 * picture, progress and counts. The same markup serves while the board is loading: fallbacks then
 * give a violet card with empty lanes and zero tasks. A refusal, or a failure before anything is
 * known, puts a notice in place of the link.
 */
import './boardCard.css';
import './boardColors.css';
import { useQuery } from '@tanstack/react-query';
import { Link } from 'react-router';
import { isApiError } from '@/api/errors';
import type { Board } from '@/contract/boards';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { ProgressBar } from '@/ui/controls/ProgressBar';
import { BoardsIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { chatBoardQuery } from './chatBoardQueries';

/**
 * Limits of the picture: a board whose first three lists hold 7, 2 and 0 open cards is drawn as 3,
 * 2 and 0, and a fourth list is left out.
 */
const LANES = 3;
const CARDS_IN_LANE = 3;

/** How many cards each lane of the small picture shows. */
function sketchLanes(board: Board | undefined): number[] {
  if (board === undefined) return Array(LANES).fill(0);
  return board.lists
    .filter(({ archived }) => !archived)
    .slice(0, LANES)
    .map(({ id }) => board.cards.filter((card) => !card.archived && card.listId === id).length)
    .map((count) => Math.min(count, CARDS_IN_LANE));
}

/**
 * These two answers count even against a board that is in the cache already. Other errors matter
 * only while there is no board to show.
 */
const isRefused = (error: unknown) => isApiError(error) && [403, 404].includes(error.status);

/** The board that a message brings into a conversation, as it is now. */
export function ChatBoardCard({ boardId }: { boardId: string }) {
  useLanguage();
  const { data, error } = useQuery(chatBoardQuery(boardId));
  const board = data?.board;
  // A line that breaks for a moment takes no board away that is known already.
  if (isRefused(error) || (error && !board)) {
    return (
      <div className="chat-card chat-card-gone">
        <BoardsIcon size={20} />
        <p>
          <b>{translate('Board unavailable')}</b>
          <br />
          {isRefused(error)
            ? translate('This board is no longer shared with this conversation.')
            : translate('Check your connection and try again.')}
        </p>
      </div>
    );
  }
  const open = board?.cards.filter(({ archived }) => !archived) ?? [];
  const done = open.filter(({ completed }) => completed).length;
  // Without the check, a board with no open cards would give 0 / 0, which is NaN. One done card of
  // three gives 33.
  const progress = open.length > 0 ? Math.round((done / open.length) * 100) : 0;
  return (
    <Link
      to={`/chat/boards/${boardId}`}
      className="chat-card shared-board"
      data-board-color={board?.color ?? 'violet'}
    >
      <span>{translate('Shared board')}</span>
      <b dir="auto">{board?.title ?? translate('Opening board…')}</b>
      {board?.description && <p dir="auto">{isolateNumbers(board.description)}</p>}
      <span className="board-lanes" aria-hidden="true">
        {sketchLanes(board).map((cards, lane) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a picture, nothing in it has a life of its own
          <i key={lane}>
            {Array.from({ length: cards }, (_, card) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: as above
              <i key={card} />
            ))}
          </i>
        ))}
      </span>
      <ProgressBar max={100} value={progress} aria-hidden="true" />
      <span>
        {translate(plural(open.length, '{0} task · {1} done', '{0} tasks · {1} done'), [
          open.length,
          done,
        ])}
      </span>
      <span className="shared-board-open">
        {board?.role === 'viewer' ? translate('View board') : translate('Open board')}
      </span>
    </Link>
  );
}
