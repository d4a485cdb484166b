/*
 * Leads through four steps: address, mailed code, new password, done. `step` picks the fields, the
 * lead text and the entry of `work` that a submit runs. `perform` runs that entry, keeps a second
 * one from starting meanwhile, and turns a returned text or a thrown error into the message on
 * screen. Checking the code yields a proof, which the password step sends along with the address.
 * Asking for a new code runs the email task from a later step, so an aged proof can be replaced
 * without typing the password again.
 */
import { type FormEvent, type ReactNode, useId, useRef, useState } from 'react';
import { sendEmailCode, sendFirstEmailCode, verifyRecoveryCode } from '@/account/emailApi';
import { readAwaitedCode, useAwaitedCode } from '@/account/entrance/awaitedCode';
import { latinField, pageTitle, quietLink } from '@/account/entrance/entranceStyles';
import { UsernameForPasswordManager } from '@/account/entrance/UsernameForPasswordManager';
import { useBeginAtTop } from '@/account/entrance/useBeginAtTop';
import { useFocusOnError } from '@/account/entrance/useFocusOnError';
import { useStepBack } from '@/account/entrance/useStepBack';
import { isValidPassword, passwordRuleText } from '@/account/password/passwordRules';
import { recoverPassword } from '@/account/password/recoverPassword';
import { describeSignInError } from '@/account/sign-in/signInErrors';
import { isApiError } from '@/api/errors';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { asciiDigits } from '@/lib/asciiDigits';
import { useUnsavedWork } from '@/page/useUnsavedWork';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { PasswordInput } from '@/ui/forms/PasswordInput';
import { TextInput } from '@/ui/forms/TextInput';
import { BackIcon } from '@/ui/icons';

type Step = 'email' | 'code' | 'password' | 'done';

/**
 * Used three times: to cut the typed code, to enable the button and to check before sending. A
 * pasted 1234567 is cut to 123456.
 */
const CODE_LENGTH = 6;

interface RecoverAccountFlowProps {
  /** What was typed as an address before. */
  initialEmail?: string;
  onBack: () => void;
  /** For the account of this address, the new password is the only one now. */
  onRecovered: (email: string) => void;
  /** Stands opposite the way back. */
  corner?: ReactNode;
}

