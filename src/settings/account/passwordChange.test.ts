/*
 * Checks passwordChangeProblem by itself, without drawing the dialog; null means that nothing is
 * wrong.
 */
import { expect, test } from 'vitest';
import { passwordChangeProblem } from './ChangePasswordModal';

// "eight888" has 8 characters, one too few, and 129 is one too many. Only the last row repeats the
// current password.
test.each([
  ['eight888', 'eight888', { next: expect.stringContaining('9–128') }],
  ['x'.repeat(129), 'x'.repeat(129), { next: expect.stringContaining('9–128') }],
  ['🦊'.repeat(9), '🦊'.repeat(9), null],
  ['a new password', 'another password', { repeated: expect.stringContaining('do not match') }],
  [
    'the old password',
    'the old password',
    { next: expect.stringContaining('different from your current one') },
  ],
])('%s, repeated as %s: %s', (next, repeated, problem) => {
  const found = passwordChangeProblem({ current: 'the old password', next, repeated });
  expect(found).toEqual(problem);
});
