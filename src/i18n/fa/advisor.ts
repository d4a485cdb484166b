/** The advisor in Saved Messages: what it may read, remembers, and how it writes. */
export default {
  'Loading advisor…': 'در حال باز کردن مشاور…',
  'Meet your thinking partner.': 'با همراه فکری خود آشنا شوید.',
  'Find the right words, make a plan, and turn your conversations into clear next steps with Osmire AI.':
    'با هوش اسمایر کلمه‌های درست را پیدا کنید، برنامه بریزید و گفتگوهایتان را به گام‌های روشن تبدیل کنید.',
  'Double-Blind Client Privacy': 'حریم خصوصی روی دستگاه شما',
  'Names and private identifiers are tokenized client-side before leaving your device.':
    'نام‌ها و شناسه‌های خصوصی پیش از ترک دستگاه با نشانه‌های ناشناس جایگزین می‌شوند.',
  'On-Premise Private Inference': 'پردازش خصوصی روی سرور خودی',
  'Only what a question needs': 'فقط آنچه پرسش نیاز دارد',
  'Chosen excerpts go to the AI service. Memory and preferences stay encrypted on this device.':
    'بخش‌های انتخاب‌شده به سرویس هوش مصنوعی می‌روند. حافظه و تنظیمات رمزگذاری‌شده روی این دستگاه می‌مانند.',
  'Enable for All Conversations': 'فعال کردن برای همه گفتگوها',
  'Enable for this chat only': 'فعال کردن فقط برای این گفتگو',

  'AI context': 'زمینه هوش مصنوعی',
  'All conversations': 'همه گفتگوها',
  'Group conversations': 'گفتگوهای گروهی',
  'Selected conversation': 'گفتگوی انتخاب‌شده',
  '+ Boards': '+ بردها',
  'Memory & preferences': 'حافظه و تنظیمات',
  'Choose conversation context': 'انتخاب زمینه گفتگوها',
  'Include my boards': 'بردهای من را هم در نظر بگیر',

  'Personalize Osmire AI': 'مشاور را برای خودتان تنظیم کنید',
  'Choose its context, what it remembers, and how it writes.':
    'منابع، حافظه و سبک نوشتن مشاور را انتخاب کنید.',
  'Settings sections': 'بخش‌های تنظیمات',
  Memory: 'حافظه',
  'Writing style': 'سبک نوشتن',
  'Save preferences': 'ذخیره تنظیمات',
  'Changes could not be saved. Please try again.': 'ذخیره تغییرات انجام نشد. دوباره تلاش کنید.',

  'Where should context come from?': 'زمینه از کجا دریافت شود؟',
  'Uses recent available excerpts, not unlimited conversation history.':
    'از بخش‌های اخیر و در دسترس گفتگوها استفاده می‌کند، نه تاریخچه نامحدود.',
  'Direct chats & groups': 'گفتگوهای مستقیم و گروه‌ها',
  'Your group conversations': 'گفتگوهای گروهی شما',
  'Saved messages': 'پیام‌های ذخیره‌شده',
  'Your personal collection': 'مجموعه شخصی شما',
  'Enable conversation context below to use this selection.':
    'برای استفاده از این انتخاب، دسترسی به زمینه گفتگوها را در پایین فعال کنید.',
  'Enable conversation context to use this selection.':
    'برای استفاده از این انتخاب، دسترسی به زمینه گفتگوها را فعال کنید.',
  'Allow conversation context': 'اجازه استفاده از زمینه گفتگوها',
  'Allow recent messages from direct chats and groups to be used for the selected scope. Turning this off keeps only individually approved chats available.':
    'اجازه استفاده از پیام‌های اخیر گفتگوهای مستقیم و گروه‌ها در محدوده انتخاب‌شده. با خاموش کردن، فقط گفتگوهایی در دسترس می‌مانند که جداگانه تأیید کرده‌اید.',
  'Or choose one conversation': 'یا یک گفتگو انتخاب کنید',
  'Search chats and groups…': 'جستجوی گفتگوها و گروه‌ها…',
  Chat: 'گفتگو',
  'No conversations found.': 'گفتگویی پیدا نشد.',
  'Messages are decrypted on this device. Selected context is shared with {0} when you ask Osmire AI.':
    'پیام‌ها روی این دستگاه رمزگشایی می‌شوند. هنگام پرسش از مشاور، زمینه انتخاب‌شده با {0} به اشتراک گذاشته می‌شود.',
  'the configured local AI service': 'سرویس هوش مصنوعی محلی',
  'the configured AI provider through Osmire': 'ارائه‌دهنده هوش مصنوعی از راه اسمایر',

  'A little context goes a long way': 'کمی زمینه، کمک بزرگی می‌کند',
  'Keep useful facts and names here. You can edit or erase them anytime.':
    'اطلاعات و نام‌های مفید را اینجا نگه دارید. هر زمان می‌توانید آن‌ها را ویرایش یا پاک کنید.',
  'What should it remember?': 'چه چیزهایی را به خاطر بسپارد؟',
  'Goals, preferences, commitments, or ongoing projects…':
    'اهداف، ترجیحات، تعهدات یا پروژه‌های جاری…',
  'Names to anonymize': 'نام‌هایی برای ناشناس‌سازی',
  'Names to replace with anonymous tokens before sharing. One per line…':
    'نام‌هایی که پیش از اشتراک‌گذاری با نشانه‌های ناشناس جایگزین می‌شوند. هر خط یک نام…',
  'Erase memory…': 'پاک کردن حافظه…',
  'Erase remembered facts and people? This cannot be undone.':
    'اطلاعات و افراد ذخیره‌شده پاک شوند؟ این کار قابل بازگشت نیست.',
  'Erase memory': 'پاک کردن حافظه',
  'Keep memory': 'نگه داشتن حافظه',

  'Find your voice': 'سبک خودتان را انتخاب کنید',
  'Start with a tone, then make it your own.':
    'با یک لحن شروع کنید و آن را به سلیقه خود تغییر دهید.',
  'Writing instructions': 'دستورالعمل نوشتن',
  Professional: 'رسمی',
  'Clear, structured, professional executive tone (matches the language of the conversation).':
    'رسمی، ساختاریافته، دقیق و محترمانه به زبان اداری.',
  Concise: 'مختصر',
  'Brief, direct, and practical. Lead with the answer and use the language of the conversation.':
    'مختصر، مستقیم و کاربردی. ابتدا پاسخ اصلی را به زبان گفتگو ارائه کن.',
  Friendly: 'دوستانه',
  'Warm, natural, and helpful. Use the language of the conversation.':
    'گرم، طبیعی و کمک‌کننده به زبان گفتگو.',
};
