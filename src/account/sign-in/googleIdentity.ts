/*
 * Loads Google's script and turns its popup, which answers through callbacks fixed at set-up, into
 * one promise for each press. The slot `pending` joins the two sides: `requestCode` fills it, and
 * the first callback to arrive empties it and settles the promise. Cancelling rejects with a class
 * of its own, so that a caller can keep quiet about it and still report real failures.
 */
import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';
import { loadScript } from '@/lib/loadScript';

const SCRIPT = 'https://accounts.google.com/gsi/client';

interface CodeClientOptions {
  client_id: string;
  scope: string;
  ux_mode: 'popup';
  callback: (answer: { code?: string; error?: string; error_description?: string }) => void;
  error_callback: (error: { type?: string; message?: string }) => void;
}

interface GoogleOauth2 {
  initCodeClient: (options: CodeClientOptions) => { requestCode: () => void };
}

declare global {
  interface Window {
    /**
     * Optional at every level, because nothing is there until Google's script has run.
     */
    google?: { accounts?: { oauth2?: GoogleOauth2 } };
  }
}

/** The popup was closed or the consent refused. Nobody needs to be told. */
export class GoogleCancelled extends CodedError {
  override readonly name = 'GoogleCancelled';

  constructor() {
    super('Google sign-in was cancelled', 'GOOGLE_CANCELLED');
  }
}

class GoogleSignInError extends CodedError<
  'GOOGLE_NOT_LOADED' | 'GOOGLE_REFUSED' | 'GOOGLE_NOT_OPENED'
> {
  override readonly name = 'GoogleSignInError';
}

async function loadGoogleIdentity(): Promise<GoogleOauth2> {
  if (window.google?.accounts?.oauth2 === undefined) {
    await loadScript(SCRIPT).catch(() => {
      throw new GoogleSignInError(text('Google sign-in could not be loaded'), 'GOOGLE_NOT_LOADED');
    });
  }
  // Looked up again after loading: a script that arrived without error does not prove that the API
  // exists.
  const oauth2 = window.google?.accounts?.oauth2;
  if (oauth2 === undefined) {
    throw new GoogleSignInError(
      text('Google sign-in loaded but exposed no API'),
      'GOOGLE_NOT_LOADED',
    );
  }
  return oauth2;
}

interface CodeRequest {
  resolve: (code: string) => void;
  reject: (error: Error) => void;
}

export interface GoogleCodeClient {
  /** Opens the popup; the code it gives is of use to the server alone. */
  requestCode: () => Promise<string>;
}

export async function createGoogleCodeClient(clientId: string): Promise<GoogleCodeClient> {
  const oauth2 = await loadGoogleIdentity();
  let pending: CodeRequest | null = null;
  // Empties the slot before settling, so a request is settled once at most, and an answer that
  // comes when none is waiting does nothing.
  const settle = (end: (request: CodeRequest) => void) => {
    const request = pending;
    pending = null;
    if (request !== null) end(request);
  };

  const client = oauth2.initCodeClient({
    client_id: clientId,
    scope: 'openid email profile',
    ux_mode: 'popup',
    callback: ({ code, error, error_description }) =>
      settle(({ resolve, reject }) => {
        if (code) resolve(code);
        else if (error === 'access_denied') reject(new GoogleCancelled());
        else {
          // With `||`, an empty description also falls through: first to Google's error code, then
          // to the general sentence.
          const message = error_description || error || text('Google sign-in failed');
          reject(new GoogleSignInError(message, 'GOOGLE_REFUSED'));
        }
      }),
    error_callback: ({ type, message }) =>
      settle(({ reject }) => {
        if (type === 'popup_closed') reject(new GoogleCancelled());
        else {
          const said = message || text('Google sign-in could not be opened');
          reject(new GoogleSignInError(said, 'GOOGLE_NOT_OPENED'));
        }
      }),
  });

  return {
    requestCode: () => {
      // The callbacks know only the current slot, so an earlier request that was merely
      // overwritten would leave its caller waiting for ever.
      settle(({ reject }) => reject(new GoogleCancelled()));
      return new Promise((resolve, reject) => {
        // Stored before the popup is asked for, so that even an immediate answer finds its
        // request.
        pending = { resolve, reject };
        client.requestCode();
      });
    },
  };
}
