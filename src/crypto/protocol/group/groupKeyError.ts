import { CodedError } from '@/lib/codedError';

/** The keys of a group stand in the way of sending or reading. Its message is shown to people as it is. */
export class GroupKeyError extends CodedError {
  override readonly name = 'GroupKeyError';

  constructor(
    message: string,
    code: string,
    /** Members whose new identity waits for the user's confirmation. */
    readonly blockedUserIds: readonly number[] = [],
  ) {
    super(message, code);
  }
}
