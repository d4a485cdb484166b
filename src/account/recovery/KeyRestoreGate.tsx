/*
 * Covers the app until the account's encryption keys can be used on this device, and runs the work
 * that gets them there. The dialogs are tried in a fixed order: password check, warning about a
 * recent reset, retry after an error, and last the key form. `run` restores or resets, and turns a
 * refusal by the server into the state that opens the matching dialog; `retry` only resolves the
 * key state again. Once nothing runs, the store's `status` decides whether the form is open.
 */
import { useState } from 'react';
import { ReauthenticateModal } from '@/account/password/ReauthenticateModal';
import { useSignOut } from '@/account/sign-out/useSignOut';
import { describeError, isApiError } from '@/api/errors';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { resetIdentity, resolveKeyState } from '@/crypto/identity/keyService';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { AlertIcon, RefreshIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { KeyForm, LinkButton } from './KeyForm';
import { RecentResetDialog } from './RecentResetDialog';

type Action = 'restore' | 'reset';

/** Stands before the app while this device has no usable keys for an account that needs them. */
export function KeyRestoreGate() {
  useLanguage();
  const user = useAuthStore((state) => state.user);
  const { status, canRestore, error: storeError } = useE2eeStore();
  // While something runs, the dialog that started it stays as it was, whatever the status says.
  const [running, setRunning] = useState<Action | 'retry' | null>(null);
  const [formError, setFormError] = useState<string | null>(null);
  const [startOver, setStartOver] = useState(false);
  // The action that the server refused for want of a password, kept so that it can be run again
  // after the check.
  const [waitingForPassword, setWaitingForPassword] = useState<Action | null>(null);
  // The server's warning. Being other than null is also what opens the dialog for it.
  const [recentRotation, setRecentRotation] = useState<string | null>(null);
  // Lives here because the form is unmounted during the password check, and the repeated restore
  // still needs the key.
  const [recoveryKey, setRecoveryKey] = useState('');
  const { signOut, question } = useSignOut();

  // Stands after the hooks, which have to run in the same order on every render.
  if (!user || user.encryptionMode === 'standard') return null;
  const userId = user.id;

  // Failures end up in state, so callers can drop the promise. The override is passed only when
  // the person chooses new keys in spite of the warning.
  async function run(action: Action, overrideRecentRotation = false) {
    setRunning(action);
    setFormError(null);
    try {
      if (action === 'reset') {
        await resetIdentity(userId, overrideRecentRotation);
        toast.success('New encryption keys created', 'Save the new recovery key when prompted.');
      } else {
        // This catch covers only the loading of the module. Errors of the unlocking itself reach
        // the outer catch unchanged.
        const { unlockWithRecovery } = await import('@/crypto/identity/recovery').catch(() => {
          throw new Error(
            text('Encryption could not be loaded. Check your connection and try again.'),
          );
        });
        await unlockWithRecovery(userId, recoveryKey);
        toast.success(
          'Encryption identity restored',
          'Your messages can now be read on this device.',
        );
      }
      // Cleared only after success: a refused restore needs the typed key for its next try.
      setRecoveryKey('');
      setStartOver(false);
      setRecentRotation(null);
    } catch (error) {
      const serverCode = isApiError(error) ? error.serverCode : null;
      // Two codes are questions to the person and open a dialog of their own instead of an error
      // at the field. The last check reads the store afresh, because `status` above belongs to the
      // render that started this run and may be out of date.
      if (serverCode === 'E2EE_RECENTLY_ROTATED') setRecentRotation(describeError(error));
      else if (serverCode === 'REAUTH_REQUIRED') setWaitingForPassword(action);
      else if (useE2eeStore.getState().status !== 'error') setFormError(describeError(error));
      // The dialog for that says why. Whenever the form comes back, it begins with the recovery key.
      else setStartOver(false);
    }
    setRunning(null);
  }

  async function retry() {
    setRunning('retry');
    setFormError(null);
    // Nothing is taken from the result here: what shows next follows from the store's status once
    // `running` is null again.
    await resolveKeyState(userId);
    setRunning(null);
  }

  if (waitingForPassword !== null) {
    return (
      <ReauthenticateModal
        open
        title={translate('Confirm your password')}
        description={
          waitingForPassword === 'reset'
            ? translate(
                'Creating new encryption keys needs your password, because it changes your identity.',
              )
            : translate('Restoring your encryption identity needs your password.')
        }
        onCancel={() => {
          setWaitingForPassword(null);
          setStartOver(false);
        }}
        onVerified={() => {
          // Cleared first, since this state is looked at before the others and would keep the
          // password dialog up during the work.
          setWaitingForPassword(null);
          void run(waitingForPassword);
        }}
      />
    );
  }

  const busy = running !== null;
  const wayOut = (
    <>
      <LinkButton onClick={signOut}>{translate('Sign out')}</LinkButton>
      {question}
    </>
  );
  const isOpen = busy || status === 'locked' || status === 'absent' || status === 'error';
  if (recentRotation !== null) {
    return (
      <RecentResetDialog
        isUnavoidable
        open={isOpen}
        warning={recentRotation}
        keepLabel={translate('Restore with my recovery key')}
        onKeep={() => {
          setRecentRotation(null);
          setStartOver(false);
        }}
        onReset={() => {
          // `startOver` is left set, so the form for new keys comes back and shows the reset
          // running.
          setRecentRotation(null);
          void run('reset', true);
        }}
      />
    );
  }
  // An error status that turns up during a restore or reset waits for that work to end before this
  // dialog takes over.
  if (running === 'retry' || (running === null && status === 'error')) {
    return (
      <Modal
        open
        onClose={() => undefined}
        dismissable={false}
        title={translate('Your encryption key is safe')}
        description={translate(
          'Osmire could not access local secure storage or verify the server just now. It will never reset or rotate your identity because of a refresh or network error.',
        )}
      >
        <div className="space-y-4">
          <Notice tone="warning" icon={<AlertIcon />}>
            {translate(
              storeError ?? 'Close any other Osmire tabs, check your connection, and retry.',
            )}
          </Notice>
          <Button fullWidth loading={busy} leftIcon={<RefreshIcon />} onClick={retry}>
            {translate('Retry safely')}
          </Button>
          {!busy && wayOut}
        </div>
      </Modal>
    );
  }
  return (
    <KeyForm
      open={isOpen}
      wayOut={wayOut}
      busy={busy}
      error={formError}
      canRestore={canRestore}
      startOver={startOver}
      onStartOver={(next) => {
        setStartOver(next);
        // The message belongs to the half being left and would otherwise show at the other one's
        // field.
        setFormError(null);
      }}
      recoveryKey={recoveryKey}
      onRecoveryKey={setRecoveryKey}
      onError={setFormError}
      onSubmit={run}
    />
  );
}
