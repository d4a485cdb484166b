/*
 * Turns article Markdown into editor blocks and back. Reading takes a first line with a single #
 * as the title, then walks the remaining lines with one LineReader, whose position readBlock moves
 * on past each block it makes. Writing gives each block its own piece of Markdown and joins the
 * pieces that are not empty with a blank line. The two directions have to agree on escapes and
 * fences, or a text would change each time it passes through the editor; some spellings are evened
 * out on the way, such as *** to ---.
 */
import { translate } from '@/i18n/translate';
import {
  type ArticleBlock,
  type ArticleDocument,
  type ArticleTable,
  defaultHeaders,
  newBlock,
  newTask,
} from './articleBlocks';

const headingMarks = { h1: '# ', h2: '## ', h3: '### ' } as const;

/** Longer than any fence within the code, which would otherwise end it. */
function fenceFor(code: string): string {
  // Code with a line of three backticks gives 3 + 1, so a fence of four; code without such a line
  // gets three.
  const fences = code.match(/^\s*`{3,}/gm) ?? [];
  return '`'.repeat(Math.max(3, ...fences.map((fence) => fence.trim().length + 1)));
}

/**
 * A bar within a cell is written as \| so that readCells does not split there, and an empty cell
 * becomes a space. Column alignment is not part of the table, so each separator cell is written as
 * :---.
 */
function writeTable({ headers, rows }: ArticleTable): string {
  const line = (cells: string[]) =>
    `| ${cells.map((cell) => cell.replaceAll('|', '\\|') || ' ').join(' | ')} |`;
  return [line(headers), line(headers.map(() => ':---')), ...rows.map(line)].join('\n');
}

function writeBlock({ type, content, codeLang, checklist, table }: ArticleBlock): string {
  const words = content.trim();
  switch (type) {
    case 'h1':
    case 'h2':
    case 'h3':
      return words && headingMarks[type] + words;
    case 'paragraph':
      return words;
    case 'quote':
      // Empty lines get the mark too, which keeps the quote in one piece when it is read again.
      return words ? words.replace(/^/gm, '> ') : '';
    case 'code': {
      const fence = fenceFor(content);
      // Uses content and not the trimmed words, because leading white space belongs to the code.
      return `${fence}${codeLang ?? ''}\n${content}\n${fence}`;
    }
    case 'divider':
      return '---';
    case 'checklist':
      // Tasks without text are left out; if none remains, the empty result drops the whole block
      // from the article.
      return (checklist ?? [])
        .filter((task) => task.text.trim())
        .map((task) => `- [${task.checked ? 'x' : ' '}] ${task.text.trim()}`)
        .join('\n');
    case 'table':
      return table ? writeTable(table) : '';
  }
}

export function articleBlocksToMarkdown(title: string, blocks: readonly ArticleBlock[]): string {
  return [title.trim() && `# ${title.trim()}`, ...blocks.map(writeBlock)]
    .filter(Boolean)
    .join('\n\n');
}

/** With further backticks in its line it is code within a sentence. */
const FENCE = /^(`{3,})([^`]*)$/;
const TABLE_SEPARATOR = /^\|[-:\s|]+\|$/;
const TASK = /^[-*]\s+\[([ xX])\]\s*(.*)$/;
const HEADING = /^(#{1,3}) (.*)$/;

const isTableLine = (line: string) => line.length > 1 && line.startsWith('|') && line.endsWith('|');

/**
 * Cuts off the outer bars, then splits at bars without a backslash before them: | a \| b | c |
 * gives "a | b" and "c".
 */
function readCells(line: string): string[] {
  return line
    .slice(1, -1)
    .split(/(?<!\\)\|/)
    .map((cell) => cell.trim().replaceAll('\\|', '|'));
}

function readTable([head = '', ...body]: string[]): ArticleTable {
  const headers = readCells(head);
  // A separator counts in second place alone; further down, a line of dashes is read as an
  // ordinary row.
  const hasSeparator = TABLE_SEPARATOR.test(body[0] ?? '');
  const rows = body.slice(hasSeparator ? 1 : 0).map(readCells);
  return {
    headers:
      headers.join('') || headers.length > 1
        ? headers
        : defaultHeaders.map((name) => translate(name)),
    rows: rows.length > 0 ? rows : [['', '']],
  };
}

/** Goes through the lines of an article and takes one block after the other. */
class LineReader {
  private next = 0;

  constructor(private readonly lines: string[]) {}

  /** The line at hand without the white space around it, or nothing at the end. */
  get line(): string | undefined {
    return this.lines[this.next]?.trim();
  }

  /** Takes the line at hand as it was written. */
  take(): string {
    this.next += 1;
    return this.lines[this.next - 1] ?? '';
  }

  /** Takes the lines up to the first that does not belong. */
  takeWhile(belongs: (line: string) => boolean): string[] {
    // The test sees each line trimmed, but the lines come back as written, so code keeps its
    // indentation.
    const first = this.next;
    while (this.line !== undefined && belongs(this.line)) this.next += 1;
    return this.lines.slice(first, this.next);
  }

  /** How many lines in a row, from the one at hand, are of a kind. */
  count(belongs: (line: string) => boolean): number {
    const rest = this.lines.slice(this.next);
    const end = rest.findIndex((line) => !belongs(line.trim()));
    return end < 0 ? rest.length : end;
  }
}

const startsBlock = (line: string) =>
  line === '' || /^[#|>]/.test(line) || FENCE.test(line) || TASK.test(line);

function readBlock(reader: LineReader, line: string): ArticleBlock {
  const [, fence, language = ''] = FENCE.exec(line) ?? [];
  if (fence) {
    reader.take();
    const codeLang = language.trim();
    // The end must be backticks alone and at least as many as at the start, so ``` does not close
    // a block opened with ````.
    const isEnd = (next: string) => next.startsWith(fence) && /^`+$/.test(next);
    const code = reader.takeWhile((next) => !isEnd(next)).join('\n');
    // Drops the closing fence. If it never came, this steps past the end, where line stays
    // undefined.
    reader.take();
    return { ...newBlock('code', code), ...(codeLang && { codeLang }) };
  }
  // One line between bars is no table yet and falls through to the paragraph.
  if (isTableLine(line) && reader.count(isTableLine) > 1) {
    const lines = reader.takeWhile(isTableLine).map((row) => row.trim());
    return { ...newBlock('table'), table: readTable(lines) };
  }
  if (TASK.test(line)) {
    const checklist = reader
      .takeWhile((next) => TASK.test(next))
      .map((task) => {
        const [, box, words] = TASK.exec(task.trim()) ?? [];
        return newTask(words, box !== ' ');
      });
    return { ...newBlock('checklist'), checklist };
  }
  const [, marks, heading] = HEADING.exec(line) ?? [];
  if (marks) {
    reader.take();
    return newBlock(`h${marks.length as 1 | 2 | 3}`, heading?.trim());
  }
  if (line.startsWith('>')) {
    const quote = reader.takeWhile((next) => next.startsWith('>'));
    return newBlock('quote', quote.map((next) => next.trim().replace(/^>\s?/, '')).join('\n'));
  }
  if (line === '---' || line === '***') {
    reader.take();
    return newBlock('divider');
  }
  // Taken without asking startsBlock, which is true for a line such as #### Deep that no branch
  // above accepts. Without this step the loop in markdownToArticleBlocks would meet the same line
  // forever.
  const first = reader.take();
  return newBlock(
    'paragraph',
    [first, ...reader.takeWhile((next) => !startsBlock(next))].join('\n'),
  );
}

export function markdownToArticleBlocks(markdown: string): ArticleDocument {
  const lines = markdown.trim().split('\n');
  // A later line with a single # becomes an h1 block instead.
  const title = lines[0]?.startsWith('# ') ? (lines.shift() ?? '').slice(1).trim() : '';
  const reader = new LineReader(lines);
  const blocks: ArticleBlock[] = [];
  for (let { line } = reader; line !== undefined; { line } = reader) {
    if (line === '') reader.take();
    else blocks.push(readBlock(reader, line));
  }
  // The editor gets at least one block, an empty paragraph if need be.
  return { title, blocks: blocks.length > 0 ? blocks : [newBlock('paragraph')] };
}
