import { useContext, useEffect } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import type { LosesWork } from '@/page/unsavedWork';
import { useUnsavedWork } from '@/page/useUnsavedWork';
import { DangerQuestion } from './DangerQuestion';
import { DialogContext } from './Dialog';

interface LeaveQuestionProps {
  hasUnsaved: boolean | LosesWork;
  /** All texts are translated. */
  title?: string;
  /** What would be lost. */
  description?: string;
  /** Leads back to it, where it may be out of sight. */
  onStay?: () => void;
}

/**
 * To be shown beside all that somebody makes and that is stored nowhere until they save or send it: it asks before they
 * leave the address, close the page or, in a dialog, dismiss that. No new release loads the page again meanwhile.
 */
export function LeaveQuestion(props: LeaveQuestionProps) {
  const { hasUnsaved, title, onStay } = props;
  useLanguage();
  const dialog = useContext(DialogContext);
  const isShown = dialog?.isOpen ?? true;
  const description = props.description ?? translate('What you have made here is not saved yet.');
  const { work, lost, stay, leave } = useUnsavedWork(isShown && hasUnsaved, description);
  const parts = dialog?.unsaved;
  useEffect(() => {
    parts?.add(work);
    return () => {
      parts?.delete(work);
    };
  }, [parts, work]);

  return (
    <DangerQuestion
      open={lost !== null}
      title={title ?? translate('Leave without saving?')}
      description={title === undefined ? lost?.join(' ') : undefined}
      keepLabel={translate('Keep editing')}
      confirmLabel={translate('Discard changes')}
      onKeep={() => {
        stay();
        onStay?.();
      }}
      onConfirm={leave}
    />
  );
}
