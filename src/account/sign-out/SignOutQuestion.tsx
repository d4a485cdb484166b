import { translate } from '@/i18n/translate';
import { DangerQuestion } from '@/ui/overlays/DangerQuestion';

interface SignOutQuestionProps {
  onClose: () => void;
  onSignOut: () => void;
}

/** Asks where signing out would delete messages that are waiting for a connection. */
export function SignOutQuestion({ onClose, onSignOut }: SignOutQuestionProps) {
  return (
    <DangerQuestion
      open
      title={translate('Sign out?')}
      description={translate(
        'Some of your messages haven’t been sent yet. They would be deleted from this device.',
      )}
      confirmLabel={translate('Sign out')}
      onKeep={onClose}
      onConfirm={onSignOut}
    />
  );
}
