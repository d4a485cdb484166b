/** How styles nest, whatever order they were applied in: the outermost first. */
const MARKDOWN_STYLE_MARKERS = ['||', '==', '~~', '**', '_', '`'] as const;

const QUOTE_MARKER = '> ';

export type MarkdownStyle = (typeof MARKDOWN_STYLE_MARKERS)[number] | typeof QUOTE_MARKER;
/** `*` is another way to ask for italic. */
export type MarkdownMarker = MarkdownStyle | '*';

export interface TextSelection {
  start: number;
  end: number;
}

const readMarkers = [
  ['||', '||'],
  ['==', '=='],
  ['~~', '~~'],
  ['**', '**'],
  ['__', '**'],
  ['_', '_'],
  ['*', '_'],
  ['`', '`'],
] as const;

/** The styles around a whole text, and what they enclose. */
function parseMarkdownStyles(text: string): { body: string; styles: Set<MarkdownStyle> } {
  const styles = new Set<MarkdownStyle>();
  let body = text;
  const strip = () => {
    for (const [marker, style] of readMarkers) {
      const { length } = marker;
      if (body.length <= 2 * length || !body.startsWith(marker) || !body.endsWith(marker)) continue;
      const inner = body.slice(length, -length);
      if (inner.includes(marker)) continue;
      styles.add(style);
      body = inner;
      return true;
    }
    return false;
  };
  while (strip());
  return { body, styles };
}

const isBlank = (line: string) => line.trim() === '';

/** A line as quote marker, white space, words and white space. */
function splitLine(line: string) {
  const quote = /^\s*> /.exec(line)?.[0] ?? '';
  const rest = line.slice(quote.length);
  const words = rest.trim();
  const start = rest.indexOf(words);
  return { quote, before: rest.slice(0, start), words, after: rest.slice(start + words.length) };
}

/** The styles that every line of a text has. */
export function activeMarkdownStyles(text: string): Set<MarkdownStyle> {
  const lines = text.split('\n').filter((line) => !isBlank(line));
  const [first, ...others] = lines.map((line) => {
    const { quote, words } = splitLine(line);
    const { styles } = parseMarkdownStyles(words);
    return quote ? styles.add(QUOTE_MARKER) : styles;
  });
  return new Set([...(first ?? [])].filter((style) => others.every((styles) => styles.has(style))));
}

function restyleLine(line: string, style: MarkdownStyle, isOn: boolean): string {
  if (isBlank(line)) return line;
  const { quote, before, words, after } = splitLine(line);
  if (style === QUOTE_MARKER) return isOn ? line.slice(quote.length) : QUOTE_MARKER + line;
  const { body, styles } = parseMarkdownStyles(words);
  if (isOn) styles.delete(style);
  else styles.add(style);
  const wrapped = MARKDOWN_STYLE_MARKERS.toReversed()
    .filter((marker) => styles.has(marker))
    .reduce((inner, marker) => marker + inner + marker, body);
  return quote + before + wrapped + after;
}

interface StyledText {
  text: string;
  selection: TextSelection;
}

/** Gives every line of the selection a style, or takes it off when all of them have it. */
export function toggleMarkdownStyle(
  text: string,
  selection: TextSelection,
  marker: MarkdownMarker,
): StyledText {
  const { start, end } = selection;
  if (start < 0 || end <= start || end > text.length) return { text, selection };
  const style = marker === '*' ? '_' : marker;
  const selected = text.slice(start, end);
  const isOn = activeMarkdownStyles(selected).has(style);
  const restyled = selected
    .split('\n')
    .map((line) => restyleLine(line, style, isOn))
    .join('\n');
  // A quote begins with its line.
  const isInsideLine = start > 0 && text[start - 1] !== '\n';
  const lineBreak = style === QUOTE_MARKER && !isOn && isInsideLine ? '\n' : '';
  const from = start + lineBreak.length;
  return {
    text: text.slice(0, start) + lineBreak + restyled + text.slice(end),
    selection: { start: from, end: from + restyled.length },
  };
}
