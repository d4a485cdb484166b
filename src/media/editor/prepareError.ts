import { CodedError } from '@/lib/codedError';

/** Why a file cannot be made ready for sending, in English for people. */
export class PrepareError extends CodedError<
  'UNREADABLE' | 'UNSUPPORTED' | 'TOO_LARGE' | 'TIMED_OUT' | 'FAILED'
> {
  override readonly name = 'PrepareError';
}
