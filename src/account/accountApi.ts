/*
 * Carries the account calls of the web client: signing in, registering and proving the password
 * again. Both proofs run through provePassword, which gets two callbacks: one sends A and brings
 * back the server's challenge, the other sends M1 and brings back M2. The password itself is put
 * in none of the requests built here. Signing in and registering run inside signInExchange and
 * keep the sign-out mark in step with the outcome, while reauthentication leaves that mark alone.
 */
import { provePassword } from '@/account/password/passwordProof';
import { computeVerifier, generateSalt, getSrpGroup, SrpError } from '@/account/password/srp';
import { apiGet, apiPost } from '@/api/client';
import { inTime } from '@/api/inTime';
import {
  type CurrentUser,
  type EncryptionMode,
  type ServerUser,
  toCurrentUser,
} from '@/contract/users';
import { text } from '@/i18n/text';
import { forgetSignOut, markSignOut, signInExchange } from '@/session/sessionExchange';

export interface SignInResult {
  user: CurrentUser;
  /** The socket relies on the session cookie, so no sign-in has one. */
  token: string | null;
}

export interface RegistrationInput {
  username: string;
  password: string;
  displayName?: string;
  aiConsent?: boolean;
  aiConsentVersion?: string;
  e2eePublicKey?: string;
  encryptionMode?: EncryptionMode;
  email?: string;
  emailTicket?: string;
  turnstileToken?: string | null;
}

interface RegistrationResult {
  user: CurrentUser;
  /**
   * An account can be created without a session; the caller must then not treat the user as signed
   * in.
   */
  sessionIssued: boolean;
}

/**
 * The answer to the first login call. The identity and the session id go back with the proof, so
 * that the server can match the two calls.
 */
interface LoginChallenge {
  srpIdentity: string;
  salt: string;
  B: string;
  loginSessionId: string;
}

function fetchSrpParams(): Promise<{ N: string; g: number | string }> {
  return apiGet('/api/auth/srp-params', { signal: inTime() });
}

/**
 * Signing in and registering take the group the server names; reauthenticate calls getSrpGroup
 * without arguments instead.
 */
async function fetchSrpGroup() {
  const { N, g } = await fetchSrpParams();
  return getSrpGroup(N, g);
}

/**
 * Rejects when either call fails or the server's proof does not hold. Storing the user and opening
 * the socket are left to the caller.
 */
export function loginWithPassword(
  identifier: string,
  password: string,
  turnstileToken?: string | null,
): Promise<SignInResult> {
  return signInExchange(async () => {
    try {
      const { user } = await provePassword({
        group: await fetchSrpGroup(),
        identity: identifier,
        password,
        // A null or empty human check token becomes undefined and so drops out of the JSON.
        begin: (A) =>
          apiPost<LoginChallenge>(
            '/api/auth/login/init',
            { identifier, A, clientType: 'web', turnstileToken: turnstileToken || undefined },
            { signal: inTime() },
          ),
        finish: (M1, { srpIdentity, loginSessionId }) =>
          apiPost<{ M2: string; user: ServerUser }>(
            '/api/auth/login/verify',
            { srpIdentity, M1, loginSessionId, clientType: 'web' },
            { signal: inTime() },
          ),
        refusal: text('Server identity could not be verified. Aborting login for your safety.'),
      });
      // Reached only after provePassword has resolved; any earlier, a failed sign-in would wipe
      // the mark of a sign-out.
      forgetSignOut();
      return { user: toCurrentUser(user), token: null };
    } catch (error) {
      // The refused server has set its cookie already; the next start must not take it for a session.
      if (error instanceof SrpError && error.code === 'SRP_SERVER_PROOF') markSignOut();
      // Passed on in every case, since the mark only affects the next start and the caller still
      // has to show the failure.
      throw error;
    }
  });
}

/**
 * The salt is made on the device, and the server receives it with the verifier computed from it.
 * Consent is sent only when it is exactly true, together with its version, and an empty display
 * name falls back to the username.
 */
export function registerAccount(input: RegistrationInput): Promise<RegistrationResult> {
  return signInExchange(async () => {
    const group = await fetchSrpGroup();
    const salt = generateSalt();
    const verifier = await computeVerifier(input.username, input.password, salt, group);
    const { user, sessionIssued } = await apiPost<{ user: ServerUser; sessionIssued?: boolean }>(
      '/api/auth/register',
      {
        username: input.username,
        ...(input.aiConsent === true
          ? { aiConsent: true, aiConsentVersion: input.aiConsentVersion }
          : {}),
        display_name: input.displayName || input.username,
        salt,
        verifier,
        clientType: 'web',
        // Fields that are undefined are left out of the JSON.
        e2eePublicKey: input.e2eePublicKey || undefined,
        encryptionMode: input.encryptionMode || undefined,
        email: input.email || undefined,
        emailTicket: input.emailTicket || undefined,
        turnstileToken: input.turnstileToken || undefined,
      },
      { signal: inTime() },
    );
    // A missing sessionIssued counts as false, here and in the result, so the sign-out mark stays
    // unless the server states that a session exists.
    if (sessionIssued === true) forgetSignOut();
    return { user: toCurrentUser(user), sessionIssued: sessionIssued === true };
  });
}

/** Proves the password again inside a session; the server then accepts protected calls for a while. */
export async function reauthenticate(username: string, password: string): Promise<void> {
  await provePassword({
    group: await getSrpGroup(),
    identity: username,
    password,
    // Sends no name, unlike the login call: only A goes out, and the username serves the proof on
    // the device.
    begin: (A) =>
      apiPost<{ salt: string; B: string; reauthSessionId: string }>(
        '/api/auth/reauth/init',
        { A },
        { signal: inTime() },
      ),
    // The id from the first answer ties this proof to the challenge it belongs to.
    finish: (M1, { reauthSessionId }) =>
      apiPost<{ M2: string }>(
        '/api/auth/reauth/verify',
        { M1, reauthSessionId },
        { signal: inTime() },
      ),
    refusal: text('Server identity could not be verified. Reauthentication was cancelled.'),
  });
}

export function getSignupConfig(): Promise<{ turnstileSiteKey: string | null }> {
  return apiGet('/api/auth/signup-config');
}
