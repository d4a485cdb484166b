import { describeApiError } from '@/api/errors';
import { currentSession } from '@/session/session';
import { toast } from './toast';

/**
 * Does something for whoever is signed in, and says so when it fails. Gives whether it is done and they are still there:
 * nobody else hears of it.
 */
export async function attempt(
  failure: string,
  work: (userId: number) => Promise<unknown>,
): Promise<boolean> {
  const session = currentSession();
  if (session === null) return false;
  try {
    await work(session.userId);
  } catch (error) {
    if (!session.ended.aborted) toast.error(failure, describeApiError(error));
    return false;
  }
  return !session.ended.aborted;
}
