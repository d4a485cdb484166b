/*
 * Takes the address for a new account, either typed and submitted for a code or supplied through
 * Google. Both routes work on the same registration: submitEmail handles the typed address, and
 * continueWithGoogle takes over when the Google button finds no account. Errors from that button
 * land in the same message as the form's own.
 */
import { useState } from 'react';
import { latinField } from '@/account/entrance/entranceStyles';
import { OrDivider } from '@/account/entrance/OrDivider';
import { GoogleSignInButton } from '@/account/sign-in/GoogleSignInButton';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { ShieldIcon } from '@/ui/icons';
import { StepForm } from './StepForm';
import type { Registration } from './useRegistration';

export function EmailStep({ registration }: { registration: Registration }) {
  useLanguage();
  // Changes the wording of the lead and is passed on to the Google button; the email field and the
  // way it is submitted stay the same.
  const isSimple = useEasyModeStore((state) => state.enabled);
  // Starts false and is set by the button through onAvailability, so the divider does not stand
  // alone above the email field where Google sign-in is not offered.
  const [hasGoogle, setHasGoogle] = useState(false);
  const { draft, change, message, setMessage, wrongField, isSending, submitEmail } = registration;

  return (
    <StepForm
      title={translate('Confirm your email')}
      lead={
        isSimple
          ? translate('Use your email to sign in. Other people cannot see it.')
          : translate(
              'Your email is required for sign-in and recovery. It stays private and is never shown on your profile.',
            )
      }
      message={message}
      onSubmit={submitEmail}
      actions={
        <Button type="submit" size="lg" fullWidth loading={isSending}>
          {translate('Email me a code')}
        </Button>
      }
    >
      <GoogleSignInButton
        easy={isSimple}
        disabled={isSending}
        onError={setMessage}
        onAvailability={setHasGoogle}
        onNoAccount={registration.continueWithGoogle}
      />
      {hasGoogle && <OrDivider />}
      <FormField label={translate('Email address')}>
        <TextInput
          {...latinField}
          name="email"
          type="email"
          autoComplete="email"
          autoFocus
          placeholder="name@example.com"
          invalid={wrongField === 'email'}
          value={draft.email}
          onChange={(event) => {
            // The ticket and the Google mark belong to the address they were given for. Keeping
            // them after an edit would let proof for one address stand for another. An untouched
            // field keeps them, which lets someone go back and forth without a second code.
            change({ email: event.target.value, emailTicket: null, isGoogleConfirmed: false });
            setMessage(null);
          }}
        />
      </FormField>
      <p className="flex gap-2.5 text-faint text-sm">
        <ShieldIcon size={18} className="mt-px shrink-0" />
        {translate(
          'Privacy first: your password never reaches Osmire, your email is not shared with other users, and the sign-in lookup is protected by a server-keyed one-way hash.',
        )}
      </p>
    </StepForm>
  );
}