/** Sets a new password for whoever reads the mail of the account's confirmed address. */
export function RecoverAccountFlow({
  initialEmail = '',
  onBack,
  onRecovered,
  corner,
}: RecoverAccountFlowProps) {
  useLanguage();
  const form = useRef<HTMLFormElement>(null);
  const codeField = useRef<HTMLInputElement>(null);
  const titleId = useId();
  // Read for the first render only, so what `useAwaitedCode` is told later does not change where
  // the flow began. An address found here opens the code step directly and wins over
  // `initialEmail`.
  const [awaited] = useState(() => readAwaitedCode('recover'));
  const [step, setStep] = useState<Step>(awaited === null ? 'email' : 'code');
  const [email, setEmail] = useState(awaited ?? initialEmail);
  const [code, setCode] = useState('');
  // Empty until a code is verified, and emptied again after the password is set. The username is
  // there for the password manager, beside the new password fields.
  const [proof, setProof] = useState({ emailTicket: '', username: '' });
  const [password, setPassword] = useState('');
  const [repeated, setRepeated] = useState('');
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  // `problem` holds the untranslated text and is translated on each render, so a message on screen
  // follows a change of language.
  const error = problem && translate(problem);
  /** What a code proves grows old, and nothing but another code helps then. */
  const [isRefused, setRefused] = useState(false);

  // Hands over the address during the code step and null in the others. It is the counterpart of
  // `readAwaitedCode` above, under the same name.
  useAwaitedCode('recover', step === 'code' ? email : null);
  useBeginAtTop(form, step);
  useFocusOnError(form, error);
  // Counts as unsaved only when the page is closing, and only in the code and password steps; the
  // first has little to lose and the last is finished.
  useUnsavedWork(({ by }) => by === 'closing' && step !== 'email' && step !== 'done');
  // A step back from the code leads to the address, to correct it; from the other steps it leaves
  // the flow. It is switched off while a task runs.
  useStepBack(!busy, () => {
    if (step !== 'code') onBack();
    else {
      setProblem(null);
      setStep('email');
    }
  });

  const leads: Record<Step, string> = {
    email: translate('Enter the confirmed email address on your account.'),
    code: translate('If {0} belongs to an account, a six-digit code is on its way.', [email]),
    password: translate('Choose a new password. Every existing session will be signed out.'),
    done: translate('Your old password and every existing session are now invalid.'),
  };

  /** What is wrong with the step, or null after the work that it asks for. */
  const work: Record<Step, () => Promise<string | null>> = {
    email: async () => {
      // Submitting the address is the first sending. From the code or password step this same task
      // is a repeat and uses the other call.
      const send = step === 'email' ? sendFirstEmailCode : sendEmailCode;
      await send(email, { purpose: 'recover' });
      // Happens only once the sending has succeeded, so a failure leaves the step and the typed
      // code alone. The passwords are not cleared, which lets a person return to them after the
      // new code.
      setCode('');
      setStep('code');
      // For a repeat within the code step: the field is already there, so its `autoFocus` does not
      // act again. Coming from another step, the field is not mounted yet and `autoFocus` does the
      // work.
      codeField.current?.focus();
      return null;
    },
    code: async () => {
      if (code.length !== CODE_LENGTH) return text('Enter the six digits from the email.');
      // A refused code throws here, so neither the proof nor the step changes and the person can
      // correct the digits.
      setProof(await verifyRecoveryCode(email, code));
      setStep('password');
      return null;
    },
    password: async () => {
      if (!isValidPassword(password)) return passwordRuleText;
      if (password !== repeated) return text('The two passwords do not match.');
      // Everything below runs only if this succeeds. After a failure the passwords and the proof
      // are still there, so the same request can be sent again with one click.
      await recoverPassword({ email, ...proof, newPassword: password });
      setPassword('');
      setRepeated('');
      setProof({ emailTicket: '', username: '' });
      setStep('done');
      // Told as soon as the password is set, not when the last button is pressed, since the old
      // password is already invalid.
      onRecovered(email);
      return null;
    },
    done: async () => {
      onBack();
      return null;
    },
  };

  // Takes the task as an argument because it is not always the current step: the button for a new
  // code runs 'email' while `step` is 'code' or 'password'.
  const perform = async (task: Step) => {
    // Pressing Enter in a field can submit as well as the button, so a running task is guarded
    // here too.
    if (busy) return;
    setBusy(true);
    setProblem(null);
    setRefused(false);
    try {
      // A returned text is a failed check of the input; null means that the work is done and
      // leaves no message.
      setProblem(await work[task]());
    } catch (failure) {
      setProblem(describeSignInError(failure));
      // Only a VALIDATION error of the API counts as a refusal. In the password step it brings up
      // the button for a new code; after a lost answer or a 503 the person just sends the password
      // again.
      setRefused(isApiError(failure) && failure.code === 'VALIDATION');
    } finally {
      setBusy(false);
    }
  };

  const submit = (event: FormEvent) => {
    event.preventDefault();
    void perform(step);
  };

  // The main button of every step. It submits the form, so a click and the Enter key both end in
  // `perform(step)`.
  const button = (label: string, isReady = true): ReactNode => (
    <Button
      type="submit"
      size="lg"
      fullWidth
      // The fields that had the focus are gone then.
      autoFocus={step === 'done'}
      loading={busy}
      disabled={!isReady}
    >
      {label}
    </Button>
  );

  return (
    <form
      ref={form}
      noValidate
      aria-labelledby={titleId}
      className="grid grid-cols-1 gap-4"
      onSubmit={submit}
    >
      <header>
        <div className="mb-4 flex flex-wrap items-center justify-between gap-3 text-xs">
          <button type="button" className={quietLink} onClick={onBack}>
            <BackIcon size={15} />
            {translate('Back to sign in')}
          </button>
          {corner}
        </div>
        <h1 id={titleId} className={pageTitle}>
          {step === 'done' ? translate('Password reset') : translate('Recover your account')}
        </h1>
        <p className="mt-1.5 text-pretty text-muted text-sm" aria-live="polite">
          {leads[step]}
        </p>
      </header>

      {step === 'email' && (
        <>
          <FormField label={translate('Email address')} error={error}>
            <TextInput
              key="email"
              {...latinField}
              name="email"
              type="email"
              autoComplete="email"
              autoFocus
              placeholder="name@example.com"
              value={email}
              onChange={(event) => setEmail(event.target.value)}
            />
          </FormField>
          {button(translate('Send recovery code'), email.trim() !== '')}
        </>
      )}
      {step === 'code' && (
        <>
          <FormField label={translate('Recovery code')} error={error}>
            <TextInput
              key="code"
              ref={codeField}
              name="code"
              inputMode="numeric"
              autoComplete="one-time-code"
              autoFocus
              dir="ltr"
              className="text-center font-semibold text-lg tabular-nums tracking-[0.3em]"
              value={code}
              onChange={(event) => setCode(asciiDigits(event.target.value).slice(0, CODE_LENGTH))}
            />
          </FormField>
          <p className="text-muted text-sm">
            {translate(
              "Don't see the message after a minute? Check Spam or Junk and mark Osmire as Not spam.",
            )}
          </p>
          {button(translate('Verify code'), code.length === CODE_LENGTH)}
        </>
      )}
      {step === 'password' && (
        <>
          <UsernameForPasswordManager username={proof.username} />
          <FormField
            label={translate('New password')}
            hint={translate('9–128 characters; spaces are allowed.')}
          >
            <PasswordInput
              {...latinField}
              name="new-password"
              autoComplete="new-password"
              autoFocus
              value={password}
              onChange={(event) => setPassword(event.target.value)}
            />
          </FormField>
          <FormField label={translate('Type it again')} error={error}>
            <PasswordInput
              {...latinField}
              name="repeated-password"
              autoComplete="new-password"
              value={repeated}
              onChange={(event) => setRepeated(event.target.value)}
            />
          </FormField>
          {button(
            translate('Reset password and sign out devices'),
            password !== '' && repeated !== '',
          )}
        </>
      )}
      {(step === 'code' || (step === 'password' && isRefused)) && (
        <Button variant="ghost" size="lg" disabled={busy} onClick={() => perform('email')}>
          {translate('Send a new code')}
        </Button>
      )}
      {step === 'done' && button(translate('Sign in with the new password'))}
    </form>
  );
}
