/*
 * Checks how styles are toggled over a selection and reported as active, which texts count as
 * markdown, and what the pattern for plain text finds. The toggle cases write text and selection
 * as one string, which a helper takes apart and puts together again.
 */
import { expect, test } from 'vitest';
import { INLINE_MARKDOWN_PATTERN, isMarkdownText } from './isMarkdownText';
import { activeMarkdownStyles, type MarkdownMarker, toggleMarkdownStyle } from './markdownStyles';

/** The selection stands between « and ». */
function toggle(marked: string, marker: MarkdownMarker): string {
  const start = marked.indexOf('«');
  // The « in front goes away too, which moves the end back by one: in "say «hello» now" the marks
  // stand at 4 and 10, and the selection is 4 to 9.
  const end = marked.indexOf('»') - 1;
  const { text, selection } = toggleMarkdownStyle(
    marked.replace(/[«»]/g, ''),
    { start, end },
    marker,
  );
  return `${text.slice(0, selection.start)}«${text.slice(selection.start, selection.end)}»${text.slice(selection.end)}`;
}

// A mixed selection gains the style only where it is missing, "__" and "*" are written back as
// "**" and "_", and "****" encloses nothing, so it counts as words.
test.each<[string, MarkdownMarker, string]>([
  ['say «hello» now', '**', 'say «**hello**» now'],
  ['say «**hello**» now', '**', 'say «hello» now'],
  ['«**_a_**»', '**', '«_a_»'],
  ['«~~a~~»', '*', '«~~_a_~~»'],
  ['«`a`»', '**', '«**`a`**»'],
  ['«__a__»', '||', '«||**a**||»'],
  ['a« b »c', '**', 'a« **b** »c'],
  ['«**a**\nb»', '**', '«**a**\n**b**»'],
  ['«****»', '`', '«`****`»'],
  ['«> a»', '~~', '«> ~~a~~»'],
  ['«a\n\nb»', '> ', '«> a\n\n> b»'],
  ['«> a\n\n> b»', '> ', '«a\n\nb»'],
  ['say «this»', '> ', 'say \n«> this»'],
  ['a«»b', '**', 'a«»b'],
])('%s with %s becomes %s', (before, marker, after) => {
  expect(toggle(before, marker)).toBe(after);
});

// The second line lacks italic, so that drops out; the blank line between them has no say.
test('a style is active when every line has it', () => {
  expect([...activeMarkdownStyles('> **_a_**\n\n> **b**')].sort()).toEqual(['**', '> ']);
  expect(activeMarkdownStyles(' \n')).toEqual(new Set());
});

// A mark at the start of a line counts only with white space behind it, which tells "- a" from "-5
// degrees".
test.each([
  ['hello', false],
  ['hello.\nyou', false],
  ['- a', true],
  ['-5 degrees', false],
  ['2) a', false],
  ['12. a', true],
  ['#Title', false],
  ['a\n# Title', true],
  ['a > b', false],
  ['snake_case_name', true],
  ['a == b', true],
  ['*a*', true],
  ['5 * 3', false],
  ['[a](b)', true],
  ['[a] (b)', false],
  ['|a|b|\n|-|-|', true],
  ['|a|b|\n|c|d|', false],
])('%s is markdown: %s', (text, expected) => {
  expect(isMarkdownText(text)).toBe(expected);
});

// The backtick comes first in "`*c*`", so its stars are used up as code.
test('plain text marks bold, italic, code and spoilers within a line', () => {
  const marked = '**a** *b* `*c*` ||d|| **e ||f\ng|| _h_'.matchAll(INLINE_MARKDOWN_PATTERN);
  expect([...marked].map(([match]) => match)).toEqual(['**a**', '*b*', '`*c*`', '||d||']);
});
