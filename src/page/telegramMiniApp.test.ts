/*
 * Runs the colour, viewport and back button functions against a fake app object, and reads the
 * results from the root's inline style and from a log of calls. `clientOf` builds that object for
 * a given version, and its methods write to `calls` or throw. `calls` and the style are set anew
 * before each test, because all of them share the one document.
 */
import { beforeEach, expect, test } from 'vitest';
import { registerBackHandler } from './backNavigation';
import { cssHslVarToHex } from './cssColor';
import type { TelegramWebApp } from './telegram';
import {
  applyTelegramColors,
  applyTelegramViewport,
  bindTelegramBackButton,
} from './telegramMiniApp';

const { style } = document.documentElement;
let calls: string[] = [];
let pressBack = () => {};

/** Telegram's object as a client of that version has it: older ones throw where they know a call at all. */
function clientOf(version: string, fields: Partial<TelegramWebApp> = {}): TelegramWebApp {
  // Numeric collation compares the parts as numbers, so 7.10 comes after 6.9 and also after 7.7,
  // where plain text order would put it before.
  const isVersionAtLeast = (asked: string) =>
    version.localeCompare(asked, 'en', { numeric: true }) >= 0;
  // A call that is too new throws before it is logged, so `calls` holds only what this version
  // would have accepted.
  const since = (first: string, name: string) => (value?: string) => {
    if (!isVersionAtLeast(first)) throw new Error(`${name} is not supported in ${version}`);
    calls.push([name, value].filter(Boolean).join(' '));
  };
  return {
    isVersionAtLeast,
    close: since('6.0', 'close'),
    setHeaderColor: since('6.9', 'header'),
    setBackgroundColor: since('6.9', 'background'),
    setBottomBarColor: since('7.10', 'bottom'),
    BackButton: {
      show: since('6.1', 'show'),
      hide: since('6.1', 'hide'),
      onClick: (press: () => void) => {
        pressBack = press;
      },
    },
    ...fields,
  } as TelegramWebApp;
}

beforeEach(() => {
  calls = [];
  style.cssText = '--canvas: 216 26% 5%; --background: 0 0% 100%';
});

test.each([
  ['0 0% 50.2%', '#808080'],
  ['348 83% 47%', '#db143c'],
  [' 120\t100%  25.1% ', '#008000'],
  ['240 100% 50%', '#0000ff'],
  ['#102030', null],
  ['10, 20%, 30%', null],
  ['1.2.3 4% 5%', null],
])('the colour %s is %s for Telegram', (value, hex) => {
  style.setProperty('--canvas', value);
  expect(cssHslVarToHex('--canvas')).toBe(hex);
});

test.each([
  ['6.8', []],
  ['6.9', ['header #090c10', 'background #ffffff']],
  ['7.10', ['header #090c10', 'background #ffffff', 'bottom #ffffff']],
])('a client of version %s is told the colours %j', (version, told) => {
  applyTelegramColors(clientOf(version));
  expect(calls).toEqual(told);
});

test('the larger inset counts, and none leaves the platform its own', () => {
  applyTelegramViewport(
    clientOf('8.0', {
      viewportHeight: 700.4,
      viewportStableHeight: 640,
      safeAreaInset: { top: 0, bottom: 0 },
      contentSafeAreaInset: { top: 20.6 },
    }),
  );
  expect(style.getPropertyValue('--tg-viewport-height')).toBe('700px');
  expect(style.getPropertyValue('--osmire-safe-top')).toBe('21px');
  expect(style.getPropertyValue('--osmire-safe-bottom')).toBe('');
});

test('the back button closes what is open in the app, and at last the app', () => {
  history.replaceState(null, '', '/chat');
  // The handler takes itself off when it runs, so the first press uses it up and the second finds
  // nothing left and closes the app.
  const release: () => void = registerBackHandler(() => release());
  bindTelegramBackButton(clientOf('6.0'));
  // Below 6.1 the binding returns before it touches the button, so nothing is logged.
  expect(calls).toEqual([]);

  bindTelegramBackButton(clientOf('6.1'));
  pressBack();
  pressBack();
  expect(calls).toEqual(['show', 'hide', 'close']);
});
