/*
 * Checks how placeholders are filled, how the language switches and how a count picks its text.
 * The chosen language is state that the tests share, so each one ends by going back to English.
 */
import { afterEach, expect, test } from 'vitest';
import { openOtherTab } from '@/testing/otherTab';
import {
  getLanguage,
  type Language,
  loadPersian,
  localDigits,
  plural,
  setLanguage,
  translate,
} from './translate';

afterEach(() => {
  setLanguage('en');
});

test.each<[Language, (string | number | null)[], string]>([
  ['en', ['Mina', 1200], 'Mina: 1200, {2}'],
  ['fa', ['Mina', 1200], '\u2068Mina\u2069: ۱۲۰۰, {2}'],
  ['fa', [null, 2.5], '\u2068\u2069: ۲٫۵, {2}'],
  ['en', ['{1} $&', 3], '{1} $&: 3, {2}'],
  ['en', ['\u202eyas I', 3], 'yas I: 3, {2}'],
  ['en', ['علی', 'سارا'], '\u2068علی\u2069: \u2068سارا\u2069, {2}'],
])('in %s, %j fills the placeholders', (language, values, expected) => {
  expect(translate('{0}: {1}, {2}', values, language)).toBe(expected);
});

test('a switch of language changes texts, document and title at once', async () => {
  const english = 'No speech was detected in that voice note.';
  await loadPersian();
  expect(setLanguage('fa')).toBe(true);
  const root = document.documentElement;
  expect([root.lang, root.dir, root.dataset.language]).toEqual(['fa', 'rtl', 'fa']);
  expect(document.title).toContain('اسمایر');
  expect(translate(english)).toContain('گفتار');
  // One extra space makes a different key, so the text comes back unchanged.
  expect(translate(`${english} `)).toBe(`${english} `);
  expect(translate(english, [], 'en')).toBe(english);
  expect(setLanguage('de' as Language)).toBe(false);
  expect(getLanguage()).toBe('fa');
});

test('a tab keeps its language when another one changes to a different one', async () => {
  const tab = openOtherTab();
  const elsewhere = await tab.load<typeof import('./translate')>('/src/i18n/translate.ts');
  // Listening must start before the change, or the event could be missed. `storage` fires only in
  // other documents than the one that wrote.
  const heard = new Promise((resolve) => {
    window.addEventListener('storage', resolve, { once: true });
  });
  elsewhere.setLanguage('fa');
  await heard;
  expect(getLanguage()).toBe('en');
  expect(document.documentElement.dir).toBe('ltr');
  tab.close();
});

test('a count chooses between two English texts, and Persian writes its own digits', async () => {
  await loadPersian();
  const shown = (count: number) => translate(plural(count, '{0} vote', '{0} votes'), [count]);
  expect([shown(0), shown(1), shown(2)]).toEqual(['0 votes', '1 vote', '2 votes']);
  expect(localDigits('1:02 · 2.5')).toBe('1:02 · 2.5');
  setLanguage('fa');
  expect(shown(1)).toBe('۱ رأی');
  expect(localDigits('1:02 · 2.5')).toBe('۱:۰۲ · ۲٫۵');
});
