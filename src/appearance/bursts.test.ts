/*
 * Checks how many pieces each burst puts on the page, when its layer goes away again, and that
 * nothing is added while motion is off. Layers are the children of the body beyond those counted
 * beforehand, in the order of the calls.
 */
import { expect, test, vi } from 'vitest';
import { confettiBurst, emojiBurst } from './bursts';
import { usePerfStore } from './perfStore';

test.each([
  [600, 50],
  [2000, 90],
])(
  'in a window of %i pixels %i pieces fall, and each effect cleans up after itself',
  (width, pieces) => {
    vi.useFakeTimers();
    vi.stubGlobal('innerWidth', width);
    const before = document.body.childElementCount;
    const layers = () => [...document.body.children].slice(before);
    confettiBurst();
    emojiBurst(10, 20, '🎉');
    // 600 / 12 gives 50 pieces; 2000 / 12 would give 166 and is capped at 90.
    expect(layers().map((layer) => layer.childElementCount)).toEqual([pieces, 10]);
    vi.advanceTimersByTime(1100);
    expect(layers()).toHaveLength(1);
    // 1100 + 2800 ms is the 3900 ms that the confetti layer lives.
    vi.advanceTimersByTime(2800);
    expect(layers()).toEqual([]);
    vi.unstubAllGlobals();
    vi.useRealTimers();
  },
);

test('nothing flies where motion is switched off', () => {
  const before = document.body.childElementCount;
  usePerfStore.getState().setMotion(false);
  confettiBurst();
  emojiBurst(10, 20, '🎉');
  expect(document.body.childElementCount).toBe(before);
  usePerfStore.getState().setMotion(true);
});
