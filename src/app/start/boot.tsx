/*
 * Takes the app from an empty root element to its first render. Page-wide guards come first; then
 * Telegram's web frame branches off to a notice, and the boot ends there. Otherwise the cached
 * user decides which screens are preloaded while saved data is read, and the waits have time
 * limits, so that a slow cache or line delays the first render but does not prevent it.
 */
import { createRoot } from 'react-dom/client';
import { AppProviders } from '@/app/shell/AppProviders';
import { AppRouter } from '@/app/shell/AppRouter';
import {
  authedShell,
  chatLayout,
  conversationScreen,
  loginPage,
  settingsPage,
} from '@/app/shell/lazyScreens';
import { applyEasyModeAttribute } from '@/appearance/easyModeStore';
import { getLanguage, loadPersianPart } from '@/i18n/translate';
import { openedDialogId } from '@/lib/openedDialogId';
import { settledWithin } from '@/lib/settledWithin';
import { purgeStaleMediaCaches } from '@/messaging/store/mediaCache';
import { restoreFirstScreen, startCachePersistence } from '@/messaging/store/persistedCaches';
import { refuseDroppedFiles } from '@/page/fileDropGuard';
import { keepWordKeys } from '@/page/inputMethodGuard';
import { dropStrayPresses } from '@/page/secondPressGuard';
import { isTelegramMiniApp, isTelegramWebFrame } from '@/page/telegram';
import { installViewportTracker } from '@/page/viewport';
import { blockZoomGestures } from '@/page/zoomGuard';
import { readCachedUser } from '@/session/cachedUser';
import { answerServiceWorker } from './serviceWorker';

/**
 * Milliseconds that reading, purging and preloading together may hold up the first render.
 */
const CACHE_PATIENCE = 650;
/** On a slow line the texts take some seconds, and English ones would stand there meanwhile. */
const PERSIAN_PATIENCE = 15_000;

export function AppRoot() {
  return (
    <AppProviders>
      <AppRouter />
    </AppProviders>
  );
}

/**
 * Resolves at once for any other language, so only Persian can add to the wait.
 */
async function persianIfNeeded(): Promise<void> {
  if (getLanguage() === 'fa') await settledWithin(PERSIAN_PATIENCE, loadPersianPart('start'));
}

/**
 * Restoring begins before the dialog is looked at, and runs beside the import. The messages are
 * prepared only when both are done; dialog 0 means that there are none to prepare.
 */
async function readSaved(dialogId: number): Promise<void> {
  const restored = restoreFirstScreen();
  if (dialogId === 0) return restored;
  const [{ prepareMessages }] = await Promise.all([
    import('@/conversation/list/prepareMessages'),
    restored,
  ]);
  await prepareMessages(dialogId);
}

async function showTelegramNotice(root: HTMLElement): Promise<void> {
  const [{ TelegramWebFrameNotice }] = await Promise.all([
    import('@/app/shell/TelegramWebFrameNotice'),
    persianIfNeeded(),
  ]);
  createRoot(root).render(<TelegramWebFrameNotice />);
}

async function fitIntoTelegram(): Promise<void> {
  const { initTelegramMiniApp } = await import('@/page/telegramMiniApp');
  await initTelegramMiniApp();
}

export async function bootApp(root: HTMLElement): Promise<void> {
  installViewportTracker();
  blockZoomGestures();
  refuseDroppedFiles();
  keepWordKeys();
  dropStrayPresses();
  // Returns before the service worker, the caches and the providers, none of which the notice
  // needs.
  if (isTelegramWebFrame()) return showTelegramNotice(root);
  if (isTelegramMiniApp()) fitIntoTelegram().catch(() => undefined);
  if (import.meta.env.PROD) answerServiceWorker();
  applyEasyModeAttribute();
  const dialogId = openedDialogId();
  // Which screen comes first is known already, so its code travels while the caches are read.
  const firstScreens = readCachedUser() === null ? [loginPage] : [authedShell, chatLayout];
  // chatLayout is in the list just when a cached user was found. With one, /settings/privacy adds
  // settingsPage to authedShell and chatLayout, while a path such as /settingsx does not, because
  // of the word boundary.
  if (firstScreens.includes(chatLayout)) {
    if (dialogId > 0) firstScreens.push(conversationScreen);
    if (/^\/settings\b/.test(location.pathname)) firstScreens.push(settingsPage);
  }
  // Two limits run side by side: 650 ms for caches and screens, 15,000 ms for the Persian texts.
  // With 'fa' on a slow line the render can therefore come well after the first limit.
  await Promise.all([
    settledWithin(
      CACHE_PATIENCE,
      readSaved(dialogId),
      purgeStaleMediaCaches(),
      ...firstScreens.map((screen) => screen.preload()),
    ),
    persianIfNeeded(),
  ]);
  startCachePersistence();
  createRoot(root).render(<AppRoot />);
}
