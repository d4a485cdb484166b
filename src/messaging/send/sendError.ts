import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';

/** Why a message cannot be sent, in English for people. */
export class SendError extends CodedError {
  override readonly name = 'SendError';

  constructor(
    readonly title: string,
    readonly detail: string,
    code: string,
  ) {
    super(detail, code);
  }
}

export function notVerified(detail: string): SendError {
  return new SendError(
    text('Could not verify message protection'),
    detail,
    'PROTECTION_UNAVAILABLE',
  );
}
