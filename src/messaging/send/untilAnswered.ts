import { renewConnection } from '@/api/socket';
import { isAway, whenConnected } from '@/messaging/store/connectionStatusStore';

interface Patience {
  /** Whether only the server could have helped, and did not answer. */
  isUnanswered: (error: unknown) => boolean;
  ended: AbortSignal;
  /** How often the connection is renewed, when it seems to be there and nothing comes through. */
  renewals?: number;
}

/** Without a network nobody answers: tries again with each connection. */
export async function untilAnswered<T>(
  attempt: () => Promise<T>,
  { isUnanswered, ended, renewals = 1 }: Patience,
): Promise<T> {
  let renewed = 0;
  for (;;) {
    const wasAway = isAway();
    try {
      return await attempt();
    } catch (error) {
      if (ended.aborted || !isUnanswered(error)) throw error;
      // The connection may be back before the request has failed.
      if (!wasAway && !isAway()) {
        if (renewed === renewals) throw error;
        renewed += 1;
        // In a tunnel it can take a minute until a line counts as lost.
        renewConnection();
      }
      if (isAway()) await whenConnected(ended);
      ended.throwIfAborted();
    }
  }
}
