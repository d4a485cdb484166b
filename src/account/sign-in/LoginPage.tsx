/*
 * Shows the entrance with its ways to sign in, by password, passkey or Google, and swaps it for
 * the recovery of an account on request. The ways in share the error and the busy state of
 * `useAuth`, so one alert serves them. The identifier and password live in the page and not in the
 * form, which lets them outlast a visit to the recovery and lets the recovery fill in the address.
 * A query parameter can bring in an error from a Google redirect or a challenge from the Android
 * app.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { Link, useNavigate, useSearchParams } from 'react-router';
import { AuthLayout } from '@/account/entrance/AuthLayout';
import { readAwaitedCode } from '@/account/entrance/awaitedCode';
import { latinField, pageTitle, quietLink, textLink } from '@/account/entrance/entranceStyles';
import { FormAlert } from '@/account/entrance/FormAlert';
import { OrDivider } from '@/account/entrance/OrDivider';
import { SimpleModeSwitch } from '@/account/entrance/SimpleModeSwitch';
import { useBeginAtTop } from '@/account/entrance/useBeginAtTop';
import { TurnstileWidget } from '@/account/human-check/TurnstileWidget';
import { useHumanCheck } from '@/account/human-check/useHumanCheck';
import { isPasskeySupported } from '@/account/passkeys';
import { RecoverAccountFlow } from '@/account/recovery/RecoverAccountFlow';
import { emailProblem } from '@/account/registration/registrationRules';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { dropParameters } from '@/page/dropParameters';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { PasswordInput } from '@/ui/forms/PasswordInput';
import { TextInput } from '@/ui/forms/TextInput';
import { FingerprintIcon, SignalIcon } from '@/ui/icons';
import { readHandoffChallenge } from './androidHandoff';
import { GoogleSignInButton } from './GoogleSignInButton';
import { googleRedirectErrorText } from './googleApi';
import { useAuth } from './useAuth';
import { usePasskeyAutofill } from './usePasskeyAutofill';

export function LoginPage() {
  useLanguage();
  const isSimple = useEasyModeStore((state) => state.enabled);
  const navigate = useNavigate();
  const [query, setQuery] = useSearchParams();
  const { busy, error, setError, login, loginWithPasskey } = useAuth();
  const check = useHumanCheck();
  const [identifier, setIdentifier] = useState('');
  const [password, setPassword] = useState('');
  // Starts in the recovery when a code for it is still awaited, so that a page opened afresh goes
  // on where the person left to read their mail.
  const [isRecovering, setRecovering] = useState(() => readAwaitedCode('recover') !== null);
  // Reported by the Google button, which learns from the server whether it is offered; here it
  // only decides about the divider.
  const [hasGoogle, setHasGoogle] = useState(false);
  const passwordField = useRef<HTMLInputElement>(null);
  const identifierField = useRef<HTMLInputElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const hasPasskeys = isPasskeySupported();
  const handoffChallenge = readHandoffChallenge(query);

  // The second argument changes with the view, so swapping the sign-in for the recovery or back is
  // noticed without leaving the page.
  useBeginAtTop(content, isRecovering ? 'recovery' : 'sign-in');
  // Offered only while the sign-in form is shown and no other attempt is running.
  usePasskeyAutofill(!busy && !isRecovering, loginWithPasskey);

  const googleError = query.get('google_error');
  // Moves the error from the address into the state and then drops the parameter, so a reload does
  // not show it again. The effect runs once more with null and returns early, which leaves the
  // message standing.
  useEffect(() => {
    if (googleError === null) return;
    setError(googleRedirectErrorText(googleError));
    dropParameters(setQuery, 'google_error');
  }, [googleError, setError, setQuery]);

  /** The routes lead whoever has signed in away from here, but not who came for the Android app. */
  const enterApp = () => {
    // The plain path drops the query that the challenge is read from; without a challenge there is
    // nothing to do here. Replacing the entry keeps the old address out of the way of the back
    // button.
    if (handoffChallenge !== null) navigate('/login', { replace: true });
  };

  // Stops at the first thing missing, before any request: empty fields, then the human check. Only
  // then is the password tried, and what follows depends on whether `login` resolves to true.
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    // Spaces alone count as no identifier, but the password is not trimmed, as spaces may belong
    // to it.
    if (identifier.trim() === '' || password === '') {
      setError(text('Enter your email address or username and password.'));
      // Goes to the first empty field: with "  " and a password that is the identifier, with
      // "mina" and no password it is the password.
      (identifier.trim() === '' ? identifierField : passwordField).current?.focus();
      return;
    }
    if (check.isMissing) {
      setError(text('Complete the human check before signing in.'));
      return;
    }
    if (await login(identifier, password, check.token)) {
      enterApp();
      return;
    }
    // The token was spent on the refused attempt. The widget is keyed by `check.round`, so a new
    // round mounts a fresh one.
    check.renew();
    // Ready for another attempt: typing replaces the password that was refused.
    passwordField.current?.select();
  };

  // Clears the error in both directions, so a refused password is not still reported when the
  // person comes back from the recovery.
  const showRecovery = (isShown: boolean) => {
    setError(null);
    setRecovering(isShown);
  };

  // Built once because both views show it, in the recovery as its corner.
  const offlineChat = (
    <Link to="/direct-connect" className={`${quietLink} text-xs`}>
      <SignalIcon size={14} />
      {translate('Offline chat · LAN / mesh')}
    </Link>
  );

  if (isRecovering) {
    return (
      <AuthLayout>
        <RecoverAccountFlow
          initialEmail={emailProblem(identifier.trim()) === null ? identifier : ''}
          onBack={() => showRecovery(false)}
          onRecovered={(email) => {
            // Only prepares the form; the recovery stays on screen until `onBack`. The sign-in
            // form then mounts with an identifier present, so the focus goes to the password.
            setIdentifier(email);
            // The password typed before the recovery no longer fits.
            setPassword('');
          }}
          corner={offlineChat}
        />
      </AuthLayout>
    );
  }

  // Which field takes the focus is settled as the form mounts: the identifier when it is empty,
  // otherwise the password. The divider needs at least one way in above it, so it is left out when
  // there are neither passkeys nor Google.
  return (
    <AuthLayout>
      <div ref={content} className="grid grid-cols-1 gap-4">
        <header>
          <div className="mb-3 flex flex-row-reverse items-center justify-between">
            {offlineChat}
            {!isSimple && (
              <p className="font-semibold text-accent-ink text-xs max-[22.5rem]:hidden">
                {translate('Encrypted session')}
              </p>
            )}
          </div>
          <h1 className={pageTitle}>{translate('Welcome back')}</h1>
          {!isSimple && (
            <p className="mt-1.5 text-pretty text-muted text-sm">
              {translate(
                'Use your confirmed email or pseudonymous username. Your email stays private and your password never leaves this device.',
              )}
            </p>
          )}
        </header>

        {handoffChallenge !== null && (
          <p className="rounded-md bg-accent/12 px-3.5 py-3 text-sm">
            {translate(
              'Finish Google sign-in here. Osmire will reopen automatically without putting a session token in this browser.',
            )}
          </p>
        )}
        {hasPasskeys && (
          <Button
            variant="secondary"
            size="lg"
            fullWidth
            className="max-[22.5rem]:text-sm"
            leftIcon={<FingerprintIcon />}
            loading={busy}
            onClick={async () => {
              // A blank field becomes undefined and not an empty name, so a passkey can be used
              // without typing anything. A typed name is passed on trimmed.
              const username = identifier.trim() || undefined;
              if (await loginWithPasskey({ username })) enterApp();
            }}
          >
            {translate('Sign in with fingerprint or face')}
          </Button>
        )}
        <GoogleSignInButton
          easy={isSimple}
          androidHandoffChallenge={handoffChallenge}
          onError={setError}
          onAvailability={setHasGoogle}
          onNoAccount={() => navigate('/register?google=1', { replace: true })}
        />
        {(hasPasskeys || hasGoogle) && <OrDivider />}

        <form noValidate className="grid grid-cols-1 gap-4" onSubmit={submit}>
          <FormField label={translate('Email address or username')}>
            <TextInput
              ref={identifierField}
              {...latinField}
              name="username"
              type="text"
              inputMode="email"
              autoComplete="username webauthn"
              autoCapitalize="none"
              autoCorrect="off"
              spellCheck={false}
              autoFocus={identifier === ''}
              placeholder={translate('name@example.com or yourname')}
              value={identifier}
              onChange={(event) => setIdentifier(event.target.value)}
            />
          </FormField>
          <div className="grid grid-cols-1 gap-2">
            <FormField label={translate('Password')}>
              <PasswordInput
                ref={passwordField}
                {...latinField}
                name="password"
                autoComplete="current-password"
                // After a recovery, nothing else is missing.
                autoFocus={identifier !== ''}
                placeholder="••••••••"
                value={password}
                onChange={(event) => setPassword(event.target.value)}
              />
            </FormField>
            <button
              type="button"
              className={`${textLink} justify-self-end text-sm`}
              onClick={() => showRecovery(true)}
            >
              {translate('Forgot your password?')}
            </button>
          </div>
          <TurnstileWidget
            key={check.round}
            siteKey={check.siteKey}
            action="login"
            onToken={check.setToken}
          />
          <FormAlert message={error} />
          <Button type="submit" size="lg" fullWidth loading={busy}>
            {isSimple ? translate('Sign in') : translate('Enter Osmire')}
          </Button>
        </form>

        <p className="text-center text-muted text-sm">
          {translate('New to Osmire?')}{' '}
          <Link to="/register" className={textLink}>
            {translate('Create an account')}
          </Link>
        </p>
        <footer className="border-border/70 border-t pt-4 text-center text-xs">
          <SimpleModeSwitch />
        </footer>
      </div>
    </AuthLayout>
  );
}
