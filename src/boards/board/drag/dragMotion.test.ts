/*
 * Checks the arithmetic of dragging with fixed numbers and a plain object as the element, so no
 * page is needed.
 */
import { expect, test } from 'vitest';
import { edgeSpeed, framesSince, previewPlace, SmoothScroll } from './dragMotion';

// The zone is 56 px deep: at 152 it is entered by 4, and 4 / 4 gives 1. At 80 the result of 19 is
// capped at 14.
test.for([
  [400, 0],
  [156, 0],
  [152, -1],
  [100, -14],
  [80, -14],
  [648, 1],
  [720, 14],
])('at %d between 100 and 700 the lists scroll by %d', ([point, speed]) => {
  expect(edgeSpeed(point as number, 100, 700)).toBeCloseTo(speed as number, 10);
});

test('a slow screen scrolls as far in a second as a fast one, and no further after a pause', () => {
  expect(framesSince(undefined, 5000)).toBe(1);
  expect(framesSince(100, 100 + 1000 / 120)).toBeCloseTo(0.5);
  expect(framesSince(100, 2000)).toBeCloseTo(1.92);
});

test('the preview stays within the window', () => {
  expect(previewPlace(5, 5, 390)).toEqual({ x: 8, y: 8 });
  expect(previewPlace(380, 300, 390)).toEqual({ x: 162, y: 224 });
});

// Ten steps of -0.25 make -2.5, of which -2 is scrolled and -0.5 kept.
test('steps below a pixel add up', () => {
  const element = { scrollLeft: 0, scrollTop: 0 } as Element;
  const scroll = new SmoothScroll();
  for (let frame = 0; frame < 10; frame += 1) scroll.by(element, -0.25, 0.625);
  expect(element).toEqual({ scrollLeft: -2, scrollTop: 6 });
});
