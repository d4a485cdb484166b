/*
 * Checks the round trip of a person's own words: `hide` puts marks for names and private details,
 * and `restore` turns an answer back into what was written. Marks and number forms live in one
 * `createOwnWords` call, so both functions must come from the same call, and `hide` has to run
 * first. The last part checks `lostDetails`, which compares a draft with its answer without any
 * marks.
 */
import { expect, test } from 'vitest';
import { redactForAi } from '@/ai/redaction';
import { createNameFinder } from './knownNames';
import { createOwnWords, lostDetails } from './ownWords';

const findNames = createNameFinder({
  people: ['Tom Berg', 'سارا احمدی', 'آرش', 'May'],
  titles: ['Blue Pearl'],
});

// The number is how many marks the text gets, counting repeats: "Tom" stands twice in the third
// row and counts twice. The last row has none, but its Persian digits still become ASCII and must
// come back, while the address is matched in one piece and keeps its own 3.
test.for([
  ['Call +1 415 555 2671 or 020 7946 0958, or write to tom@mail.example', 3],
  ['رمز عبور: golabi7 است، ساعت ۹ و ۳۰ دقیقه به ۰۹۱۲۱۲۳۴۵۶۷ زنگ بزن', 2],
  ['Tom tells سارا, Ms. Berg and Tom of the Blue Pearl in May; it may rain', 6],
  ['سارا‌جان، به ارش بگو ساعت ۹ بیاید', 2],
  ['Come to 12 Baker Street, flat 3, in May', 2],
  ['آدرس: تهران، خیابان ولیعصر، کوچه بهار، پلاک ۱۲، واحد ۳', 1],
  ['My password is hunter2, and رمزم ۱۲۳۴ است', 2],
  ['We sail on the blue pearl', 1],
  ['Take 1½ cups for 25 m²', 0],
  ['۱. نان\n۲. ۳ لیتر شیر\n3. https://shop.example/3', 0],
] as const)('“%s” comes back as it was written', ([text, hidden]) => {
  const { hide, restore } = createOwnWords(findNames);
  const sent = hide(text);
  const plain = sent.replace(/\[ENTITY_\w+\]/g, '#');
  expect(plain).not.toMatch(
    /[۰-۹]|415|[Tt]om|golabi|hunter|1234|Baker|ولیعصر|سارا|ارش|Berg|Pearl|May/,
  );
  // Splitting at n marks gives n + 1 pieces, so a row without any expects 1.
  expect(plain.split('#')).toHaveLength(hidden + 1);
  // On its way out a request is redacted once more.
  expect(restore(redactForAi(sent))).toBe(text);
});

test('of an answer that grows, nobody sees half a mark', () => {
  const text = 'Call Tom at +1 415 555 2671, or write to tom@mail.example: tomorrow';
  const { hide, restore } = createOwnWords(findNames);
  const sent = hide(text);
  // Each length is a moment of a streamed answer. A cut such as "Call [ENTITY_0x3f" must show
  // "Call ", since what is shown may only grow.
  for (let length = 0; length <= sent.length; length += 1) {
    expect(text.startsWith(restore(sent.slice(0, length)))).toBe(true);
  }
});

test('numbers that change places are still those that they were', () => {
  const { hide, restore } = createOwnWords(findNames);
  const [home = '', work = ''] = hide('+1 415 555 2671, +1 415 555 9000').split(', ');
  expect(restore(`At work ${work}, at home ${home}`)).toBe(
    'At work +1 415 555 9000, at home +1 415 555 2671',
  );
  // Without its last two digits the mark has 30 instead of 32, so it matches no known text and
  // becomes "…" rather than a wrong number.
  expect(restore(`At ${home.slice(0, -3)}]`)).toBe('At …');
});

test('a name that was typed in haste comes back as it is known', () => {
  const { hide, restore } = createOwnWords(findNames);
  const sent = hide('tell tom that TOM is late');
  // The \1 demands the same mark twice: the form chosen for the first "tom" is kept for "TOM".
  expect(sent).toMatch(/^tell (\[ENTITY_\w+\]) that \1 is late$/);
  expect(restore(sent)).toBe('tell Tom that Tom is late');
});

// Losses keep the order and spelling of the draft, and a name is listed once: "Tom" and a later
// "tom" give only "Tom".
test.for([
  ['Write to tom@mail.example or call ۰۹۱۲۱۲۳۴۵۶۷ at 9', 'Call ۰۹۱۲۱۲۳۴۵۶۷.', ['tom@mail.example']],
  ['Write to a@b.example or call ۰۹۱۲۱۲۳۴۵۶۷', 'Call.', ['a@b.example', '۰۹۱۲۱۲۳۴۵۶۷']],
  ['Write to a@b.example or call ۰۹۱۲۱۲۳۴۵۶۷', 'Call ۰۹۱۲۱۲۳۴۵۶۷ or write to a@b.example', []],
  ['Call 0912 345 6789 and tell Tom, and سارا, and tom', 'Tell سارا.', ['0912 345 6789', 'Tom']],
  ['May I tell tom?', 'Can I tell Tom?', []],
] as const)('of “%s”, “%s” leaves out %s', ([draft, answer, lost]) => {
  expect(lostDetails(draft, answer, findNames)).toEqual(lost);
});

test('numbers are Persian among Persian words alone', () => {
  const { hide, restore } = createOwnWords(findNames);
  hide('At 2');
  const sent = hide('ساعت ۲ و ۳۰ دقیقه با Tom، ۵');
  expect(restore(sent)).toBe('ساعت ۲ و ۳۰ دقیقه با Tom، ۵');
  // The 2 was stored as «۲», but the nearest letters of its line decide: "new" keeps it ASCII,
  // «پیام» makes it Persian. The lone 5 has no letters beside it and takes its stored form.
  expect(restore('2 new messages\nAt 2:30 pm\n2 پیام تازه\n5')).toBe(
    '2 new messages\nAt 2:30 pm\n۲ پیام تازه\n۵',
  );
});
