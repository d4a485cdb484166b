/** What the advisor remembers: the kinds of memories, and why they could not be gathered. */
export default {
  'Voice notes': 'یادداشت‌های صوتی',
  Topics: 'موضوع‌ها',
  Dates: 'تاریخ‌ها',
  'Personal memory': 'حافظهٔ شخصی',
  'Board card': 'کارت برد',

  'Allow conversation context in Memory & preferences before using this selection.':
    'پیش از استفاده از این انتخاب، در «حافظه و تنظیمات» اجازهٔ استفاده از زمینهٔ گفتگوها را بدهید.',
  'Allow AI access to the selected conversations in Memory & preferences first.':
    'اول در «حافظه و تنظیمات» به هوش مصنوعی اجازهٔ دسترسی به گفتگوهای انتخاب‌شده را بدهید.',
  'This selection exceeds 200 conversations. Choose Groups or a specific conversation.':
    'این انتخاب بیش از ۲۰۰ گفتگو دارد. «گروه‌ها» یا یک گفتگوی مشخص را انتخاب کنید.',

  'Sign in again.': 'دوباره وارد شوید.',
  'Could not build the memory map. Try again.': 'نقشهٔ حافظه ساخته نشد. دوباره تلاش کنید.',
  'Could not sync the memory map.': 'نقشهٔ حافظه همگام نشد.',
  'Live memory sync will retry when you reopen Osmire AI.':
    'همگام‌سازی زندهٔ حافظه با باز کردن دوبارهٔ هوش مصنوعی اسمایر از سر گرفته می‌شود.',
  'Live memory update could not finish. It will retry when new messages arrive.':
    'به‌روزرسانی زندهٔ حافظه کامل نشد. با رسیدن پیام‌های تازه دوباره تلاش می‌شود.',
  'Could not save the local memory map. Check device storage.':
    'نقشهٔ حافظه روی این دستگاه ذخیره نشد. فضای ذخیره‌سازی دستگاه را بررسی کنید.',
};
