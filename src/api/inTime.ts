import { ApiError } from './errors';

const PATIENCE = 30_000;

/**
 * For a request that somebody, or all that comes after it, waits for: `{ signal: inTime() }`. Who gets no answer for so
 * long has no connection, and hears of it as of any other that is missing.
 */
export function inTime(): AbortSignal {
  const limit = new AbortController();
  setTimeout(() => limit.abort(new ApiError(0, undefined, 'Network request failed')), PATIENCE);
  return limit.signal;
}
