import { isStaticAsset } from '@/contract/appRoutes';
import type {
  MoveAnswer,
  MoveQuestion,
  ReadyMessage,
  TakeOverMessage,
} from '@/contract/workerMessages';
import { pushRoute } from '@/page/backNavigation';
import { isBusy } from '@/page/busy';
import { uncoverPage } from '@/page/pageCover';
import { isTextEntryElement } from '@/page/viewport';

const IDLE_CHECK = 2000;
/** How long somebody who has just used the page may be reading it. */
const READING = 5 * 60_000;
/** For the next page to arrive. Who has stayed after all gets the new release later. */
const LEAVING = 10_000;
const UPDATE_INTERVAL = 3_600_000;

let isOutdated = false;
let lastInput = Number.NEGATIVE_INFINITY;
let leftAt = Number.NEGATIVE_INFINITY;

const ownRelease = () =>
  document.querySelector<HTMLMetaElement>('meta[name="release"]')?.content ?? null;

function noteInput({ timeStamp }: Event): void {
  lastInput = timeStamp;
}

/** Loading the page again would take work away, or the words from under somebody's hands and eyes. */
function isInUse(): boolean {
  const isBeingRead =
    document.visibilityState === 'visible' && performance.now() - lastInput < READING;
  const { activeElement } = document;
  const typed =
    activeElement instanceof HTMLElement && 'value' in activeElement
      ? activeElement.value
      : activeElement?.textContent;
  return isBeingRead || isBusy() || (isTextEntryElement(activeElement) && typed !== '');
}

/** To load the page again would keep the browser from the address that somebody has just opened. */
const isBeingLeft = () => performance.now() - leftAt < LEAVING;

function reloadWhenIdle(): void {
  if (isOutdated) return;
  isOutdated = true;
  const check = setInterval(() => {
    if (isInUse() || isBeingLeft()) return;
    clearInterval(check);
    location.reload();
  }, IDLE_CHECK);
}

function move({ url, version }: MoveQuestion): MoveAnswer {
  const isCurrent = version === ownRelease();
  if (!isCurrent && !isInUse()) {
    if (url !== null) location.assign(url);
    else if (isBeingLeft()) reloadWhenIdle();
    else location.reload();
    return 'moved';
  }
  // Without loading the page again.
  if (url !== null) uncoverPage();
  if (url !== null && new URL(url, location.href).href !== location.href) pushRoute(url);
  if (isCurrent) return 'moved';
  reloadWhenIdle();
  return 'busy';
}

/**
 * Fonts and pictures that this page had loaded before the worker took over are not in its cache yet; scripts
 * and styles it has stored itself.
 */
async function repeatLoads(): Promise<void> {
  const resources = performance.getEntriesByType('resource').map(({ name }) => new URL(name));
  for (const { href, origin, pathname } of resources) {
    const isKept = /\.(js|css)$/.test(pathname) || !isStaticAsset(pathname);
    if (origin !== location.origin || isKept) continue;
    // Read to the end: an answer left open would keep this worker from giving way to the next.
    await fetch(href).then(
      (response) => response.blob(),
      () => undefined,
    );
  }
}

/** From the first moment on: a page that does not answer is loaded again. */
export function answerServiceWorker(): void {
  for (const event of ['pointerdown', 'keydown', 'wheel']) {
    window.addEventListener(event, noteInput, { capture: true, passive: true });
  }
  window.addEventListener('beforeunload', ({ timeStamp }) => {
    leftAt = timeStamp;
  });
  navigator.serviceWorker?.addEventListener(
    'message',
    ({ data, ports }: MessageEvent<MoveQuestion | ReadyMessage>) => {
      if (data.type === 'sw-move') ports[0]?.postMessage(move(data));
      else if (data.type === 'sw-ready' && data.version === ownRelease()) void repeatLoads();
    },
  );
}

export async function registerServiceWorker(): Promise<void> {
  try {
    const worker = await navigator.serviceWorker.register('/sw.js', { updateViaCache: 'none' });
    // When the worker took over all pages, this one was still being loaded, and was passed by.
    const takeOver: TakeOverMessage = { type: 'sw-take-over' };
    if (navigator.serviceWorker.controller === null) worker.active?.postMessage(takeOver);
    // Browsers look for a new release when a page is opened, and some pages stay open for weeks.
    setInterval(() => worker.update().catch(() => undefined), UPDATE_INTERVAL);
  } catch {
    // Blocked in some private windows, where the app needs the network then.
  }
}
