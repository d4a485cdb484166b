/*
 * Asks for the code sent to draft.email and offers to send another. The state lives in the
 * registration object: typing writes to its draft, and both the Confirm button and a fully entered
 * code lead to submitCode. While isSending is true, the input and the resend button are disabled.
 */
import { CodeInput } from '@/account/entrance/CodeInput';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { StepForm } from './StepForm';
import type { Registration } from './useRegistration';

export function CodeStep({ registration }: { registration: Registration }) {
  useLanguage();
  // secondsUntilResend both locks the resend button and feeds its label: at 42 it reads "Send
  // again in 42s", and at 0 it can be pressed.
  const { draft, change, message, setMessage, isSending, secondsUntilResend } = registration;
  return (
    <StepForm
      title={translate('Enter your code')}
      lead={translate('We sent six digits to {0}.', [draft.email])}
      message={message}
      onSubmit={registration.submitCode}
      actions={
        <div className="grid gap-2">
          <Button type="submit" size="lg" fullWidth loading={isSending}>
            {translate('Confirm email')}
          </Button>
          <Button
            variant="ghost"
            size="lg"
            fullWidth
            className="tabular-nums"
            disabled={isSending || secondsUntilResend > 0}
            onClick={registration.sendCode}
          >
            {secondsUntilResend > 0
              ? translate('Send again in {0}s', [secondsUntilResend])
              : translate('Send a new code')}
          </Button>
        </div>
      }
    >
      <CodeInput
        autoFocus
        value={draft.code}
        onChange={(code) => {
          change({ code });
          // The input counts as invalid whenever there is a message, so clearing the message also
          // removes the error mark once the code is edited.
          setMessage(null);
        }}
        onComplete={registration.submitCode}
        invalid={message !== null}
        disabled={isSending}
      />
      <p className="text-center text-muted text-sm">
        {translate('Nothing after a minute? Check Spam or Junk, then mark Osmire as Not spam.')}
      </p>
    </StepForm>
  );
}
