import type { Board } from '@/contract/boards';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Modal } from '@/ui/overlays/Modal';

export type BoardPanel = 'settings' | 'members' | 'activity' | 'archive';

const titles: Readonly<Record<BoardPanel, string>> = {
  settings: text('Board settings'),
  members: text('Board members'),
  activity: text('Board activity'),
  archive: text('Archived items'),
};

export interface BoardPanelDialogProps {
  panel: BoardPanel;
  board: Board;
  /** A change of the board is on its way. */
  busy: boolean;
  run: RunBoardOperation;
  /** Loads the board again; settles when it is there. */
  refresh: () => Promise<unknown>;
  onClose: () => void;
}

/** What belongs to the whole board and not to a card. Every panel gets a dialog of its own. */
export function BoardPanelDialog({ panel, board, onClose }: BoardPanelDialogProps) {
  useLanguage();
  return (
    <Modal open onClose={onClose} title={translate(titles[panel])}>
      <p dir="auto">{board.title}</p>
    </Modal>
  );
}
