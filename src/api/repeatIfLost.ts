import { sessionOfRequests } from './client';
import { isApiError } from './errors';

/** How long a line that has just broken gets before each new try: it may take the next ones with it. */
const PAUSES = [300, 1000, 3000];
/** Whoever has waited so long is told, rather than waiting as long again. */
const PATIENCE = 10_000;

const isLost = (error: unknown) => isApiError(error) && error.code === 'OFFLINE';

/**
 * For reads, and for changes that are the same when made twice. An answer may get lost after the work was done: asked
 * again, the server tells.
 */
export async function repeatIfLost<Answer>(request: () => Promise<Answer>): Promise<Answer> {
  const session = sessionOfRequests();
  const begun = performance.now();
  for (const pause of PAUSES) {
    try {
      return await request();
    } catch (error) {
      const isLate = performance.now() - begun > PATIENCE;
      if (!isLost(error) || !navigator.onLine || isLate) throw error;
      await new Promise((resolve) => setTimeout(resolve, pause));
      // It would be done in the name of whoever has signed in since.
      if (session !== sessionOfRequests()) throw error;
    }
  }
  return request();
}

/** The same for what the server then knows no more: asked again, it has nothing left to take away. */
export function repeatRemoval(request: () => Promise<unknown>): Promise<unknown> {
  let mayBeGone = false;
  return repeatIfLost(() =>
    request().catch((error: unknown) => {
      if (mayBeGone && isApiError(error) && error.code === 'NOT_FOUND') return undefined;
      mayBeGone = isLost(error);
      throw error;
    }),
  );
}
