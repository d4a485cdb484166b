import { text } from '@/i18n/text';

/** Why a message cannot be sent, in English for people. */
export class SendError extends Error {
  override readonly name = 'SendError';

  constructor(
    readonly title: string,
    readonly detail: string,
    readonly code: string,
  ) {
    super(detail);
  }
}

export function notVerified(detail: string): SendError {
  return new SendError(
    text('Could not verify message protection'),
    detail,
    'PROTECTION_UNAVAILABLE',
  );
}
