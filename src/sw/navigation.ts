/*
 * Answers page navigations in the service worker, from the server if it responds in time. After a
 * failure, the kind of error decides between a redirect to the failover origin and the cached
 * shell. A page that loads also renews that shell, so the fallback follows the latest visit.
 */
import { failoverAddress } from '@/contract/appRoutes';
import { failoverOrigin, primaryHost } from '@/lib/buildSettings';
import { cachedShell, refreshShell } from './shellCache';
import type { FetchEvent } from './workerScope';

const PRIMARY_NAV_TIMEOUT_MS = 8000;

/** The server was reached and did not serve, or was not reached in time. */
class PrimaryFailedError extends Error {
  /**
   * Widened to string, because the subclass could not narrow an inferred literal to a different
   * one.
   */
  override readonly name: string = 'PrimaryFailedError';
}

class PrimaryTimeoutError extends PrimaryFailedError {
  override readonly name = 'PrimaryTimeoutError';
}

async function withTimeout<T>(work: Promise<T>, ms: number): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    const fail = () => reject(new PrimaryTimeoutError('primary request timed out'));
    timer = setTimeout(fail, ms);
  });
  try {
    // The race merely stops waiting, and the work itself goes on. Clearing the timer afterwards
    // keeps it from outliving an early answer.
    return await Promise.race([work, timeout]);
  } finally {
    clearTimeout(timer);
  }
}

async function fetchWithTimeout(request: Request, ms: number): Promise<Response> {
  const controller = new AbortController();
  try {
    return await withTimeout(fetch(request, { signal: controller.signal }), ms);
  } catch (error) {
    // Ends the request that lost against the timer.
    controller.abort();
    throw error;
  }
}

async function loadPage({ request, preloadResponse }: FetchEvent): Promise<Response> {
  // The preload yields undefined when the browser made none, and then an ordinary fetch follows.
  // Each has its own eight seconds.
  const response =
    (await withTimeout(preloadResponse, PRIMARY_NAV_TIMEOUT_MS)) ??
    (await fetchWithTimeout(request, PRIMARY_NAV_TIMEOUT_MS));
  // Answers below 500, such as a 404, are passed on as pages.
  if (response.status >= 500) throw new PrimaryFailedError(`primary answered ${response.status}`);
  return response;
}

async function answerWithoutPrimary(url: URL, error: unknown): Promise<Response> {
  const hasFailover = failoverOrigin !== '' && url.hostname === primaryHost;
  const toFailover = () => Response.redirect(failoverAddress(failoverOrigin, url), 302);
  // A plain network error is not a `PrimaryFailedError`, so it tries the shell first and redirects
  // only if there is none.
  if (hasFailover && navigator.onLine && error instanceof PrimaryFailedError) return toFailover();
  const shell = await cachedShell();
  if (shell !== undefined) return shell;
  if (hasFailover) return toFailover();
  throw new Error('offline shell unavailable', { cause: error });
}

/** A page of the app: as the server has it now, else as this device knows it. */
export async function navigationResponse(event: FetchEvent): Promise<Response> {
  try {
    const response = await loadPage(event);
    // Cloned before the page is handed over, as a body can be read once. `waitUntil` keeps the
    // worker alive until the shell is stored.
    event.waitUntil(refreshShell(response.clone()));
    return response;
  } catch (error) {
    return answerWithoutPrimary(new URL(event.request.url), error);
  }
}
