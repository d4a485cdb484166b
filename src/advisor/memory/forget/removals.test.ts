/*
 * Checks that a removal told for account 1 is returned for that account and not for account 2.
 */
import { expect, test } from 'vitest';
import { removedSince, tellRemoval } from './removals';

test('what one account has cleared stays in the memory of another that shares the page', () => {
  const before = Date.now();
  tellRemoval(1, { dialogId: 7 });
  expect(removedSince(1, before)).toEqual([{ dialogId: 7 }]);
  expect(removedSince(2, before)).toEqual([]);
});
