import { expect, test } from 'vitest';
import { quickest } from '@/testing/quickest';
import { meaningfulTrainingText } from './meaningfulTrainingText';
import { drawPseudonymKey, pseudonymizeNames } from './pseudonymizeNames';
import { cutTrainingText, scrubTrainingText, trainingSourceLimit } from './scrubTrainingText';

const jwt = `eyJ${'a1-'.repeat(5)}.${'b2_'.repeat(5)}.c3`;
const block = (body: string) => `-----BEGIN EC PRIVATE KEY-----\n${body}`;

const scrubbed: [string, string][] = [
  [`a ${block('MIg\nAB')}\n-----END EC PRIVATE KEY----- b`, 'a [PRIVATE_KEY] b'],
  [`a ${block('MIg\nAB')}`, 'a [PRIVATE_KEY]'],
  ['Postgresql://ada:pw@host/db now', '[CONNECTION] now'],
  ['bearer abc.def; rest', 'Bearer [SECRET]; rest'],
  [`see ${jwt}!`, 'see [SECRET]!'],
  ['my password = "two words" ok', 'my [SECRET] ok'],
  ['accessToken: x9, next', 'access[SECRET], next'],
  ['رمز عبور: گل۱۲ است', '[SECRET] است'],
  [`key sk-${'a1'.repeat(8)} here`, 'key [SECRET] here'],
  ['to ada.l+x@mail.example.org.', 'to [EMAIL].'],
  ['a@b.com_x@c.de', '[EMAIL][EMAIL]'],
  ['علی@example.com', 'علی@example.com'],
  ['IR12 3456-7890 1234 5678 9012 34', '[BANK_ACCOUNT]'],
  ['۰۹۱۲ ۳۴۵ ۶۷۸۹', '[PHONE]'],
  ['+98 912 345 6789', '+[IDENTIFIER]'],
  ['4111 1111 1111 1111 is it', '[IDENTIFIER]is it'],
  ['1'.repeat(20), '1'.repeat(20)],
  ['خانم رضایی آمد. دکتر  احمدی', '[PERSON]. [PERSON]'],
  ['Dr. Ada Lovelace and mr Smith', '[PERSON] and mr Smith'],
  ['password: [SECRET] [ENTITY_0123456789ABCDEF01234567]', ''],
];

test.each(scrubbed)('%s leaves as %s', (text, expected) => {
  const result = scrubTrainingText(text);
  expect(result).toBe(expected || text);
  expect(scrubTrainingText(result)).toBe(result);
});

test('names get tags that stay the same, and that no other name takes apart', async () => {
  const key = await drawPseudonymKey();
  const names = ['Ada', ' Ada Lovelace ', 'E', '', 'IT', 'Ada'];
  const hide = (text: string) => pseudonymizeNames(text, names, key);
  const tag = '\\[ENTITY_[0-9A-F]{24}\\]';
  const text = await hide('Ada Lovelace of IT knows Ada');
  expect(text).toMatch(new RegExp(`^${tag} of ${tag} knows ${tag}$`));
  const [full, , first] = text.match(new RegExp(tag, 'g')) ?? [];
  expect(first).not.toBe(full);
  expect(await hide('Ada?')).toBe(`${first}?`);
  expect(await pseudonymizeNames('Ada', names, await drawPseudonymKey())).not.toBe(first);
});

test('a listed name inside of a secret does not leave the rest of it', async () => {
  const key = await drawPseudonymKey();
  const names = ['IT', 'ada', '11', 'Plan 0123456789'];
  const secrets: [string, string][] = [
    [block('MIITx9/a\nkITq\n-----END EC PRIVATE KEY-----'), '[PRIVATE_KEY]'],
    ['password: xxITyy', '[SECRET]'],
    ['mysql://ada:open@host', '[CONNECTION]'],
    ['r.smith@ada.example', '[EMAIL]'],
    ['4111 1111 1111 1234', '[IDENTIFIER]'],
  ];
  for (const [text, expected] of secrets) {
    expect(await pseudonymizeNames(text, names, key)).toBe(expected);
  }
  expect(await pseudonymizeNames('Plan 0123456789', names, key)).toMatch(/^\[ENTITY_\w+\]$/);
});

test('a long text is cut before a tag or a letter that would not be whole', () => {
  const tag = `[ENTITY_${'A1'.repeat(12)}]`;
  const filled = (length: number, end: string) => `${'x'.repeat(length)}${end}`;
  const cases: [string, number[]][] = [
    [filled(8000, ''), [3980, 3980, 40]],
    [filled(3970, `${tag}y`), [3970, 34]],
    [filled(3980 - tag.length, `${tag}y`), [3980, 1]],
    [filled(3979, '😀y'), [3979, 3]],
    [filled(3979, 'e\u0301y'), [3979, 3]],
    [filled(3980, ''), [3980]],
    ['', []],
  ];
  for (const [text, lengths] of cases) {
    const pieces = cutTrainingText(text);
    expect(pieces.map(({ length }) => length)).toEqual(lengths);
    expect(pieces.join('')).toBe(text);
  }
  expect(cutTrainingText('\u0301'.repeat(trainingSourceLimit + 1))).toHaveLength(2);
});

test.each([
  ['سلام خوبی؟', ''],
  ['Thanks!', ''],
  ['😀👍🏽', ''],
  ['Thank you, the train leaves early', 'the train leaves early'],
  ['I think so', ''],
  ['اسلامشهر شهری نزدیک تهران است', 'ا شهر شهری نزدیک تهران است'],
])('of "%s", "%s" is worth learning', (text, expected) => {
  expect(meaningfulTrainingText(text)).toBe(expected);
});

test('a text without spaces does not hold the page', () => {
  const units = ['a', 'a.', '1 ', 'a@', 'eyJ', '-----BEGIN ', 'Dr A', 'token ', '09'];
  const texts = units.map((unit) => unit.repeat(20_000 / unit.length));
  expect(quickest(() => texts.forEach(scrubTrainingText))).toBeLessThan(500);
});
