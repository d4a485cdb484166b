/** Somebody has ended it on purpose: no failure that anybody has to hear of. */
export const isAbort = (error: unknown): error is DOMException =>
  error instanceof DOMException && error.name === 'AbortError';
