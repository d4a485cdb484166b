import { fetchCurrentUser } from '@/account/accountApi';
import { withoutUnauthorizedHandler } from '@/api/client';
import { isApiError } from '@/api/errors';

/** A line that has just broken may take the next request with it. */
const ATTEMPTS = 3;

/**
 * Whether what failed has ended the session after all, and only its answer was lost on its way. A moment ago the session
 * was good.
 */
export async function isSessionOver(failure: unknown): Promise<boolean> {
  let error = failure;
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    if (!isApiError(error) || !error.isRetryable) break;
    try {
      await withoutUnauthorizedHandler(fetchCurrentUser);
      return false;
    } catch (unknown) {
      error = unknown;
    }
  }
  return error !== failure && isApiError(error) && error.status === 401;
}
