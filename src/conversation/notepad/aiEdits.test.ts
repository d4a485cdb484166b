/*
 * Checks what is left of a note when an AI edit is undone, with and without later changes by hand.
 */
import { expect, test } from 'vitest';
import { addition, replacement, withoutAiEdit } from './aiEdits';

// Leading space must not shift the cut: ' Old' counts as 3 characters, so '\n\nNew' is what gets
// removed.
test.each([
  ['an addition, as it was', addition('Old', 'New'), 'Old\n\nNew', 'Old'],
  [
    'an addition that somebody wrote behind',
    addition('Old', 'New'),
    'Old\n\nNew\n\nMine',
    'Old\n\nMine',
  ],
  ['an addition that somebody wrote before', addition(' Old', 'New'), 'My Old\n\nNew', 'My Old'],
  ['an addition to nothing', addition('', 'New'), 'New, and mine', ', and mine'],
  ['an addition that somebody has changed', addition('Old', 'New'), 'Old\n\nNow', null],
  ['a replacement, as it was', replacement('Old', 'New'), 'New', 'Old'],
  ['a replacement that somebody wrote behind', replacement('Old', 'New'), 'New and mine', null],
])('%s is taken back', (_, edit, body, expected) => {
  expect(withoutAiEdit(body, edit)).toBe(expected);
});
