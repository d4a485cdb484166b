/*
 * Pins down which animations are accepted, which are refused and with what message, and that
 * unpacking stops at its limits. The cases lay a few changes over the small valid animation from
 * the shared test helpers. The builders here make compositions, copies and paths whose weight is
 * easy to work out by hand.
 */
import { expect, test } from 'vitest';
import { readTgsAnimation, validateLottieAnimation } from './lottieAnimation';
import { animation, packTgs, shapes, square } from './testAnimations';

const composition = (refId: string) => ({ ty: 0, refId, ks: {} });
const copies = (k: unknown) => ({ ty: 'rp', c: { k } });
const path = (points: number) => ({
  ty: 'sh',
  ks: { k: [{ t: 0, s: [{ v: Array(points).fill([0, 0]) }] }] },
});
/**
 * Level 0 draws one layer and each higher level uses the one below it ten times, so nested(9) lets
 * a single use of level 8 draw level 0 a hundred million times.
 */
const nested = (depth: number) =>
  Array.from({ length: depth }, (_, level) => ({
    id: `${level}`,
    layers: level === 0 ? [shapes(square)] : Array(10).fill(composition(`${level - 1}`)),
  }));

// The first row sits right on the limits: 1200 frames at 120 a second are exactly ten seconds. The
// detailed drawing weighs 1 for its layer, 500 for 5000 points and 125 for 501 shapes, 626 in all.
test.each([
  ['the largest that is allowed', { w: 1024, h: 1, fr: 120, op: 1200 }],
  ['an empty name of a file', { layers: [{ ty: 3, p: '', u: '' }] }],
  ['a composition that is used twice', { assets: nested(2), layers: [composition('1')] }],
  ['a drawing with much detail', { layers: [shapes(...Array(500).fill(square), path(5000))] }],
  ['some copies', { layers: [shapes(square, copies(40))] }],
])('%s may play', (_, changes) => {
  const document = animation(changes);
  expect(validateLottieAnimation(document)).toBe(document);
});

// At 30 frames a second, 301 frames last just over ten seconds, although the frame count alone
// would be allowed.
test.each([
  ['a list', [], 'Invalid animation'],
  ['a width in words', animation({ w: '100' }), 'Invalid animation dimensions'],
  ['too many frames', animation({ fr: 120, op: 1201 }), 'Animation exceeds supported limits'],
  ['no frames', animation({ op: 0 }), 'Animation exceeds supported limits'],
  ['more than ten seconds', animation({ op: 301 }), 'Animation exceeds supported limits'],
  ['60,000 values', animation({ extra: Array(60_000).fill(0) }), 'Animation is too complex'],
])('refuses %s', (_, document, message) => {
  expect(() => validateLottieAnimation(document)).toThrow(message);
});

// The name that is a list gets past walk, which looks for strings only, and is caught because the
// asset is not a composition.
test.each([
  ['an expression', { layers: [{ ty: 3, ks: { o: { k: 1, x: 'fetch("/")' } } }] }],
  ['a picture', { assets: [{ id: 'a', p: 'a.png', u: 'https://example.com/' }] }],
  ['a picture whose name is a list', { assets: [{ id: 'a', p: ['https://example.com/a.png'] }] }],
  ['a style sheet', { fonts: { list: [{ fPath: 'https://example.com/a.css', origin: 3 }] } }],
])('refuses what loads %s', (_, changes) => {
  expect(() => validateLottieAnimation(animation(changes))).toThrow('Only self-contained');
});

// The masks decide their row: without them, 999 uses of a one-layer composition weigh 999 × 2 =
// 1998, just within 2000. With 999 masks the inner layer weighs 250, and the sum is 999 × 251 =
// 250,749.
test.each([
  ['nested compositions', { assets: nested(9), layers: [composition('8')] }],
  [
    'a composition within itself',
    { assets: [{ id: 'a', layers: [composition('a')] }], layers: [composition('a')] },
  ],
  ['100,000,000 copies', { layers: [shapes(square, copies(1e8))] }],
  ['copies that grow', { layers: [shapes(square, copies([{ t: 0, s: [1], e: [1e8] }]))] }],
  [
    'an easing that swings far beyond',
    {
      layers: [shapes(square, copies([{ t: 0, s: [1], e: [2], o: { x: 0, y: 1e8 } }]))],
    },
  ],
  [
    'copies of copies',
    {
      layers: [shapes({ ty: 'gr', it: [square, copies(100)] }, copies(100))],
    },
  ],
  ['copies of a thousand shapes', { layers: [shapes(...Array(1000).fill(square), copies(300))] }],
  ['copies of a long path', { layers: [shapes(path(9000), copies(300))] }],
  [
    'a layer with many masks that is used again and again',
    {
      assets: [{ id: 'a', layers: [{ ty: 3, masksProperties: Array(999).fill({ pt: {} }) }] }],
      layers: Array(999).fill(composition('a')),
    },
  ],
  ['a star with 100,000,000 points', { layers: [shapes({ ty: 'sr', pt: { k: 1e8 } })] }],
  ['copies from a slot', { slots: { a: { p: { k: 1e8 } } } }],
  ['a very long text', { layers: [{ ty: 5, t: { d: { k: [{ s: { t: 'a'.repeat(3000) } }] } } }] }],
])('refuses what would freeze the page: %s', (_, changes) => {
  // The slot is refused as not self-contained and the others for their weight, so either message
  // will do.
  expect(() => validateLottieAnimation(animation(changes))).toThrow(/too complex|self-contained/);
});

test('a file is unpacked only as far as it may be', async () => {
  expect(await readTgsAnimation(await packTgs(animation()))).toEqual(animation());
  // Three million spaces pack into a small file that passes the first size check, so the limit has
  // to hold during unpacking as well.
  const bomb = await packTgs(`{"a":"${' '.repeat(3_000_000)}"}`);
  await expect(readTgsAnimation(bomb)).rejects.toThrow('Animation is too large');
  // One byte over the limit; the size is checked first, so it does not matter that this is no gzip
  // data.
  const large = new Blob([new Uint8Array(524_289)]);
  await expect(readTgsAnimation(large)).rejects.toThrow('TGS files must be 512 KB or smaller');
  await expect(readTgsAnimation(new Blob(['no gzip']))).rejects.toThrow();
});
