import type { Board, BoardCard } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Modal } from '@/ui/overlays/Modal';

export interface CardDetailsDialogProps {
  /** As the board holds it now; archived ones can be shown too. */
  card: BoardCard;
  board: Board;
  editable: boolean;
  /** A change of the board is on its way. */
  busy: boolean;
  run: RunBoardOperation;
  onClose: () => void;
}

/** One card of the open board. Every card gets a dialog of its own. */
export function CardDetailsDialog({ card, onClose }: CardDetailsDialogProps) {
  useLanguage();
  return (
    <Modal open onClose={onClose} size="lg" title={translate('Card details')}>
      <h3 dir="auto" className="font-semibold text-lg">
        {card.title}
      </h3>
      <p dir="auto" className="whitespace-pre-wrap text-muted">
        {card.description}
      </p>
    </Modal>
  );
}
