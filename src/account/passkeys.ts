/*
 * Registers, lists and removes WebAuthn passkeys, and signs in with them. Registration and sign-in
 * each take two requests with a browser prompt between them: the first fetches options, whose
 * challenge and ids are decoded from base64url for the browser, and the second posts what the
 * browser made, encoded the same way. Sign-in is split in two, so that the prompt can run before
 * the session exchange begins; `loginWithPasskey` runs both halves in order. Both prompts go
 * through `promptForPasskey`, which turns a dismissal into `PasskeyCancelled`.
 */
import { answerField } from '@/api/answerField';
import { repeatRemoval } from '@/api/askAgain';
import { apiDelete, apiGet, apiPost, withoutUnauthorizedHandler } from '@/api/client';
import { inTime } from '@/api/inTime';
import { text } from '@/i18n/text';
import { decodeBase64Url, encodeBase64Url } from '@/lib/bytes';
import { CodedError } from '@/lib/codedError';
import { fetchCurrentUser } from '@/session/fetchCurrentUser';
import { forgetSignOut, markSignOut, signInExchange } from '@/session/sessionExchange';
import type { SignInResult } from './accountApi';

export interface Passkey {
  id: string | number;
  label: string;
  syncedToCloud: boolean;
  lastUsedAt: string | null;
}

interface PasskeySignInResult extends SignInResult {
  passkeyLabel: string | null;
}

export interface PasskeySignInOptions {
  username?: string;
  signal?: AbortSignal;
  /** Offers passkeys in the auto-fill of the sign-in field instead of a prompt. */
  conditional?: boolean;
}

/**
 * The id is base64url text here; `toDescriptors` makes the bytes that the browser wants of it.
 */
interface CredentialReference {
  type: 'public-key';
  id: string;
  transports?: AuthenticatorTransport[];
}

/**
 * JSON cannot carry bytes, so the binary fields of the browser's type are replaced by strings.
 * They must be decoded before the options reach `navigator.credentials`, which rejects strings
 * there.
 */
type ServerCreationOptions = Omit<
  PublicKeyCredentialCreationOptions,
  'challenge' | 'user' | 'excludeCredentials'
> & {
  challenge: string;
  user: { id: string; name: string; displayName: string };
  excludeCredentials: CredentialReference[];
};

/**
 * Without `allowCredentials` the browser offers the discoverable passkeys that it holds for this
 * site.
 */
type ServerRequestOptions = Omit<
  PublicKeyCredentialRequestOptions,
  'challenge' | 'allowCredentials'
> & { challenge: string; allowCredentials?: CredentialReference[] };

/** The prompt was closed, or another one took its place. Nobody needs to be told. */
export class PasskeyCancelled extends CodedError {
  override readonly name = 'PasskeyCancelled';

  constructor() {
    super('Passkey prompt was dismissed', 'PASSKEY_CANCELLED');
  }
}

/**
 * Not exported, so code elsewhere has to tell it by its name or code and not by `instanceof`.
 */
class PasskeyError extends CodedError {
  override readonly name = 'PasskeyError';
}

export function isPasskeySupported(): boolean {
  // The `typeof` tests come first, so that a place without a window gets false and not a
  // ReferenceError.
  return (
    typeof window !== 'undefined' &&
    typeof window.PublicKeyCredential === 'function' &&
    window.isSecureContext === true
  );
}

export async function isConditionalPasskeyAvailable(): Promise<boolean> {
  if (!isPasskeySupported()) return false;
  try {
    // A browser without this method gives undefined through the optional call, and the comparison
    // makes false of it.
    return (await PublicKeyCredential.isConditionalMediationAvailable?.()) === true;
  } catch {
    return false;
  }
}

/** The name that a new passkey carries until its owner gives it a better one. */
function passkeyDeviceLabel(): string {
  const agent = navigator.userAgent;
  if (/iphone|ipad/i.test(agent)) return 'iPhone or iPad';
  if (/android/i.test(agent)) return 'Android phone';
  if (agent.includes('Macintosh')) return 'Mac';
  if (agent.includes('Windows')) return 'Windows PC';
  // A Linux desktop ends up here, for example.
  return 'This device';
}

/**
 * It throws in every case, hence `never`: after `.catch(mapPasskeyError)` the type of the promise
 * is still that of the credential alone.
 */
function mapPasskeyError(error: unknown): never {
  if (error instanceof DOMException) {
    switch (error.name) {
      // Browsers use this name for a refusal and for a prompt that timed out alike; `AbortError`
      // comes from the caller's signal.
      case 'NotAllowedError':
      case 'AbortError':
        throw new PasskeyCancelled();
      // `create` fails this way when the authenticator already holds one of the
      // `excludeCredentials`.
      case 'InvalidStateError':
        throw new PasskeyError(
          text('This device already has a passkey for your account.'),
          'PASSKEY_EXISTS',
        );
      case 'NotSupportedError':
        throw new PasskeyError(text('This device cannot create a passkey.'), 'PASSKEY_UNSUPPORTED');
      case 'SecurityError':
        throw new PasskeyError(
          text('Passkeys need a secure (https) connection.'),
          'PASSKEY_INSECURE',
        );
    }
  }
  // Other failures go on unchanged, so that their own message and type are kept.
  throw error;
}

