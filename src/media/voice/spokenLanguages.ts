/*
 * Offers codes for languages that may be spoken, picks a default by interface language, and names
 * a code in the reader's locale.
 */
import { getLanguage, getLocale } from '@/i18n/translate';

export const extraSpokenLanguages = [
  'ar',
  'tr',
  'ur',
  'hi',
  'fr',
  'de',
  'es',
  'ru',
  'zh',
  'ja',
  'ko',
  'it',
  'pt',
] as const;

/** A code, or `auto`. */
export const defaultSpokenLanguage = () => (getLanguage() === 'fa' ? 'fa' : 'auto');

export function nameOfLanguage(code: string): string {
  return new Intl.DisplayNames(getLocale(), { type: 'language' }).of(code) ?? code;
}
