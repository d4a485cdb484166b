/*
 * Checks, with a test shell, that theme changes on the root element become colour reports, that a
 * failed report is repeated, and that an unchanged colour is not sent again.
 */
import '@/appearance/styles.css';
import { expect, test } from 'vitest';
import { enterAndroidShell } from '@/testing/androidShell';
import { watchNativeThemeColor } from './nativeThemeColor';

const root = document.documentElement;
const frame = () => new Promise(requestAnimationFrame);

test('only the shell marks the page, and hears of every other colour once', async () => {
  watchNativeThemeColor();
  expect(root.dataset.androidBeta).toBeUndefined();

  let isReady = false;
  const shell = enterAndroidShell(() => {
    if (!isReady) throw new Error('Still starting');
  });
  const reported = () => shell.requests.map(({ color, light }) => `${color} ${light}`);
  root.dataset.theme = 'dark';
  root.style.setProperty('--surface', '0 0% 20%');
  watchNativeThemeColor();
  expect(root.dataset.androidBeta).toBe('true');
  // A lightness of 20% is 0.2 × 255 = 51, which is 33 in hex.
  await expect.poll(reported).toEqual(['#333333 false']);

  // Tried again with the next change, since the first report failed.
  isReady = true;
  // Gives the failure time to clear the remembered report, or the same colour would be skipped.
  await frame();
  root.classList.add('any');
  await expect.poll(reported).toEqual(['#333333 false', '#333333 false']);
  root.dataset.theme = 'light';
  root.style.setProperty('--surface', '120 100% 50%');
  await expect.poll(reported).toHaveLength(3);
  root.classList.remove('any');
  // Two frames give a needless fourth report time to show itself.
  await frame();
  await frame();
  expect(reported().slice(2)).toEqual(['#00ff00 true']);
});
