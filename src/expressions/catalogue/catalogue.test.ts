/*
 * Checks the emoji table and the built-in art against fixed counts and sample lookups. The table
 * is read once, when emojiCatalog is imported, so these tests share its maps and only read them.
 * The last test alone changes shared state, the current language, and puts it back.
 */
import { expect, test } from 'vitest';
import { setLanguage } from '@/i18n/translate';
import { isEmoji } from '@/lib/emoji';
import {
  buildExpressionCatalog,
  expressionCatalog,
  findAnimatedEmoji,
  localizedArtName,
} from './builtInExpressions';
import { applySkinTone, emojiCatalog, localizedEmojiName, searchEmoji } from './emojiCatalog';

test('every emoji of Unicode 16 is there, with the forms of its skin tones', () => {
  const sizes = emojiCatalog.categories.map(({ emoji }) => emoji.length);
  expect(sizes).toEqual([169, 386, 159, 131, 218, 85, 264, 224, 270]);
  // The nine sizes above add up to 1906 plain emoji. Of these, 310 have 5 toned forms and 13 have
  // 25, one for each pair of tones: 3781 names in all, and 310 + 13 = 323 entries in the variants.
  expect(emojiCatalog.metadata.size).toBe(1906 + 310 * 5 + 13 * 25);
  expect([...emojiCatalog.variants.values()].every((forms) => forms.length === 5)).toBe(true);
  expect(emojiCatalog.variants.size).toBe(323);
  expect(emojiCatalog.variants.get('👩‍❤️‍👨')?.[1]).toBe('👩🏼‍❤️‍👨🏼');
  expect(localizedEmojiName('👋🏻', 'fa')).toBe('waving hand: light skin tone');
});

test('people can react with every emoji, and with nothing else', () => {
  const { categories, variants } = emojiCatalog;
  const all = [...categories.flatMap(({ emoji }) => emoji), ...[...variants.values()].flat()];
  expect(all.filter((emoji) => !isEmoji(emoji))).toEqual([]);
  const others = ['', '1', '👍👍', '👍 evil.example', '✓ Read this'];
  expect(others.filter(isEmoji)).toEqual([]);
});

test.each([
  ['👍', 3, '👍🏽'],
  ['🕵️', 1, '🕵🏻'],
  ['😀', 3, '😀'],
  ['👍', 0, '👍'],
  ['👍', 6, '👍'],
])('%s in tone %i is %s', (emoji, tone, expected) => {
  // Tone 0 reads index -1 and tone 6 reads index 5; both give undefined, so the emoji comes back
  // unchanged.
  expect(applySkinTone(emoji, tone)).toBe(expected);
});

test.each([
  ['coffee', '☕'],
  ['bye', '👋'],
  ['sick', '🤒'],
  ['car', '🚗'],
  [':thumbs_up:', '👍'],
  ['قهوه', '☕'],
  ['كيك', '🎂'],
  ['کیهان‌نورد', '👩‍🚀'],
  ['کیهان نورد', '👩‍🚀'],
  ['کیهاننورد', '👩‍🚀'],
  ['happy', '😂'],
])('"%s" finds %s', (query, emoji) => {
  expect(searchEmoji(query)).toContain(emoji);
});

test('a search stays close to what was typed', () => {
  expect(searchEmoji('car')).not.toContain('😨');
  expect(searchEmoji('👋🏽')).toEqual(['👋🏽']);
  expect(searchEmoji('™️')).toEqual(['™️']);
  // Once colons and underscore are gone no word is left. Without the early return for that case,
  // "every word matches" would hold for the whole index.
  expect(searchEmoji(' :_: ')).toEqual([]);
});

test('the names that bubbles use are those of the catalogue', () => {
  for (const { emoji } of expressionCatalog.animations) {
    expect(localizedArtName(emoji, 'en')).toBe(localizedEmojiName(emoji, 'en'));
    expect(localizedArtName(emoji, 'fa')).toBe(localizedEmojiName(emoji, 'fa'));
  }
  expect(localizedArtName('My cat', 'fa')).toBe('My cat');
});

test('art is found with and without the variation selector', () => {
  expect(findAnimatedEmoji('❤')?.url).toBe('/expressions/noto/2764.webp');
  expect(findAnimatedEmoji('🤓')).toBeUndefined();
});

test('the built-in choices say in the language of the moment what they are', () => {
  expect(buildExpressionCatalog()).toHaveLength(114);
  setLanguage('fa');
  try {
    const names = buildExpressionCatalog().map(({ name }) => name);
    expect(names.filter((name) => /[a-z]/i.test(name))).toEqual([]);
  } finally {
    // In finally, so that a failed expectation does not leave Persian switched on.
    setLanguage('en');
  }
});
