import { apiPost } from '@/api/client';
import { isApiError } from '@/api/errors';
import { forgetSignOut, isSignOutPending, signOutExchange } from './sessionExchange';

const PATIENCE = 5_000;

export async function logoutRequest(signal?: AbortSignal): Promise<void> {
  await apiPost('/api/auth/logout', undefined, { signal });
}

function aborted(signal: AbortSignal): Promise<never> {
  return new Promise((_, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
  });
}

async function endServerSession(signal: AbortSignal): Promise<void> {
  // A sign-in that finished while this one waited has replaced the session and taken the mark away.
  if (!isSignOutPending()) return;
  try {
    await Promise.race([logoutRequest(signal), aborted(signal)]);
  } catch (error) {
    if (!isApiError(error) || error.status !== 401) throw error;
  }
  forgetSignOut();
}

/**
 * Tells the server of a sign-out that it has not heard of yet. True when none is left to tell; on false
 * the mark stays, and the page tries again after a while, with the next connection and at the next start.
 */
export async function finishSignOut(): Promise<boolean> {
  const signal = AbortSignal.timeout(PATIENCE);
  await signOutExchange(() => endServerSession(signal), signal).catch(() => undefined);
  return !isSignOutPending();
}
