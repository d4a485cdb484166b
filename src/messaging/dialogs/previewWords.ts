import { translate } from '@/i18n/translate';
import { cutText } from '@/lib/texts';
import { parseLocationMessage } from './locationMessage';

const FENCE = /^[^\S\n]*```[^\n`]*$\n?/gm;
const QUOTE = /^[^\S\n]*>[>\t ]*/gm;
const TABLE_SEPARATOR = /^[^\S\n]*\|[-:\t |]+$\n?/gm;
const TABLE_ROW = /^\|(.*)\|[^\S\n]*$/gm;
/** Marks are words within code, behind a backslash and in the shrug. A spoiler may hold all others. */
const WORDS_OR_SPOILER = /(?<!`)(`+)([^`]+)\1(?!`)|(\\_\(ツ\)_\/¯)|\\([*_~=`|@])|\|\|[\s\S]+?\|\|/g;

/** So many lie within each other, as a word in bold within a quote within a list. */
const DEPTH = 6;

// What they enclose has a limit: a text full of openings would be read to its end from each.
const marks: [RegExp, string][] = [
  // Headings, entries of lists and tasks.
  [/^[^\S\n]*(?:#{1,6}[^\S\n]|[-*+][^\S\n](?:\[[ xX]\][^\S\n])?)[^\S\n]*/gm, ''],
  // An address may hold brackets in pairs.
  [/!?\[([^[\]\n]{0,300})\]\((?:[^()\s]|\([^()\s]{0,300}\)){0,2000}\)/g, '$1'],
  [/(\*\*|~~|==)(?=\S)([^\n]{0,300}?\S)\1/g, '$2'],
  // Stars between digits belong to a sum or to a code to dial.
  [/\*(?!\p{Nd}[^*\n]{0,300}\*[\p{Nd}#])(?=[^\s*])([^*\n]{0,300}[^\s*])\*/gu, '$1'],
  // A name such as `first_file_name` keeps its own.
  [/(?<![\p{L}\p{N}_])(__?)(?=[^\s_])([^\n]{0,300}?[^\s_])\1(?![\p{L}\p{N}_])/gu, '$2'],
];

function withoutMarks(text: string): string {
  let words = text;
  for (let depth = 0; depth < DEPTH; depth += 1) {
    const before = words;
    for (const [mark, kept] of marks) words = words.replace(mark, kept);
    if (words === before) break;
  }
  return words;
}

/** A message as it was written, with its spoilers covered: for AI, which does not press them. */
export const coverSpoilers = (text: string): string =>
  text.replace(WORDS_OR_SPOILER, (found) =>
    found.startsWith('||') ? translate('[Spoiler]') : found,
  );

/**
 * A message as lists, reply lines and notifications tell of it: its first words without marks, and with spoilers
 * covered.
 */
export function previewWords(text: string, length = 300): string {
  const place = parseLocationMessage(text);
  if (place) return `📍 ${place.live ? translate('Live location') : translate('Location')}`;
  const kept: string[] = [];
  const covered = text
    // Stands for what is kept until the marks are gone.
    .replaceAll('\ufffc', '')
    .replace(FENCE, '')
    .replace(QUOTE, '')
    .replace(WORDS_OR_SPOILER, (_, _marks, ...[code, shrug, escaped]: string[]) => {
      const words = code ?? shrug ?? escaped;
      return words ? `\ufffc${kept.push(words) - 1}\ufffc` : translate('[Spoiler]');
    });
  const words = withoutMarks(cutText(covered.trim(), 2 * length).replace(TABLE_SEPARATOR, ''))
    .replace(TABLE_ROW, (_, cells: string) => cells.trim().replace(/\s*\|\s*/g, ' '))
    .replace(/\ufffc(\d+)\ufffc/g, (_, place: string) => kept[Number(place)] ?? '');
  return cutText(words.trim() || text.trim(), length);
}
