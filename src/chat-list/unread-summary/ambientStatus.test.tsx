/*
 * Checks what the app reads from the device, such as battery, media and clock, and when it may
 * tell the server of it. The first test runs useAmbientStatus against the request log and moves
 * the account through undecided, agreed and switched off. The others take the parts on their own:
 * watchDeviceContext with a real video element, and contextKey with fixed values.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { renderHook } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { DeviceContext } from '@/contract/ai';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { requestLog } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { contextKey, watchDeviceContext } from './deviceContext';
import { useAmbientStatus } from './useAmbientStatus';

// The query client is shared by the whole module, so cached answers would otherwise reach the next
// test.
afterEach(() => queryClient.clear());

const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
);

test('nothing of the device is told before the account has agreed, nor afterwards', async () => {
  await signInNewAccount();
  // Emptied after signing in, so that only requests from here on are counted.
  requestLog.length = 0;
  const told = () => requestLog.filter((line) => line === 'POST /api/ai/modules').length;
  const { result } = await renderHook(useAmbientStatus, { wrapper });
  await expect.poll(() => requestLog).toContain('GET /api/ai/status');
  // That no request is sent cannot be polled for, so a fixed time has to pass before the count is
  // checked.
  await new Promise((resolve) => setTimeout(resolve, 200));
  const { applyAccountPolicy, setEnabled } = useAiSettingsStore.getState();
  // Enabled alone is not enough: without a decision and a consent version, the count must stay at
  // 0.
  applyAccountPolicy({ enabled: true, decided: false, consentVersion: null });
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(told()).toBe(0);
  applyAccountPolicy({ enabled: true, decided: true, consentVersion: AI_CONSENT_VERSION });
  await expect.poll(() => result.current).toBeTruthy();
  setEnabled(false);
  await expect.poll(() => result.current).toBeNull();
});

test('one’s own camera plays nothing, and neither does what has left the page', async () => {
  // Browsers keep quiet until somebody has touched the page.
  await userEvent.click(document.body);
  const canvas = document.createElement('canvas');
  canvas.getContext('2d')?.fillRect(0, 0, 9, 9);
  const video = document.body.appendChild(document.createElement('video'));
  // A muted element with a srcObject is what the watcher takes for one's own camera.
  video.srcObject = canvas.captureStream(30);
  video.muted = true;
  const isPlaying: boolean[] = [];
  const stop = watchDeviceContext(({ mediaPlaying }) => isPlaying.push(mediaPlaying));
  await video.play();
  // Below HAVE_CURRENT_DATA, which is 2, the watcher ignores the video anyway, and the first false
  // would prove nothing about muting.
  await expect.poll(() => video.readyState).toBeGreaterThan(1);
  video.dispatchEvent(new Event('play'));
  video.muted = false;
  // The watcher does not listen for a change of muting, so another play event makes it read again.
  video.dispatchEvent(new Event('play'));
  // Earlier readings are in the list as well. The two dispatches run synchronously, so the last
  // two entries are theirs.
  expect(isPlaying.slice(-2)).toEqual([false, true]);
  // As with its conversation. It tells only itself that it has stopped.
  video.remove();
  await expect.poll(() => isPlaying.at(-1)).toBe(false);
  stop();
});

const context: DeviceContext = {
  batteryPercent: 62,
  charging: false,
  mediaPlaying: false,
  localTime: '2026-01-05 09:59',
  timezone: 'Asia/Tehran',
};

// The battery is rounded down to steps of five: 64 / 5 gives 12, which makes 60, while 65 stays
// 65. The time is cut after the hour, so 09:01 and 09:59 give the same key. Unknown values become
// x, unlike false, which becomes 0.
test.each<[Partial<DeviceContext>, string]>([
  [{ batteryPercent: 64, localTime: '2026-01-05 09:01' }, '60:0:0:2026-01-05 09:Asia/Tehran'],
  [{ batteryPercent: 65 }, '65:0:0:2026-01-05 09:Asia/Tehran'],
  [{ batteryPercent: null, charging: null }, 'x:x:0:2026-01-05 09:Asia/Tehran'],
])('with %j the moment is %s', (changes, key) => {
  expect(contextKey({ ...context, ...changes })).toBe(key);
});
