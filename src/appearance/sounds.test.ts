/*
 * Counts oscillators to tell how many tones were set off, with the audio code itself running for
 * real. The clock of `performance` and the intervals are faked, while `setTimeout` stays real. The
 * time of the last tone lives in the sounds module and outlasts a test, so each test starts a
 * second later.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startRingtone, stopRingtone } from '@/calls/ringtone';
import { applyFullEffectsPreset, applyLowPowerPreset } from './presets';
import { playReceiveTone, playSendTone, setSoundsEnabled } from './sounds';
import { useThemeStore } from './themeStore';

const tones = vi.spyOn(AudioContext.prototype, 'createOscillator');

vi.useFakeTimers({ toFake: ['performance', 'setInterval', 'clearInterval'] });
afterAll(() => void vi.useRealTimers());

beforeEach(() => {
  // Longer than the quiet time of 350 ms, so the first tone of a test is let through.
  vi.advanceTimersByTime(1000);
  tones.mockClear();
});
afterEach(() => {
  stopRingtone();
  setSoundsEnabled(true);
});

test('a burst of messages sounds once', () => {
  playSendTone();
  vi.advanceTimersByTime(200);
  playReceiveTone();
  // 200 ms after the first tone the second is still swallowed; at 400 ms a received message adds
  // its two, which makes three.
  expect(tones).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(200);
  playReceiveTone();
  expect(tones).toHaveBeenCalledTimes(3);
});

test('a tone that the browser holds back does not sound later', async () => {
  const state = vi.spyOn(BaseAudioContext.prototype, 'state', 'get').mockReturnValue('suspended');
  const dropped = vi.spyOn(AudioNode.prototype, 'disconnect');
  playSendTone();
  // Waits in real time for the timer of 500 ms that cuts off the held-back tone.
  await expect.poll(() => dropped.mock.calls.length).toBeGreaterThan(0);
  state.mockRestore();
});

test('silence does not delay the first tone after it', () => {
  setSoundsEnabled(false);
  playSendTone();
  expect(tones).not.toHaveBeenCalled();
  setSoundsEnabled(true);
  playSendTone();
  expect(tones).toHaveBeenCalledTimes(1);
});

test('a call rings on one schedule until it is stopped, whatever the sound setting', () => {
  setSoundsEnabled(false);
  startRingtone();
  startRingtone();
  vi.advanceTimersByTime(2200);
  // A second schedule from the repeated start would have doubled this count.
  expect(tones).toHaveBeenCalledTimes(4);
  stopRingtone();
  vi.advanceTimersByTime(10_000);
  expect(tones).toHaveBeenCalledTimes(4);
});

test('the best quality comes back in full after the power saver', () => {
  useThemeStore.setState({ glass: true, glassLevel: 'low' });
  applyLowPowerPreset();
  expect(useThemeStore.getState()).toMatchObject({ glass: false, aurora: false });
  applyFullEffectsPreset();
  expect(useThemeStore.getState()).toMatchObject({ glass: true, glassLevel: 'high', aurora: true });
});
