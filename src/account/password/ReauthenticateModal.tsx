/*
 * Puts a password check in front of an action that the parent supplies. Submitting passes the
 * username from the store and the typed password to `reauthenticate`, and `onVerified` runs only
 * once that has resolved. A failure of either step appears as the error of the same field. The
 * parent owns `open`: success does not close the dialog here, so the parent has to do it.
 */
import { type FormEvent, useEffect, useId, useState } from 'react';
import { reauthenticate } from '@/account/accountApi';
import { latinField } from '@/account/entrance/entranceStyles';
import { UsernameForPasswordManager } from '@/account/entrance/UsernameForPasswordManager';
import { describeError } from '@/api/errors';
import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { PasswordInput } from '@/ui/forms/PasswordInput';
import { SecurityIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';

interface ReauthenticateModalProps {
  open: boolean;
  title?: string;
  description?: string;
  onCancel: () => void;
  /** The protected action; a failure of it is shown in the dialog, which stays open. */
  onVerified: () => void | Promise<void>;
}

/** Asks for the password again before something that a stolen session must not do. */
export function ReauthenticateModal({
  open,
  title = translate('Confirm it is you'),
  description = translate('Enter your password before changing this security setting.'),
  onCancel,
  onVerified,
}: ReauthenticateModalProps) {
  useLanguage();
  // The submit button stands in the footer, outside the form, and is tied to it by this id.
  const formId = useId();
  // With nobody signed in this is the empty string, which `submit` turns away.
  const username = useAuthStore(({ user }) => user?.username ?? '');
  const [password, setPassword] = useState('');
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);

  // State outlives a closed dialog as long as the component stays mounted. Without this reset, an
  // old password or error would be there at the next opening.
  useEffect(() => {
    if (open) return;
    setPassword('');
    setError(null);
  }, [open]);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    // `busy` holds off a second submit during the first, which could otherwise run the protected
    // action twice.
    if (busy || username === '' || password === '') return;
    setBusy(true);
    setError(null);
    try {
      await reauthenticate(username, password);
      // Cleared before the action starts, so a failed action asks for the password anew. A wrong
      // password never gets here and stays in the field to be corrected.
      setPassword('');
      await onVerified();
    } catch (failure) {
      setError(describeError(failure));
    } finally {
      setBusy(false);
    }
  };

  // While `busy`, closing is ignored and Cancel is disabled, so the dialog cannot be dismissed
  // with an action under way.
  return (
    <Modal
      open={open}
      onClose={() => !busy && onCancel()}
      size="sm"
      title={title}
      description={description}
      footer={
        <>
          <Button variant="ghost" disabled={busy} onClick={onCancel}>
            {translate('Cancel')}
          </Button>
          <Button type="submit" form={formId} loading={busy} disabled={password === ''}>
            {translate('Confirm')}
          </Button>
        </>
      }
    >
      <form id={formId} noValidate className="grid grid-cols-1 gap-4" onSubmit={submit}>
        <p className="flex gap-2.5 rounded-md bg-foreground/5 px-3.5 py-3 text-muted text-sm">
          <SecurityIcon size={18} className="mt-px shrink-0 text-accent-ink" />
          {translate('Your password is verified with SRP and is never sent to Osmire.')}
        </p>
        <UsernameForPasswordManager username={username} />
        <FormField label={translate('Password')} error={error}>
          <PasswordInput
            {...latinField}
            name="password"
            autoComplete="current-password"
            autoFocus
            value={password}
            onChange={(event) => setPassword(event.target.value)}
          />
        </FormField>
      </form>
    </Modal>
  );
}
