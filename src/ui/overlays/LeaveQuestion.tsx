import { translate, useLanguage } from '@/i18n/translate';
import { type LosesWork, useLeaveGuard } from '@/page/useLeaveGuard';
import { DangerQuestion } from './DangerQuestion';

interface LeaveQuestionProps {
  hasUnsaved: LosesWork;
  /** What would be lost, translated. */
  description: string;
}

/** Before somebody leaves this address and loses what they have written. */
export function LeaveQuestion({ hasUnsaved, description }: LeaveQuestionProps) {
  useLanguage();
  const { isAsking, stay, leave } = useLeaveGuard(hasUnsaved);
  return (
    <DangerQuestion
      open={isAsking}
      title={translate('Leave without saving?')}
      description={description}
      keepLabel={translate('Keep editing')}
      confirmLabel={translate('Discard changes')}
      onKeep={stay}
      onConfirm={leave}
    />
  );
}
