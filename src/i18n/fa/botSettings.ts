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
  'Shown before someone starts a conversation.': 'پیش از شروع گفتگو دیده می‌شود.',
  'Profile preview': 'پیش‌نمایش نمایه',

  // Permissions
  'Only the owner can grant actions. Users review the published bot’s capabilities before chatting.':
    'فقط مالک می‌تواند اجازه بدهد. کاربران پیش از گفتگو توانایی‌های ربات منتشرشده را می‌بینند.',
  'Share search queries and read public pages. AI answers require Osmire AI Pro.':
    'عبارت جستجو را می‌فرستد و صفحه‌های عمومی را می‌خواند. پاسخ هوش مصنوعی به Osmire AI Pro نیاز دارد.',
  'Send the configured prompt to the server’s AI provider.':
    'درخواست تنظیم‌شده را به سرویس هوش مصنوعی سرور می‌فرستد.',
  'Share collected fields with the bot team.': 'آنچه گردآوری می‌شود به تیم ربات می‌رسد.',
  'Pure computation with strict time and memory limits.':
    'فقط محاسبه، با محدودیت سخت زمان و حافظه.',
  'Allowed service hosts': 'سرویس‌های مجاز',
  'You have no boards that this bot could use.':
    'بردی ندارید که این ربات بتواند از آن استفاده کند.',
  'No external service hosts are configured.': 'هیچ سرویس بیرونی تنظیم نشده است.',
  'Allowed boards': 'بردهای مجاز',
  'Permission changes are not saved yet.': 'تغییر اجازه‌ها هنوز ذخیره نشده است.',
  'Save permissions': 'ذخیرهٔ اجازه‌ها',

  // Credentials
  'Private credentials': 'کلیدهای خصوصی',
  'Credentials stay encrypted on Osmire servers. Their values are never returned to the editor or AI builder.':
    'کلیدها رمزگذاری‌شده روی سرورهای اسمایر می‌مانند. مقدارشان هرگز به ویرایشگر یا سازندهٔ هوش مصنوعی برنمی‌گردد.',
  'Delete credential': 'حذف کلید',
  'Credential name': 'نام کلید',
  'Service host': 'سرویس',
  'Choose an allowed host': 'یک سرویس مجاز انتخاب کنید',
  'Bearer token': 'توکن دسترسی',
  'Add credential': 'افزودن کلید',

  // Webhook
  'Authenticated webhook': 'وب‌هوک با احراز هویت',
  'Use the token in the x-osmire-bot-token header. Each request needs a unique operationId and an optional text field. Rotating revokes the previous token.':
    'توکن را در سرآیند x-osmire-bot-token بفرستید. هر درخواست یک operationId یکتا می‌خواهد و اگر بخواهید یک text. با توکن تازه، توکن قبلی از کار می‌افتد.',
  'Rotate webhook token': 'تعویض توکن وب‌هوک',
  'Generate webhook token': 'ساختن توکن وب‌هوک',
  'Save this token now. It is shown only once.':
    'این توکن را همین حالا نگه دارید. فقط یک بار نشان داده می‌شود.',
  'Copy token': 'کپی توکن',

  // Team and versions
  'Bot team': 'تیم ربات',
  'Editors can change drafts. Viewers can inspect workflows and collected records. Only the owner publishes and grants permissions.':
    'ویرایشگران پیش‌نویس را تغییر می‌دهند. بینندگان گردش کار و رکوردها را می‌بینند. فقط مالک منتشر می‌کند و اجازه می‌دهد.',
  Role: 'نقش',
  'Published versions': 'نسخه‌های منتشرشده',
  'Save your current draft before restoring a version.':
    'پیش از بازگرداندن یک نسخه، پیش‌نویس فعلی را ذخیره کنید.',
  'Restore an earlier version as a draft, then review and publish it.':
    'یکی از نسخه‌های قبلی را به پیش‌نویس برگردانید، سپس بازبینی و منتشرش کنید.',
  'Restore draft': 'بازگرداندن به پیش‌نویس',
  'Version {0} is your draft now': 'نسخهٔ {0} اکنون پیش‌نویس شماست',

  // Availability
  'Bot availability': 'در دسترس بودن ربات',
  'Disable bot': 'غیرفعال کردن ربات',
  'Enable bot': 'فعال کردن ربات',
  'Disabling cancels active runs. Deleting removes workflows, credentials, conversations and records.':
    'با غیرفعال کردن، اجراهای جاری لغو می‌شوند. با حذف، گردش کارها، کلیدها، گفتگوها و رکوردها از میان می‌روند.',
  'Delete bot': 'حذف ربات',
  'Delete bot?': 'ربات حذف شود؟',
  'This permanently deletes the bot and all of its data.':
    'ربات و همهٔ داده‌هایش برای همیشه حذف می‌شود.',
};
