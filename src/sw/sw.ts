/*
 * The service worker: starts the app without network, and turns push messages into notifications. It is built
 * into one script of its own, and shares nothing with the pages but Cache Storage and the messages of
 * `contract/workerMessages`.
 */

import { isAppShellPath, isStaticAsset } from '@/contract/appRoutes';
import type {
  MoveAnswer,
  MoveQuestion,
  ReadyMessage,
  TakeOverMessage,
} from '@/contract/workerMessages';
import { navigationResponse } from './navigation';
import { callTag, clickTarget, isShownByApp, notificationFor, parsePush } from './notifications';
import {
  cacheFirst,
  deleteMedia,
  deleteOlderReleases,
  hasOlderRelease,
  installShell,
  SW_VERSION,
} from './shellCache';
import type { WindowClient, WorkerScope } from './workerScope';

const ANSWER_PATIENCE = 1000;
/** A slow phone may stand still for seconds, while somebody is in a call or writes. */
const LAST_PATIENCE = 10_000;

const worker = globalThis as unknown as WorkerScope;

const openPages = () => worker.clients.matchAll({ type: 'window', includeUncontrolled: true });

/** Null when the page does not answer: it stands still, or is none of the app's. */
function askToMove(
  page: WindowClient,
  url: string | null,
  patience = ANSWER_PATIENCE,
): Promise<MoveAnswer | null> {
  const { port1, port2 } = new MessageChannel();
  const question: MoveQuestion = { type: 'sw-move', url, version: SW_VERSION };
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(null), patience);
    port1.onmessage = ({ data }: MessageEvent<MoveAnswer>) => {
      clearTimeout(timer);
      resolve(data);
    };
    page.postMessage(question, [port2]);
  });
}

async function install(): Promise<void> {
  await installShell().catch(() => undefined);
  await worker.skipWaiting();
}

/** Moves the pages to this release, and gives those that do not answer. */
async function leaveOlderReleases(pages: readonly WindowClient[]): Promise<WindowClient[]> {
  if (!(await hasOlderRelease())) return [];
  const answers = await Promise.all(pages.map((page) => askToMove(page, null)));
  // A page that was being loaded again could not answer, and is gone by now.
  const open = new Set((await openPages()).map(({ id }) => id));
  const silent = pages.filter(({ id }, i) => answers[i] === null && open.has(id));
  await deleteOlderReleases(silent.length > 0 || answers.includes('busy'));
  return silent;
}

async function replaceUnlessBusy(page: WindowClient): Promise<void> {
  if ((await askToMove(page, null, LAST_PATIENCE)) === null) await page.navigate(page.url);
}

async function takeOverPages(): Promise<WindowClient[]> {
  await worker.clients.claim();
  const pages = await openPages();
  const ready: ReadyMessage = { type: 'sw-ready', version: SW_VERSION };
  for (const page of pages) page.postMessage(ready);
  return pages;
}

async function activate(): Promise<void> {
  await worker.registration.navigationPreload?.enable().catch(() => undefined);
  const pages = await takeOverPages();
  await deleteMedia();
  for (const page of await leaveOlderReleases(pages)) {
    // Nobody may wait for this: a page that loads again waits for the worker to be active.
    replaceUnlessBusy(page).catch(() => undefined);
  }
}

async function receivePush(text: string | undefined): Promise<void> {
  const message = parsePush(text);
  if (message.data?.type === 'call_cancel') {
    const tag = callTag(message.data);
    for (const ringing of await worker.registration.getNotifications({ tag })) ringing.close();
    return;
  }
  if (isShownByApp(message)) {
    const pages = await openPages();
    if (pages.some(({ visibilityState }) => visibilityState === 'visible')) return;
  }
  const { title, options } = notificationFor(message, Date.now());
  await worker.registration.showNotification(title, options);
}

async function openFromNotification(notification: Notification): Promise<void> {
  notification.close();
  const { origin } = worker.location;
  const target = clickTarget(notification.data, origin);
  // Known are only the addresses at which the pages were opened, not where people are in them.
  const page = (await openPages()).find(({ url }) => {
    const { pathname } = new URL(url);
    return pathname === '/' || isAppShellPath(pathname);
  });
  if (page === undefined) {
    await worker.clients.openWindow(target);
    return;
  }
  await page.focus().catch(() => undefined);
  if ((await askToMove(page, target)) === null) {
    await page.navigate(target).catch(() => undefined);
  }
}

worker.addEventListener('install', (event) => event.waitUntil(install()));
worker.addEventListener('activate', (event) => event.waitUntil(activate()));

worker.addEventListener('message', (event) => {
  const { type }: TakeOverMessage = event.data;
  if (type === 'sw-take-over') event.waitUntil(takeOverPages());
});

worker.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== 'GET' || origin !== worker.location.origin) return;
  if (request.mode === 'navigate' && isAppShellPath(pathname)) {
    event.respondWith(navigationResponse(event));
    // A page that was busy when this release came may be done by now.
    event.waitUntil(openPages().then(leaveOlderReleases));
  } else if (isStaticAsset(pathname)) {
    event.respondWith(cacheFirst(request, (work) => event.waitUntil(work)));
  }
});

worker.addEventListener('push', (event) => event.waitUntil(receivePush(event.data?.text())));
worker.addEventListener('notificationclick', (event) =>
  event.waitUntil(openFromNotification(event.notification)),
);
