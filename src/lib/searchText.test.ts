import { expect, test } from 'vitest';
import { searchFor, typedUsername } from './searchText';

test.each([
  ['sam', 'SAM Rivers'],
  ['كتابي', 'کتابی'],
  ['میروم', 'به خانه می\u200cروم'],
  ['می\u200cروم', 'میروم'],
  ['', 'anything'],
])('%s is found in %s', (typed, text) => {
  expect(searchFor(typed)(text)).toBe(true);
});

test('a name is looked for with its @ or without', () => {
  expect([' @sam', 'sam '].map(typedUsername)).toEqual(['sam', 'sam']);
  expect(searchFor('sam')('Max')).toBe(false);
});
