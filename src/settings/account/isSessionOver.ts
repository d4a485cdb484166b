import { askAgain } from '@/api/askAgain';
import { withoutUnauthorizedHandler } from '@/api/client';
import { isApiError } from '@/api/errors';
import { fetchCurrentUser } from '@/session/fetchCurrentUser';

/**
 * Whether what failed has ended the session after all, and only its answer was lost on its way. A moment ago the session
 * was good.
 */
export async function isSessionOver(failure: unknown): Promise<boolean> {
  if (!isApiError(failure) || !failure.isRetryable) return false;
  return askAgain(() => withoutUnauthorizedHandler(fetchCurrentUser)).then(
    () => false,
    (error: unknown) => isApiError(error) && error.status === 401,
  );
}
