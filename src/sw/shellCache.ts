import { shellAssets } from '@/contract/appRoutes';

/** Another one with every release: it names the caches. */
export const SW_VERSION: string = import.meta.env.VITE_RELEASE ?? 'development';

const SHELLS = 'osmire-shell-';
const ASSETS = 'osmire-assets-';
const MEDIA = 'osmire-media-';
const SHELL_CACHE = SHELLS + SW_VERSION;
const ASSET_CACHE = ASSETS + SW_VERSION;
const SHELL_KEY = '/chat';
/** A first visit draws it before the worker is there to keep it. */
const LOGO = '/logo.webp';

function isHtmlResponse(response: Response): boolean {
  return (response.headers.get('Content-Type') ?? '').toLowerCase().includes('text/html');
}

/** Browsers refuse to open a page with an answer that came by a redirect. */
function withoutRedirect(response: Response): Response {
  if (!response.redirected) return response;
  const { body, status, statusText, headers } = response;
  return new Response(body, { status, statusText, headers });
}

/** False when the answer cannot be kept. */
async function safePut(cacheName: string, key: RequestInfo, response: Response): Promise<boolean> {
  if (!response.ok || response.type === 'opaque') return false;
  try {
    const cache = await caches.open(cacheName);
    await cache.put(key, withoutRedirect(response));
    return true;
  } catch {
    return false;
  }
}

/** A server that answers every address with its page would otherwise put that in the place of a script. */
async function putAsset(key: RequestInfo, response: Response): Promise<boolean> {
  return !isHtmlResponse(response) && (await safePut(ASSET_CACHE, key, response));
}

function findAsset(request: RequestInfo): Promise<Response | undefined> {
  return caches.match(request, { ignoreVary: true });
}

async function precacheAsset(address: string): Promise<void> {
  try {
    if (await caches.match(address, { cacheName: ASSET_CACHE })) return;
    // Names change with their contents, but for the logo: what is as it was in the release before need not travel again.
    const known = address === LOGO ? undefined : await findAsset(address);
    await putAsset(address, known ?? (await fetch(address, { cache: 'reload' })));
  } catch {
    // It is fetched when it is needed.
  }
}

async function putShell(response: Response): Promise<void> {
  // Signing out deletes the cache of shells. The page holds nothing of anybody, so that a copy may stay: a
  // start without network then shows the sign-in instead of the browser's error.
  await safePut(ASSET_CACHE, SHELL_KEY, response.clone());
  await safePut(SHELL_CACHE, SHELL_KEY, response);
}

async function keepShell(response: Response, assets: readonly string[]): Promise<void> {
  await putShell(response);
  await Promise.all([...assets, LOGO].map(precacheAsset));
}

/** The HTML of the app. Empty for any other page: some servers show a notice in its place for a while. */
async function readShell(response: Response): Promise<string> {
  if (!response.ok || !isHtmlResponse(response)) return '';
  const html = await response.clone().text();
  return shellAssets(html).length > 0 ? html : '';
}

/** Stores the page of the app with all that it names. */
export async function installShell(): Promise<void> {
  const response = await fetch(SHELL_KEY, { cache: 'reload', credentials: 'include' });
  const html = await readShell(response);
  if (html !== '') await keepShell(response, shellAssets(html));
}

/**
 * Keeps the page that has just been loaded for starts without network. That of a later release names scripts
 * which are not here, and waits for its own worker.
 */
export async function refreshShell(response: Response): Promise<void> {
  const html = await readShell(response);
  if (html === '') return;
  const known = await caches.match(SHELL_KEY, { cacheName: SHELL_CACHE });
  if (known === undefined) return keepShell(response, shellAssets(html));
  if (html === (await known.text())) return;
  const assets = await Promise.all(shellAssets(html).map(findAsset));
  if (!assets.includes(undefined)) await putShell(response);
}

/** Of this release, else of the one before: its page stays where this one could not be stored yet. */
export async function cachedShell(): Promise<Response | undefined> {
  return (await caches.match(SHELL_KEY, { cacheName: ASSET_CACHE })) ?? caches.match(SHELL_KEY);
}

/** From the cache, else from the network; `keep` gets the work of storing what came from there. */
export async function cacheFirst(
  request: Request,
  keep: (work: Promise<unknown>) => void,
): Promise<Response> {
  const known = await findAsset(request);
  if (known !== undefined) return known;
  const response = await fetch(request);
  keep(putAsset(request, response.clone()));
  return response;
}

const isOlderAssets = (name: string) => name.startsWith(ASSETS) && name !== ASSET_CACHE;
const isOlderShell = (name: string) => name.startsWith(SHELLS) && name !== SHELL_CACHE;

export async function hasOlderRelease(): Promise<boolean> {
  return (await caches.keys()).some((name) => isOlderShell(name) || isOlderAssets(name));
}

async function deleteCaches(isOutdated: (name: string) => boolean): Promise<void> {
  const names = await caches.keys();
  await Promise.all(names.filter(isOutdated).map((name) => caches.delete(name)));
}

/** `isInUse` while a page still runs an older release: the server may not have its scripts any more. */
export async function deleteOlderReleases(isInUse: boolean): Promise<void> {
  const shell = await caches.match(SHELL_KEY, { cacheName: ASSET_CACHE });
  // Without a page of its own, this release could not start the app without network.
  const keepsAssets = isInUse || shell === undefined;
  await deleteCaches((name) => isOlderShell(name) || (isOlderAssets(name) && !keepsAssets));
}

/** Another release may seal media in another way. */
export function deleteMedia(): Promise<void> {
  return deleteCaches((name) => name.startsWith(MEDIA));
}
