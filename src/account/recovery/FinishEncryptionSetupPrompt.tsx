/*
 * Shows a dialog while a password is still wanted for this device's signing key, for its backup,
 * or for both, and does the waiting work once the password is confirmed. Two flags in the E2EE
 * store decide whether it opens and what it says. Its button swaps the dialog for the password
 * check; passing that starts `finish`, which publishes the key first and uploads the backup
 * second. A failure ends in a toast, and a flag that is still set brings the dialog back for
 * another try.
 */
import { useState } from 'react';
import { ReauthenticateModal } from '@/account/password/ReauthenticateModal';
import { describeError } from '@/api/errors';
import { publishRatchetIdentityNow } from '@/crypto/identity/activation';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { AlertIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';

/** Asks once for the password that the server wants before it takes this device's keys. */
export function FinishEncryptionSetupPrompt() {
  useLanguage();
  const userId = useAuthStore((state) => state.user?.id);
  const { signingKeyNeedsReauth, backupNeedsReauth, setSigningKeyNeedsReauth } = useE2eeStore();
  const [askingPassword, setAskingPassword] = useState(false);
  const [busy, setBusy] = useState(false);
  // Local to this component: "Not now" hides the dialog while it stays mounted, and leaves the
  // flags in the store as they are.
  const [dismissed, setDismissed] = useState(false);

  if (userId === undefined) return null;

  async function finish(accountId: number) {
    setBusy(true);
    try {
      // Both flags are constants of the render that started this run. Clearing the store's flag
      // below does not change them, so the toast at the end can still tell which work was done.
      if (signingKeyNeedsReauth) {
        await publishRatchetIdentityNow(accountId);
        // Cleared before the backup is tried: if that upload fails, the next try does not publish
        // the key again.
        setSigningKeyNeedsReauth(false);
      }
      if (backupNeedsReauth) {
        const { uploadWaitingBackup } = await import('@/crypto/identity/recovery');
        await uploadWaitingBackup(accountId);
      }
      if (signingKeyNeedsReauth) {
        toast.success(
          'Encryption finished setting up',
          'People can start new encrypted chats with you again.',
        );
      } else toast.success('Your recovery key is ready to use.');
    } catch (error) {
      toast.error('Could not finish setting up encryption', describeError(error));
    }
    // Reached after a failure too, because the catch keeps the error; the button would go on
    // loading otherwise.
    setBusy(false);
  }

  if (askingPassword) {
    return (
      <ReauthenticateModal
        open
        title={translate('Confirm your password')}
        description={
          signingKeyNeedsReauth
            ? translate(
                "Osmire needs it once to publish this device's encryption key, so people can message you.",
              )
            : translate('Osmire needs it once to store the backup that your recovery key opens.')
        }
        onCancel={() => setAskingPassword(false)}
        onVerified={() => {
          // Closed before the work starts, so the first dialog returns and its button shows the
          // loading.
          setAskingPassword(false);
          void finish(userId);
        }}
      />
    );
  }
  return (
    <Modal
      open={(signingKeyNeedsReauth || backupNeedsReauth) && !dismissed}
      onClose={() => setDismissed(true)}
      size="sm"
      title={translate('Finish setting up encryption')}
      description={translate('One password check, and only on this device.')}
    >
      <div className="space-y-4">
        <Notice tone="warning" icon={<AlertIcon />}>
          {signingKeyNeedsReauth
            ? translate(
                'Until this is done, anyone trying to start a new chat with you is told you have not set up encryption — and there is no way for them to tell that is wrong. Your existing chats are unaffected.',
              )
            : translate(
                'Until this is done, the recovery key you saved cannot bring your keys to another device. Your chats are unaffected.',
              )}
        </Notice>
        <Button fullWidth loading={busy} onClick={() => setAskingPassword(true)}>
          {translate('Confirm password and finish')}
        </Button>
        <Button variant="ghost" fullWidth disabled={busy} onClick={() => setDismissed(true)}>
          {translate('Not now')}
        </Button>
      </div>
    </Modal>
  );
}
