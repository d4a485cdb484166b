/*
 * Starts the app inside Telegram and then keeps the two in step. `initTelegramMiniApp` loads the
 * script if need be, marks the root element, and hands the app object to the functions for
 * colours, viewport and back button. Each of these applies the present state once and is then run
 * again, in whole or in part, by events. Colours and back state go from the page to Telegram,
 * sizes and insets from Telegram to custom properties on the root.
 */
import { telegramScript } from '@/lib/buildSettings';
import { loadScript } from '@/lib/loadScript';
import { onPageEvent } from '@/lib/pageEvents';
import { settledWithin } from '@/lib/settledWithin';
import { runBack } from './backNavigation';
import { cssHslVarToHex } from './cssColor';
import { isTelegramMiniApp, isTelegramWebFrame, type TelegramWebApp } from './telegram';

const SCRIPT_PATIENCE = 4000;

let miniApp: TelegramWebApp | null = null;
let hasStarted = false;

/** Older clients lack some calls and throw in others; the app works without any of them. */
function attempt(...calls: (() => void)[]): void {
  // Each call has its own `try`, so one that throws does not keep the later ones from running.
  for (const call of calls) {
    try {
      call();
    } catch {
      // See above.
    }
  }
}

async function loadTelegramWebApp(): Promise<TelegramWebApp | null> {
  if (window.Telegram?.WebApp === undefined) {
    await settledWithin(SCRIPT_PATIENCE, loadScript(telegramScript));
  }
  // Read again after the wait, as the script sets the global itself; null if it has not.
  return window.Telegram?.WebApp ?? null;
}

export function applyTelegramColors(app: TelegramWebApp): void {
  if (!app.isVersionAtLeast('6.9')) return;
  const header = cssHslVarToHex('--canvas');
  const background = cssHslVarToHex('--background');
  // A colour that cannot be read as HSL is null, and its call is then skipped.
  attempt(
    () => header && app.setHeaderColor(header),
    () => background && app.setBackgroundColor(background),
    () => background && app.isVersionAtLeast('7.10') && app.setBottomBarColor?.(background),
  );
}

export function applyTelegramViewport(app: TelegramWebApp): void {
  const { style } = document.documentElement;
  const write = (name: string, pixels: number) =>
    style.setProperty(name, `${Math.round(pixels)}px`);
  write('--tg-viewport-height', app.viewportHeight);
  write('--tg-viewport-stable-height', app.viewportStableHeight);
  for (const side of ['top', 'bottom'] as const) {
    // The larger one counts, not the sum: 0 and 20.6 give 21px. Where both are zero or missing,
    // nothing is written.
    const inset = Math.max(app.safeAreaInset?.[side] ?? 0, app.contentSafeAreaInset?.[side] ?? 0);
    if (inset > 0) write(`--osmire-safe-${side}`, inset);
  }
}

export function bindTelegramBackButton(app: TelegramWebApp): void {
  if (!app.isVersionAtLeast('6.1')) return;
  const { BackButton } = app;
  const follow = () =>
    attempt(() => (window.__osmireCanGoBack ? BackButton.show() : BackButton.hide()));
  onPageEvent('osmire:back-state', follow);
  BackButton.onClick(() => {
    if (!runBack()) app.close();
  });
  // The event tells only of later changes, so the button is set once for the present state.
  follow();
}

function followColors(app: TelegramWebApp): void {
  const colors = () => `${cssHslVarToHex('--canvas')} ${cssHslVarToHex('--background')}`;
  let shown = colors();
  applyTelegramColors(app);
  app.onEvent('themeChanged', () => applyTelegramColors(app));
  new MutationObserver(() => {
    // The root's style also changes with every step of the keyboard.
    const next = colors();
    // `applyTelegramViewport` writes to the same style attribute and so wakes this observer too;
    // only a changed pair of colours goes on to Telegram.
    if (next === shown) return;
    shown = next;
    applyTelegramColors(app);
  }).observe(document.documentElement, { attributeFilter: ['data-theme', 'style'] });
}

/** Fits the app into Telegram; without it, or without its script, the app stays an ordinary page. */
export async function initTelegramMiniApp(): Promise<'ready' | 'none' | 'unsupported'> {
  if (hasStarted) return miniApp === null ? 'none' : 'ready';
  if (!isTelegramMiniApp()) return 'none';
  // Set before the first await, so that a second call cannot bind the listeners twice.
  hasStarted = true;
  if (isTelegramWebFrame()) return 'unsupported';
  const app = await loadTelegramWebApp();
  if (app === null) return 'none';
  miniApp = app;
  const root = document.documentElement;
  root.dataset.telegram = 'on';
  root.dataset.telegramPlatform = app.platform || 'unknown';
  attempt(
    () => app.ready(),
    () => app.expand(),
    () => app.isVersionAtLeast('7.7') && app.disableVerticalSwipes?.(),
  );
  followColors(app);
  applyTelegramViewport(app);
  for (const event of ['viewportChanged', 'safeAreaChanged', 'contentSafeAreaChanged']) {
    app.onEvent(event, () => applyTelegramViewport(app));
  }
  bindTelegramBackButton(app);
  return 'ready';
}
