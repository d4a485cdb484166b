import { isApiError } from '@/api/errors';
import { isSocketConnected } from '@/api/sharedSocket';
import { onPageEvent } from '@/lib/pageEvents';
import { currentSession } from '@/session/session';

/** Before each new try, in milliseconds. */
const SHORT_PAUSES = [300, 1000, 3000];
/** Whoever has waited so long for a request is told that it has failed. */
const PATIENCE = 5000;

const FIRST_LONG_PAUSE = 10_000;
const LONGEST_PAUSE = 300_000;

/**
 * One failed request must not stand between people and their keys, nor be taken for a server that has none. Only for what
 * may be asked twice.
 */
export async function askAgain<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  const begun = performance.now();
  for (const pause of SHORT_PAUSES) {
    try {
      return await ask();
    } catch (error) {
      const isPassing = isApiError(error) && error.isRetryable && navigator.onLine;
      if (!isPassing || performance.now() - begun > PATIENCE) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
  return ask();
}

let waiting = new AbortController();
let longPause = FIRST_LONG_PAUSE;

onPageEvent('osmire:connected', () => {
  longPause = FIRST_LONG_PAUSE;
});

/** Runs with the next connection, or after a while on the present one. A later call takes the place of this one. */
export function tryLater(userId: number, run: () => void): void {
  waiting.abort();
  const session = currentSession(userId);
  if (session === null) return;
  const own = new AbortController();
  waiting = own;
  const signal = AbortSignal.any([own.signal, session.ended]);
  const now = () => {
    own.abort();
    run();
  };
  onPageEvent('osmire:connected', now, signal);
  const timer = setInterval(() => {
    if (!isSocketConnected()) return;
    longPause = Math.min(2 * longPause, LONGEST_PAUSE);
    now();
  }, longPause);
  signal.addEventListener('abort', () => clearInterval(timer));
}
