import { PAUSES } from '@/api/askAgain';
import { renewConnection } from '@/api/socket';
import { isAway, whenConnected } from '@/messaging/store/connectionStatusStore';

/** For what goes on by itself. */
const LONG_PAUSES = [...PAUSES, 6000];

interface Patience {
  /** Whether only the server could have helped, and did not answer. */
  isUnanswered: (error: unknown) => boolean;
  ended: AbortSignal;
  /** How often the connection is renewed, when it seems to be there and nothing comes through. */
  renewals?: number;
  /** Somebody looks on: without a connection they are told at once. */
  isWatched?: boolean;
}

const pass = (ms: number, ended: AbortSignal) =>
  new Promise<void>((resolve) => {
    const settle = () => {
      clearTimeout(timer);
      ended.removeEventListener('abort', settle);
      resolve();
    };
    const timer = setTimeout(settle, ms);
    ended.addEventListener('abort', settle);
  });

/** Without a network nobody answers: tries again with each connection. A server in trouble gets a few tries more. */
export async function untilAnswered<T>(
  attempt: () => Promise<T>,
  { isUnanswered, ended, isWatched = false, renewals = isWatched ? 0 : 1 }: Patience,
): Promise<T> {
  const pauses = isWatched ? PAUSES : LONG_PAUSES;
  let failures = 0;
  for (;;) {
    const wasAway = isAway();
    try {
      return await attempt();
    } catch (error) {
      if (ended.aborted || !isUnanswered(error)) throw error;
      // The connection may be back before the request has failed.
      if (!wasAway && !isAway()) {
        const pause = pauses[failures];
        if (pause === undefined) throw error;
        failures += 1;
        // In a tunnel it can take a minute until a line counts as lost.
        if (failures <= renewals) renewConnection();
        await pass(pause, ended);
      }
      if (isAway()) {
        if (isWatched) throw error;
        await whenConnected(ended);
      }
      ended.throwIfAborted();
    }
  }
}
