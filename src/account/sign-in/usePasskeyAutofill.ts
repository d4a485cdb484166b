import { useEffect } from 'react';
import { isConditionalPasskeyAvailable, type PasskeySignInOptions } from '@/account/passkeys';

/** Servers forget a challenge after some minutes, while a sign-in page may stay open for days. */
const CHALLENGE_LIFETIME = 120_000;

/** Offers passkeys in the auto-fill of the sign-in field, while nothing else is going on. */
export function usePasskeyAutofill(
  isIdle: boolean,
  signIn: (options: PasskeySignInOptions) => Promise<boolean>,
): void {
  useEffect(() => {
    if (!isIdle) return;
    const leave = new AbortController();
    const offer = async () => {
      if (!(await isConditionalPasskeyAvailable())) return;
      let isOutdated = true;
      while (isOutdated && !leave.signal.aborted) {
        const lifetime = AbortSignal.timeout(CHALLENGE_LIFETIME);
        const signal = AbortSignal.any([leave.signal, lifetime]);
        isOutdated = !(await signIn({ conditional: true, signal })) && lifetime.aborted;
      }
    };
    void offer();
    return () => leave.abort();
  }, [isIdle, signIn]);
}
