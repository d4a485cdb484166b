import { expect, test } from 'vitest';
import { previewWords } from './previewWords';

test.each([
  ['**bold**, _slanted_, ~~old~~ ==new== and `a * b * c`', 'bold, slanted, old new and a * b * c'],
  ['It was ||the **butler**|| and\n||nobody\nelse||.', 'It was [Spoiler] and\n[Spoiler].'],
  ['||all of it||', '[Spoiler]'],
  [`||${'long '.repeat(500)}|| after`, '[Spoiler] after'],
  [
    '# Trip\n\n> **see [the map](https://a.example/b)**\n- [x] tickets',
    'Trip\n\nsee the map\ntickets',
  ],
  ['| Day | Place |\n| --- | --- |\n| 1 | Yazd |', 'Day Place\n1 Yazd'],
  ['```js\nlet a = b || c || d;\n```', 'let a = b [Spoiler] d;'],
  [
    'first_file_name.txt, 2 * 3 * 4, a || b, -5 and #tag',
    'first_file_name.txt, 2 * 3 * 4, a || b, -5 and #tag',
  ],
  ['**', '**'],
  [`${'a'.repeat(299)}😀`, 'a'.repeat(299)],
])('the preview of %j', (text, expected) => {
  expect(previewWords(text)).toBe(expected);
});

test.each(['**a ', '||', '[a](', '> ', '_a ', '`', '| - '])(
  'a long text of %j does not hold the list up',
  (piece) => {
    const start = performance.now();
    previewWords(piece.repeat(20_000 / piece.length), 5000);
    expect(performance.now() - start).toBeLessThan(200);
  },
);
