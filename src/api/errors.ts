/*
 * Turns a failed request into one error type that callers can branch on, and that error into a
 * sentence for people. The `ApiError` constructor derives message, server code and a coarse code
 * once, from status and body. Decisions about retrying and about work that may have been done read
 * the coarse code, not the status. For display, `describeApiError` tries its wordings in a fixed
 * order, and `describeError` passes the chosen one through `translate`.
 */
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isRecord } from '@/lib/isRecord';

export type ApiErrorCode =
  | 'OFFLINE'
  | 'VALIDATION'
  | 'UNAUTHORIZED'
  | 'FORBIDDEN'
  | 'NOT_FOUND'
  | 'CONFLICT'
  | 'RATE_LIMITED'
  | 'SERVER'
  | 'UNKNOWN'
  | 'E2EE_REQUIRED';

/**
 * Status 0 means that no HTTP answer came at all, as when `inTime` gives up. Statuses that are not
 * listed are sorted by the `ApiError` constructor.
 */
const codeByStatus: Readonly<Record<number, ApiErrorCode>> = {
  0: 'OFFLINE',
  400: 'VALIDATION',
  401: 'UNAUTHORIZED',
  403: 'FORBIDDEN',
  404: 'NOT_FOUND',
  409: 'CONFLICT',
  422: 'VALIDATION',
  429: 'RATE_LIMITED',
};

/** What the server itself says to people. */
export function bodyText(body: unknown): string | null {
  if (!isRecord(body)) return null;
  // `error` wins over `message`. An empty or non-string value is passed over, so `{ error: '',
  // message: 'Full' }` gives 'Full'.
  for (const candidate of [body.error, body.message]) {
    if (typeof candidate === 'string' && candidate !== '') return candidate;
  }
  return null;
}

export class ApiError extends Error {
  override readonly name = 'ApiError';
  readonly serverCode: string | null;
  readonly code: ApiErrorCode;

  constructor(
    readonly status: number,
    readonly body: unknown = undefined,
    fallback?: string,
  ) {
    // The server's words come first, then the caller's fallback. `describeApiError` compares
    // against the exact wording of the last resort, so the two must change together.
    super(bodyText(body) ?? fallback ?? `Request failed (${status})`);
    this.serverCode = isRecord(body) && typeof body.code === 'string' ? body.code : null;
    // The body's code outranks the status: a 403 that carries `E2EE_REQUIRED` does not become
    // `FORBIDDEN`. Otherwise the table decides, and what it lacks is split at 500: 502 gives
    // `SERVER`, 418 gives `UNKNOWN`.
    this.code =
      this.serverCode === 'E2EE_REQUIRED'
        ? 'E2EE_REQUIRED'
        : (codeByStatus[status] ?? (status >= 500 ? 'SERVER' : 'UNKNOWN'));
  }

  /**
   * Read by the retry rule of `queryClient`. It is wider than `mayBeDone`: a rate limit is worth
   * another try, but does not count as work that may have been done.
   */
  get isRetryable(): boolean {
    return this.code === 'OFFLINE' || this.code === 'SERVER' || this.code === 'RATE_LIMITED';
  }
}

export function isApiError(value: unknown): value is ApiError {
  return value instanceof ApiError;
}

/** Whether the server may have done what it was asked for, though this came instead of its answer. */
export function mayBeDone(error: unknown): boolean {
  return isApiError(error) && (error.code === 'OFFLINE' || error.code === 'SERVER');
}

/**
 * Keyed by the `code` in the body, not by `ApiErrorCode`. `E2EE_REQUIRED` has no entry here, so
 * its text comes from `textByCode`.
 */
