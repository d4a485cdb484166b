import { isSocketConnected } from '@/api/sharedSocket';
import { onPageEvent } from '@/lib/pageEvents';
import { currentSession } from '@/session/session';

const FIRST_LONG_PAUSE = 10_000;
const LONGEST_PAUSE = 300_000;

let waiting = new AbortController();
let longPause = FIRST_LONG_PAUSE;

onPageEvent('osmire:connected', () => {
  longPause = FIRST_LONG_PAUSE;
});

/** Runs with the next connection, or after a while on the present one. A later call takes the place of this one. */
export function tryLater(userId: number, run: () => void): void {
  const session = currentSession(userId);
  if (session === null) return;
  waiting.abort();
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
