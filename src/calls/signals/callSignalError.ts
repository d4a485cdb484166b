import { CodedError } from '@/lib/codedError';

export type CallSignalErrorCode =
  | 'CALL_SIGNAL_INVALID'
  | 'CALL_SIGNAL_REPLAYED'
  | 'CALL_IDENTITY_MISSING'
  | 'CALL_SIGNAL_AUTH_FAILED'
  | 'CALL_SIGNAL_CONTEXT_MISMATCH'
  | 'CALL_SIGNAL_EXPIRED'
  | 'CALL_E2EE_LOCKED'
  | 'CALL_ACCEPT_NOT_CONFIRMED';

/** Its message is for people, in English. */
export class CallSignalError extends CodedError<CallSignalErrorCode> {
  override readonly name = 'CallSignalError';

  constructor(
    message: string,
    code: CallSignalErrorCode = 'CALL_SIGNAL_INVALID',
    options?: ErrorOptions,
  ) {
    super(message, code, options);
  }
}

/** Whatever fails in a step of the cryptography comes out as that step's own error. */
export async function authenticated<Result>(
  failure: string,
  step: () => Promise<Result>,
): Promise<Result> {
  try {
    return await step();
  } catch (error) {
    if (error instanceof CallSignalError) throw error;
    throw new CallSignalError(failure, 'CALL_SIGNAL_AUTH_FAILED', { cause: error });
  }
}
