/*
 * Collects the public username and an optional display name. Edits go straight into the
 * registration draft, so what was typed is still there when the step is left and shown again, and
 * submitIdentity decides on the way on. People who came through Google also see a note naming the
 * confirmed address.
 */
import { latinField } from '@/account/entrance/entranceStyles';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { GoogleIcon } from '@/ui/controls/GoogleIcon';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { StepForm } from './StepForm';
import type { Registration } from './useRegistration';

/**
 * The username goes into the draft as typed, spaces included; PasswordStep trims its own copy for
 * the password manager. Just the username can be marked as wrong here. The display name may stay
 * empty, and after a Google sign-up it can already be filled in.
 */
export function IdentityStep({ registration }: { registration: Registration }) {
  useLanguage();
  // draft.isGoogleConfirmed decides whether the Google note appears. EmailStep sets it back to
  // false when the address is edited, so the note goes away with the address it spoke of.
  const { draft, change, message, wrongField } = registration;
  return (
    <StepForm
      title={translate('Pick a username')}
      lead={translate(
        'This is a public pseudonym people can use to find you. For anonymity, choose one that does not reveal your real name.',
      )}
      message={message}
      onSubmit={registration.submitIdentity}
      actions={
        <Button type="submit" size="lg" fullWidth>
          {translate('Continue')}
        </Button>
      }
    >
      {draft.isGoogleConfirmed && (
        <p className="wrap-anywhere flex gap-3 rounded-md bg-accent/12 px-3.5 py-3 text-sm">
          <GoogleIcon size={18} className="mt-px shrink-0" />
          <span className="min-w-0">
            {translate(
              'Google confirmed {0}, so there is no code to enter. You will still choose a password — it is what encrypts your account and lets you recover it if you ever lose that Google account.',
              [draft.email],
            )}
          </span>
        </p>
      )}
      <FormField label={translate('Username')}>
        <TextInput
          {...latinField}
          name="username"
          autoComplete="username"
          autoCapitalize="none"
          autoCorrect="off"
          spellCheck={false}
          autoFocus
          placeholder="yourname"
          invalid={wrongField === 'username'}
          value={draft.username}
          onChange={(event) => change({ username: event.target.value })}
        />
      </FormField>
      <FormField
        label={translate('Display name')}
        hint={translate('Optional — defaults to your username.')}
      >
        <TextInput
          name="name"
          autoComplete="name"
          placeholder={translate('Your name')}
          value={draft.displayName}
          onChange={(event) => change({ displayName: event.target.value })}
        />
      </FormField>
    </StepForm>
  );
}
