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

test('what was hidden comes back as it was written, each thing in its own place', () => {
  const { tokenize, restore } = createEntityTokenizer();
  const text = 'نسخه۲ ساعت ۹: از ۰۹۱۲۱۲۳۴۵۶۷ به +1 415 555 2671 یا a@b.example، ۲۰۰ تومان';
  const masked = tokenize(text);
  expect(short(masked)).toBe('نسخه# ساعت #: از # به # یا #، #');
  expect(restore(masked)).toBe(text);
  const turned = masked.split(' یا ').toReversed().join(' یا ');
  expect(restore(turned)).toBe(text.split(' یا ').toReversed().join(' یا '));
});

test('a person has one token for each part of the name, however it is typed', () => {
  const { tokenize, restore } = createEntityTokenizer({ people: ['Tom Berg', 'سارا احمدی'] });
  const [tom, berg] = tokenize('Tom Berg').split(' ');
  expect(tokenize('TOM and berg')).toBe(`${tom} and ${berg}`);
  expect(tokenize('سارا احمدي')).toBe(tokenize('سارا احمدی'));
  expect(restore(tokenize('What did tom and سارا decide?'))).toBe('What did Tom and سارا decide?');
  const careless = createEntityTokenizer({ people: ['ali'] });
  expect(careless.restore(careless.tokenize('call Ali, not ALI'))).toBe('call Ali, not Ali');
});

test('names of hex letters leave the tokens before them whole', () => {
  const names = ['Leila Azad', ...'abcdef'].flatMap((name) => [name, `${name}${name}`]);
  const { tokenize, restore } = createEntityTokenizer({
    titles: [...names, '00', '11', 'EN'],
  });
  const text = 'Leila Azad, Mina Omidi and AB-12 pay 500 to aa, bb and cc';
  const masked = tokenize(text);
  expect(restore(masked)).toBe(text);
  expect(tokenize(masked)).toBe(masked);
});

test('a context keeps its keys and numbers, and what the app itself has written', () => {
  const tokenizer = createEntityTokenizer({ people: ['Mina'] });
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
  const [one, other] = [
    createEntityTokenizer({ people: ['Mina'] }),
    createEntityTokenizer({ people: ['Mina'] }),
  ];
  const masked = one.tokenize('Mina');
  expect(other.restore(masked)).toBe(masked);
  expect(one.restore(masked.toUpperCase())).toBe(masked.toUpperCase());
  expect(one.restore(masked)).toBe('Mina');
  one.clear();
  expect(one.restore(masked)).toBe(masked);
});