const textByServerCode: Readonly<Record<string, string>> = {
  VOICE_TRANSCRIBE_DISABLED: text('Voice to text is turned off on this server.'),
  VOICE_TRANSCRIBE_API_KEY_REQUIRED: text(
    'Ask the server admin to set VOICE_TRANSCRIBE_API_KEY in .env.',
  ),
  VOICE_TRANSCRIBE_HTTPS_REQUIRED: text(
    'Voice to text needs a secure HTTPS transcription endpoint.',
  ),
  VOICE_TRANSCRIBE_INVALID_MODEL: text('The transcription model is not configured correctly.'),
  VOICE_TRANSCRIBE_INVALID_URL: text('The transcription endpoint is not configured correctly.'),
  VOICE_TRANSCRIBE_UNAUTHORIZED: text('The transcription service rejected the API key.'),
  VOICE_TRANSCRIBE_RATE_LIMITED: text('Too many transcription requests — try again shortly.'),
  VOICE_TRANSCRIBE_BUSY: text('Gemini is busy right now. Please try again in a moment.'),
  VOICE_TRANSCRIBE_TIMEOUT: text('A transcription part timed out. Please retry.'),
  VOICE_AUDIO_PROCESSING_TIMEOUT: text('Preparing the audio timed out. Please retry.'),
  VOICE_AUDIO_PROCESSING_UNAVAILABLE: text('Audio processing is unavailable on this server.'),
  VOICE_AUDIO_TOO_LONG: text('This recording exceeds the two-hour transcription limit.'),
  VOICE_JOB_BUSY: text('A voice job is already running. Wait for it to finish or cancel it.'),
  VOICE_JOB_NOT_FOUND: text('The voice job expired. Please start again.'),
  MEETING_TRANSCRIPT_REQUIRED: text('A transcript is needed to create meeting minutes.'),
  MEETING_TRANSCRIPT_TOO_LONG: text('The transcript is too long for meeting minutes.'),
  MEETING_MINUTES_EMPTY: text('The AI provider returned empty meeting minutes. Please retry.'),
  VOICE_TRANSCRIBE_UPSTREAM_FAILED: text(
    'The transcription service failed. Try again in a moment.',
  ),
  VOICE_TRANSCRIBE_EMPTY: text('No speech was detected in that voice note.'),
  VOICE_TRANSCRIBE_INVALID_LANGUAGE: text('Choose a supported spoken language and try again.'),
  VOICE_AUDIO_TOO_LARGE: text('That voice note is too large to transcribe.'),
  VOICE_AUDIO_UNSUPPORTED: text('This audio format cannot be transcribed.'),
  VOICE_AUDIO_REQUIRED: text('Could not read the voice file for transcription.'),
  E2EE_CONSENT_REQUIRED: text(
    'Confirm you want to send this decrypted voice note for transcription.',
  ),
  NOT_A_VOICE_MESSAGE: text('Only voice messages can be turned into text.'),
  MESSAGE_NOT_FOUND: text('That voice message could not be found.'),
};

const noAnswer = text('No answer came from the server. Check your connection and try again.');

/**
 * An entry here replaces the server's own message for that code. Codes without one, such as
 * `CONFLICT` or `VALIDATION`, show what the server said.
 */
const textByCode: Partial<Record<ApiErrorCode, string>> = {
  OFFLINE: text('You appear to be offline. Check your connection and try again.'),
  UNAUTHORIZED: text('Your session has expired. Please sign in again.'),
  E2EE_REQUIRED: text(
    'This chat is end-to-end encrypted. Restore your encryption keys to continue.',
  ),
  SERVER: text('Something went wrong on our end. Please try again in a moment.'),
};

export function describeApiError(error: unknown): string {
  if (isApiError(error)) {
    const known = error.serverCode === null ? undefined : textByServerCode[error.serverCode];
    // Comes before the checks by coarse code, so a 429 with `VOICE_TRANSCRIBE_RATE_LIMITED` gets
    // the text about transcription rather than the general one.
    if (known !== undefined) return known;
    if (error.code === 'RATE_LIMITED') {
      // Reads the body again instead of using `error.message`, which may hold only the caller's
      // fallback or 'Request failed (429)'.
      return (
        bodyText(error.body) ?? text('Too many requests — please slow down and retry shortly.')
      );
    }
    // Whoever has a network need not be told otherwise: only an answer was lost.
    if (error.code === 'OFFLINE' && navigator.onLine) return noAnswer;
    // A gate on the way refuses without words that anybody could have translated.
    const isWordless = error.message === `Request failed (${error.status})`;
    // The message was built with the number already in it. Passing the pattern and the status
    // separately lets one translation serve every status.
    const said = isWordless ? translate('Request failed ({0})', [error.status]) : error.message;
    // With a 500 the general `SERVER` text wins even if the body had a message; with a 409 the
    // body's message is shown.
    return textByCode[error.code] ?? said;
  }
  return error instanceof Error ? error.message : text('An unexpected error occurred.');
}

export function describeError(error: unknown): string {
  return translate(describeApiError(error));
}
