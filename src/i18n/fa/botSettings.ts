/** Who a bot is, what it may do, and who works on it. */
export default {
  // Identity
  Mint: 'نعنایی',
  'Bot identity': 'هویت ربات',
  'Make your bot recognizable in search, profiles and conversations.':
    'کاری کنید که رباتتان در جستجو، نمایه و گفتگو شناخته شود.',
  'Profile photo': 'عکس نمایه',
  'A face for your bot. PNG, JPEG or WebP.': 'چهره‌ای برای رباتتان. PNG، JPEG یا WebP.',
  'Change photo': 'تغییر عکس',
  'Add photo': 'افزودن عکس',
  'Remove photo': 'برداشتن عکس',
  'Bot name': 'نام ربات',
  Category: 'دسته',
  'About this bot': 'دربارهٔ این ربات',
  'What can people do with your bot?': 'مردم با ربات شما چه کاری می‌توانند بکنند؟',
  'Shown on the profile and in search results.': 'در نمایه و نتایج جستجو دیده می‌شود.',
  'Welcome introduction': 'معرفی خوشامدگویی',
  'Hi! I can help you get things done. Where should we start?':
    'سلام! می‌توانم در کارها کمکتان کنم. از کجا شروع کنیم؟',
  'Shown before someone starts a conversation.': 'پیش از آغاز گفتگو دیده می‌شود.',
  'Profile preview': 'پیش‌نمایش نمایه',

  // Permissions
  'Only the owner can grant actions. Users review the published bot’s capabilities before chatting.':
    'فقط مالک می‌تواند اجازه بدهد. کاربران پیش از گفتگو توانایی‌های ربات منتشرشده را می‌بینند.',
};
