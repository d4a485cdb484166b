/*
 * Runs registration as a chain of steps held by useRegistration. The page picks the component for
 * the current step, draws the progress and the Back button above it, and hands the same
 * registration object to whichever step is shown, which is how typed values survive a change of
 * step. Where registration is possible in the app alone, a notice replaces all of this.
 */
import { type ComponentType, useEffect } from 'react';
import { Link, useSearchParams } from 'react-router';
import { AuthLayout } from '@/account/entrance/AuthLayout';
import { quietLink, textLink } from '@/account/entrance/entranceStyles';
import { SimpleModeSwitch } from '@/account/entrance/SimpleModeSwitch';
import { useStepBack } from '@/account/entrance/useStepBack';
import { translate, useLanguage } from '@/i18n/translate';
import { dropParameters } from '@/page/dropParameters';
import { useUnsavedWork } from '@/page/useUnsavedWork';
import { BackIcon } from '@/ui/icons';
import { AppOnlySignupNotice } from './AppOnlySignupNotice';
import { CodeStep } from './CodeStep';
import { EmailStep } from './EmailStep';
import { IdentityStep } from './IdentityStep';
import { PasswordStep } from './PasswordStep';
import { SecurityStep } from './SecurityStep';
import {
  type Registration,
  type RegistrationStep,
  registrationSteps,
  useRegistration,
} from './useRegistration';

/**
 * Typed as a Record over RegistrationStep, so a new step without a screen does not compile.
 */
const screens: Record<RegistrationStep, ComponentType<{ registration: Registration }>> = {
  email: EmailStep,
  code: CodeStep,
  identity: IdentityStep,
  security: SecurityStep,
  password: PasswordStep,
};

function Progress({ registration }: { registration: Registration }) {
  const { step, goBack, isSending, isCreating } = registration;
  // Counts from zero: at place 2 the text says step 3, and bars 0 to 2 are lit. The bars sit in a
  // grid of five fixed columns, so that class has to change along with the number of steps.
  const place = registrationSteps.indexOf(step);
  return (
    <header className="mb-5 grid gap-3 text-xs">
      <div className="flex flex-wrap items-center justify-between gap-3">
        <span className="flex items-center gap-3">
          {place > 0 && (
            <button
              type="button"
              className={quietLink}
              disabled={isSending || isCreating}
              onClick={goBack}
            >
              <BackIcon size={15} />
              {translate('Back')}
            </button>
          )}
          <span className="text-faint">
            {translate('Step {0} of {1}', [place + 1, registrationSteps.length])}
          </span>
        </span>
        <SimpleModeSwitch />
      </div>
      <div aria-hidden="true" className="grid grid-cols-5 gap-1.5">
        {registrationSteps.map((name, i) => (
          <span
            key={name}
            className={`h-1 rounded-full transition-colors duration-300 ${i <= place ? 'bg-accent' : 'bg-foreground/12'}`}
          />
        ))}
      </div>
    </header>
  );
}

export function RegisterPage() {
  useLanguage();
  const [query, setQuery] = useSearchParams();
  const registration = useRegistration();
  // Taken out on its own so that the effect below depends on this function and not on the whole
  // registration object.
  const { continueWithGoogle } = registration;
  // A page that was loaded anew would know nothing of it but the address.
  useUnsavedWork(({ by }) => by === 'closing' && registration.step !== 'email');
  // Stepping back is off on the email step, where the chain begins, and while the account is being
  // created, as with the Back button in Progress.
  useStepBack(registration.step !== 'email' && !registration.isCreating, registration.goBack);

  // The sign-in screen leads here when Google knows the person and Osmire does not.
  const comesFromGoogle = query.get('google') === '1';
  useEffect(() => {
    if (!comesFromGoogle) return;
    // The parameter goes first. Once it is gone, comesFromGoogle is false and a rerun of the
    // effect returns at once, so the Google sign-up is not started a second time.
    dropParameters(setQuery, 'google');
    void continueWithGoogle();
  }, [comesFromGoogle, setQuery, continueWithGoogle]);

  // This return stands after the hooks because React needs them called in the same order on every
  // render, even if isAppOnly changes.
  if (registration.isAppOnly) {
    return (
      <AuthLayout>
        <AppOnlySignupNotice />
      </AuthLayout>
    );
  }
  // Each step is a different component, so React unmounts the old screen on a change. State a
  // screen keeps for itself, such as hasGoogle in EmailStep, starts anew when it comes back.
  const Step = screens[registration.step];
  return (
    <AuthLayout>
      {/* Of one height on wide screens, so that the way on stays in its place from step to step. */}
      <div className="flex flex-col sm:min-h-[34rem]">
        <Progress registration={registration} />
        <Step registration={registration} />
        <p className="mt-auto pt-5 text-center text-muted text-sm">
          {translate('Already have an account?')}{' '}
          <Link to="/login" className={textLink}>
            {translate('Sign in')}
          </Link>
        </p>
      </div>
    </AuthLayout>
  );
}
