/*
 * Checks that a user agent string becomes a short label, and that the device id stays the same.
 */
import { expect, test } from 'vitest';
import { getDeviceId, getDeviceLabel } from './device';

const chromium = 'AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Safari/537.36';

// The Edge string also holds Chrome/ and Safari/, so its row fails if the patterns are reordered.
// The last row reaches both fallbacks.
test.each([
  [`Mozilla/5.0 (Windows NT 10.0; Win64; x64) ${chromium} Edg/140.0.0.0`, 'Edge on Windows'],
  [`Mozilla/5.0 (X11; Linux x86_64) ${chromium} OPR/124.0.0.0`, 'Opera on Linux'],
  [`Mozilla/5.0 (Linux; Android 16; Pixel 9) ${chromium}`, 'Chrome on Android'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 15.6; rv:143.0) Firefox/143.0', 'Firefox on macOS'],
  [
    'Mozilla/5.0 (iPhone; CPU iPhone OS 18_6 like Mac OS X) Version/18.6 Mobile/15E148 Safari/604.1',
    'Safari on iOS',
  ],
  ['something else', 'Browser on Web'],
])('%s is %s', (userAgent, label) => {
  expect(getDeviceLabel(userAgent)).toBe(label);
});

test('a device keeps its id', () => {
  const id = getDeviceId();
  expect(id).toMatch(/^[0-9a-f-]{36}$/);
  // Also looks into storage, past the fallback in memory.
  expect([getDeviceId(), localStorage.getItem('osmire.deviceId')]).toEqual([id, id]);
});
