/*
 * Shows up to two notices above the lanes, independent of each other: one for a failed reading,
 * with a button to read again, and one for an archived board. It draws nothing when neither
 * applies.
 */
import type { Board } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { ArchiveIcon, CloudOffIcon } from '@/ui/icons';
import { useBoardBusy } from './boardActions';

interface BoardNoticesProps {
  /**
   * The role decides about the button: only an owner can reopen an archived board here, others
   * just read that it is archived.
   */
  board: Board;
  /**
   * Tells of the latest reading only. The board beside it is the last one that arrived, which is
   * why the notice can say it is still here.
   */
  hasFailed: boolean;
  onReconnect: () => void;
  run: RunBoardOperation;
}

export function BoardNotices({ board, hasFailed, onReconnect, run }: BoardNoticesProps) {
  useLanguage();
  const busy = useBoardBusy();
  return (
    <>
      {hasFailed && (
        <div className="board-notice" role="status">
          <CloudOffIcon size={18} />
          <p>{translate('Connection interrupted. Your saved board is still here.')}</p>
          <Button variant="subtle" onClick={onReconnect}>
            {translate('Reconnect')}
          </Button>
        </div>
      )}
      {board.archived && (
        <div className="board-notice">
          <ArchiveIcon size={18} />
          <p>{translate('This board is archived.')}</p>
          {board.role === 'owner' && (
            <Button
              variant="subtle"
              disabled={busy}
              onClick={() => run({ type: 'archiveBoard', archived: false })}
            >
              {translate('Reopen board')}
            </Button>
          )}
        </div>
      )}
    </>
  );
}
