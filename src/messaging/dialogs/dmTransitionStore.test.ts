/*
 * Counts store changes against real animation frames: moves of one drag are gathered into a single
 * change, and a frame still waiting must not overwrite what ended the drag.
 */
import { expect, test } from 'vitest';
import { useDmTransitionStore } from './dmTransitionStore';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

test('a drag changes the store once a frame, and what ends it has the last word', async () => {
  const { setDrag, setExiting, reset } = useDmTransitionStore.getState();
  const changes: number[] = [];
  const stop = useDmTransitionStore.subscribe(({ backX }) => changes.push(backX));
  for (let x = 1; x <= 5; x += 1) setDrag(x, x / 10, true);
  expect(changes).toEqual([]);
  await nextFrame();
  expect(changes).toEqual([5]);

  const endings: [() => void, object][] = [
    [() => setDrag(80, 1, false), { backX: 80, backProgress: 1, isDragging: false }],
    [() => setExiting(true), { backX: 80, isExiting: true }],
    [reset, { backX: 0, backProgress: 0, isDragging: false, isExiting: false }],
  ];
  for (const [end, state] of endings) {
    // Leaves a frame waiting with backX 6. An ending that did not cancel it would show 6 after the
    // next frame, not 80 or 0.
    setDrag(6, 0.6, true);
    end();
    await nextFrame();
    expect(useDmTransitionStore.getState()).toMatchObject(state);
  }
  stop();
});
