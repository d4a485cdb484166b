/** The calendar of the assistant. */
export default {
  'Previous month': 'ماه قبل',
  'Next month': 'ماه بعد',
  '{0} saved events': '{0} رویداد ذخیره‌شده',
  'Add reminder': 'افزودن یادآور',
  Time: 'ساعت',
  'Confirm and save': 'تأیید و ذخیره',
  'Loading reminders…': 'در حال بارگذاری یادآورها…',
  'Could not load reminders.': 'یادآورها بارگذاری نشدند.',
  'Nothing on this day.': 'برای این روز چیزی نیست.',
  'No date yet': 'هنوز بدون تاریخ',
};
