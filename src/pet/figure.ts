import { formatNumber } from '@/i18n/translate';

/** A count in the digits of the language, without separators. */
export const figure = (value: number): string => formatNumber(value, { useGrouping: false });
