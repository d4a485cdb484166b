/*
 * Pins down the texts, initials, names and hues that people are shown, and where a menu opens
 * beside its trigger. Most cases are tables of input and expected result, chosen at the edges:
 * empty or invisible text, the last value before a unit changes, a trigger close to the border.
 */
import { expect, test } from 'vitest';
import { placeMenu } from '@/ui/overlays/menuPlacement';
import { displayNameOf, formatBytes, initials, nameHue } from './format';

// The unit is chosen before rounding: 1024 ** 2 - 1 is still below the MB step, so it rounds to
// 1024 KB. Above the last unit the number grows instead, as 1024 ** 5 shows.
test.each([
  [undefined, '0 B'],
  [-5, '0 B'],
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [1536, '1.5 KB'],
  [1_000_000, '977 KB'],
  [1024 ** 2 - 1, '1024 KB'],
  [150 * 1024 ** 2, '150 MB'],
  [1024 ** 3, '1.0 GB'],
  [1024 ** 5, '1024 TB'],
])('%s bytes are %s', (count, text) => {
  expect(formatBytes(count)).toBe(text);
});

test.each([
  ['ada lovelace byron', 'AB'],
  ['Sara  Karimi', 'SK'],
  ['ali', 'AL'],
  ['سارا کریمی', 'س'],
  ['کسری', 'ک'],
  ['   ', '?'],
  ['🦊 Fox', '🦊F'],
])('the initials of "%s" are %s', (name, letters) => {
  expect(initials(name)).toBe(letters);
});

// The second name has no visible character at all, so the username takes its place. The third
// keeps its joiners, which Persian spelling and joined emoji need.
test.each([
  ['Sara\u2069\u202enimda', 'Saranimda'],
  ['\u3164\u200b \u2800', 'sara'],
  ['خانه\u200cدار 👩\u200d🚀', 'خانه\u200cدار 👩\u200d🚀'],
])('somebody who calls themselves "%s" is shown as %s', (displayName, shown) => {
  expect(displayNameOf({ displayName, username: 'sara' })).toBe(shown);
});

test('a name has the same colour on every device', () => {
  expect(['', 'Mina', 'مینا', 'a rather long name of a group'].map(nameHue)).toEqual([
    0, 359, 256, 239,
  ]);
});

const viewport = { left: 0, top: 0, width: 400, height: 800 };
const button = (left: number, top: number) => ({ left, top, right: left + 40, bottom: top + 40 });

// In the first case the right edges meet at 340, and 340 - 210 is 130. Near the border 8 pixels
// stay free: 400 - 210 - 8 is 182.
test.each([
  ['below its trigger, right edges meeting', button(300, 100), true, { left: 130, top: 146 }],
  ['left edges meeting', button(20, 100), false, { left: 20, top: 146 }],
  ['above it where there is more room', button(300, 700), true, { left: 130, top: 394 }],
  ['inside the viewport', button(380, 100), false, { left: 182, top: 146 }],
  ['inside the viewport, also at its start', button(0, 100), true, { left: 8, top: 146 }],
])('a menu opens %s', (_, trigger, alignRight, expected) => {
  const menu = { width: 210, height: 300 };
  expect(placeMenu({ trigger, menu, viewport, alignRight })).toMatchObject(expected);
});

test('a menu larger than the visible area over a keyboard scrolls inside it', () => {
  const visible = { ...viewport, top: 50, height: 300 };
  const menu = { width: 900, height: 700 };
  expect(
    placeMenu({ trigger: button(300, 100), menu, viewport: visible, alignRight: true }),
  ).toEqual({ left: 8, top: 58, maxHeight: 284, opensUpwards: false });
});
