import { fetchCurrentUser } from '@/account/accountApi';
import { withoutUnauthorizedHandler } from '@/api/client';
import { isApiError } from '@/api/errors';

/** How long a line that has just broken gets before each question: it may take the next ones with it. */
const PAUSES = [0, 300, 1000, 3000];

/**
 * Whether what failed has ended the session after all, and only its answer was lost on its way. A moment ago the session
 * was good.
 */
export async function isSessionOver(failure: unknown): Promise<boolean> {
  let error = failure;
  for (const pause of PAUSES) {
    if (!isApiError(error) || !error.isRetryable) break;
    await new Promise((resolve) => setTimeout(resolve, pause));
    try {
      await withoutUnauthorizedHandler(fetchCurrentUser);
      return false;
    } catch (unknown) {
      error = unknown;
    }
  }
  return error !== failure && isApiError(error) && error.status === 401;
}
