/*
 * Runs the two registration rules over tables of input, so a new case is one more row. For an
 * address only acceptance or refusal is compared; for a username the exact message.
 */
import { expect, test } from 'vitest';
import { emailProblem, usernameProblem } from './registrationRules';

test.each([
  ['mina@example.com', true],
  ['mina+osmire@mail.example.co', true],
  ['mina@example', false],
  ['mina@example.c', false],
  ['mina@.com', false],
  ['@example.com', false],
  ['mina,reza@example.com', false],
  ['Mina <mina@example.com>', false],
  ['mina@example.com,reza', false],
])('the address %s', (email, isAccepted) => {
  expect(emailProblem(email) === null).toBe(isAccepted);
});

// Both limits are tested from either side: 2 and 3 characters, 30 and 31.
test.each([
  ['ab_', null],
  ['ab', 'Your username must be 3–30 characters.'],
  ['a'.repeat(30), null],
  ['a'.repeat(31), 'Your username must be 3–30 characters.'],
  ['mina-r', 'Usernames can use letters, numbers and underscores only.'],
  ['مینا', 'Usernames can use letters, numbers and underscores only.'],
])('the username %s', (username, problem) => {
  expect(usernameProblem(username)).toBe(problem);
});
