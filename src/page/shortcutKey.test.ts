import { expect, test } from 'vitest';
import { shortcutKey } from './shortcutKey';

test.each([
  ['K', 'KeyK', 'k'],
  ['ن', 'KeyK', 'k'],
  ['۲', 'Digit2', '2'],
  // On other Latin keyboards the letters lie elsewhere, and people go by what is printed on them.
  ['a', 'KeyQ', 'a'],
  ['Enter', 'Enter', 'enter'],
  ['؟', 'Slash', '؟'],
])('%s on %s is the key %s', (key, code, name) => {
  expect(shortcutKey({ key, code })).toBe(name);
});
