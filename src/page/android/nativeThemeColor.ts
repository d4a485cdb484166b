/*
 * Reads the theme and the surface colour from the root element and sends them to the shell.
 * Changes are gathered until the next frame, and the last pair sent is remembered so that an equal
 * one is skipped.
 */
import { cssHslVarToHex } from '@/page/cssColor';
import { isInAndroidShell } from './shellBridge';

const FALLBACK = { light: '#f7f7fb', dark: '#0b0b10' };

/** Inside the Android shell, keeps the colours of the system's bars in step with the theme. */
export function watchNativeThemeColor(): void {
  if (!isInAndroidShell()) return;
  const root = document.documentElement;
  root.dataset.androidBeta = 'true';
  let reported = '';
  let isWaiting = false;

  async function report(): Promise<void> {
    // Cleared before the wait below, so that a change during it schedules a report of its own.
    isWaiting = false;
    const light = root.dataset.theme === 'light';
    const color = cssHslVarToHex('--surface') ?? (light ? FALLBACK.light : FALLBACK.dark);
    const next = `${color} ${light}`;
    if (next === reported) return;
    // Set before the request, so that a report meanwhile does not send the same pair twice.
    reported = next;
    try {
      const { nativePushRequest } = await import('./nativePush');
      await nativePushRequest('theme', { color, light });
    } catch {
      // The next change tries again.
      if (reported === next) reported = '';
    }
  }

  function reportSoon(): void {
    if (isWaiting) return;
    isWaiting = true;
    requestAnimationFrame(() => void report());
  }

  new MutationObserver(reportSoon).observe(root, {
    attributeFilter: ['data-theme', 'style', 'class'],
  });
  window.addEventListener('pageshow', reportSoon);
  void report();
}
