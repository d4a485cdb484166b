import { expect, test } from 'vitest';
import { searchFor, typedUsername } from './searchText';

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
  ['8:30', 'ساعت ۸:۳۰'],
  ['نوروز ۱۴۰۶', 'نوروز 1406'],
  ['a.b (c)', 'A.B (C)'],
  ['', 'anything'],
])('%s is found in %s', (typed, text) => {
  expect(searchFor(typed)(text)).toBe(true);
});

test('a name is looked for with its @ or without', () => {
  expect([' @sam', 'sam '].map(typedUsername)).toEqual(['sam', 'sam']);
});

test.each([
  ['sam', 'Max'],
  ['a.b', 'acb'],
  ['to day', 'today'],
  // Two words are found by one only where its writer parted it.
  ['ازما', 'از ما'],
])('%s is not found in %s', (typed, text) => {
  expect(searchFor(typed)(text)).toBe(false);
});
