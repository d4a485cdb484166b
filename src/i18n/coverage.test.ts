/*
 * Scans the raw source of the app for string literals handed to text calls and checks them against
 * the Persian tables. The three imported sets of areas are merged into one lookup from English to
 * Persian, which the first two tests use. The last test reads the areas themselves, since the
 * lookup has already folded duplicates together.
 */
import { expect, test } from 'vitest';
import { areas as screens } from './persianScreens';
import { areas as staff } from './persianStaff';
import { areas as start } from './persianStart';

const areas = { ...start, ...screens, ...staff };
const persianTranslations = new Map(Object.values(areas).flatMap((area) => Object.entries(area)));

const sources = import.meta.glob<string>('/src/**/*.{ts,tsx}', {
  query: '?raw',
  import: 'default',
  eager: true,
});

/**
 * A backtick string matches only without a bare dollar sign, so templates with inserted values are
 * passed over.
 */
const STRING = String.raw`'(?:[^'\\\n]|\\.)*'|"(?:[^"\\\n]|\\.)*"|${'`'}(?:[^${'`'}\\$]|\\.)*${'`'}`;
const calls = new RegExp(
  String.raw`\b(?:translate|text|toast\.\w+)\(\s*(${STRING})(?:\s*,\s*(${STRING}))?`,
  'g',
);

/** Persian says every count alike, so the text for one needs no translation. */
const counted = new RegExp(String.raw`\bplural\(\s*[^'"]+?,\s*(?:${STRING}),\s*(${STRING})`, 'g');

function unquote(literal: string): string {
  // Order matters: were the general backslash rule first, \n would turn into a plain n.
  return literal
    .slice(1, -1)
    .replace(/\\u\{?([0-9a-fA-F]+)\}?/g, (_, hex: string) =>
      String.fromCodePoint(Number.parseInt(hex, 16)),
    )
    .replace(/\\n/g, '\n')
    .replace(/\\(.)/g, '$1');
}

function shownTexts(): Map<string, string> {
  const found = new Map<string, string>();
  for (const [file, source] of Object.entries(sources)) {
    if (/\.(?:test|gallery)\.tsx?$|\/testing\/|\/gallery\//.test(file)) continue;
    for (const match of [...source.matchAll(calls), ...source.matchAll(counted)]) {
      for (const literal of match.slice(1)) {
        // The optional second argument of a call is undefined where absent.
        if (literal !== undefined) found.set(unquote(literal), file);
      }
    }
  }
  return found;
}

/**
 * Sorted, because a translation may reorder them: "{1} {0}" and "{0} {1}" both give "{0},{1}".
 */
const placeholders = (value: string) => (value.match(/\{\d+\}/g) ?? []).sort().join();

test('every text that the app shows has a Persian translation', () => {
  const missing = [...shownTexts()].filter(([english]) => !persianTranslations.has(english));
  expect(missing).toEqual([]);
});

test('a translation keeps the placeholders of its English text', () => {
  const broken = [...persianTranslations].filter(
    ([english, persian]) => placeholders(english) !== placeholders(persian),
  );
  expect(broken).toEqual([]);
});

test('a text that two areas show is translated once', () => {
  const translated = Object.values(areas).flatMap(Object.keys);
  expect(translated.filter((english, place) => translated.indexOf(english) !== place)).toEqual([]);
});
