/*
 * Tests the password rules at their edges, where one character changes the result.
 */
import { expect, test } from 'vitest';
import { isValidPassword, passwordStrength } from './passwordRules';

// An emoji takes two UTF-16 units: `abcdefg😀` has a `length` of 9 but counts as 8, so it fails.
test.each([
  ['eight letters and an emoji', 'abcdefgh😀', true],
  ['seven letters and an emoji', 'abcdefg😀', false],
  ['nine spaces', ' '.repeat(9), true],
  ['128 emoji', '😀'.repeat(128), true],
  ['129 characters', 'a'.repeat(129), false],
])('%s', (_, password, valid) => {
  expect(isValidPassword(password)).toBe(valid);
});

test.each([
  ['abcdefgh', 0, 'Too short'],
  ['abcdefghi', 1, 'Weak'],
  ['abcdefghI', 2, 'Fair'],
  ['Abcdefghi1!', 3, 'Good'],
  ['Abcdefghi1!Abcdefghi1', 4, 'Strong'],
])('%s scores %i', (password, score, label) => {
  expect(passwordStrength(password)).toEqual({ score, label });
});
