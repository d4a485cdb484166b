/*
 * Asks for the current password and a new one typed twice, changes it at the server and then signs
 * this device out. A submit passes the local checks first, then the question about unsent messages
 * if there are any, and only then reaches the server. Problems with one password appear at its
 * field, other failures below the form. While the work runs, the dialog cannot be closed.
 */
import { type FormEvent, useId, useState } from 'react';
import { latinField } from '@/account/entrance/entranceStyles';
import { UsernameForPasswordManager } from '@/account/entrance/UsernameForPasswordManager';
import { changePassword } from '@/account/password/changePassword';
import { isValidPassword, passwordRuleText } from '@/account/password/passwordRules';
import { SignOutQuestion } from '@/account/sign-out/SignOutQuestion';
import { describeError, isApiError } from '@/api/errors';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { hasUnsentMessages } from '@/messaging/send/unsentMessages';
import { logout } from '@/session/logout';
import { currentSession } from '@/session/session';
import { leaveOnPurpose } from '@/session/sessionExchange';
import { Button } from '@/ui/controls/Button';
import { FormError } from '@/ui/forms/FormError';
import { FormField } from '@/ui/forms/FormField';
import { PasswordInput } from '@/ui/forms/PasswordInput';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { isSessionOver } from './isSessionOver';

/**
 * Both the starting state and what closing resets to; the type of the fields derives from it.
 */
const empty = { current: '', next: '', repeated: '' };

type Passwords = typeof empty;

/** What is wrong with one of them, in English. */
type Problem = Partial<Passwords>;

/**
 * Stops at the first problem, so the order decides what is shown. If the new password equals the
 * current one but is repeated with a typo, the mismatch is reported first, and the sameness only
 * once the typo is corrected.
 */
export function passwordChangeProblem({ current, next, repeated }: Passwords): Problem | null {
  if (!isValidPassword(next)) return { next: passwordRuleText };
  if (next !== repeated) return { repeated: text('The two new passwords do not match.') };
  if (next === current) {
    return { next: text('Choose a password different from your current one.') };
  }
  return null;
}

/**
 * Only a 403 is shown at the field of the current password. A 401 would speak of the session, not
 * of what was typed.
 */
const isWrongPassword = (failure: unknown) => isApiError(failure) && failure.status === 403;

interface ChangePasswordModalProps {
  open: boolean;
  onClose: () => void;
}

export function ChangePasswordModal({ open, onClose }: ChangePasswordModalProps) {
  useLanguage();
  const formId = useId();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const [passwords, setPasswords] = useState(empty);
  const [problem, setProblem] = useState<Problem | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const [isBusy, setBusy] = useState(false);
  const [isAsking, setAsking] = useState(false);

  function forgetErrors() {
    setProblem(null);
    setFailure(null);
  }

  function close() {
    // The component stays mounted, so without the reset below the typed passwords would be there
    // again at the next opening.
    if (isBusy) return;
    setPasswords(empty);
    forgetErrors();
    onClose();
  }

  async function submit(event: FormEvent) {
    event.preventDefault();
    const session = currentSession();
    if (isBusy || session === null) return;
    const found = passwordChangeProblem(passwords);
    // Set even when nothing was found, which clears the problem of an earlier attempt.
    setProblem(found);
    setFailure(null);
    if (found !== null) return;
    setBusy(true);
    // The change ends in a logout that empties the device, so messages not yet sent call for a
    // question first. Busy is lifted while the question is open, and change sets it again.
    if (await hasUnsentMessages(session.userId)) {
      setBusy(false);
      setAsking(true);
    } else await change();
  }

  // Runs straight from submit or as the answer to the question. The session is looked up again,
  // because it may have ended during the wait.
  async function change() {
    const username = currentSession()?.user.username;
    if (username === undefined) return;
    setAsking(false);
    setBusy(true);
    const { current: currentPassword, next: newPassword } = passwords;
    try {
      // The server ends every session with this call, so the leaving flag must be up before it. If
      // the call fails, leaveOnPurpose lowers the flag; if it succeeds, the flag stays up until
      // logout is through.
      await leaveOnPurpose(async () => {
        try {
          await changePassword({ username, currentPassword, newPassword });
        } catch (error) {
          // An error that means the session is over counts as a completed change: it is swallowed
          // here, and the toast and the logout follow.
          if (!(await isSessionOver(error))) throw error;
        }
      });
      toast.success('Password changed', 'Every existing session was signed out.');
      // The local account still has to be cleared. A 401 to the logout request does no harm, as
      // finishSignOut takes it for a session already ended.
      await logout();
    } catch (error) {
      if (isWrongPassword(error)) setProblem({ current: text('That password is not right.') });
      else setFailure(describeError(error));
    }
    setBusy(false);
  }

  // The name serves as the key into the state too, so it must match a field of the passwords.
  const field = (name: keyof Passwords) => ({
    ...latinField,
    name,
    disabled: isBusy,
    value: passwords[name],
    onChange: ({ target }: { target: HTMLInputElement }) => {
      setPasswords({ ...passwords, [name]: target.value });
      // Any edit clears all errors, since the mismatch concerns two fields at once.
      forgetErrors();
    },
  });
  const errorOf = (name: keyof Passwords) => problem?.[name] && translate(problem[name]);
  // Looks only for empty fields; length and equality wait for the submit.
  const isFilled = Object.values(passwords).every((password) => password !== '');

  return (
    <Modal
      open={open}
      onClose={close}
      dismissable={!isBusy}
      size="sm"
      title={translate('Change your password')}
      description={
        isSimple
          ? translate('Enter your current password and choose a new one.')
          : translate(
              'Your password stays on this device; Osmire receives only an SRP proof and verifier.',
            )
      }
      footer={
        <>
          <Button variant="ghost" disabled={isBusy} onClick={close}>
            {translate('Cancel')}
          </Button>
          <Button type="submit" form={formId} loading={isBusy} disabled={!isFilled}>
            {translate('Change and sign out')}
          </Button>
        </>
      }
    >
      <form id={formId} noValidate className="grid grid-cols-1 gap-4" onSubmit={submit}>
        <UsernameForPasswordManager username={currentSession()?.user.username ?? ''} />
        <FormField label={translate('Current password')} error={errorOf('current')}>
          <PasswordInput {...field('current')} autoComplete="current-password" autoFocus />
        </FormField>
        <FormField
          label={translate('New password')}
          error={errorOf('next')}
          hint={translate('9–128 characters; spaces are allowed.')}
        >
          <PasswordInput {...field('next')} autoComplete="new-password" />
        </FormField>
        <FormField label={translate('Type the new password again')} error={errorOf('repeated')}>
          <PasswordInput {...field('repeated')} autoComplete="new-password" />
        </FormField>
        <FormError className="text-sm" error={failure} />
      </form>
      {isAsking && <SignOutQuestion onClose={() => setAsking(false)} onSignOut={change} />}
    </Modal>
  );
}
