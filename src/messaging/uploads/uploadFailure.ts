/*
 * Sorts what can go wrong with an upload into two kinds and puts the second into words. isLineLost
 * picks out errors that only a connection can cure: no answer, a gateway status, or an error
 * without a code of the app's own while the page is away. Other failures go through reportFailure,
 * which tells the user in a toast and the caller through onError.
 */
import { isApiError } from '@/api/errors';
import { MediaPayloadError } from '@/crypto/protocol/envelopes/attachment';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { CodedError } from '@/lib/codedError';
import { isUnanswered, SendError } from '@/messaging/send/sendError';
import { isAway } from '@/messaging/store/connectionStatusStore';
import { toast } from '@/ui/overlays/toast';
import type { UploadWatch } from './uploadRequest';

/** Of gates on the way to a server that is not there, which is about to come back. */
const lostStatuses = [0, 502, 503, 504];

/** What encrypts is loaded with the first file. */
const isCodeMissing = (error: unknown) =>
  isAway() && !(error instanceof CodedError || error instanceof MediaPayloadError);

/** Whether the file lacks nothing but a connection. */
export const isLineLost = (error: unknown) =>
  isUnanswered(error) ||
  (isApiError(error) ? lostStatuses.includes(error.status) : isCodeMissing(error));

/**
 * Texts for the caller, by the code of a SendError. A code that is not listed falls back to the
 * error's own detail.
 */
const reasonByCode: Readonly<Record<string, string>> = {
  PROTECTION_UNAVAILABLE: text(
    'Could not verify message protection. Reopen this chat and try again.',
  ),
  PEER_UNKNOWN: text('Conversation not ready. Reopen this chat and try again.'),
};

/**
 * These replace the server's message. A status that is not listed, such as 500, keeps it.
 */
const textByStatus: Readonly<Record<number, string>> = {
  0: text('Upload failed. Check your connection and try again.'),
  401: text('Your session expired. Sign in again before uploading.'),
  413: text('This file is too large. Choose a lower video quality and try again.'),
};

/**
 * The detail is for the toast and the reason for the caller. They differ where a retry may help:
 * the toast then invites a tap, while the caller still learns the cause.
 */
function describeFailure(error: unknown): { title: string; detail: string; reason: string } {
  if (error instanceof SendError) {
    const { title, detail, code } = error;
    return { title, detail, reason: reasonByCode[code] ?? detail };
  }
  const title = text('Upload failed');
  const retry = text('Tap to retry, or check your connection.');
  if (isApiError(error)) {
    const reason = textByStatus[error.status] ?? error.message;
    return { title, detail: error.isRetryable ? retry : reason, reason };
  }
  if (error instanceof MediaPayloadError) {
    return { title, detail: error.message, reason: error.message };
  }
  // Browsers throw this when a chosen file can no longer be read from the disk. Trying again would
  // read the same missing file, so the text asks for a new choice.
  if (error instanceof DOMException && error.name === 'NotReadableError') {
    const reason = text('This file has changed or is gone. Choose it again.');
    return { title, detail: reason, reason };
  }
  return { title, detail: retry, reason: text('Upload failed. Please try again.') };
}

export function reportFailure(error: unknown, { onError }: UploadWatch): void {
  const { title, detail, reason } = describeFailure(error);
  // The callback is optional, so the toast comes in any case.
  onError?.(translate(reason));
  toast.error(title, detail);
}
