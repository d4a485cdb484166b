/** What the advisor remembers: the kinds of memories, and why they could not be gathered. */
export default {
  'Voice notes': 'یادداشت‌های صوتی',
  Topics: 'موضوع‌ها',
  Dates: 'تاریخ‌ها',

  'Allow conversation context in Memory & preferences before using this selection.':
    'پیش از استفاده از این انتخاب، در «حافظه و تنظیمات» اجازهٔ استفاده از زمینهٔ گفتگوها را بدهید.',
  'Allow AI access to the selected conversations in Memory & preferences first.':
    'نخست در «حافظه و تنظیمات» به هوش مصنوعی اجازهٔ دسترسی به گفتگوهای انتخاب‌شده را بدهید.',
  'This selection exceeds 200 conversations. Choose Groups or a specific conversation.':
    'این انتخاب بیش از ۲۰۰ گفتگو دارد. «گروه‌ها» یا یک گفتگوی مشخص را انتخاب کنید.',
};
