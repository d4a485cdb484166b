/**
 * Asks the browser not to clear this site's data on its own. Nobody waits for the answer: some browsers
 * ask the person first, and keys must be stored meanwhile.
 */
export function requestPersistentStorage(): void {
  // Missing in a page without HTTPS and in older browsers, whatever its type says.
  const storage: Partial<StorageManager> | undefined = navigator.storage;
  storage?.persist?.().catch(() => undefined);
}