/**
 * The spread keeps `type` and `transports`; the id alone changes its form.
 */
function toDescriptors(references: CredentialReference[]): PublicKeyCredentialDescriptor[] {
  return references.map((reference) => ({ ...reference, id: decodeBase64Url(reference.id) }));
}

async function promptForPasskey(
  prompt: () => Promise<Credential | null>,
): Promise<PublicKeyCredential> {
  const credential = await prompt().catch(mapPasskeyError);
  // The browser's API may also resolve with null, which counts as a dismissal here.
  if (credential === null) throw new PasskeyCancelled();
  return credential as PublicKeyCredential;
}

/**
 * An empty label falls back to the device's name just as a missing one does, because of `||`. The
 * challenge belongs to the options fetched here, so each attempt has to start again from the first
 * request.
 */
export async function registerPasskey(label?: string): Promise<Passkey> {
  const options = await apiPost<ServerCreationOptions>('/api/auth/passkeys/register/options');
  const credential = await promptForPasskey(() =>
    navigator.credentials.create({
      publicKey: {
        ...options,
        challenge: decodeBase64Url(options.challenge),
        user: { ...options.user, id: decodeBase64Url(options.user.id) },
        excludeCredentials: toDescriptors(options.excludeCredentials),
      },
    }),
  );
  const response = credential.response as AuthenticatorAttestationResponse;
  const { passkey } = await apiPost<{ passkey: Passkey }>('/api/auth/passkeys/register', {
    label: label || passkeyDeviceLabel(),
    response: {
      clientDataJSON: encodeBase64Url(response.clientDataJSON),
      attestationObject: encodeBase64Url(response.attestationObject),
      transports: response.getTransports?.(),
    },
  });
  return passkey;
}

/** Lets the person pick a passkey. The server has yet to say whether it opens an account. */
export async function choosePasskey({
  username,
  signal,
  conditional = false,
}: PasskeySignInOptions): Promise<PublicKeyCredential> {
  // An empty username is sent as null, like a missing one. The caller's `signal` does not stop
  // this request; if it was aborted meanwhile, the prompt below rejects at once and ends as
  // `PasskeyCancelled`.
  const options = await withoutUnauthorizedHandler(() =>
    apiPost<ServerRequestOptions>(
      '/api/auth/passkeys/login/options',
      { username: username || null },
      { signal: inTime() },
    ),
  );
  // `mediation` is left out altogether unless `conditional` is set, so that the browser's default
  // prompt applies.
  return promptForPasskey(() =>
    navigator.credentials.get({
      publicKey: {
        ...options,
        challenge: decodeBase64Url(options.challenge),
        allowCredentials: options.allowCredentials && toDescriptors(options.allowCredentials),
      },
      signal,
      ...(conditional ? { mediation: 'conditional' } : {}),
    }),
  );
}

export function signInWithChosenPasskey(
  credential: PublicKeyCredential,
): Promise<PasskeySignInResult> {
  // `userHandle` may be null in an assertion; the `&&` below then passes the null on, where
  // encoding it would have no bytes to work with.
  const response = credential.response as AuthenticatorAssertionResponse;
  return signInExchange(async () => {
    const { passkeyLabel } = await apiPost<{ passkeyLabel: string | null }>(
      '/api/auth/passkeys/login',
      {
        credentialId: credential.id,
        clientType: 'web',
        response: {
          clientDataJSON: encodeBase64Url(response.clientDataJSON),
          authenticatorData: encodeBase64Url(response.authenticatorData),
          signature: encodeBase64Url(response.signature),
          userHandle: response.userHandle && encodeBase64Url(response.userHandle),
        },
      },
      { signal: inTime() },
    );
    // The server has accepted the passkey by now, so a failure from here on leaves a session
    // behind, unlike a failure of the request above.
    try {
      // That answer does not say how the account encrypts, and a guess could replace its keys.
      const user = await fetchCurrentUser(inTime());
      // This waits until the user is known; done earlier, it would precede a step that can still
      // fail.
      forgetSignOut();
      return { user, token: null, passkeyLabel: passkeyLabel ?? null };
    } catch (error) {
      // Reported as failed, so the session that the cookie already holds must not come to life later.
      markSignOut();
      throw error;
    }
  });
}

/**
 * A dismissed prompt rejects in `choosePasskey`, so the session exchange is not even begun.
 */
export async function loginWithPasskey(
  options: PasskeySignInOptions = {},
): Promise<PasskeySignInResult> {
  return signInWithChosenPasskey(await choosePasskey(options));
}

export function listPasskeys(): Promise<Passkey[]> {
  return answerField(apiGet('/api/auth/passkeys'), 'passkeys');
}

/**
 * The id is encoded to remain one segment of the path: `a/b` becomes `a%2Fb`.
 */
export async function deletePasskey(passkeyId: string | number): Promise<void> {
  await repeatRemoval(() => apiDelete(`/api/auth/passkeys/${encodeURIComponent(passkeyId)}`));
}
