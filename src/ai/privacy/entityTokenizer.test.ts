import { expect, test } from 'vitest';
import { createEntityTokenizer } from './entityTokenizer';

const short = (text: string) => text.replace(/\[ENTITY_0x[0-9a-f]{32}\]/g, '#');

test.for([
  ['Leila Azad pays $1,200 for AB-12 at 9:30', '# pays # for # at #:#'],
  ['Mina writes to Omid', 'Mina writes to Omid'],
  ['با دکتر لیلا آزاد فردا قرار دارم', 'با # فردا قرار دارم'],
  ['قیمت ۲۰۰ تومان است', 'قیمت # است'],
  ['Write to mina@trail.example or +98 912 123 4567', 'Write to # or #'],
  ['password: hunter2 is mine', '[SECRET] is mine'],
  ['Due 2025-06-25T06:30:00.000Z, not 25/6', 'Due 2025-06-25T06:30:00.000Z, not #/#'],
  [
    'See /chat/boards/3f0b1c12-3456-4890-aabb-112233445566 and [source: /chat/4?message=12345678]',
    'See /chat/boards/3f0b1c12-3456-4890-aabb-112233445566 and [source: /chat/4?message=12345678]',
  ],
  [
    'https://shop.example/chat/09121234567 or /chat/boards/9121234567',
    'https://shop.example/chat/# or /chat/boards/#',
  ],
  ['-----BEGIN PRIVATE KEY----- MIIEvQ', '[SECRET]'],
  ['  سلام ', 'سلام'],
] as const)('“%s” leaves the device as “%s”', ([text, masked]) => {
  expect(short(createEntityTokenizer().tokenize(text))).toBe(masked);
});

test('known names are found however they are typed, the longer ones first', () => {
  const { tokenize, restore } = createEntityTokenizer(['ada', 'ada_b', 'علی‌رضا', 'room ۵', 'x']);
  const text = 'ada_b and ada ask علیرضا and علی‌رضا about room ５ x';
  const masked = tokenize(text);
  expect(short(masked)).toBe('# and # ask # and # about # x');
  expect(restore(masked)).toBe('ada_b and ada ask علیرضا and علی‌رضا about room 5 x');
});

test('a name may hold any sign', () => {
  const names = ['jean-luc', 'a/b', '^_^ (team) [1]', '{x}|$5.*+?\\'];
  expect(short(createEntityTokenizer(names).tokenize(names.join(' and ')))).toBe(
    '# and # and # and #',
  );
});

test('names of hex letters leave the tokens before them whole', () => {
  const names = ['Leila Azad', ...'abcdef'].flatMap((name) => [name, `${name}${name}`]);
  const { tokenize, restore } = createEntityTokenizer([...names, '00', '11', 'EN']);
  const text = 'Leila Azad, Mina Omidi and AB-12 pay 500 to aa, bb and cc';
  const masked = tokenize(text);
  expect(restore(masked)).toBe(text);
  expect(tokenize(masked)).toBe(masked);
});

test('a context keeps its keys and numbers, and what the app itself has written', () => {
  const tokenizer = createEntityTokenizer(['Mina']);
  const context = { Mina: 12, hint: 'Mina 3', notes: [{ text: 'Mina', isDone: true, at: null }] };
  const own = new Set(['hint']);
  const masked = JSON.parse(tokenizer.tokenizeContext(JSON.stringify(context), own));
  expect(masked).toEqual({
    ...context,
    notes: [{ ...context.notes[0], text: expect.any(String) }],
  });
  expect(short(masked.notes[0].text)).toBe('#');
});

test('only the tokenizer that made a token knows it, until it is cleared', () => {
  const [one, other] = [createEntityTokenizer(['Mina']), createEntityTokenizer(['Mina'])];
  const masked = one.tokenize('Mina');
  expect(other.restore(masked)).toBe(masked);
  expect(one.restore(masked.toUpperCase())).toBe(masked.toUpperCase());
  expect(one.restore(masked)).toBe('Mina');
  one.clear();
  expect(one.restore(masked)).toBe(masked);
});
