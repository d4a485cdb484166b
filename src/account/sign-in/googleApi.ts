/*
 * Talks to the server's Google sign-in routes and turns error codes into sentences for the screen.
 * A code from Google's popup can be spent in three ways: to sign this browser in, to get a token
 * for the Android app, or to link Google to an account. The redirect flow needs no code here,
 * since the page navigates to one of the start paths. Its failures are known by a server code
 * alone, while the popup flow also has a thrown error to describe, so each has its own text
 * function over overlapping tables.
 */
import type { SignInResult } from '@/account/accountApi';
import { repeatRemoval } from '@/api/askAgain';
import { apiDelete, apiGet, apiPost } from '@/api/client';
import { inTime } from '@/api/inTime';
import { type ServerUser, toCurrentUser } from '@/contract/users';
import { text } from '@/i18n/text';
import { forgetSignOut, signInExchange } from '@/session/sessionExchange';
import { describeSignInError } from './signInErrors';

export interface GoogleConfig {
  enabled: boolean;
  mode: 'gis' | 'redirect' | null;
  clientId: string | null;
}

export interface GoogleLinkStatus {
  enabled: boolean;
  linked: boolean;
  email: string | null;
  linkedAt: string | null;
}

interface GoogleSignup {
  email: string;
  emailTicket: string;
  displayName?: string;
}

class GoogleHandoffError extends Error {
  override readonly name = 'GoogleHandoffError';
  readonly code = 'GOOGLE_INVALID_HANDOFF';
}

/** The page as a whole goes there; the server leads it to Google and back. */
export const googleSignInStartPath = '/api/auth/google/start';
export const googleLinkStartPath = '/api/auth/google/start?mode=link';

export function getGoogleConfig(): Promise<GoogleConfig> {
  return apiGet('/api/auth/google/config');
}

export function signInWithGoogleCode(code: string): Promise<SignInResult> {
  return signInExchange(async () => {
    const { user } = await apiPost<{ user: ServerUser }>(
      '/api/auth/google/code',
      { code },
      { signal: inTime() },
    );
    // Reached only when the server has accepted the code: a refused or timed-out request throws
    // above, and the sign-out stays remembered.
    forgetSignOut();
    return { user: toCurrentUser(user), token: null };
  });
}

/** A one-time token by which the Android app signs itself in; this browser gets no session. */
export async function requestGoogleAndroidHandoff(
  code: string,
  codeChallenge: string,
): Promise<string> {
  const { handoff } = await apiPost<{ handoff: unknown }>(
    '/api/auth/google/code/android-handoff',
    { code, codeChallenge },
    { signal: inTime() },
  );
  // Accepts three lower-case letters, the digit 1, a dot and 40 to 4090 further characters, so 45
  // to 4095 in all. The type argument of `apiPost` checks nothing at run time, hence `unknown`;
  // the string test comes first because a regular expression would turn other values into strings.
  if (typeof handoff !== 'string' || !/^[a-z]{3}1\.[A-Za-z0-9_.-]{40,4090}$/.test(handoff)) {
    throw new GoogleHandoffError(text('Osmire returned an invalid Android sign-in handoff.'));
  }
  return handoff;
}

export function getGoogleSignup(): Promise<GoogleSignup> {
  return apiGet('/api/auth/google/signup', { signal: inTime() });
}

export async function linkGoogleCode(code: string): Promise<void> {
  await apiPost('/api/auth/google/code/link', { code });
}

export function getGoogleLinkStatus(): Promise<GoogleLinkStatus> {
  return apiGet('/api/auth/google/link');
}

export async function unlinkGoogle(): Promise<void> {
  // Handed over as a function, so that every attempt sends a new request instead of awaiting the
  // old one again.
  await repeatRemoval(() => apiDelete('/api/auth/google/link'));
}

const textsOfBothFlows: Readonly<Record<string, string>> = {
  GOOGLE_REGISTRATION_LOCK: text(
    'This account has Registration Lock switched on, so Google cannot be linked from the sign-in screen. Sign in with your password once, then link Google in Settings → Security.',
  ),
  GOOGLE_ACCOUNT_MISMATCH: text(
    'A different Google account is already linked to the Osmire account using that address. Sign in with your password, or use the Google account you linked.',
  ),
  GOOGLE_EMAIL_UNVERIFIED: text(
    'Google has not confirmed the email address on that account, so it cannot prove who you are. Confirm it with Google, or sign in with your password.',
  ),
};

const tookTooLong = text(
  'That sign-in took too long or was started in another browser. Please press Continue with Google again.',
);

/**
 * Adds the codes that only the redirect flow explains. Three of them share one sentence, because
 * the person has to do the same thing: start again.
 */
const textsOfRedirect: Readonly<Record<string, string>> = {
  ...textsOfBothFlows,
  GOOGLE_LINK_NO_SESSION: text(
    'Your session ended before Google answered. Sign in again, then link Google from Settings.',
  ),
  GOOGLE_NOT_CONFIGURED: text('Google sign-in is not available on this server right now.'),
  GOOGLE_REQUEST_MISSING: tookTooLong,
  GOOGLE_REQUEST_EXPIRED: tookTooLong,
  GOOGLE_STATE_MISMATCH: tookTooLong,
};

function lookUp(texts: Readonly<Record<string, string>>, code: string | null): string | undefined {
  // `Object.hasOwn` matters because the code comes from outside: a plain lookup of "constructor"
  // would find what every object inherits and return a function as the text.
  return code !== null && Object.hasOwn(texts, code) ? texts[code] : undefined;
}

/**
 * A known code wins over the error. GOOGLE_STATE_MISMATCH, for example, is not in this table, so
 * `error` is described instead, as it is when the code is null.
 */
export function googleSignInErrorText(serverCode: string | null, error: unknown): string {
  return lookUp(textsOfBothFlows, serverCode) ?? describeSignInError(error);
}

/**
 * There is no error to fall back on here, so an unknown code gets a general sentence.
 */
export function googleRedirectErrorText(serverCode: string): string {
  return (
    lookUp(textsOfRedirect, serverCode) ??
    text('That Google sign-in could not be completed. Please try again, or use your password.')
  );
}
