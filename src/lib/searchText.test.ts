/*
 * The tables pair what somebody types with a text and pin down what folding forgives: case,
 * accents, Arabic and Persian forms of a letter, digits of either script, and gaps between Persian
 * words. A plain search needs the typed text in one run, while a search for a name takes its words
 * in whatever order they come.
 */
import { expect, test } from 'vitest';
import { searchFor, searchForName, typedUsername } from './searchText';

test.each([
  ['sam', 'SAM Rivers'],
  ['كتابي', 'کتابی'],
  ['میروم', 'به خانه می\u200cروم'],
  ['می\u200cروم', 'میروم'],
  ['می خواهم', 'می\u200cخواهم بیایم'],
  ['می\u200cخواهم', 'می خواهم بیایم'],
  ['هفته بعد', 'هفتهٔ بعد'],
  ['خانهٔ ما', 'خانۀ ما'],
  ['معلم', 'مُعَلِّم'],
  ['ارش', 'آرش'],
  ['تایید رییس', 'تأیید رئیس'],
  ['jose', 'José'],
  ['José', 'JOSE'],
  ['8:30', 'ساعت ۸:۳۰'],
  ['نوروز ۱۴۰۶', 'نوروز 1406'],
  ['a.b (c)', 'A.B (C)'],
  ['', 'anything'],
])('%s is found in %s', (typed, text) => {
  expect(searchFor(typed)(text)).toBe(true);
});

test.each([
  ['ana lopez', 'Ana María López'],
  ['lopez ana', 'Ana María López'],
  ['محمدرضا کدکنی', 'محمدرضا شفیعی کدکنی'],
  ['علیرضا کریمی', 'علی\u200cرضا کریمی'],
  [' ', 'anybody'],
])('%s is found in the name %s', (typed, name) => {
  expect(searchForName(typed)(name)).toBe(true);
});

test('each word that is typed has to stand in a name', () => {
  expect(searchForName('ana garcia')('Ana María López')).toBe(false);
});

test('a name is looked for with its @ or without', () => {
  expect([' @sam', 'sam '].map(typedUsername)).toEqual(['sam', 'sam']);
});

// Signs typed are taken literally, so the dot of "a.b" does not stand for the "c" of "acb". A gap
// between Latin letters stays required.
test.each([
  ['sam', 'Max'],
  ['a.b', 'acb'],
  ['to day', 'today'],
  // Two words are found by one only where its writer parted it.
  ['ازما', 'از ما'],
])('%s is not found in %s', (typed, text) => {
  expect(searchFor(typed)(text)).toBe(false);
});
