export interface FieldText {
  text: string;
  start: number;
  end: number;
}

/** Puts what is selected, or the placeholder, between two markers, and selects it. */
export function wrapSelection(
  { text, start, end }: FieldText,
  before: string,
  after: string,
  placeholder: string,
): FieldText {
  const wrapped = text.slice(start, end) || placeholder;
  return {
    text: text.slice(0, start) + before + wrapped + after + text.slice(end),
    start: start + before.length,
    end: start + before.length + wrapped.length,
  };
}

/** Begins every selected line with the prefix. */
export function prefixLines({ text, start, end }: FieldText, prefix: string): FieldText {
  const lineStart = text.lastIndexOf('\n', start - 1) + 1;
  const lines = text.slice(lineStart, end).split('\n');
  return {
    text:
      text.slice(0, lineStart) + lines.map((line) => prefix + line).join('\n') + text.slice(end),
    start: start + prefix.length,
    end: end + prefix.length * lines.length,
  };
}
