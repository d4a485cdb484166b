import { expect, test } from 'vitest';
import { quickest } from '@/testing/quickest';
import { redactAiPayload, redactForAi } from './redaction';

/**
 * A private key goes with all its lines, while a public one of the same form stays.
 */
const armour = (label: string, end = label) =>
  `-----BEGIN ${label}-----\nabc\n-----END ${end}-----`;

// Two rows show how accounts are told from words. "LH4567 leaves at nine" begins like one, but up
// to its last digit it has 4 signs where 13 are needed. After "AB12 first then pay to" is turned
// down for the same reason, the search goes on one place further, or it would skip the real
// account behind it.
test.each([
  ['Thanks!!', ''],
  ['سلام ؟', ''],
  ['hello Ada', 'hello Ada'],
  ['+44 (20) 7946-0958 at 12:30', '[NUMBER] at 12:30'],
  ['2024-01-15', '[NUMBER]'],
  ['020–7946–0958', '[NUMBER]'],
  ['۰۹۱۲\u200c۱۲۳\u200c۴۵۶۷', '[NUMBER]'],
  ['۱۲۳۴۵۶۷۸ و ۱۲۳', '[NUMBER] و 123'],
  ['Password: hunter2, then', '[SECRET], then'],
  ['Authorization: Bearer abc.def now', 'Authorization: [SECRET] now'],
  ['api-key=abc access_token : x', '[SECRET] [SECRET]'],
  [
    `a ${armour('EC PRIVATE KEY')} b ${armour('PUBLIC KEY')}`,
    `a [SECRET] b ${armour('PUBLIC KEY')}`,
  ],
  [`ghp_${'a1'.repeat(9)} sk-${'b2'.repeat(9)}`, '[SECRET] [SECRET]'],
  ['eyJhbGciOi.eyJzdWIi.c2ln', '[SECRET]'],
  ['write to a.b+c@mail.example.org today', 'write to [EMAIL] today'],
  ['رمز عبور: golabi7 را بزن', '[SECRET] را بزن'],
  ['رمز\u200cعبور=۱۲۳، چراغ قرمز: بایست', '[SECRET] چراغ قرمز: بایست'],
  ['رمز وای\u200cفای خونه: golabi7، پسوردم: ۴۸۲۱', '[SECRET] [SECRET]'],
  ['رمز موفقیت: تلاش', 'رمز موفقیت: تلاش'],
  [
    'My password is hunter2. The password’s “sun shine”',
    'My password is [SECRET]. The password’s [SECRET]',
  ],
  [
    'wifi password golabi7, PIN for the back gate is 4821',
    'wifi password [SECRET], PIN for the back gate is [SECRET]',
  ],
  ['PIN code 4821. The password is: hunter2', 'PIN code [SECRET]. The password is: [SECRET]'],
  [
    'My password is wrong, the PIN is 4 digits long, pineapple2go',
    'My password is wrong, the PIN is 4 digits long, pineapple2go',
  ],
  [
    'رمزم ۱۲۳۴ است، پسورد وای\u200cفای خونه golabi7',
    'رمزم [SECRET] است، پسورد وای\u200cفای خونه [SECRET]',
  ],
  [
    'رمز ارز در سال ۲۰۲۵، رمز موفقیت در سال ۱۴۰۵، رمزم یادم رفت',
    'رمز ارز در سال 2025، رمز موفقیت در سال 1405، رمزم یادم رفت',
  ],
  [
    'رمز در پارکینگ ۴۸۲۱ است، رمز موفقیت در ۱۴۰۵',
    'رمز در پارکینگ [SECRET] است، رمز موفقیت در 1405',
  ],
  ['۶۰۳۷/۹۹۱۱/۱۲۳۴/۵۶۷۸ cvv2: ۴۵۶', '[NUMBER] [SECRET]'],
  ['Pay DE89 3704 0044 0532 0130 00, please', 'Pay [ACCOUNT], please'],
  ['GB33BUKB20201555555555 is his', '[ACCOUNT] is his'],
  ['MT84MALT011000012345MTLCAST001S', '[ACCOUNT]'],
  [
    'Our flight LH4567 leaves at nine from terminal two',
    'Our flight LH4567 leaves at nine from terminal two',
  ],
  [
    'Gate AB12 first then pay to IR820540102680020817909002',
    'Gate AB12 first then pay to [ACCOUNT]',
  ],
])('AI reads %j as %j', (text, expected) => {
  // Digits that stay come out as ASCII too, so ۱۲۳ is expected as 123.
  expect(redactForAi(text)).toBe(expected);
});

test('a request loses names and secrets, and keeps its form', () => {
  // The key decides, not the look of a value: the same address is redacted under text and kept
  // under url. Entries of a list count under the key of the list, and numbers and null pass
  // unchanged.
  const request = {
    senderName: 'Ada',
    count: 12345678,
    messages: [{ text: 'a@b.example', senderName: 'Bea', url: 'a@b.example' }],
    text: ['a@b.example', null],
  };
  expect(redactAiPayload(request)).toEqual({
    senderName: '[PARTICIPANT]',
    count: 12345678,
    messages: [{ text: '[EMAIL]', senderName: '[PARTICIPANT]', url: 'a@b.example' }],
    text: ['[EMAIL]', null],
  });
});

// Each piece begins a find, or part of one, that never completes. A pattern that reads on to the
// end from every such beginning would take time that grows with the square of the length.
test.each(['password ', 'رمز ', 'رمز\u200c', 'a1 ', '1', ' ', '"', 'پسورد a'])(
  'a long text of %j is read at once',
  (piece) => {
    const text = `${piece.repeat(20_000)}x`;
    expect(quickest(() => redactForAi(text))).toBeLessThan(300);
  },
);
