function isNamed(error: unknown, names: readonly string[]): boolean {
  let cause = error;
  // `DOMException` is an error in its own right only in newer browsers.
  while (cause instanceof Error || cause instanceof DOMException) {
    if (names.includes(cause.name)) return true;
    cause = cause instanceof Error ? cause.cause : undefined;
  }
  return false;
}

/** The device, or the share of it that the browser gives to this site, has no room left. */
export const isStorageFull = (error: unknown) => isNamed(error, ['QuotaExceededError']);

/** What private windows and blocked site data come to in one browser or another. */
export const isStorageRefused = (error: unknown) =>
  isNamed(error, ['SecurityError', 'InvalidStateError', 'NotAllowedError', 'TypeError']);
