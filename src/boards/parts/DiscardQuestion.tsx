import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Modal } from '@/ui/overlays/Modal';

interface DiscardQuestionProps {
  open: boolean;
  /** In the language of the app. */
  question: string;
  onKeep: () => void;
  onDiscard: () => void;
}

export function DiscardQuestion({ open, question, onKeep, onDiscard }: DiscardQuestionProps) {
  useLanguage();
  return (
    <Modal
      open={open}
      onClose={onKeep}
      size="sm"
      initialFocus="panel"
      title={question}
      footer={
        <>
          <Button variant="secondary" onClick={onKeep}>
            {translate('Keep editing')}
          </Button>
          <Button variant="danger" onClick={onDiscard}>
            {translate('Discard changes')}
          </Button>
        </>
      }
    />
  );
}
