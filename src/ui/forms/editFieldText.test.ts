/*
 * Checks that an edit of a `textarea` gives exactly the wanted text and selection, that one undo
 * brings the old text back, and that a thousand changed lines stay fast.
 */
import { afterEach, expect, test } from 'vitest';
import { editFieldText } from './editFieldText';

afterEach(() => document.body.replaceChildren());

/**
 * The field has to be in the document to take the focus, without which the editing commands have
 * nothing to work on.
 */
function fieldWith(text: string): HTMLTextAreaElement {
  const field = document.createElement('textarea');
  document.body.append(field);
  field.value = text;
  return field;
}

// Several cases share a code point at the edge of the change, where a plain comparison would cut
// into a visible letter: both flags, for one, begin with the same regional sign.
test.each([
  ['a half space that becomes a whole one', 'آن\u200cرا', 'آن را'],
  ['a style that ends before a half space', 'می\u200cروم', '**می**\u200cروم'],
  ['a flag before another one that begins alike', '🇮🇹', '🇮🇷🇮🇹'],
  ['a thumb before the same one in another colour', '👍🏽!', '👍👍🏽!'],
  ['somebody before their family', '👨‍👩‍👧', '👨👨‍👩‍👧'],
  ['an accent that is gone', 'cafe\u0301', 'cafe'],
  ['lines and signs', 'a\nb\n', '> a & <b>\n> b &amp;\n\n'],
])('%s is written as it was meant, and can be undone', (_, before, after) => {
  const field = fieldWith(before);
  editFieldText(field, after, { start: 1, end: 2 });
  expect(field.value).toBe(after);
  expect([field.selectionStart, field.selectionEnd]).toEqual([1, 2]);
  document.execCommand('undo');
  expect(field.value).toBe(before);
});

test('a thousand lines are changed without a noticeable wait', () => {
  const lines = 'a\n'.repeat(1000);
  const field = fieldWith(lines);
  const begun = performance.now();
  editFieldText(field, lines.replaceAll('a', '> a'), { start: 0, end: 0 });
  expect(performance.now() - begun).toBeLessThan(1000);
});
