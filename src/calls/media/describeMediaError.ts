import { describeApiError, isApiError } from '@/api/errors';
import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';

const noAccess = text('Could not access your camera or microphone.');

/** By the name of what the browser throws when it opens a camera or a microphone. */
const descriptions: Readonly<Record<string, string>> = {
  NotAllowedError: text('Camera/microphone permission was denied.'),
  NotFoundError: text('No camera or microphone was found.'),
  NotReadableError: text('Your camera/microphone is already in use.'),
  OverconstrainedError: noAccess,
  AbortError: noAccess,
  SecurityError: noAccess,
};

/** In English, for a notice. */
export function describeMediaError(error: unknown): string {
  // Nobody should look for a fault of the camera when the server or the keys of the other person are at fault.
  if (isApiError(error) || error instanceof CodedError) return describeApiError(error);
  const name = error instanceof Error ? error.name : '';
  return descriptions[name] ?? text('Something went wrong. Try again.');
}
