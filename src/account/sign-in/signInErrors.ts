import { bodyText, describeApiError, isApiError } from '@/api/errors';
import { text } from '@/i18n/text';

/**
 * On the way in, 401 means a wrong password and not, as everywhere else, that a session has ended. In English, to be
 * translated when it is shown: whoever cannot read it changes the language.
 */
export function describeSignInError(error: unknown): string {
  if (!isApiError(error) || error.code !== 'UNAUTHORIZED') return describeApiError(error);
  return bodyText(error.body) ?? text('That email address, username or password is not right.');
}
