/*
 * Puts the choice between staying and signing out in a dialog that is open for as long as it is
 * rendered. Cancelling or closing calls `onClose`, upon which the parent has to remove it;
 * confirming calls `logout` and leaves `onClose` alone.
 */
import { translate } from '@/i18n/translate';
import { logout } from '@/session/logout';
import { Button } from '@/ui/controls/Button';
import { Modal } from '@/ui/overlays/Modal';

/** Asks where signing out would delete messages that are waiting for a connection. */
export function SignOutQuestion({ onClose }: { onClose: () => void }) {
  return (
    <Modal
      open
      onClose={onClose}
      size="sm"
      initialFocus="panel"
      title={translate('Sign out?')}
      description={translate(
        'Some of your messages haven’t been sent yet. They would be deleted from this device.',
      )}
      footer={
        <>
          <Button variant="secondary" onClick={onClose}>
            {translate('Cancel')}
          </Button>
          <Button variant="danger" onClick={() => void logout()}>
            {translate('Sign out')}
          </Button>
        </>
      }
    />
  );
}
