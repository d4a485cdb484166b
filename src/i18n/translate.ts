import { useSyncExternalStore } from 'react';
import { safeStorage } from '@/lib/storage';
import { hasRightToLeft } from '@/lib/texts';

export type Language = 'en' | 'fa';

const STORAGE_KEY = 'osmire.language';
const PERSIAN_TITLE = 'اسمایر — گفتگو، کاوش و بردها';

let language: Language = safeStorage.get(STORAGE_KEY) === 'fa' ? 'fa' : 'en';

/** The Persian texts come in parts: for the first screens, for all others, and for what only staff sees. */
const persianParts = {
  start: () => import('./persianStart'),
  screens: () => import('./persianScreens'),
  staff: () => import('./persianStaff'),
};
export type PersianPart = keyof typeof persianParts;

const persian = new Map<string, string>();
const persianLoads = new Map<PersianPart, Promise<void>>();
const listeners = new Set<() => void>();
// Counts changes of what a text comes out as, so that a table arriving late renders the app again too.
let revision = 0;

/** Renders the app anew, where texts come out differently than before. */
export function renewTexts(): void {
  revision += 1;
  for (const listener of [...listeners]) listener();
}

export function getLanguage(): Language {
  return language;
}

export function getLocale(): 'fa-IR' | 'en-US' {
  return language === 'fa' ? 'fa-IR' : 'en-US';
}

async function fetchPersian(part: PersianPart): Promise<void> {
  const { areas } = await persianParts[part]();
  for (const area of Object.values(areas)) {
    for (const [english, translated] of Object.entries(area)) persian.set(english, translated);
  }
  if (language === 'fa') renewTexts();
}

/** Fetches a part once. Until it is there, Persian shows the English texts. */
export function loadPersianPart(part: PersianPart): Promise<void> {
  let load = persianLoads.get(part);
  if (load === undefined) {
    load = fetchPersian(part).catch((error: unknown) => {
      persianLoads.delete(part);
      throw error;
    });
    persianLoads.set(part, load);
  }
  return load;
}

// Whoever changes to Persian later gets these too.
const neededParts = new Set<PersianPart>(['start', 'screens']);

/** For a screen that is about to show. Without the part it shows in English, which is better than not at all. */
export async function needPersianPart(part: PersianPart): Promise<void> {
  neededParts.add(part);
  if (language === 'fa') await loadPersianPart(part).catch(() => undefined);
}

/** For all screens that everybody has. */
export async function loadPersian(): Promise<void> {
  await Promise.all([loadPersianPart('start'), loadPersianPart('screens')]);
}

export function setLanguage(next: Language): boolean {
  if (next !== 'en' && next !== 'fa') return false;
  if (!safeStorage.set(STORAGE_KEY, next)) return false;
  language = next;
  applyDocumentLanguage();
  for (const part of neededParts) void needPersianPart(part);
  renewTexts();
  return true;
}

export function applyDocumentLanguage(): void {
  if (typeof document === 'undefined') return;
  const root = document.documentElement;
  root.lang = language;
  root.dir = language === 'fa' ? 'rtl' : 'ltr';
  root.dataset.language = language;
  document.title = language === 'fa' ? PERSIAN_TITLE : 'Osmire';
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Renders the component again whenever its texts may have changed. */
export function useLanguage(): Language {
  useSyncExternalStore(
    subscribe,
    () => revision,
    () => 0,
  );
  return typeof document === 'undefined' ? 'en' : language;
}

export type TranslationValue = string | number | null | undefined;

// Made when a number is shown: the first one of a page takes 50 ms, which every start would wait for.
let persianNumbers: Intl.NumberFormat | undefined;

const directionOverrides = /[\u202a-\u202e]/g;

function fill(value: TranslationValue, target: Language): string {
  if (target === 'fa' && typeof value === 'number') {
    persianNumbers ??= new Intl.NumberFormat('fa-IR', {
      useGrouping: false,
      maximumFractionDigits: 20,
    });
    return persianNumbers.format(value);
  }
  // A name could turn around the sentence that it stands in.
  const plain = String(value ?? '').replace(directionOverrides, '');
  // Isolates keep a name in its own direction inside a sentence that runs the other way.
  return target === 'fa' || hasRightToLeft(plain) ? `\u2068${plain}\u2069` : plain;
}

export function translate(
  source: string,
  values: readonly TranslationValue[] = [],
  target: Language = language,
): string {
  const found = target === 'fa' ? (persian.get(source) ?? source) : source;
  // One pass with a function: a value that itself holds "{1}" or "$&" comes out as it is.
  return found.replace(/\{(\d+)\}/g, (placeholder, digits: string) => {
    const index = Number(digits);
    return index < values.length ? fill(values[index], target) : placeholder;
  });
}

export function translateIfString<T>(value: T): T | string {
  return typeof value === 'string' ? translate(value) : value;
}

// Building one costs more than a hundred uses of it.
const plainNumbers = new Map<string, Intl.NumberFormat>();

export function formatNumber(value: number, options?: Intl.NumberFormatOptions): string {
  if (options === undefined) {
    const locale = getLocale();
    const format = plainNumbers.get(locale) ?? new Intl.NumberFormat(locale);
    plainNumbers.set(locale, format);
    return format.format(value);
  }
  return new Intl.NumberFormat(getLocale(), options).format(value);
}

/** The English text for a count. Persian says every count alike, so only `many` is translated. */
export function plural(count: number | undefined, one: string, many: string): string {
  return count === 1 && language === 'en' ? one : many;
}

/** Digits and signs of the language in what is no sentence: 1:05, 2.5 and 80%. */
export function localDigits(shown: string): string {
  if (language !== 'fa') return shown;
  return shown
    .replace(/(\d)\.(?=\d)/g, '$1٫')
    .replace('%', '٪')
    .replace(/\d/g, (digit) => String.fromCharCode(0x06f0 + Number(digit)));
}
