/**
 * Pairs English labels and messages for the settings menu, Simple Mode and the language choice
 * with their Persian text. The closing entries tell the reader that the choice is kept in the
 * browser and leaves messages and board content untranslated, so they hold only while the language
 * setting behaves that way.
 */
export default {
  'Simple Mode': 'حالت ساده',
  'Simple Mode is off': 'حالت ساده خاموش است',
  'Use Simple Mode': 'استفاده از حالت ساده',
  Language: 'زبان',
  'Back to chats': 'بازگشت به گفتگوها',
  'Settings menu': 'منوی تنظیمات',
  'All settings': 'همهٔ تنظیمات',

  'App language': 'زبان برنامه',
  'Choose the language used throughout Osmire.': 'زبان تمام بخش‌های اسمایر را انتخاب کنید.',
  'Language preference could not be saved. Allow browser storage and try again.':
    'زبان ذخیره نشد. اجازهٔ ذخیره‌سازی را در مرورگر بدهید و دوباره تلاش کنید.',
  'Your choice is remembered in this browser. Messages and your board content keep their original language.':
    'این انتخاب در این مرورگر ذخیره می‌شود. زبان متن پیام‌ها و محتوای بردهای شما تغییری نمی‌کند.',
} as Record<string, string>;
