import { CallSignalError } from '@/calls/signals/callSignalError';
import { text } from '@/i18n/text';

const descriptions: Readonly<Record<string, string>> = {
  NotAllowedError: text('Camera/microphone permission was denied.'),
  NotFoundError: text('No camera or microphone was found.'),
  NotReadableError: text('Your camera/microphone is already in use.'),
};

/** In English, for a notice. */
export function describeMediaError(error: unknown): string {
  if (error instanceof CallSignalError) return error.message;
  const known = error instanceof DOMException ? descriptions[error.name] : undefined;
  return known ?? text('Could not access your camera or microphone.');
}
