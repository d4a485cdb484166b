/*
 * Checks previewWords in three ways: the wording left for each kind of mark, the cut at the length
 * asked for, and the time that long runs of openings take.
 */
import { expect, test } from 'vitest';
import { quickest } from '@/testing/quickest';
import { previewWords } from './previewWords';

// The expected text stands first because the title prints it. The spoiler of 2500 characters has
// to be covered before the text is cut at 600, or the word after it would be lost.
test.each([
  ['bold, slanted, old new and a * b * c', '**bold**, _slanted_, ~~old~~ ==new== and `a * b * c`'],
  ['It was [Spoiler] and\n[Spoiler].', 'It was ||the **butler**|| and\n||nobody\nelse||.'],
  ['[Spoiler]', '||all of it||'],
  ['[Spoiler] after', `||${'long '.repeat(500)}|| after`],
  [
    'Trip\n\nsee the map\ntickets',
    '# Trip\n\n> **see [the map](https://a.example/b)**\n- [x] tickets',
  ],
  ['Day Place\n1 Yazd', '| Day | Place |\n| --- | --- |\n| 1 | Yazd |'],
  ['let a = b [Spoiler] d;', '```js\nlet a = b || c || d;\n```'],
  ['first_file_name.txt, 2 * 3, a || b, -5', 'first_file_name.txt, 2 * 3, a || b, -5'],
  ['2*3*4=24 or *720*2*1#', '2*3*4=24 or *720*2*1#'],
  ['Mercury', '[Mercury](https://a.example/Mercury_(planet))'],
  ['📍 Location', '📍 موقعیت من\nhttps://www.google.com/maps?q=35.700000,51.400000'],
  ['📍 Live location', '📍 Live location\nhttps://www.google.com/maps?q=35.700000,51.400000'],
  ['**', '**'],
  ['¯\\_(ツ)_/¯ so', '¯\\_(ツ)_/¯ _so_'],
  ['by @Kitchen Notes, 2 *new*', '*by \\@Kitchen Notes*, 2 \\*new\\*'],
  ['deep', `${'> '.repeat(400)}deep`],
])('a preview reads %j', (expected, text) => {
  expect(previewWords(text)).toBe(expected);
});

// The emoji takes two code units, so a plain cut at 3 would leave half of it.
test('a preview ends with a whole character', () => {
  expect(previewWords('ab😀', 3)).toBe('ab');
});

test.each(['**a ', '||', '[a](', '[a](b(c)', '> ', '_a ', '`', '| - '])(
  'a long text of %j does not hold the list up',
  (piece) => {
    const text = piece.repeat(20_000 / piece.length);
    // With 5000 asked for, up to 10,000 characters reach the patterns for marks; the default
    // length would let through only 600.
    expect(quickest(() => previewWords(text, 5000))).toBeLessThan(200);
  },
);
