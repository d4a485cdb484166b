import { useCallback, useRef, useState } from 'react';
import { loginWithPassword, type RegistrationInput, registerAccount } from '@/account/accountApi';
import { completeSignIn } from '@/account/completeSignIn';
import {
  choosePasskey,
  PasskeyCancelled,
  type PasskeySignInOptions,
  signInWithChosenPasskey,
} from '@/account/passkeys';
import { mayBeDone } from '@/api/errors';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { describeSignInError } from './signInErrors';

interface Auth {
  busy: boolean;
  error: string | null;
  /** What was thrown, for a screen that does more about it than show the message. */
  failure: unknown;
  /** In English. */
  setError: (message: string | null) => void;
  login: (identifier: string, password: string, turnstileToken: string | null) => Promise<boolean>;
  loginWithPasskey: (options?: PasskeySignInOptions) => Promise<boolean>;
  register: (input: RegistrationInput) => Promise<boolean>;
}

const nothingWrong = { error: null, failure: null };

/** Not a failure of the registration, but the person has to hear of it and act. */
class SignInNeededError extends Error {
  override readonly name = 'SignInNeededError';
  readonly code = 'SIGN_IN_NEEDED';
}

async function enterWithPassword(
  identifier: string,
  password: string,
  turnstileToken: string | null,
): Promise<void> {
  const { user, token } = await loginWithPassword(identifier.trim(), password, turnstileToken);
  await completeSignIn(user, token);
}

async function enterByRegistration(input: RegistrationInput): Promise<void> {
  const { user, sessionIssued } = await registerAccount(input);
  if (!sessionIssued) {
    throw new SignInNeededError(text('Your account was created. Please sign in to continue.'));
  }
  await completeSignIn(user, null);
}

async function enterWithPasskey(choice: Promise<PublicKeyCredential>): Promise<void> {
  const { user, token } = await signInWithChosenPasskey(await choice);
  await completeSignIn(user, token);
}

/**
 * The ways into an account, with the state that a screen shows while and after it tries one. Whoever is
 * signed in leaves these screens: the routes see to that.
 */
export function useAuth(): Auth {
  const [busy, setBusy] = useState(false);
  const [outcome, setOutcome] = useState<Pick<Auth, 'error' | 'failure'>>(nothingWrong);

  /** The name of a registration that the server may have carried out unheard. */
  const unanswered = useRef<string | null>(null);

  const setError = useCallback((error: string | null) => setOutcome({ error, failure: null }), []);

  const attempt = useCallback(async (enter: () => Promise<void>) => {
    setBusy(true);
    setOutcome(nothingWrong);
    try {
      await enter();
      return true;
    } catch (failure) {
      if (!(failure instanceof PasskeyCancelled)) {
        setOutcome({ error: describeSignInError(failure), failure });
      }
      return false;
    } finally {
      setBusy(false);
    }
  }, []);

  const login = useCallback<Auth['login']>(
    (...credentials) => attempt(() => enterWithPassword(...credentials)),
    [attempt],
  );

  const loginWithPasskey = useCallback<Auth['loginWithPasskey']>(
    async (options = {}) => {
      const choice = choosePasskey(options);
      if (options.conditional) {
        // The browser offers this on its own. Until somebody takes it up, nothing can fail for them.
        const isTaken = await choice.then(
          () => true,
          () => false,
        );
        if (!isTaken) return false;
      }
      return attempt(() => enterWithPasskey(choice));
    },
    [attempt],
  );

  const register = useCallback<Auth['register']>(
    (input) =>
      attempt(async () => {
        const username = input.username.trim();
        try {
          await enterByRegistration({ ...input, username });
        } catch (error) {
          if (mayBeDone(error)) unanswered.current = username;
          if (unanswered.current !== username || error instanceof SignInNeededError) throw error;
          // Only who made the account knows its password.
          await enterWithPassword(username, input.password, null).catch(() => {
            throw error;
          });
        }
      }),
    [attempt],
  );

  const error = outcome.error && translate(outcome.error);
  return { busy, ...outcome, error, setError, login, loginWithPasskey, register };
}
