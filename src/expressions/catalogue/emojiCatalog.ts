import { text } from '@/i18n/text';
import type { Language } from '@/i18n/translate';
// Heavy: load this module by `useEmojiCatalog`, with the picker that needs it.
import table from './emoji.tsv?raw';
import { normalizeEmojiQuery } from './normalizeEmojiQuery';
import { skinTones, toneFormName, withTone } from './skinTones';

interface EmojiCategory {
  key: string;
  label: string;
  icon: string;
  emoji: string[];
}

interface EmojiMetadata {
  name: string;
  /** Empty for forms with a skin tone. */
  fa: string;
}

interface SearchEntry {
  emoji: string;
  /** Both names and the Persian search words. */
  text: string;
  /** The English search words, each behind a blank. */
  words: string;
}

const categories: EmojiCategory[] = [
  { key: 'smileys', label: text('Smileys & People'), icon: '😀', emoji: [] },
  { key: 'gestures', label: text('Gestures & Body'), icon: '👋', emoji: [] },
  { key: 'animals', label: text('Animals & Nature'), icon: '🐻', emoji: [] },
  { key: 'food', label: text('Food & Drink'), icon: '🍔', emoji: [] },
  { key: 'travel', label: text('Travel & Places'), icon: '🚗', emoji: [] },
  { key: 'activities', label: text('Activities'), icon: '⚽', emoji: [] },
  { key: 'objects', label: text('Objects'), icon: '💡', emoji: [] },
  { key: 'symbols', label: text('Symbols'), icon: '❤️', emoji: [] },
  { key: 'flags', label: text('Flags'), icon: '🏁', emoji: [] },
];
const metadata = new Map<string, EmojiMetadata>();
const variants = new Map<string, string[]>();
const emojiSearchIndex: SearchEntry[] = [];

function readTones(emoji: string, name: string, column: string): void {
  if (column === '') return;
  const forms = column === '+' ? skinTones.map((tone) => withTone(emoji, tone)) : column.split(' ');
  for (const form of forms) metadata.set(form, { name: toneFormName(name, form), fa: '' });
  // Of two people, both take the tone.
  variants.set(
    emoji,
    skinTones.flatMap((tone) => forms.find((form) => isOnlyTone(form, tone)) ?? []),
  );
}

const isOnlyTone = (form: string, tone: string) =>
  skinTones.every((other) => form.includes(other) === (other === tone));

function readTable(): void {
  let category: EmojiCategory | undefined;
  for (const line of table.trimEnd().split('\n')) {
    if (line.startsWith('# ')) {
      category = categories.find(({ key }) => key === line.slice(2));
      continue;
    }
    const [emoji = '', tones = '', name = '', words = '', fa = '', keywords = ''] =
      line.split('\t');
    category?.emoji.push(emoji);
    metadata.set(emoji, { name, fa });
    readTones(emoji, name, tones);
    // Without the joiner, "نیم‌فاصله" is found however it is typed: the query has a blank there, or nothing.
    const found = `${name} ${fa} ${keywords}`.replaceAll('\u200c', '');
    emojiSearchIndex.push({ emoji, text: normalizeEmojiQuery(found), words: ` ${words}` });
  }
}

readTable();

export const emojiCatalog: {
  categories: readonly EmojiCategory[];
  metadata: ReadonlyMap<string, EmojiMetadata>;
  variants: ReadonlyMap<string, readonly string[]>;
} = { categories, metadata, variants };

const emojiSynonyms = new Map([
  ['happy', ['smile', 'grin', 'joy']],
  ['laugh', ['laugh', 'joy', 'tears']],
  ['love', ['heart', 'kiss', 'love']],
  ['sad', ['sad', 'cry', 'disappointed']],
  ['thanks', ['pray', 'folded', 'hands', 'bouquet']],
  ['hello', ['wave', 'waving']],
  ['party', ['party', 'confetti', 'celebrate']],
  ['yes', ['thumbs', 'up', 'check']],
  ['no', ['thumbs', 'down', 'cross']],
  ['cool', ['sunglasses', 'cool']],
  ['wow', ['exploding', 'astonished']],
]);

/** Every emoji that a search in English or Persian means, in the order of the catalogue. */
export function searchEmoji(query: string): string[] {
  // Before it is normalised, which turns some emoji into letters.
  const typed = query.trim();
  if (metadata.has(typed)) return [typed];
  const wanted = normalizeEmojiQuery(query)
    .replace(/^:/, '')
    .replace(/:$/, '')
    .replaceAll('_', ' ');
  const words = wanted.split(/\s+/).filter(Boolean);
  if (words.length === 0) return [];
  const synonyms = emojiSynonyms.get(words.join(' ')) ?? [];
  return emojiSearchIndex
    .filter(
      (entry) =>
        // The middle of a search word says little: "car" is in "scared".
        words.every((word) => entry.text.includes(word) || entry.words.includes(` ${word}`)) ||
        synonyms.some((synonym) => entry.text.includes(synonym)),
    )
    .map(({ emoji }) => emoji);
}

/** The name of an emoji; any other text is its own name. */
export function localizedEmojiName(emoji: string, language: Language): string {
  const found = metadata.get(emoji);
  return (language === 'fa' && found?.fa) || found?.name || emoji;
}

/** The emoji in a tone from 1 (light) to 5 (dark); 0, and emoji without tones, leave it as it is. */
export function applySkinTone(emoji: string, tone: number): string {
  return variants.get(emoji)?.[tone - 1] ?? emoji;
}
