/*
 * Sums up the shown part of a board in one line: how many cards and lists there are, how many
 * cards are complete, and a bar for the share. The counts come from the caller and are only
 * formatted here.
 */
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { ProgressBar } from '@/ui/controls/ProgressBar';
import { BoardsIcon } from '@/ui/icons';

interface BoardFooterProps {
  cards: number;
  completed: number;
  lists: number;
  editable: boolean;
}

export function BoardFooter({ cards, completed, lists, editable }: BoardFooterProps) {
  useLanguage();
  // In whole percent, so 2 of 3 cards give 67. A board without cards would divide zero by zero,
  // and gets 0 instead.
  const progress = cards > 0 ? Math.round((completed * 100) / cards) : 0;
  return (
    <footer className="board-foot">
      <span className="board-foot-more">
        <BoardsIcon size={16} />
        {translate('Osmire Boards')}
      </span>
      <span>
        {`${formatNumber(cards)} ${translate(plural(cards, 'card ·', 'cards ·'))} ${formatNumber(lists)} ${translate(plural(lists, 'list', 'lists'))}`}
      </span>
      <span>
        {translate('{0} of {1} complete', [formatNumber(completed), formatNumber(cards)])}
        <ProgressBar max={100} value={progress} aria-label={translate('Board progress')} />
      </span>
      <span className="board-foot-more">
        {editable
          ? translate('Drag cards to keep things moving')
          : translate('A shared view of what’s happening')}
      </span>
    </footer>
  );
}
