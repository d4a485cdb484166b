/*
 * Asks whether unsaved changes may be thrown away. It keeps no state: the owner decides when it is
 * open, words the question and acts on either answer.
 */
import { translate, useLanguage } from '@/i18n/translate';
import { DangerQuestion } from '@/ui/overlays/DangerQuestion';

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
    <DangerQuestion
      open={open}
      title={question}
      keepLabel={translate('Keep editing')}
      confirmLabel={translate('Discard changes')}
      onKeep={onKeep}
      onConfirm={onDiscard}
    />
  );
}
