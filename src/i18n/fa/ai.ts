/** AI: whether it may be used, and what it has made. */
export default {
  'Osmire AI': 'هوش مصنوعی اسمایر',
  'Enable in all chats': 'در همهٔ گفتگوها روشن شود',
  'Keep AI off': 'هوش مصنوعی خاموش بماند',
  'Could not load AI settings. Please try again.':
    'تنظیمات هوش مصنوعی خوانده نشد. لطفاً دوباره تلاش کنید.',
  'Could not save AI settings. Please try again.':
    'تنظیمات هوش مصنوعی ذخیره نشد. لطفاً دوباره تلاش کنید.',
  'Explicit AI consent is required': 'برای استفاده از هوش مصنوعی، اجازهٔ شما لازم است',
  'Osmire AI Pro is required to use AI features.':
    'برای استفاده از هوش مصنوعی به Osmire AI Pro نیاز دارید.',
};
