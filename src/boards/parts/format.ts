import { getLocale } from '@/i18n/translate';
import { dateFormatter } from '@/lib/dateFormatter';

/** Month and day. A date alone, without a time, is to be given with one: it would count as midnight in London. */
export const formatBoardDate = (time: string) =>
  dateFormatter(getLocale(), { month: 'short', day: 'numeric' }).format(new Date(time));

/** Where a link leads, in a word. */
export function linkHost(address: string): string {
  return URL.canParse(address) ? new URL(address).hostname.replace(/^www\./, '') : address;
}
