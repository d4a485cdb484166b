import { type FormEvent, useState } from 'react';
import { fetchCurrentUser } from '@/account/accountApi';
import { attachEmail, type EmailProof, sendEmailCode, verifyEmailCode } from '@/account/emailApi';
import { CodeInput } from '@/account/entrance/CodeInput';
import { latinField } from '@/account/entrance/entranceStyles';
import { ReauthenticateModal } from '@/account/password/ReauthenticateModal';
import { emailProblem } from '@/account/registration/registrationRules';
import { useCountdown } from '@/account/registration/useCountdown';
import { describeError } from '@/api/errors';
import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { currentSession, requireSession } from '@/session/session';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { FormField } from '@/ui/forms/FormField';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { TextInput } from '@/ui/forms/TextInput';
import { AlertIcon, SuccessIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';

const CODE_LENGTH = 6;

/** Gives the address as the account has it now. */
async function putOnAccount({ email, emailTicket }: EmailProof): Promise<string> {
  try {
    return (await attachEmail(email, emailTicket)).email;
  } catch (failure) {
    // The answer may have been lost on its way, and its ticket serves only once.
    const user = await fetchCurrentUser().catch(() => null);
    if (user?.email?.toLowerCase() !== email.toLowerCase()) throw failure;
    return user.email;
  }
}

export function RecoveryEmailSettings() {
  useLanguage();
  const user = useAuthStore((state) => state.user);
  const { secondsLeft, count } = useCountdown();
  const [step, setStep] = useState<'idle' | 'email' | 'code'>('idle');
  const [email, setEmail] = useState('');
  const [code, setCode] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isBusy, setBusy] = useState(false);
  /** The address has been confirmed, the password not yet. */
  const [proof, setProof] = useState<EmailProof | null>(null);

  async function run(work: () => Promise<void>, onFailure?: () => void) {
    setBusy(true);
    setError(null);
    try {
      await work();
    } catch (failure) {
      onFailure?.();
      setError(describeError(failure));
    }
    setBusy(false);
  }

  const sendCode = (address: string) =>
    run(async () => {
      const displayName = user?.displayName;
      const sent = await sendEmailCode(address, {
        purpose: 'add_email',
        ...(displayName ? { displayName } : {}),
      });
      setEmail(sent.email);
      count(sent.resendAfterSeconds);
      setCode('');
      setStep('code');
      if (!sent.delivered) {
        toast.info('Email not configured', 'The code was written to the server log.');
      }
    });

  function submitEmail(event: FormEvent) {
    event.preventDefault();
    const address = email.trim();
    const problem = emailProblem(address);
    if (problem !== null) setError(translate(problem));
    else if (!isBusy) void sendCode(address);
  }

  function submitCode(typed: string) {
    if (isBusy) return;
    if (typed.length !== CODE_LENGTH) {
      setError(translate('Enter all 6 digits from the email'));
      return;
    }
    void run(
      async () => setProof(await verifyEmailCode(email, typed, { purpose: 'add_email' })),
      () => setCode(''),
    );
  }

  /** A failure is shown by the password dialog, which stands in front. */
  async function attach(confirmed: EmailProof) {
    const session = currentSession();
    if (session === null) return;
    setCode('');
    const address = await putOnAccount(confirmed);
    const { user: present } = requireSession(session.userId);
    useAuthStore.getState().setUser({ ...present, email: address, emailVerified: true });
    setProof(null);
    setStep('idle');
    toast.success('Email confirmed', translate('{0} is now on your account.', [address]));
  }

  function backToIdle() {
    setError(null);
    setStep('idle');
  }

  const cancel = (
    <Button variant="ghost" disabled={isBusy} onClick={backToIdle}>
      {translate('Cancel')}
    </Button>
  );

  return (
    <SettingsSection
      title={translate('Email address')}
      description={translate(
        "Used to confirm it's you and to help you get back in if you forget your password.",
      )}
    >
      {step === 'idle' && (
        <>
          {user?.email ? (
            <p className="flex flex-wrap items-center gap-x-3 gap-y-1">
              <bdi dir="ltr" className="font-medium wrap-anywhere">
                {user.email}
              </bdi>
              <span className="flex items-center gap-1 text-sm text-success">
                <SuccessIcon size={16} aria-hidden="true" />
                {translate('Confirmed')}
              </span>
            </p>
          ) : (
            <Notice tone="warning" icon={<AlertIcon />}>
              {translate(
                'No email on this account yet. Without one there is no way to prove the account is yours if you lose your password.',
              )}
            </Notice>
          )}
          <Button
            variant={user?.email ? 'secondary' : 'primary'}
            className="justify-self-start"
            onClick={() => {
              setEmail(user?.email ?? '');
              setError(null);
              setStep('email');
            }}
          >
            {user?.email ? translate('Change email address') : translate('Add my email address')}
          </Button>
        </>
      )}
      {step === 'email' && (
        <form noValidate className="grid grid-cols-1 gap-3" onSubmit={submitEmail}>
          <FormField label={translate('Email address')} error={error}>
            <TextInput
              {...latinField}
              type="email"
              autoComplete="email"
              autoCapitalize="none"
              spellCheck={false}
              autoFocus
              placeholder="name@example.com"
              value={email}
              onChange={({ target }) => {
                setEmail(target.value);
                setError(null);
              }}
            />
          </FormField>
          <div className="flex flex-wrap gap-2">
            <Button type="submit" loading={isBusy}>
              {translate('Send me a code')}
            </Button>
            {cancel}
          </div>
        </form>
      )}
      {step === 'code' && (
        <form
          noValidate
          className="grid grid-cols-1 gap-3"
          onSubmit={(event) => {
            event.preventDefault();
            submitCode(code);
          }}
        >
          <p>
            {translate('We sent a 6-digit code to')} <b dir="ltr">{email}</b>.
          </p>
          <p className="text-muted text-sm">
            {translate("Don't see it after a minute? Check")} <b>{translate('Spam or Junk')}</b>
            {translate(', then mark Osmire as')} <b>{translate('Not spam')}</b>{' '}
            {translate('so future security codes reach your inbox.')}
          </p>
          <CodeInput
            autoFocus
            value={code}
            onChange={(digits) => {
              setCode(digits);
              setError(null);
            }}
            onComplete={submitCode}
            invalid={error !== null}
            disabled={isBusy || proof !== null}
          />
          {error && (
            <p role="alert" className="text-center text-danger text-sm">
              {error}
            </p>
          )}
          <div className="flex flex-wrap gap-2">
            <Button type="submit" loading={isBusy}>
              {translate('Confirm')}
            </Button>
            <Button
              variant="secondary"
              className="tabular-nums"
              disabled={isBusy || secondsLeft > 0}
              onClick={() => sendCode(email)}
            >
              {secondsLeft > 0
                ? translate('Resend in {0}s', [secondsLeft])
                : translate('Send another code')}
            </Button>
            {cancel}
          </div>
        </form>
      )}
      <ReauthenticateModal
        open={proof !== null}
        title={translate('Confirm recovery-email change')}
        description={translate(
          'A recovery address can reset your password, so confirm your current password first.',
        )}
        onCancel={() => {
          setProof(null);
          setCode('');
        }}
        onVerified={() => (proof === null ? undefined : attach(proof))}
      />
    </SettingsSection>
  );
}
