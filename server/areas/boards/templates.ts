/*
 * Names the starting lists of each board template in English and Persian; the Record types demand
 * both languages for each template, so a new template needs both.
 */
import type { BoardTemplate } from '../../../src/contract/boards.ts';

type Language = 'en' | 'fa';

export const templateLists: Record<BoardTemplate, Record<Language, readonly string[]>> = {
  simple: {
    en: ['To do', 'In progress', 'Done'],
    fa: ['برای انجام', 'در حال انجام', 'انجام‌شده'],
  },
  project: {
    en: ['Backlog', 'Ready', 'In progress', 'Review', 'Delivered'],
    fa: ['ایده‌ها و کارهای آینده', 'آماده شروع', 'در حال انجام', 'بازبینی', 'تحویل‌شده'],
  },
  weekly: {
    en: ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'],
    fa: ['دوشنبه', 'سه‌شنبه', 'چهارشنبه', 'پنجشنبه', 'جمعه'],
  },
};
