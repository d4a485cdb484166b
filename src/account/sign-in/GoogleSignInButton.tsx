import { useEffect, useState } from 'react';
import { completeSignIn } from '@/account/completeSignIn';
import { ApiError, describeApiError, isApiError } from '@/api/errors';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { finishSignOut } from '@/session/finishSignOut';
import { Button } from '@/ui/controls/Button';
import { GoogleIcon } from '@/ui/controls/GoogleIcon';
import {
  type GoogleConfig,
  getGoogleConfig,
  googleSignInErrorText,
  googleSignInStartPath,
  requestGoogleAndroidHandoff,
  signInWithGoogleCode,
} from './googleApi';
import { GoogleCancelled, type GoogleCodeClient } from './googleIdentity';
import { useGoogleCodeClient } from './useGoogleCodeClient';

interface GoogleSignInButtonProps {
  /** In English. */
  onError: (message: string | null) => void;
  /** The server knows no account for this Google identity; it keeps the identity for a sign-up. */
  onNoAccount: () => void;
  onAvailability?: (isAvailable: boolean) => void;
  disabled?: boolean;
  /** The size of Simple Mode. */
  easy?: boolean;
  label?: string;
  /** Set when the Android app has sent the person here: it is signed in then, not this browser. */
  androidHandoffChallenge?: string | null;
}

const notOffered: GoogleConfig = { enabled: false, mode: null, clientId: null };

export function GoogleSignInButton({
  onError,
  onNoAccount,
  onAvailability,
  disabled = false,
  easy = false,
  label = translate('Continue with Google'),
  androidHandoffChallenge = null,
}: GoogleSignInButtonProps) {
  useLanguage();
  const [{ enabled, mode, clientId }, setConfig] = useState(notOffered);
  const [isLoading, setLoading] = useState(false);
  const isRedirect = mode === 'redirect' && androidHandoffChallenge === null;
  const getCodeClient = useGoogleCodeClient(enabled && !isRedirect ? clientId : null);

  useEffect(() => {
    let isMounted = true;
    getGoogleConfig().then(
      // Networks with a sign-in page of their own may answer with nothing at all.
      (config) => isMounted && setConfig(config ?? notOffered),
      () => undefined,
    );
    return () => {
      isMounted = false;
    };
  }, []);

  useEffect(() => onAvailability?.(enabled), [enabled, onAvailability]);

  const signInWithPopup = async (client: GoogleCodeClient) => {
    onError(null);
    const code = await client.requestCode();
    setLoading(true);
    if (androidHandoffChallenge !== null) {
      const handoff = await requestGoogleAndroidHandoff(code, androidHandoffChallenge);
      location.assign(`osmire://auth/google?handoff=${encodeURIComponent(handoff)}`);
      return;
    }
    const { user, token } = await signInWithGoogleCode(code);
    await completeSignIn(user, token);
  };

  const leaveForGoogle = async () => {
    setLoading(true);
    // A sign-out that the server has not heard of yet would end the session that Google leads back to.
    if (await finishSignOut()) {
      // The browser may bring this page back as it was.
      window.addEventListener('pageshow', () => setLoading(false), { once: true });
      location.assign(googleSignInStartPath);
    } else {
      setLoading(false);
      onError(describeApiError(new ApiError(0)));
    }
  };

  const press = async () => {
    if (isRedirect) {
      await leaveForGoogle();
      return;
    }
    const codeClient = getCodeClient();
    if (codeClient === null) {
      onError(text('Google sign-in is still loading. Please try again in a moment.'));
      return;
    }
    try {
      await signInWithPopup(codeClient);
    } catch (error) {
      if (error instanceof GoogleCancelled) return;
      const code = isApiError(error) ? error.serverCode : null;
      if (code === 'GOOGLE_NO_ACCOUNT') onNoAccount();
      else onError(googleSignInErrorText(code, error));
    } finally {
      setLoading(false);
    }
  };

  if (!enabled) return null;
  return (
    <Button
      variant="secondary"
      size="lg"
      fullWidth
      className={easy ? 'min-h-14' : undefined}
      leftIcon={<GoogleIcon size={20} />}
      loading={isLoading}
      disabled={disabled}
      onClick={press}
    >
      {label}
    </Button>
  );
}
