import { getLanguage, translate } from '@/i18n/translate';

/**
 * For an English text with another meaning elsewhere, which has another word in Persian: `meaning` is the English
 * text whose translation is right here.
 */
export const translateMeaning = (english: string, meaning: string): string =>
  getLanguage() === 'fa' ? translate(meaning) : english;
