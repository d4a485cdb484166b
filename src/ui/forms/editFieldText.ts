type TextField = HTMLInputElement | HTMLTextAreaElement;

const letters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

/**
 * Where two texts differ: from `start` up to `end` characters before their ends. Browsers write beside a letter, not into
 * one: half spaces, accents and the parts of an emoji go with what stands before them.
 */
function findDifference(before: string, after: string): { start: number; end: number } {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start += 1;
  let end = 0;
  while (end < shorter - start && before.at(-1 - end) === after.at(-1 - end)) end += 1;
  const written = letters.segment(before);
  const last = written.containing(before.length - end);
  if (last && last.index < before.length - end) {
    end = before.length - last.index - last.segment.length;
  }
  return { start: written.containing(start)?.index ?? start, end };
}

const escapeHtml = (text: string) => text.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** Replaces what is selected. */
function insert(text: string): boolean {
  if (text === '') return document.execCommand('delete');
  // Chromium writes a text line by line, and lays all of them out for each: a thousand lines took eight seconds.
  if (text.includes('\n') && document.execCommand('insertHTML', false, escapeHtml(text)))
    return true;
  return document.execCommand('insertText', false, text);
}

/**
 * Changes a field as if somebody had typed it, so that undo brings the old text back and `onChange` runs.
 * A text that code sets as `value` cannot be undone.
 */
export function editFieldText(
  field: TextField,
  text: string,
  selection: { start: number; end: number },
): void {
  field.focus({ preventScroll: true });
  if (text !== field.value) {
    const { start, end } = findDifference(field.value, text);
    const inserted = text.slice(start, text.length - end);
    field.setSelectionRange(start, field.value.length - end);
    if (!insert(inserted)) {
      field.setRangeText(inserted);
      field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    }
  }
  field.setSelectionRange(selection.start, selection.end);
}
