/** Bots as every screen shows them: their kind, and why something with them did not work. */
export default {
  Bot: 'ربات',
  General: 'عمومی',
  Productivity: 'بهره‌وری',
  'Customer support': 'پشتیبانی مشتریان',
  Education: 'آموزش',
  Community: 'انجمن',
  'Personal assistant': 'دستیار شخصی',

  'Osmire AI Pro is required for AI features.':
    'برای امکانات هوش مصنوعی به Osmire AI Pro نیاز دارید.',
  'Web search is temporarily unavailable. Try again later.':
    'جستجوی وب موقتاً در دسترس نیست. بعداً دوباره تلاش کنید.',
  'Enter a search query of up to 500 characters.': 'عبارتی تا ۵۰۰ نویسه برای جستجو بنویسید.',
  'Enter a public HTTPS page URL.': 'نشانی یک صفحهٔ عمومی HTTPS را بنویسید.',
  'Choose a PNG, JPEG or WebP photo smaller than 10 MB.':
    'عکسی با قالب PNG، JPEG یا WebP و کوچک‌تر از ۱۰ مگابایت انتخاب کنید.',
  'Check the bot’s photo, introduction and profile settings.':
    'عکس، معرفی و تنظیمات نمایهٔ ربات را بررسی کنید.',
  'This message is no longer available. Reload the conversation.':
    'این پیام دیگر در دسترس نیست. گفتگو را دوباره باز کنید.',
  'AI is still building your workflow. Open the builder to resume.':
    'هوش مصنوعی هنوز روند کار شما را می‌سازد. برای ادامه، سازنده را باز کنید.',
  'Bot execution is temporarily unavailable.': 'اجرای ربات‌ها موقتاً ممکن نیست.',
  'The server’s AI provider is not configured.': 'سرویس هوش مصنوعی سرور تنظیم نشده است.',
  'The AI provider is unavailable. Try again later.':
    'سرویس هوش مصنوعی در دسترس نیست. بعداً دوباره تلاش کنید.',
  'This bot runs in another region. Connect to its home server and retry.':
    'این ربات در منطقهٔ دیگری اجرا می‌شود. به سرور خودش وصل شوید و دوباره تلاش کنید.',
  'AI is disabled in account settings.': 'هوش مصنوعی در تنظیمات حساب خاموش است.',
  'Python isolation is unavailable on this server.': 'اجرای جداگانهٔ پایتون روی این سرور ممکن نیست.',
  'The Python step failed. Review the code or ask AI to repair it.':
    'گام پایتون ناموفق بود. کد را بازبینی کنید یا از هوش مصنوعی بخواهید درستش کند.',
  'Python exceeded its execution time limit.': 'اجرای پایتون بیش از زمان مجاز طول کشید.',
  'You have reached the AI builder limit. Try again later.':
    'به سقف ساختن با هوش مصنوعی رسیده‌اید. بعداً دوباره تلاش کنید.',
  'AI could not produce a valid workflow. Refine your request and retry.':
    'هوش مصنوعی نتوانست روند کار درستی بسازد. درخواستتان را دقیق‌تر کنید و دوباره تلاش کنید.',
  'Review AI data sharing before generating a workflow.':
    'پیش از ساختن روند کار، اشتراک داده با هوش مصنوعی را بازبینی کنید.',
  'That bot username is already taken.': 'این نام کاربری ربات قبلاً گرفته شده است.',
  'Use 5–32 letters, numbers or underscores, beginning with a letter.':
    '۵ تا ۳۲ حرف انگلیسی، رقم یا زیرخط بنویسید که با حرف آغاز شود.',
  'This draft changed on another device. Reload before saving.':
    'این پیش‌نویس در دستگاه دیگری تغییر کرده است. پیش از ذخیره، دوباره بارش کنید.',
  'This bot is unavailable or you do not have access.':
    'این ربات در دسترس نیست یا اجازهٔ دسترسی ندارید.',
  'Grant the required permissions before publishing.': 'پیش از انتشار، اجازه‌های لازم را بدهید.',
  'Only the bot owner can do this.': 'فقط مالک ربات می‌تواند این کار را بکند.',
  'You have view-only access to this bot.': 'فقط می‌توانید این ربات را ببینید.',
  'Connections cannot create a loop.': 'اتصال‌ها نباید حلقه بسازند.',
  'Connect every trigger to an action.': 'هر شروع را به یک کار وصل کنید.',
  'Connect every step or remove unused steps.':
    'همهٔ گام‌ها را وصل کنید یا گام‌های بی‌استفاده را بردارید.',
  'Connect both the Yes and No branches.': 'هر دو مسیر «بله» و «خیر» را وصل کنید.',
  'Choose a valid connection between steps.': 'اتصال درستی میان گام‌ها انتخاب کنید.',
  'Review this bot’s current permissions before continuing.':
    'پیش از ادامه، اجازه‌های کنونی این ربات را بازبینی کنید.',
  'Wait for the current run to finish or cancel it.':
    'صبر کنید تا اجرای کنونی تمام شود یا آن را لغو کنید.',
  'This bot has reached its run limit. Try again later.':
    'این ربات به سقف اجرا رسیده است. بعداً دوباره تلاش کنید.',
  'This bot has no workflow for that message or command.':
    'این ربات برای آن پیام یا فرمان روندی ندارد.',
  'Choose an approved service host.': 'یک میزبان تأییدشده انتخاب کنید.',
  'Grant access to this service first.': 'اول اجازهٔ دسترسی به این سرویس را بدهید.',
  'The credential is missing or belongs to another service.':
    'کلید دسترسی نیست یا به سرویس دیگری تعلق دارد.',
  'Choose a value from the variable picker.': 'مقداری از فهرست متغیرها انتخاب کنید.',
  'Choose a board and a list.': 'یک برد و یک فهرست انتخاب کنید.',
  'Choose an interval between 5 minutes and 7 days.': 'بازه‌ای از ۵ دقیقه تا ۷ روز انتخاب کنید.',
  'Check the inserted values in this field.': 'مقدارهای گذاشته‌شده در این قسمت را بررسی کنید.',
  'A step produced too much text.': 'یکی از گام‌ها متن بسیار زیادی ساخت.',
  'The published workflow changed. Start a new run.':
    'روند منتشرشده تغییر کرده است. اجرای تازه‌ای را آغاز کنید.',
  'Check the selected step’s fields and connections.':
    'قسمت‌ها و اتصال‌های گام انتخاب‌شده را بررسی کنید.',
  'Could not complete this action. Check your connection and retry.':
    'این کار انجام نشد. اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.',
};
