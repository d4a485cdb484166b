import { apiGet } from '@/api/client';
import { isApiError } from '@/api/errors';

const AGAIN_AFTER = [400, 1200, 3000];
const LOOK_AFTER = 2000;
const PATIENCE = 4000;

const pass = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Fetches code. What did not get through is asked for a few times more, as long as there is a connection. */
export async function loadAgain<Part>(load: () => Promise<Part>): Promise<Part> {
  for (const ms of AGAIN_AFTER) {
    try {
      return await load();
    } catch (error) {
      if (!navigator.onLine) throw error;
      await pass(ms);
    }
  }
  return load();
}

/** Browsers call a page online also where its router has no line, and while the server is away. Only the status counts. */
const isConnected = async () =>
  navigator.onLine &&
  (await apiGet('/api/health', { raw: true, signal: AbortSignal.timeout(PATIENCE) }).then(
    () => true,
    (error) => isApiError(error) && !error.isRetryable,
  ));

/** The same, and without a connection it comes as soon as there is one. */
export async function loadPatiently<Part>(
  load: () => Promise<Part>,
  onWait?: () => void,
): Promise<Part> {
  try {
    return await loadAgain(load);
  } catch {
    // With a connection, the next failure is that of the code itself.
    if (await isConnected()) return load();
  }
  onWait?.();
  do await pass(LOOK_AFTER);
  while (!(await isConnected()));
  return loadPatiently(load);
}
