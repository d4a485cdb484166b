import { translate, useLanguage } from '@/i18n/translate';
import { useLeaveGuard } from '@/page/useLeaveGuard';
import { Button } from '@/ui/controls/Button';
import { Modal } from './Modal';

interface LeaveQuestionProps {
  hasUnsaved: () => boolean;
  /** What would be lost, translated. */
  description: string;
}

/** Before somebody leaves this address and loses what they have written. */
export function LeaveQuestion({ hasUnsaved, description }: LeaveQuestionProps) {
  useLanguage();
  const { isAsking, stay, leave } = useLeaveGuard(hasUnsaved);
  return (
    <Modal
      open={isAsking}
      onClose={stay}
      size="sm"
      initialFocus="panel"
      title={translate('Leave without saving?')}
      description={description}
      footer={
        <>
          <Button variant="secondary" onClick={stay}>
            {translate('Keep editing')}
          </Button>
          <Button variant="danger" onClick={leave}>
            {translate('Discard changes')}
          </Button>
        </>
      }
    />
  );
}
