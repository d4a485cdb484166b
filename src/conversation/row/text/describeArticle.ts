import { translate } from '@/i18n/translate';
import { countWords, cutText } from '@/lib/texts';

const WORDS_A_MINUTE = 200;
const LONGEST_EXCERPT = 210;

export const readingMinutes = (text: string): number =>
  Math.max(1, Math.ceil(countWords(text) / WORDS_A_MINUTE));

/** The first words of an article without its marks, headings, pictures and code, and with its spoilers covered. */
export function articleExcerpt(body: string): string {
  const words = body
    .replace(/```[\s\S]*?(?:```|$)/g, '')
    .replace(/\|\|[\s\S]*?\|\|/g, () => translate('[Spoiler]'))
    .replace(/!\[[^[\]]*\]\([^)]*\)/g, '')
    .replace(/\[([^[\]]*)\]\([^)]*\)/g, '$1')
    .replace(/^#+[^\S\n]+.*$/gm, '')
    // Tasks, and the line between the head of a table and its rows.
    .replace(/^[^\S\n]*[-*][^\S\n]+\[([ x])\]/gim, (_, box) => (box === ' ' ? '○' : '✓'))
    .replace(/^(?=.*-)[|: -]+$/gm, '')
    .replace(/[*_~`>|=]/g, '');
  return cutText(words.trim(), LONGEST_EXCERPT);
}
