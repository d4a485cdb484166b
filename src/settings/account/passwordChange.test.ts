import { expect, test } from 'vitest';
import { passwordChangeProblem } from './ChangePasswordModal';

test.each([
  ['eight888', 'eight888', /9–128/],
  ['x'.repeat(129), 'x'.repeat(129), /9–128/],
  ['🦊'.repeat(9), '🦊'.repeat(9), null],
  ['a new password', 'another password', /do not match/],
  ['the old password', 'the old password', /different from your current one/],
])('%s, repeated as %s: %s', (next, repeated, problem) => {
  const found = passwordChangeProblem({ current: 'the old password', next, repeated });
  if (problem === null) expect(found).toBeNull();
  else expect(found).toMatch(problem);
});
