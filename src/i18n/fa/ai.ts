/** AI: whether it may be used, and what it has made. */
export default {
  'Enable in all chats': 'در همهٔ گفتگوها روشن شود',
  'Keep AI off': 'هوش مصنوعی خاموش بماند',
  'Could not save AI settings. Please try again.':
    'تنظیمات هوش مصنوعی ذخیره نشد. لطفاً دوباره تلاش کنید.',
  'Explicit AI consent is required': 'برای استفاده از هوش مصنوعی، اجازهٔ شما لازم است',
  'Osmire AI Pro is required to use AI features.':
    'برای استفاده از هوش مصنوعی به Osmire AI Pro نیاز دارید.',

  // Answers that arrive word by word.
  'Osmire AI stream unavailable.': 'پاسخ هوش مصنوعی اسمایر در دسترس نیست.',
  'Osmire AI response is too large.': 'پاسخ هوش مصنوعی اسمایر بیش از اندازه بلند است.',
  'Osmire AI could not finish. Please retry.':
    'هوش مصنوعی اسمایر نتوانست پاسخ را تمام کند. دوباره تلاش کنید.',
  'The Osmire AI response was interrupted.': 'پاسخ هوش مصنوعی اسمایر نیمه‌کاره ماند.',
  'Osmire AI returned an empty response. Please retry.':
    'پاسخ هوش مصنوعی اسمایر خالی بود. دوباره تلاش کنید.',
};
