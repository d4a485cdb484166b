import { sessionOfRequests } from './client';
import { type ApiError, isApiError } from './errors';

/** How long a line that has just broken, or a server in trouble, gets before each new try. */
export const PAUSES = [300, 1000, 3000];
/** Whoever has waited so long for a request is told that it has failed. */
const PATIENCE = 5000;

async function askWhile<Answer>(
  isPassing: (error: ApiError) => boolean,
  ask: () => Promise<Answer>,
): Promise<Answer> {
  const begun = performance.now();
  for (const pause of PAUSES) {
    try {
      return await ask();
    } catch (error) {
      const mayPass = isApiError(error) && navigator.onLine && isPassing(error);
      if (!mayPass || performance.now() - begun > PATIENCE) throw error;
      await new Promise((resolve) => setTimeout(resolve, pause));
      // By now another account may be in.
      if (!isPassing(error)) throw error;
    }
  }
  return ask();
}

/** One failed request must not stand between people and what they need at once. Only for what may be asked twice. */
export const askAgain = <Answer>(ask: () => Promise<Answer>): Promise<Answer> =>
  askWhile(({ isRetryable }) => isRetryable, ask);

const isLost = ({ code }: ApiError) => code === 'OFFLINE';

/**
 * For changes that are the same when made twice, and for looking whether one has been made. An answer may get lost after
 * the work was done: asked again, the server tells.
 */
export function repeatIfLost<Answer>(request: () => Promise<Answer>): Promise<Answer> {
  const session = sessionOfRequests();
  // Otherwise it would be done in the name of whoever has signed in since.
  return askWhile((error) => isLost(error) && session === sessionOfRequests(), request);
}

/** The same for what the server then knows no more: asked again, it has nothing left to take away. */
export function repeatRemoval(request: () => Promise<unknown>): Promise<unknown> {
  let mayBeGone = false;
  return repeatIfLost(() =>
    request().catch((error: unknown) => {
      if (mayBeGone && isApiError(error) && error.code === 'NOT_FOUND') return undefined;
      mayBeGone = isApiError(error) && isLost(error);
      throw error;
    }),
  );
}
