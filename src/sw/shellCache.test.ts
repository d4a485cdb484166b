/*
 * Runs the caches of a release against Cache Storage itself, with only `fetch` replaced. The tests
 * fill the caches through `refreshShell` and `cacheFirst`, then read the page back through
 * `cachedShell`. That storage is shared by all tests and outlives each of them, so it is emptied
 * after every one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  cachedShell,
  cacheFirst,
  deleteMedia,
  deleteOlderReleases,
  hasOlderRelease,
  refreshShell,
  SW_VERSION,
} from './shellCache';

const script = 'text/javascript';

/** The server has these files; everything else is answered with a page, as some servers do. */
function serve(files: Record<string, string>) {
  // Called again within a test, this replaces the files of the same spy. The input is a Request
  // from `cacheFirst` but a bare path from `precacheAsset`, hence both forms.
  return vi.spyOn(window, 'fetch').mockImplementation(async (input) => {
    const { pathname } = new URL(
      input instanceof Request ? input.url : String(input),
      location.href,
    );
    // A missing file comes with status 200, so only its content type can keep it out of the cache.
    // That holds for the logo too, which no test here serves.
    const type = files[pathname] === undefined ? 'text/html; charset=utf-8' : script;
    return new Response(files[pathname] ?? '<html>', { headers: { 'Content-Type': type } });
  });
}

/**
 * The unusual capitals check that the content type is compared without regard to case.
 */
const htmlOf = (html: string) => new Response(html, { headers: { 'Content-Type': 'Text/HTML' } });
const shellNaming = (...assets: string[]) =>
  htmlOf(assets.map((asset) => `<script src="${asset}"></script>`).join());
const storedShell = async () => (await cachedShell())?.text();

async function load(path: string): Promise<string> {
  // Collects the storing work, as `waitUntil` does in the worker. Without waiting for it, the next
  // load could run before the asset is stored.
  const work: Promise<unknown>[] = [];
  const response = await cacheFirst(new Request(path), (each) => work.push(each));
  await Promise.all(work);
  return response.text();
}

afterEach(async () => {
  vi.restoreAllMocks();
  for (const name of await caches.keys()) await caches.delete(name);
});

test('the page of another release waits until everything that it names is stored', async () => {
  serve({ '/assets/one.js': 'one', '/assets/two.js': 'two' });
  await refreshShell(shellNaming('/assets/one.js'));
  expect(await storedShell()).toContain('one.js');
  // A page is already stored and `two.js` is in no cache, so the new page is turned away. The load
  // that follows stores the script, and the same page is then accepted.
  await refreshShell(shellNaming('/assets/two.js'));
  expect(await storedShell()).toContain('one.js');
  await load('/assets/two.js');
  await refreshShell(shellNaming('/assets/two.js'));
  expect(await storedShell()).toContain('two.js');
});

test('a notice that stands in the place of the app for a while does not stay there', async () => {
  serve({ '/assets/one.js': 'one' });
  // A page that names no scripts or styles counts as no app page, whether or not one is stored
  // already.
  await refreshShell(htmlOf('We will be back soon.'));
  expect(await storedShell()).toBeUndefined();
  await refreshShell(shellNaming('/assets/one.js'));
  await refreshShell(htmlOf('We will be back soon.'));
  expect(await storedShell()).toContain('one.js');
});

test('an asset is asked for once, and a page that comes in its place is not kept', async () => {
  const server = serve({ '/assets/one.js': 'one' });
  expect([await load('/assets/one.js'), await load('/assets/one.js')]).toEqual(['one', 'one']);
  // Counted before `gone.js` is loaded, since that request reaches the server as well.
  expect(server).toHaveBeenCalledTimes(1);
  expect(await load('/assets/gone.js')).toBe('<html>');
  serve({ '/assets/gone.js': 'back again' });
  expect(await load('/assets/gone.js')).toBe('back again');
});

// The columns after the title are the text expected in the stored page, whether a page still runs
// the older release, and whether the older assets survive. In the last row nothing is in use, yet
// they stay because this release has no page of its own.
test.each([
  ['leaves', 'new', false, false],
  ['keeps its assets while a page runs it', 'new', true, true],
  ['starts the app until the new one is stored', 'old', false, true],
])('the release before %s', async (_, started, isInUse, staysHere) => {
  const own = [`osmire-assets-${SW_VERSION}`, `osmire-shell-${SW_VERSION}`];
  const others = ['osmire-assets-old', 'osmire-shell-old', 'osmire-media-v4-encrypted', 'photos'];
  // The older caches are made first, and a match across all caches searches in order of creation.
  // `cachedShell` must therefore ask this release's cache by name, or the second row would get the
  // old page.
  for (const name of others) await caches.open(name);
  // The page lies among the assets because `putShell` leaves a copy there, which outlasts the
  // deletion of the older shell cache.
  await (await caches.open('osmire-assets-old')).put('/chat', new Response('old'));
  for (const name of own) await caches.open(name);
  serve({ '/assets/new.js': 'new' });
  if (started === 'new') await refreshShell(shellNaming('/assets/new.js'));
  expect(await hasOlderRelease()).toBe(true);
  await Promise.all([deleteOlderReleases(isInUse), deleteMedia()]);
  const stays = staysHere ? ['osmire-assets-old'] : [];
  expect((await caches.keys()).sort()).toEqual([...stays, ...own, 'photos'].sort());
  expect(await hasOlderRelease()).toBe(staysHere);
  expect(await storedShell()).toContain(started);
});
