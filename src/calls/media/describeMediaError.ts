import { describeApiError, isApiError } from '@/api/errors';
import { CallSignalError } from '@/calls/signals/callSignalError';
import { PeerIdentityContinuityError } from '@/crypto/direct/peerPins';
import { ProtectionMissingError } from '@/crypto/securityLevels';
import { text } from '@/i18n/text';
import { SendError } from '@/messaging/send/sendError';

const descriptions: Readonly<Record<string, string>> = {
  NotAllowedError: text('Camera/microphone permission was denied.'),
  NotFoundError: text('No camera or microphone was found.'),
  NotReadableError: text('Your camera/microphone is already in use.'),
};

/** In English, for a notice. */
export function describeMediaError(error: unknown): string {
  // Nobody should look for a fault of the camera when a request failed, or the other person's keys are not as expected.
  if (isApiError(error)) return describeApiError(error);
  const isTelling =
    error instanceof CallSignalError ||
    error instanceof PeerIdentityContinuityError ||
    error instanceof ProtectionMissingError ||
    error instanceof SendError;
  if (isTelling) return error.message;
  const known = error instanceof DOMException ? descriptions[error.name] : undefined;
  return known ?? text('Could not access your camera or microphone.');
}
