/*
 * Turns the English texts that tests use into what a page shows, for Persian from one table merged
 * out of the app's modules on import.
 */
import { readdirSync } from 'node:fs';

/** An English text of the app in the language of a person. */
export type Say = (english: string) => string;

export const inEnglish: Say = (english) => english;

const folder = new URL('../src/i18n/fa/', import.meta.url);
const files = readdirSync(folder, { recursive: true, encoding: 'utf8' });
const areas = await Promise.all(
  files
    .filter((file) => file.endsWith('.ts'))
    .map(async (file) => (await import(new URL(file, folder).href)).default),
);
const persian: Record<string, string> = Object.assign({}, ...areas);

export const inPersian: Say = (english) => {
  const translated = persian[english];
  // A missing text fails here by name, not later as a locator that finds nothing.
  if (translated === undefined) throw new Error(`No Persian for “${english}”.`);
  return translated;
};
