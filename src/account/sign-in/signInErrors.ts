import { bodyText, describeError, isApiError } from '@/api/errors';
import { translate } from '@/i18n/translate';

/** On the way in, 401 means a wrong password and not, as everywhere else, that a session has ended. */
export function describeSignInError(error: unknown): string {
  if (!isApiError(error) || error.code !== 'UNAUTHORIZED') return describeError(error);
  const said = bodyText(error.body);
  return said === null
    ? translate('That email address, username or password is not right.')
    : translate(said);
}
