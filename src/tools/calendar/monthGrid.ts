import { getLanguage, getLocale, type Language } from '@/i18n/translate';
import { dateFormatter } from '@/lib/dateFormatter';

/** A month of the calendar that the language uses. All days are local midnights. */
interface MonthGrid {
  start: Date;
  /** First day of the next month. */
  next: Date;
  /** Last day of the month before. */
  previousDay: Date;
  days: number;
  /** The date of a day of the month, from 1 on. */
  dateAt: (day: number) => Date;
}

/** Counts days and not hours: those change when the clocks do. */
const moved = (date: Date, days: number) =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);

export function monthGrid(date: Date, language: Language = getLanguage()): MonthGrid {
  const calendar = language === 'fa' ? 'persian' : 'gregory';
  const formatter = dateFormatter(`en-u-ca-${calendar}-nu-latn`, { day: 'numeric' });
  const dayOf = (day: Date) => Number.parseInt(formatter.format(day), 10);

  const start = moved(date, 1 - dayOf(date));
  let days = 28;
  while (days < 32 && dayOf(moved(start, days)) !== 1) days += 1;
  return {
    start,
    next: moved(start, days),
    previousDay: moved(start, -1),
    days,
    dateAt: (day) => moved(start, day - 1),
  };
}

interface WeekLocale extends Intl.Locale {
  getWeekInfo?: () => { firstDay: number };
  weekInfo?: { firstDay: number };
}

/** 0 is Sunday. */
export function firstWeekday(locale = getLocale()): number {
  if (locale === 'fa-IR') return 6;
  const known: WeekLocale = new Intl.Locale(locale);
  return ((known.getWeekInfo?.() ?? known.weekInfo)?.firstDay ?? 0) % 7;
}

/** So many days of the first week belong to the month before. */
export const daysBefore = (start: Date, first = firstWeekday()) => (start.getDay() - first + 7) % 7;
