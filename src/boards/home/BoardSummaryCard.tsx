/*
 * Draws one board as a tile with its progress, title, card counts, star and footer. Both the arrow
 * and the title open the board's page, while a click on the star only hands the board to `onStar`.
 * The tile keeps no state of its own: its figures are worked out from `board` on each render, so
 * they change when the caller passes a new one.
 */
import { useNavigate } from 'react-router';
import type { BoardSummary } from '@/contract/boards';
import { formatMonthDay } from '@/i18n/dates';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { IconButton } from '@/ui/controls/IconButton';
import { ProgressBar } from '@/ui/controls/ProgressBar';
import { BoardsIcon, ForwardArrowIcon, LockIcon, PeopleIcon, StarIcon } from '@/ui/icons';

interface BoardSummaryCardProps {
  board: BoardSummary;
  onStar: (board: BoardSummary) => void;
}

export function BoardSummaryCard({ board, onStar }: BoardSummaryCardProps) {
  useLanguage();
  const navigate = useNavigate();
  const { id, title, color, cards, completed, starred, role, updatedAt } = board;
  const open = () => navigate(`/chat/boards/${id}`);
  // A whole percentage from 0 to 100. No cards gives 0 outright, as 0 / 0 would be NaN. 1 of 3
  // completed gives 33, and a count of 5 completed out of 4 would be 125 and is cut to 100. The
  // bar takes this number as it is; the label divides it by 100, because percent formatting
  // multiplies by 100 again.
  const progress = cards === 0 ? 0 : Math.min(100, Math.round((completed * 100) / cards));
  // Any role other than owner, whether editor or viewer, gets the people icon and the shared
  // wording.
  const isOwn = role === 'owner';
  return (
    <article className="board-summary" data-board-color={color}>
      <div className="board-summary-preview">
        <BoardsIcon />
        <span>
          <b>{formatNumber(progress / 100, { style: 'percent' })}</b> {translate('complete')}
        </span>
        <button type="button" aria-label={translate('Open {0}', [title])} onClick={open}>
          <ForwardArrowIcon size={18} />
        </button>
      </div>
      <div className="board-summary-name">
        <button type="button" onClick={open}>
          <b>
            <bdi>{title}</bdi>
          </b>
          <small>
            {`${formatNumber(cards)} ${translate(plural(cards, 'card', 'cards'))} · ${formatNumber(completed)} ${translate('complete')}`}
          </small>
        </button>
        <IconButton
          label={translate(starred ? 'Unstar {0}' : 'Star {0}', [title])}
          size="lg"
          className={classNames(starred && 'board-starred')}
          onClick={() => onStar(board)}
        >
          <StarIcon />
        </IconButton>
      </div>
      <ProgressBar max={100} value={progress} aria-label={translate('Board progress')} />
      <footer>
        {isOwn ? <LockIcon size={14} /> : <PeopleIcon size={14} />}
        {translate(isOwn ? 'Your board' : 'Shared with you')}
        <time dateTime={updatedAt}>{formatMonthDay(updatedAt)}</time>
      </footer>
    </article>
  );
}
