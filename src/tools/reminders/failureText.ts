import { describeError } from '@/api/errors';
import { translate } from '@/i18n/translate';

/** What an error says for itself, or the given text when it says nothing. */
export const failureText = (error: unknown, fallback: string): string =>
  error instanceof Error && error.message !== '' ? describeError(error) : translate(fallback);
