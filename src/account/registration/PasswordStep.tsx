/*
 * Takes the password twice, the acceptance of the rules and a human check, then hands over to
 * createAccount. The inputs go into the draft, while the token of the check goes to
 * registration.check through setToken. The strength bar just informs: nothing in this step locks
 * the submit button for a weak password.
 */
import { latinField } from '@/account/entrance/entranceStyles';
import { UsernameForPasswordManager } from '@/account/entrance/UsernameForPasswordManager';
import { TurnstileWidget } from '@/account/human-check/TurnstileWidget';
import { passwordStrength } from '@/account/password/passwordRules';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { AccountAiConsentNotice } from '@/ui/forms/AccountAiConsentNotice';
import { FormField } from '@/ui/forms/FormField';
import { PasswordInput } from '@/ui/forms/PasswordInput';
import { StepForm } from './StepForm';
import type { Registration } from './useRegistration';

/**
 * Rendered only for a password that is not empty, so an untouched field gets no verdict.
 */
function StrengthBar({ password }: { password: string }) {
  // The score is taken to run from 0 to 5, and the division by 5 below turns it into a width: a
  // score of 3 fills 60%. A change of scale in passwordStrength needs the same change here.
  const { score, label } = passwordStrength(password);
  // Scores below 2 count as danger, 2 and 3 as warning, and 4 or more as success. A score of 3
  // fails the first test and passes the second, so it gives bg-warning.
  const colour = score < 2 ? 'bg-danger' : score < 4 ? 'bg-warning' : 'bg-success';
  return (
    <div className="flex items-center gap-3 text-muted text-sm">
      <span className="h-1.5 flex-1 overflow-hidden rounded-full bg-foreground/10">
        <span
          className={`block h-full rounded-full transition-[width,background-color] duration-300 ${colour}`}
          style={{ width: `${(score / 5) * 100}%` }}
        />
      </span>
      <span aria-live="polite">{label}</span>
    </div>
  );
}

export function PasswordStep({ registration }: { registration: Registration }) {
  useLanguage();
  // check.round is the key of the Turnstile widget, so a new round makes React drop the old widget
  // and mount a fresh one. wrongField tells the two password inputs apart, so a failed repetition
  // can be marked without marking the first input.
  const { draft, change, message, wrongField, check, isCreating } = registration;
  return (
    <StepForm
      title={translate('Choose a password')}
      lead={translate(
        'Your password never leaves this device — it is used to prove who you are without ever being sent. Your confirmed email can recover the account if you forget it.',
      )}
      message={message}
      onSubmit={registration.createAccount}
      actions={
        <Button type="submit" size="lg" fullWidth loading={isCreating}>
          {translate('Create my account')}
        </Button>
      }
    >
      <UsernameForPasswordManager username={draft.username.trim()} />
      <div className="grid grid-cols-1 gap-2">
        <FormField label={translate('Password')}>
          <PasswordInput
            {...latinField}
            name="new-password"
            autoComplete="new-password"
            autoFocus
            placeholder={translate('At least 9 characters')}
            invalid={wrongField === 'password'}
            value={draft.password}
            onChange={(event) => change({ password: event.target.value })}
          />
        </FormField>
        {draft.password !== '' && <StrengthBar password={draft.password} />}
      </div>
      <FormField label={translate('Confirm password')}>
        <PasswordInput
          {...latinField}
          name="repeated-password"
          autoComplete="new-password"
          placeholder={translate('Type it again')}
          invalid={wrongField === 'repeatedPassword'}
          value={draft.repeatedPassword}
          onChange={(event) => change({ repeatedPassword: event.target.value })}
        />
      </FormField>
      <AccountAiConsentNotice
        signup
        accepted={draft.rulesAccepted}
        onChange={(rulesAccepted) => change({ rulesAccepted })}
      />
      <TurnstileWidget
        key={check.round}
        siteKey={check.siteKey}
        action="signup"
        onToken={check.setToken}
      />
    </StepForm>
  );
}
