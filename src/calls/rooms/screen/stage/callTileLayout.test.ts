/*
 * Pins down the pure layout functions with plain objects, without rendering anything. The tables
 * cover the limits between page sizes and the choice of grid shape; the other tests follow how
 * places and the large picture pass from one person to the next.
 */
import { expect, test } from 'vitest';
import { bestGridShape, orderTiles, pickSpotlight, tilesPerPage } from './callTileLayout';

const person = (identity: string, joinedAt: number, more = {}) => ({
  identity,
  joinedAt,
  isLocal: identity === 'me',
  camOn: false,
  screenOn: false,
  handRaised: false,
  isSpeaking: false,
  ...more,
});

// An open panel takes 340 off the width: 860 leaves 520 and gets nine tiles, while 859 leaves 519
// and, being under 700 high, gets four.
test.each([
  [1399, 800, false, 16],
  [1400, 800, false, 25],
  [860, 650, true, 9],
  [859, 650, true, 4],
  [400, 700, false, 6],
])('a stage of %i × %i with a panel: %s holds %i', (width, height, isPanelOpen, expected) => {
  expect(tilesPerPage({ width, height }, isPanelOpen)).toBe(expected);
});

// In the last row a width of 0 makes each score NaN, which beats nothing, so the starting shape of
// one column stays.
test.each([
  [0, 1256, 696, 1, 1],
  [2, 1256, 696, 2, 1],
  [5, 1256, 696, 3, 2],
  [2, 1000, 744, 1, 2],
  [4, 366, 776, 1, 4],
  [25, 366, 776, 3, 9],
  [3, 0, 500, 1, 3],
])('%i tiles in %i × %i stand in %i × %i', (count, width, height, cols, rows) => {
  expect(bestGridShape(count, { width, height })).toEqual({ cols, rows });
});

test('Whoever matters takes the least important place of the first page, and keeps it', () => {
  const people = [
    person('me', 1, { camOn: true }),
    person('b', 2, { camOn: true }),
    person('c', 3),
    person('d', 4),
    person('e', 5),
    person('f', 6, { isSpeaking: true }),
  ];
  // The page starts as me, b, c, d, with scores to keep of 60, 10, 0 and 0. The speaker f has 100
  // and takes the last of the lowest places, so d goes to where f was.
  const first = orderTiles([], people, 4, null);
  expect(first).toEqual(['me', 'b', 'c', 'f', 'e', 'd']);
  const later = people.map((one) => ({
    ...one,
    isSpeaking: false,
    handRaised: one.identity === 'e',
  }));
  expect(orderTiles(first, later, 4, null)).toEqual(['me', 'b', 'c', 'e', 'f', 'd']);
});

test('A speaker displaces the own silent tile, but nobody who is as important', () => {
  const me = person('me', 1, { camOn: true });
  const speaker = person('b', 2, { isSpeaking: true });
  expect(orderTiles([], [me, speaker], 1, null)).toEqual(['b', 'me']);
  // A raised hand lifts the own tile from 60 to 260, above the speaker's 100.
  expect(orderTiles([], [{ ...me, handRaised: true }, speaker], 1, null)).toEqual(['me', 'b']);
  expect(orderTiles([], [me, { ...speaker, handRaised: true }], 1, 'me')).toEqual(['me', 'b']);
});

test('The large picture goes to what is shown, then to others who speak, and never to oneself for speaking', () => {
  const me = person('me', 1);
  const [b, c] = [person('b', 2), person('c', 3)];
  expect(pickSpotlight([], null, null, null)).toBeNull();
  expect(pickSpotlight([me], null, 'me', null)).toBe('me');
  expect(pickSpotlight([me, b, c], 'c', 'b', null)).toBe('c');
  expect(pickSpotlight([{ ...me, screenOn: true }, b], null, 'b', null)).toBe('me');
  expect(
    pickSpotlight([{ ...me, screenOn: true }, b, { ...c, screenOn: true }], null, 'b', null),
  ).toBe('c');
  // One's own speaking is passed over, so the previous choice stays.
  expect(pickSpotlight([me, b, c], null, 'me', 'c')).toBe('c');
  expect(pickSpotlight([me, b, c], null, null, 'gone')).toBe('b');
});
