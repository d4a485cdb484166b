/**
 * What plain text shows as bold, italic, code and spoiler, in this order. None of them crosses a line, and stars between
 * digits belong to a sum or to a code to dial.
 */
export const INLINE_MARKDOWN_PATTERN =
  /\*\*([^*\n]+)\*\*|\*(?!\p{Nd}[^*\n]*\*[\p{Nd}#])([^*\n]+)\*|`([^`\n]+)`|\|\|([^|\n]+)\|\|/gu;

const MARKS = /\*\*|__|~~|==|\|\||`|\*[^*\n]+\*|_[^_\n]+_/;
const LINE_STARTS = /^(?:#{1,6}|>|[\t\p{Zs}]*(?:[-*+]|\d+\.))[^\S\n]/mu;
const TABLE_SEPARATOR = /^\|[-:\s|]+\|$/;

function hasLink(text: string): boolean {
  const opening = text.indexOf('](');
  return opening > 0 && text.lastIndexOf('[', opening) >= 0;
}

function hasTable(text: string): boolean {
  const lines = text.split('\n');
  return lines.some(
    (line, index) =>
      TABLE_SEPARATOR.test(lines[index + 1]?.trim() ?? '') &&
      line.lastIndexOf('|') > line.indexOf('|') + 1,
  );
}

/** Whether a message is shown by the markdown reader rather than as plain text. */
export function isMarkdownText(text: string): boolean {
  return MARKS.test(text) || LINE_STARTS.test(text) || hasLink(text) || hasTable(text);
}
