import type { MoveAnswer, MoveQuestion, ReadyMessage } from '@/sw/pageMessages';
import { isStaticAsset } from '@/sw/routes';
import { isBusy } from './busy';
import { isTextEntryElement } from './viewport';

const IDLE_CHECK = 2000;

let isOutdated = false;

const ownRelease = () =>
  document.querySelector<HTMLMetaElement>('meta[name="release"]')?.content ?? null;

/** Loading the page again would take work away, or the words from under somebody's hands. */
function isInUse(): boolean {
  const { activeElement } = document;
  const typed =
    activeElement instanceof HTMLElement && 'value' in activeElement
      ? activeElement.value
      : activeElement?.textContent;
  return isBusy() || (isTextEntryElement(activeElement) && typed !== '');
}

function reloadWhenIdle(): void {
  if (isOutdated) return;
  isOutdated = true;
  const check = setInterval(() => {
    if (isInUse()) return;
    clearInterval(check);
    location.reload();
  }, IDLE_CHECK);
}

/** Goes there without loading the page again. */
function openRoute(url: string): void {
  if (new URL(url, location.href).href === location.href) return;
  history.pushState(null, '', url);
  window.dispatchEvent(new PopStateEvent('popstate', { state: null }));
}

function move({ url, version }: MoveQuestion): MoveAnswer {
  const isCurrent = version === ownRelease();
  if (!isCurrent && !isInUse()) {
    if (url === null) location.reload();
    else location.assign(url);
    return 'moved';
  }
  if (url !== null) openRoute(url);
  if (isCurrent) return 'moved';
  reloadWhenIdle();
  return 'busy';
}

/** Fonts and pictures that this page had loaded before the worker took over are not in its cache yet. */
async function repeatLoads(): Promise<void> {
  const resources = performance.getEntriesByType('resource').map(({ name }) => new URL(name));
  for (const { href, origin, pathname } of resources) {
    if (origin !== location.origin || !isStaticAsset(pathname)) continue;
    // Read to the end: an answer left open would keep this worker from giving way to the next.
    await fetch(href).then(
      (response) => response.blob(),
      () => undefined,
    );
  }
}

/** From the first moment on: a page that does not answer is loaded again. */
export function answerServiceWorker(): void {
  navigator.serviceWorker?.addEventListener(
    'message',
    ({ data, ports }: MessageEvent<MoveQuestion | ReadyMessage>) => {
      if (data.type === 'sw-move') ports[0]?.postMessage(move(data));
      else if (data.type === 'sw-ready' && data.version === ownRelease()) void repeatLoads();
    },
  );
}

export function registerServiceWorker(): void {
  // Blocked in some private windows, where the app needs the network then.
  navigator.serviceWorker?.register('/sw.js', { updateViaCache: 'none' }).catch(() => undefined);
}
