/** Emoji, stickers, GIFs and gifts: their names, bubbles and pickers. */
export default {
  'Smileys & People': 'چهره‌ها و آدم‌ها',
  'Gestures & Body': 'حرکت‌ها و بدن',
  'Animals & Nature': 'حیوانات و طبیعت',
  'Food & Drink': 'خوراک و نوشیدنی',
  'Travel & Places': 'سفر و مکان‌ها',
  Activities: 'سرگرمی‌ها',
  Objects: 'اشیا',
  Symbols: 'نمادها',
  Flags: 'پرچم‌ها',
  Gift: 'هدیه',
} as Record<string, string>;
