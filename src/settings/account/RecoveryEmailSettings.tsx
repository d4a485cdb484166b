/*
 * Shows the account's email address and leads the person through adding or changing it. One
 * useRecoveryEmail call in RecoveryEmailSettings holds the state; its step picks one of three
 * views, and each view gets the whole object and acts by calling its functions. The path goes from
 * the present address to typing a new one, then to the emailed code. A verified code opens the
 * password dialog over the code form, and only after the password is the address attached. That
 * returns the step to idle, where the new address is shown.
 */
import { CodeInput } from '@/account/entrance/CodeInput';
import { latinField } from '@/account/entrance/entranceStyles';
import { ReauthenticateModal } from '@/account/password/ReauthenticateModal';
import { translate, useLanguage } from '@/i18n/translate';
import { useUnsavedWork } from '@/page/useUnsavedWork';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { FormError } from '@/ui/forms/FormError';
import { FormField } from '@/ui/forms/FormField';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { TextInput } from '@/ui/forms/TextInput';
import { AlertIcon, SuccessIcon } from '@/ui/icons';
import { type RecoveryEmail, useRecoveryEmail } from './useRecoveryEmail';

interface StepProps {
  recovery: RecoveryEmail;
}

/**
 * A missing address brings the warning and makes the button the primary one. The button calls
 * begin in both cases, which fills the next form with the present address or leaves it empty.
 */
function PresentEmail({ recovery: { present, begin } }: StepProps) {
  return (
    <>
      {present ? (
        <p className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <bdi dir="ltr" className="font-medium wrap-anywhere">
            {present}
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
        variant={present ? 'secondary' : 'primary'}
        className="justify-self-start"
        onClick={begin}
      >
        {present ? translate('Change email address') : translate('Add my email address')}
      </Button>
    </>
  );
}

/**
 * Disabled while a request runs, because cancel only resets the step and the error and does not
 * stop the request: a code that was sent after all would move the step to the code form again.
 */
function CancelButton({ recovery: { isBusy, cancel } }: StepProps) {
  return (
    <Button variant="ghost" disabled={isBusy} onClick={cancel}>
      {translate('Cancel')}
    </Button>
  );
}

function EmailForm({ recovery }: StepProps) {
  const { email, typeEmail, error, isBusy, submitEmail } = recovery;
  return (
    <form
      noValidate
      className="grid grid-cols-1 gap-3"
      onSubmit={(event) => {
        // Without this the browser would submit the form by itself and load the page anew, and the
        // typed address would be lost.
        event.preventDefault();
        // Checks the address as well, so the form is noValidate and a problem appears as the
        // field's error, not in a bubble of the browser.
        submitEmail();
      }}
    >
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
          onChange={({ target }) => typeEmail(target.value)}
        />
      </FormField>
      <div className="flex flex-wrap gap-2">
        <Button type="submit" loading={isBusy}>
          {translate('Send me a code')}
        </Button>
        <CancelButton recovery={recovery} />
      </div>
    </form>
  );
}

/**
 * The input is locked while the password dialog is open, so a confirmed code is not changed or
 * sent again behind it. Sending another code waits until secondsLeft is 0 and calls sendCode
 * inside an arrow function; passed directly, sendCode would take the click event for its address.
 */
function CodeForm({ recovery }: StepProps) {
  const { email, code, typeCode, error, isBusy, secondsLeft, submitCode, sendCode } = recovery;
  return (
    <form
      noValidate
      className="grid grid-cols-1 gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        // Given no argument, so it checks the code held in state.
        submitCode();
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
        onChange={typeCode}
        onComplete={submitCode}
        invalid={error !== null}
        disabled={isBusy || recovery.asksForPassword}
      />
      <FormError className="text-center text-sm" error={error} />
      <div className="flex flex-wrap gap-2">
        <Button type="submit" loading={isBusy}>
          {translate('Confirm')}
        </Button>
        <Button
          variant="secondary"
          className="tabular-nums"
          disabled={isBusy || secondsLeft > 0}
          onClick={() => sendCode()}
        >
          {secondsLeft > 0
            ? translate('Resend in {0}s', [secondsLeft])
            : translate('Send another code')}
        </Button>
        <CancelButton recovery={recovery} />
      </div>
    </form>
  );
}

/**
 * The keys are the values of step, so a new step needs a view here as well. All three take the
 * same props, which lets one element stand for any of them, and the map is built once, so a view
 * keeps its identity between renders.
 */
const steps = { idle: PresentEmail, email: EmailForm, code: CodeForm };

/**
 * The dialog stands beside the step, not in it, and is open as long as the hook holds a proof.
 * Cancelling it drops the proof and leaves the code form in place.
 */
export function RecoveryEmailSettings() {
  useLanguage();
  const recovery = useRecoveryEmail();
  // The code is in another window, and a page that was loaded anew would know nothing of it.
  useUnsavedWork(({ by }) => by === 'closing' && recovery.step === 'code');
  // Another step means another component type, so React mounts the next form anew and its
  // autoFocus takes effect.
  const Step = steps[recovery.step];
  return (
    <SettingsSection
      title={translate('Email address')}
      description={translate(
        "Used to confirm it's you and to help you get back in if you forget your password.",
      )}
    >
      <Step recovery={recovery} />
      <ReauthenticateModal
        open={recovery.asksForPassword}
        title={translate('Confirm recovery-email change')}
        description={translate(
          'A recovery address can reset your password, so confirm your current password first.',
        )}
        onCancel={recovery.withoutPassword}
        onVerified={recovery.attach}
      />
    </SettingsSection>
  );
}
