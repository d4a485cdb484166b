/*
 * Checks the arithmetic that places a panel beside a pressed message, with plain numbers and no
 * page. The first table fixes single positions; the second feeds the height from roomBeside into
 * placePanel and checks that the message stays uncovered.
 */
import { expect, test } from 'vitest';
import { placePanel, roomBeside } from './panelPlacement';

const phone = { left: 0, top: 0, width: 390, height: 800 };
const panel = { width: 300, height: 400 };

// Only the fields named in a row are compared. Near the foot, 795 + 10 + 400 passes the limit of
// 788, so the panel goes above: 795 - 400 - 10 = 385, and 60 less for a message of that height.
test.each([
  ['below the point', { x: 195, y: 100 }, phone, { left: 45, top: 110, width: 300 }],
  ['above it, near the foot', { x: 195, y: 795 }, phone, { left: 45, top: 385 }],
  ['above the message', { x: 195, y: 795, height: 60 }, phone, { left: 45, top: 325 }],
  ['inside both edges', { x: 2, y: 100 }, phone, { left: 12 }],
  [
    'over an open keyboard',
    { x: 195, y: 300 },
    { ...phone, height: 420 },
    { top: 12, maxHeight: 396 },
  ],
  ['on the narrowest screen', { x: 10, y: 10 }, { ...phone, width: 280 }, { left: 12, width: 256 }],
])('the panel of a message stands %s', (_, point, viewport, placement) => {
  expect(placePanel(point, panel, viewport)).toMatchObject(placement);
});

test.each([
  ['below', { x: 195, y: 250, height: 60 }],
  ['above', { x: 195, y: 610, height: 60 }],
])('a panel that fits on neither side leaves its message in view: %s', (_, point) => {
  const height = roomBeside(point, phone);
  const { top } = placePanel(point, { width: 300, height }, phone);
  // Both points leave 550 on the larger side, and 550 - 10 - 12 = 528.
  expect(height).toBeLessThan(600);
  expect(top >= point.y || top + height <= point.y - point.height).toBe(true);
});
