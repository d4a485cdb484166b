import type { Board, BoardCard } from '@/contract/boards';
import { formatNumber, translate } from '@/i18n/translate';
import { ProgressBar } from '@/ui/controls/ProgressBar';
import { boardHealth, localDate } from './boardHealth';

interface BoardHealthPillsProps {
  board: Board;
  onCard: (cardId: string) => void;
}

/** How far a board is, and what holds it up. A press leads to the first card of the kind. */
export function BoardHealthPills({ board, onCard }: BoardHealthPillsProps) {
  const health = boardHealth(board, localDate(new Date()));
  const { total, completed, overdue, blocked, unassigned } = health;
  const warning = (kind: string, label: string, [first, ...others]: BoardCard[]) =>
    first && (
      <button type="button" data-kind={kind} onClick={() => onCard(first.id)}>
        {formatNumber(others.length + 1)} {label}
      </button>
    );
  return (
    // biome-ignore lint/a11y/useSemanticElements: a section in a section would be a second heading
    <div role="region" aria-label={translate('Board health')} className="board-health">
      <span>
        <b className="font-semibold text-foreground">{`${formatNumber(completed)}/${formatNumber(total)}`}</b>{' '}
        {translate('complete')}
        <ProgressBar aria-hidden="true" max={total || 1} value={completed} />
      </span>
      {warning('late', translate('overdue'), overdue)}
      {warning('held', translate('blocked'), blocked)}
      <span>
        {formatNumber(unassigned.length)} {translate('unassigned')}
      </span>
    </div>
  );
}
