/*
 * Chooses the dialog for the panel that was asked for. Settings go to a component of their own,
 * while the other three share one modal that differs in title and content. Only the archive is
 * given `busy` and `run`, as the other two take just the board.
 */
import './panel.css';
import '@/tools/boards/boardColors.css';
import type { Board } from '@/contract/boards';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Modal } from '@/ui/overlays/Modal';
import { useClosing } from '@/ui/overlays/useClosing';
import { ActivityPanel } from './ActivityPanel';
import { ArchivePanel } from './ArchivePanel';
import { MembersPanel } from './MembersPanel';
import { SettingsPanel } from './SettingsPanel';

export type BoardPanel = 'settings' | 'members' | 'activity' | 'archive';

/**
 * A new panel needs a title here to compile. Its content needs a line in `OpenPanel` too, which
 * the compiler doesn't ask for.
 */
const titles: Readonly<Record<Exclude<BoardPanel, 'settings'>, string>> = {
  members: text('Board members'),
  activity: text('Board activity'),
  archive: text('Archived items'),
};

interface BoardPanelDialogProps {
  panel: BoardPanel;
  board: Board;
  /** A change of the board is on its way. */
  busy: boolean;
  run: RunBoardOperation;
  onClose: () => void;
}

/**
 * Narrows `panel` to the names that have a title, so `titles[panel]` is always found.
 */
type OpenPanelProps = BoardPanelDialogProps & { panel: keyof typeof titles };

function OpenPanel({ panel, board, busy, run, onClose }: OpenPanelProps) {
  useLanguage();
  // The modal calls `close` and not `onClose`, which is left to the hook.
  const { isOpen, close } = useClosing(onClose);
  return (
    <Modal open={isOpen} onClose={close} initialFocus="panel" title={translate(titles[panel])}>
      {panel === 'members' && <MembersPanel board={board} />}
      {panel === 'activity' && <ActivityPanel board={board} />}
      {panel === 'archive' && <ArchivePanel board={board} busy={busy} run={run} />}
    </Modal>
  );
}

/** What belongs to the whole board and not to a card. Every panel gets a dialog of its own. */
export function BoardPanelDialog({ panel, ...props }: BoardPanelDialogProps) {
  // Returning here also narrows the type of `panel` for the line below.
  if (panel === 'settings') return <SettingsPanel {...props} />;
  return <OpenPanel {...props} panel={panel} />;
}
