/*
 * Asks for the password and hands it with the running session to deleteOwnAccount. Busy state
 * blocks closing, typing and a second submit until that call settles. Whatever it throws is shown
 * at the password field, and the dialog stays open for another try.
 */
import { type FormEvent, useId, useState } from 'react';
import { latinField } from '@/account/entrance/entranceStyles';
import { UsernameForPasswordManager } from '@/account/entrance/UsernameForPasswordManager';
import { describeError } from '@/api/errors';
import { translate, useLanguage } from '@/i18n/translate';
import { currentSession } from '@/session/session';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { FormField } from '@/ui/forms/FormField';
import { PasswordInput } from '@/ui/forms/PasswordInput';
import { AlertIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { deleteOwnAccount } from './deleteOwnAccount';

interface DeleteAccountModalProps {
  open: boolean;
  onClose: () => void;
}

export function DeleteAccountModal({ open, onClose }: DeleteAccountModalProps) {
  useLanguage();
  const formId = useId();
  const [password, setPassword] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isBusy, setBusy] = useState(false);

  function close() {
    // A deletion under way cannot be called back by closing, so the request to close is ignored
    // until it settles.
    if (isBusy) return;
    setPassword('');
    setError(null);
    onClose();
  }

  async function submit(event: FormEvent) {
    event.preventDefault();
    const session = currentSession();
    // An empty password ends here without a message or a request, and so does a submit after the
    // session has ended.
    if (isBusy || session === null || password === '') return;
    setBusy(true);
    setError(null);
    try {
      // Takes the session found at submit, which ties the deletion to the account that was signed
      // in at that moment.
      await deleteOwnAccount(session, password);
    } catch (failure) {
      setError(describeError(failure));
    }
    // Runs after success and failure alike, so a password is not kept once it was used. The error
    // remains beside the emptied field: typing does not clear it, only the next submit or closing
    // does.
    setPassword('');
    setBusy(false);
  }

  return (
    <Modal
      open={open}
      onClose={close}
      dismissable={!isBusy}
      size="sm"
      title={translate('Delete your account')}
      description={translate(
        'This permanently erases everything. Confirm your password to proceed.',
      )}
      footer={
        <>
          <Button variant="ghost" disabled={isBusy} onClick={close}>
            {translate('Cancel')}
          </Button>
          <Button variant="danger" type="submit" form={formId} loading={isBusy}>
            {translate('Delete forever')}
          </Button>
        </>
      }
    >
      <form id={formId} noValidate className="grid grid-cols-1 gap-4" onSubmit={submit}>
        <Notice tone="danger" icon={<AlertIcon />}>
          {translate(
            'All your conversations, contacts, and encryption keys will be destroyed. There is no recovery.',
          )}
        </Notice>
        <UsernameForPasswordManager username={currentSession()?.user.username ?? ''} />
        <FormField label={translate('Password')} error={error}>
          <PasswordInput
            {...latinField}
            name="password"
            autoComplete="current-password"
            autoFocus
            disabled={isBusy}
            value={password}
            onChange={({ target }) => setPassword(target.value)}
          />
        </FormField>
      </form>
    </Modal>
  );
}
