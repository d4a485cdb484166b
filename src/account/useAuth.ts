/*
 * Lets a screen sign somebody in by password, passkey or registration, with one busy flag and one
 * error message shared by them. Each way gets a user from the server, passes it to
 * `completeSignIn` and answers true. Failures are answered with false instead of a rejection, so a
 * screen reads the reason from `error`. A passkey offer that the browser makes on its own leaves
 * that shared state alone.
 */
import { useCallback, useState } from 'react';
import { translate } from '@/i18n/translate';
import { loginWithPassword, type RegistrationInput, registerAccount } from './accountApi';
import { completeSignIn } from './completeSignIn';
import { loginWithPasskey, PasskeyCancelled, type PasskeySignInOptions } from './passkeys';
import { describeSignInError } from './signInErrors';

export interface Auth {
  busy: boolean;
  error: string | null;
  setError: (message: string | null) => void;
  login: (identifier: string, password: string, turnstileToken: string | null) => Promise<boolean>;
  loginWithPasskey: (options?: PasskeySignInOptions) => Promise<boolean>;
  register: (input: RegistrationInput) => Promise<boolean>;
}

/** Ways into an account, with the state that a screen shows while and after it tries one. */
export function useAuth(): Auth {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);

  // Clears the last message before it starts and drops `busy` however the attempt ends. A
  // cancelled passkey gives false with no message.
  const attempt = useCallback(async (enter: () => Promise<boolean>) => {
    setBusy(true);
    setError(null);
    try {
      // The `await` is needed: without it a rejection would get past the `catch`, and `busy` would
      // drop while the attempt was still running.
      return await enter();
    } catch (failure) {
      if (!(failure instanceof PasskeyCancelled)) setError(describeSignInError(failure));
      return false;
    } finally {
      setBusy(false);
    }
  }, []);

  const login = useCallback<Auth['login']>(
    (identifier, password, turnstileToken) =>
      attempt(async () => {
        const { user, token } = await loginWithPassword(
          identifier.trim(),
          password,
          turnstileToken,
        );
        await completeSignIn(user, token);
        return true;
      }),
    [attempt],
  );

  // With `conditional` set it goes round `attempt`, so the screen is not busy for as long as the
  // browser's offer stays open.
  const enterWithPasskey = useCallback<Auth['loginWithPasskey']>(
    async (options = {}) => {
      const enter = async () => {
        const { user, token } = await loginWithPasskey(options);
        await completeSignIn(user, token);
        return true;
      };
      // The browser offers a passkey on its own here; nobody has asked for anything that could fail.
      return options.conditional ? enter().catch(() => false) : attempt(enter);
    },
    [attempt],
  );

  const register = useCallback<Auth['register']>(
    (input) =>
      attempt(async () => {
        const { user, sessionIssued } = await registerAccount({
          ...input,
          username: input.username.trim(),
        });
        // The account exists but there is no session to complete. The message is set directly, and
        // since nothing is thrown, `attempt` leaves it standing and passes on the false.
        if (!sessionIssued) {
          setError(translate('Your account was created. Please sign in to continue.'));
          return false;
        }
        await completeSignIn(user, null);
        return true;
      }),
    [attempt],
  );

  return { busy, error, setError, login, loginWithPasskey: enterWithPasskey, register };
}
