import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';

/** Why a message cannot be sent, in English for people. */
export class SendError extends CodedError {
  override readonly name = 'SendError';

  constructor(
    readonly title: string,
    readonly detail: string,
    code: string,
    /** Only the server could have told how to seal it, and did not answer. */
    readonly isUnanswered = false,
  ) {
    super(detail, code);
  }
}

/** Whether a message could not be sealed because nobody told how. */
export const isUnanswered = (error: unknown) => error instanceof SendError && error.isUnanswered;

const LONGEST_TEXT = 5000;

/** What is wrong with the length of a private text, if anything is. */
export function lengthProblem(body: string): string | null {
  return body.length > LONGEST_TEXT
    ? text('A message can have up to 5,000 characters. Shorten it and send it again.')
    : null;
}

export function notVerified(detail: string, isUnanswered = false): SendError {
  const title = text('Could not verify message protection');
  return new SendError(title, detail, 'PROTECTION_UNAVAILABLE', isUnanswered);
}

export const deviceFull = () =>
  new SendError(
    text('Message not delivered'),
    text('This device could not store it. Free some space, then try again.'),
    'STORAGE_FULL',
  );
