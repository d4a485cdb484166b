/*
 * Lists the archived lists and cards of a board, lists first, each with a button to restore it. A
 * click becomes an operation for `run`, and the panel changes nothing itself: a row goes once a
 * new `board` no longer has it archived.
 */
import type { Board, BoardOperation } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import { canEdit } from '@/tools/boards/boardRecords';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { useKeptFocus } from '@/ui/controls/useKeptFocus';
import { BoardsIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';

interface ArchivePanelProps {
  board: Board;
  busy: boolean;
  run: RunBoardOperation;
}

export function ArchivePanel({ board, busy, run }: ArchivePanelProps) {
  useLanguage();
  // The restore buttons are disabled while `busy`, and a disabled button can't keep the focus, so
  // the hook is given the same flag.
  useKeptFocus(busy);
  const lists = board.lists.filter(({ archived }) => archived);
  const cards = board.cards.filter(({ archived }) => archived);
  if (lists.length + cards.length === 0) {
    return (
      <div className="empty-state">
        <h3 className="font-semibold">{translate('No archived items yet.')}</h3>
        <p className="text-muted">{translate('Archived lists keep their cards.')}</p>
      </div>
    );
  }
  // Holds for every row. A card is also blocked while its list is archived: if list A and its card
  // are both here, A has to be restored first.
  const cannotRestore = busy || !canEdit(board);
  // Lists and cards differ only in the operation's type; restoring either means sending `archived:
  // false` with its id.
  const restore = (type: 'updateList' | 'updateCard', id: string) => {
    const operation: BoardOperation = { type, id, archived: false };
    void run(operation);
  };
  return (
    <ul>
      {lists.map(({ id, title }) => (
        <li key={id} className="board-archived">
          <BoardsIcon size={19} />
          <b dir="auto">{isolateNumbers(title)}</b>
          <Button
            variant="secondary"
            disabled={cannotRestore}
            onClick={() => restore('updateList', id)}
          >
            {translate('Restore list')}
          </Button>
        </li>
      ))}
      {cards.map(({ id, title, listId }) => (
        <li key={id} className="board-archived">
          <span dir="auto">{isolateNumbers(title)}</span>
          <Button
            variant="secondary"
            disabled={cannotRestore || lists.some((list) => list.id === listId)}
            onClick={() => restore('updateCard', id)}
          >
            {translate('Restore card')}
          </Button>
        </li>
      ))}
    </ul>
  );
}
