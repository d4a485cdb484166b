import { sessionOfRequests } from './client';
import { isApiError } from './errors';

/** How long a line that has just broken gets before each new try: it may take the next ones with it. */
const PAUSES = [300, 1000, 3000];

const isWithoutAnswer = (error: unknown) => isApiError(error) && error.code === 'OFFLINE';

/**
 * For reads, and for changes that are the same when made twice. An answer may get lost after the work was done: asked
 * again, the server tells.
 */
export async function untilAnswered<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  const session = sessionOfRequests();
  for (const pause of PAUSES) {
    try {
      return await ask();
    } catch (error) {
      if (!isWithoutAnswer(error) || !navigator.onLine) throw error;
      await new Promise((resolve) => setTimeout(resolve, pause));
      // It would be done in the name of whoever has signed in since.
      if (session !== sessionOfRequests()) throw error;
    }
  }
  return ask();
}

/** The same for what the server then knows no more: asked again, it has nothing left to take away. */
export function untilGone(remove: () => Promise<unknown>): Promise<unknown> {
  let mayBeGone = false;
  return untilAnswered(() =>
    remove().catch((error: unknown) => {
      if (mayBeGone && isApiError(error) && error.code === 'NOT_FOUND') return undefined;
      mayBeGone ||= isWithoutAnswer(error);
      throw error;
    }),
  );
}
