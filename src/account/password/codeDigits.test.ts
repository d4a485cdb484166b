/*
 * Checks the edits to a row of code boxes as plain values, without rendering anything. The edits
 * are computed while the table is built, so each case merely compares a finished result.
 */
import { expect, test } from 'vitest';
import { deleteDigit, pasteDigits, typeDigits } from './codeDigits';

// Boxes count from 0, so focus stops at 5 in a code of six. Past a gap, the 3 lands in box 4 but
// joins up as `123`, because empty boxes add nothing.
test.each([
  ['the next digit', typeDigits('12', 6, 2, '3'), { digits: '123', focus: 3 }],
  ['the last digit', typeDigits('12345', 6, 5, '6'), { digits: '123456', focus: 5 }],
  ['a whole code from auto-fill', typeDigits('', 6, 0, '123456'), { digits: '123456', focus: 5 }],
  ['more than fits', typeDigits('1234', 6, 4, '789'), { digits: '123478', focus: 5 }],
  ['past a gap', typeDigits('12', 6, 4, '3'), { digits: '123', focus: 5 }],
  ['a Persian digit', typeDigits('1', 6, 1, '۷'), { digits: '17', focus: 2 }],
  ['a letter', typeDigits('12', 6, 2, 'x'), null],
  ['backspace in a full box', deleteDigit('1234', 6, 1), { digits: '134', focus: 1 }],
  ['backspace in an empty box', deleteDigit('123', 6, 3), { digits: '12', focus: 2 }],
  ['backspace in the first, empty box', deleteDigit('', 6, 0), { digits: '', focus: 0 }],
  ['a pasted code with marks', pasteDigits(6, '12-3 456'), { digits: '123456', focus: 5 }],
  ['a pasted part', pasteDigits(6, 'code: 12'), { digits: '12', focus: 2 }],
  ['a paste without digits', pasteDigits(6, 'hello'), null],
])('%s', (_, edit, expected) => {
  expect(edit).toEqual(expected);
});
