/*
 * Writes src/expressions/catalogue/emoji.tsv: every emoji with its names and search words in English and Persian.
 * Run by hand when Unicode has new emoji, and commit the result. What it reads weighs 190 MB, so it is not installed
 * with the app:
 *   npm install --no-save emoji-datasource@16.0.0 cldr-annotations-full@49 cldr-annotations-derived-full@49
 *   node scripts/emojiCatalogue.js        (Node 22.18 or newer)
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { skinTones, toneFormName, withTone } from '../src/expressions/catalogue/skinTones.ts';

const require = createRequire(import.meta.url);
const read = (path) => JSON.parse(readFileSync(require.resolve(path), 'utf8'));

/** The categories in the order of Unicode, by the names that the data has for them. */
const categories = {
  'Smileys & Emotion': 'smileys',
  'People & Body': 'gestures',
  'Animals & Nature': 'animals',
  'Food & Drink': 'food',
  'Travel & Places': 'travel',
  Activities: 'activities',
  Objects: 'objects',
  Symbols: 'symbols',
  Flags: 'flags',
};

function annotations(language) {
  const plain = read(`cldr-annotations-full/annotations/${language}/annotations.json`);
  const derived = read(
    `cldr-annotations-derived-full/annotationsDerived/${language}/annotations.json`,
  );
  const all = {
    ...derived.annotationsDerived.annotations,
    ...plain.annotations.annotations,
  };
  // CLDR leaves out the variation selectors.
  return (emoji) => {
    const found = all[emoji] ?? all[emoji.replaceAll('\ufe0f', '')];
    return { name: found?.tts?.[0] ?? '', words: found?.default ?? [] };
  };
}

const english = annotations('en');
const persian = annotations('fa');

const textOf = (unified) =>
  String.fromCodePoint(...unified.split('-').map((code) => Number.parseInt(code, 16)));

/** The English words by which an emoji is found, without those that its name already has. */
function searchWords({ name, words }) {
  const unique = new Set(words.flatMap((word) => word.toLowerCase().split(/\s+/)));
  return [...unique].filter((word) => !name.toLowerCase().includes(word)).join(' ');
}

/** A plus where the forms follow from the emoji, else all of them. */
function toneColumn(emoji, variations) {
  if (variations === undefined) return '';
  const forms = Object.values(variations).map(({ unified }) => textOf(unified));
  const isSimple =
    forms.length === 5 && skinTones.every((tone) => forms.includes(withTone(emoji, tone)));
  return isSimple ? '+' : forms.join(' ');
}

const emoji = read('emoji-datasource/emoji.json').sort((a, b) => a.sort_order - b.sort_order);
const lines = [];
for (const [group, key] of Object.entries(categories)) {
  lines.push(`# ${key}`);
  for (const { unified, category, skin_variations: variations } of emoji) {
    if (category !== group) continue;
    const text = textOf(unified);
    const en = english(text);
    const fa = persian(text);
    if (en.name === '') throw new Error(`${text} (${unified}) has no English name.`);
    for (const variation of Object.values(variations ?? {})) {
      const form = textOf(variation.unified);
      const expected = english(form).name;
      if (expected !== toneFormName(en.name, form)) {
        throw new Error(`${form} is “${expected}”, not “${toneFormName(en.name, form)}”.`);
      }
    }
    lines.push(
      [
        text,
        toneColumn(text, variations),
        en.name,
        searchWords(en),
        fa.name,
        fa.words.join(' '),
      ].join('\t'),
    );
  }
}

const target = new URL('../src/expressions/catalogue/emoji.tsv', import.meta.url);
writeFileSync(target, `${lines.join('\n')}\n`);
console.log(`${lines.length - Object.keys(categories).length} emoji`);
