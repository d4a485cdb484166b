/*
 * Puts a question with two answers into a small Dialog. Dismissing the dialog counts as keeping:
 * its `onClose` is `onKeep`, and only the danger button calls `onConfirm`. Nothing is closed here,
 * so the owner has to set `open` to false after either answer.
 */
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Dialog } from './Dialog';

/** All texts are translated. */
interface DangerQuestionProps {
  open: boolean;
  title: string;
  /** What would be lost. */
  description?: string;
  /** "Cancel" when left out. */
  keepLabel?: string;
  confirmLabel: string;
  onKeep: () => void;
  onConfirm: () => void;
}

/** Asks before something is gone. */
export function DangerQuestion(props: DangerQuestionProps) {
  const { open, title, description, keepLabel, confirmLabel, onKeep, onConfirm } = props;
  // The focus goes to the panel and not to a button, so pressing Enter right after opening answers
  // nothing.
  return (
    <Dialog
      open={open}
      onClose={onKeep}
      size="sm"
      initialFocus="panel"
      title={title}
      description={description}
      footer={
        <>
          <Button variant="secondary" onClick={onKeep}>
            {keepLabel ?? translate('Cancel')}
          </Button>
          <Button variant="danger" onClick={onConfirm}>
            {confirmLabel}
          </Button>
        </>
      }
    />
  );
}
