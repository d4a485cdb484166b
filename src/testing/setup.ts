import { vi } from 'vitest';
import { removeVirtualAuthenticator } from './authenticator';

/**
 * Test files follow one another in the same browser. The accounts of every server are numbered from 1, so
 * that what one file has kept of its people would be taken for what is known of the next one's.
 */
async function forgetEverything(): Promise<void> {
  localStorage.clear();
  sessionStorage.clear();
  const databases = (await indexedDB.databases()).map(
    ({ name = '' }) =>
      new Promise<void>((resolve, reject) => {
        const request = indexedDB.deleteDatabase(name);
        request.onsuccess = () => resolve();
        request.onerror = () => reject(request.error);
      }),
  );
  const cached = (await caches.keys()).map((name) => caches.delete(name));
  await Promise.all([...databases, ...cached]);
  const files = await navigator.storage.getDirectory();
  for await (const name of files.keys()) await files.removeEntry(name, { recursive: true });
}

// A busy machine takes longer than the second that is the default, as with `expect.poll`.
const PATIENCE = 10_000;
const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options = PATIENCE) => waitFor(check, options);
vi.waitUntil = (check, options = PATIENCE) => waitUntil(check, options);

await forgetEverything();
await removeVirtualAuthenticator();
// Only now: many modules, the language first, read what is stored as soon as they load.
const { enterFreshWorld } = await import('./world');
// Every test file talks to a server that knows nobody yet.
enterFreshWorld();
await import('@/app/features');
// No page is without it.
(await import('@/page/secondPressGuard')).dropStrayPresses();
