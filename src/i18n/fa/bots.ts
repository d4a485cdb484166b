/** Bots: what their workflows are made of. */
export default {
  // Steps
  Trigger: 'شروع',
  'Start with a message, command, schedule or webhook.':
    'با پیام، فرمان، زمان‌بندی یا وب‌هوک شروع می‌شود.',
  'Reply with text and optional buttons.': 'با متن و دکمه‌های دلخواه پاسخ می‌دهد.',
  'Ask a question': 'پرسیدن سؤال',
  'Wait for an answer and save it to memory.': 'منتظر پاسخ می‌ماند و آن را به خاطر می‌سپارد.',
  Condition: 'شرط',
  'Route the conversation through Yes or No.': 'گفتگو را به مسیر «بله» یا «خیر» می‌برد.',
  'Compose text': 'نوشتن متن',
  'Prepare a reusable value for later steps.': 'مقداری برای گام‌های بعدی آماده می‌کند.',
  Remember: 'به خاطر سپردن',
  'Save a value privately for this user.': 'مقداری را خصوصی برای همین کاربر نگه می‌دارد.',
  Wait: 'انتظار',
  'Resume later, even after a server restart.':
    'بعداً ادامه می‌دهد، حتی پس از راه‌اندازی دوبارهٔ سرور.',
  'Ask Osmire AI': 'از اسمایر بپرسید',
  'Generate a response with an explicitly granted AI provider.':
    'با سرویس هوش مصنوعی که اجازه داده‌اید پاسخ می‌سازد.',
  'Search the web': 'جستجو در وب',
  'Search public websites or read a public page, with source links.':
    'در سایت‌های عمومی جستجو می‌کند یا صفحه‌ای را می‌خواند، همراه با پیوند منابع.',
  'Read a service': 'خواندن از یک سرویس',
  'Read an approved HTTPS endpoint using a private credential.':
    'با کلید خصوصی از نشانی HTTPS تأییدشده می‌خواند.',
  'Save a record': 'ذخیرهٔ رکورد',
  'Collect structured data for your team.': 'داده‌های منظم را برای تیم شما گرد می‌آورد.',
  'Python logic': 'منطق پایتون',
  'Transform data in an isolated, network-free sandbox.':
    'داده را در محیطی جدا و بدون شبکه تبدیل می‌کند.',
  'Add board card': 'افزودن کارت به برد',
  'Create a card on a board you explicitly allow.': 'روی بردی که اجازه داده‌اید کارت می‌سازد.',
  'Unknown step': 'گام ناشناخته',
  'Update the app to see and change what it does.':
    'برای دیدن و تغییر کار آن، برنامه را به‌روز کنید.',

  // What a step does, in one line
  message: 'پیام',
  manual: 'دستی',
  schedule: 'زمان‌بندی',
  webhook: 'وب‌هوک',
  equals: 'برابر است با',
  contains: 'شامل',
  startsWith: 'شروع می‌شود با',
  empty: 'خالی است',
  greater: 'بزرگ‌تر است از',
  less: 'کوچک‌تر است از',
  'Write a reply': 'پاسخی بنویسید',
  'Wait {0} seconds': '{0} ثانیه انتظار',

  // Values to insert
  'Message text': 'متن پیام',
  'Command arguments': 'ورودی‌های فرمان',
  'User name': 'نام کاربر',

  // Permissions
  'Search and read public websites': 'جستجو و خواندن سایت‌های عمومی',
  'Use Osmire AI': 'استفاده از هوش مصنوعی اسمایر',
  'Run isolated Python': 'اجرای پایتون در محیط جدا',
  'Collect records': 'گردآوری رکوردها',
  'Add board cards': 'افزودن کارت به بردها',
  'Read approved services': 'خواندن سرویس‌های تأییدشده',

  // Templates
  'Welcome bot': 'ربات خوشامدگویی',
  'A friendly /start command and instant replies.': 'یک فرمان دوستانهٔ ‎/start و پاسخ‌های فوری.',
  'Lead collection': 'گردآوری مشتریان',
  'Ask for a name and email, then save a record.': 'نام و ایمیل را می‌پرسد و ذخیره می‌کند.',
  'FAQ assistant': 'دستیار پرسش‌های رایج',
  'Route common questions without AI.': 'پرسش‌های رایج را بدون هوش مصنوعی پاسخ می‌دهد.',
  'AI chat bot': 'ربات گفتگوی هوشمند',
  'Connect messages to Osmire AI with explicit permission.':
    'پیام‌ها را با اجازهٔ شما به هوش مصنوعی اسمایر می‌سپارد.',
  'AI research assistant': 'دستیار پژوهش هوشمند',
  'Search the internet and answer with linked sources. Requires Osmire AI Pro.':
    'در اینترنت جستجو می‌کند و با پیوند منابع پاسخ می‌دهد. به Osmire AI Pro نیاز دارد.',
  'Web search bot': 'ربات جستجوی وب',
  'Find public web results and show source links.':
    'نتایج عمومی وب را می‌یابد و پیوند منابع را نشان می‌دهد.',
  'Scheduled check-in': 'یادآوری زمان‌بندی‌شده',
  'Send a recurring update to your bot conversation.':
    'پیامی تکرارشونده به گفتگوی ربات شما می‌فرستد.',
  'Board intake': 'ورودی برد',
  'Turn incoming messages into cards on an allowed board.':
    'پیام‌های رسیده را روی برد مجاز به کارت تبدیل می‌کند.',
  'Webhook inbox': 'صندوق وب‌هوک',
  'Collect authenticated webhook events as records.': 'رویدادهای وب‌هوکِ تأییدشده را ذخیره می‌کند.',
  'Personal notes': 'یادداشت‌های شخصی',
  'Remember a note and show it on demand.': 'یادداشتی را به خاطر می‌سپارد و با درخواست نشان می‌دهد.',

  // The public directory
  General: 'عمومی',
  Productivity: 'بهره‌وری',
  'Customer support': 'پشتیبانی مشتری',
  Education: 'آموزش',
  Community: 'انجمن',
  'Personal assistant': 'دستیار شخصی',

  // A conversation
  'Opening conversation…': 'در حال باز کردن گفتگو…',
  'Automated assistant': 'دستیار خودکار',
  'Waiting for your answer': 'در انتظار پاسخ شما',
  'Scheduled to resume': 'در زمان مقرر ادامه می‌یابد',
  'Bot is working…': 'ربات مشغول است…',
  'Cancel run': 'لغو اجرا',
  'The workflow failed. Start again or contact the bot owner.':
    'گردش کار انجام نشد. دوباره شروع کنید یا به مالک ربات پیام دهید.',
  'This conversation may be out of date.': 'شاید این گفتگو به‌روز نباشد.',
  'This bot is paused. Your conversation is still here.':
    'این ربات متوقف است. گفتگوی شما همچنان اینجاست.',
  'Bot conversation': 'گفتگو با ربات',
  'Bot conversation options': 'گزینه‌های گفتگو با ربات',
  'Load earlier messages': 'پیام‌های قدیمی‌تر',
  'Message bot': 'پیام به ربات',
  Sources: 'منابع',
  'Share bot': 'معرفی ربات',
  'Bot link copied': 'پیوند ربات کپی شد',
  'Could not share this bot.': 'معرفی این ربات ممکن نشد.',

  // How a conversation begins
  'A little help, one conversation away.': 'کمکی کوچک، به فاصلهٔ یک گفتگو.',
  'Start bot': 'شروع ربات',
  'Send a message': 'فرستادن پیام',
  'Updates from this bot appear here.': 'تازه‌های این ربات اینجا دیده می‌شود.',
  'You review access before the first message.': 'پیش از اولین پیام، دسترسی‌ها را می‌بینید.',
  'Bot commands': 'فرمان‌های ربات',
  'Choose what you would like to do.': 'کاری را که می‌خواهید انتخاب کنید.',
  'Run /{0}': 'اجرای ‎/{0}',

  // Who a bot is and what it may do
  'View bot profile': 'دیدن نمایهٔ ربات',
  'Bot profile': 'نمایهٔ ربات',
  'Edit bot': 'ویرایش ربات',
  'Could not copy username.': 'نام کاربری کپی نشد.',
  Commands: 'فرمان‌ها',
  'Your access, your choice': 'دسترسی با شما، انتخاب با شما',
  'Only messages sent here go to this bot. Its team sees collected records when you agree to share them.':
    'فقط پیام‌هایی که اینجا می‌فرستید به این ربات می‌رسد. تیم آن رکوردهای گردآوری‌شده را وقتی می‌بیند که شما موافقت کنید.',
  'An automated bot hosted on Osmire': 'رباتی خودکار روی اسمایر',
  'Review bot permissions': 'بازبینی اجازه‌های ربات',
  'Review what this published version can do before sending a message.':
    'پیش از فرستادن پیام ببینید این نسخهٔ منتشرشده چه کارهایی می‌تواند بکند.',
  'Version {0}': 'نسخهٔ {0}',
  'Agree and send': 'موافقت و ارسال',
  'Read messages you send to this bot and remember values for your conversation.':
    'پیام‌هایی را که به این ربات می‌فرستید می‌خواند و مقدارهایی را برای گفتگوی شما به خاطر می‌سپارد.',
  'Search the internet with your query and read public web pages.':
    'با عبارت شما در اینترنت جستجو می‌کند و صفحه‌های عمومی وب را می‌خواند.',
  'Send configured prompts to Osmire’s AI provider.':
    'درخواست‌های تنظیم‌شده را به سرویس هوش مصنوعی اسمایر می‌فرستد.',
  'Process selected input with isolated Python. No network or host file access.':
    'بخشی از ورودی را با پایتون در محیطی جدا پردازش می‌کند، بدون دسترسی به شبکه و فایل‌های سرور.',
  'Save collected fields as records visible to the bot owner and team.':
    'آنچه گردآوری می‌شود به شکل رکورد می‌ماند و مالک ربات و تیمش آن را می‌بینند.',
  'Add cards to the owner’s allowed boards.': 'به بردهای مجازِ مالک کارت اضافه می‌کند.',
  'Read these approved services': 'این سرویس‌های تأییدشده را می‌خواند',

  // Clearing a conversation
  'Clear bot conversation': 'پاک کردن گفتگو با ربات',
  'Clear bot conversation?': 'گفتگو با ربات پاک شود؟',
  'This deletes your messages, memory, runs and collected records for this bot.':
    'پیام‌ها، حافظه، اجراها و رکوردهای گردآوری‌شدهٔ شما در این ربات پاک می‌شود.',
  'Clear conversation': 'پاک کردن گفتگو',

  // What can go wrong
  'Osmire AI Pro is required for AI features.':
    'برای امکانات هوش مصنوعی به Osmire AI Pro نیاز دارید.',
  'Web search is temporarily unavailable. Try again later.':
    'جستجوی وب فعلاً در دسترس نیست. بعداً دوباره تلاش کنید.',
  'Enter a search query of up to 500 characters.': 'عبارتی با حداکثر ۵۰۰ حرف وارد کنید.',
  'Enter a public HTTPS page URL.': 'نشانی یک صفحهٔ عمومی HTTPS را وارد کنید.',
  'Choose a PNG, JPEG or WebP photo smaller than 10 MB.':
    'عکسی از نوع PNG، JPEG یا WebP و کوچک‌تر از ۱۰ مگابایت انتخاب کنید.',
  'Check the bot’s photo, introduction and profile settings.':
    'عکس، معرفی و تنظیمات نمایهٔ ربات را بررسی کنید.',
  'This message is no longer available. Reload the conversation.':
    'این پیام دیگر در دسترس نیست. گفتگو را دوباره باز کنید.',
  'AI is still building your workflow. Open the builder to resume.':
    'هوش مصنوعی هنوز گردش کار شما را می‌سازد. برای ادامه، سازنده را باز کنید.',
  'Bot execution is temporarily unavailable.': 'اجرای ربات‌ها فعلاً در دسترس نیست.',
  'The server’s AI provider is not configured.': 'سرویس هوش مصنوعی روی سرور تنظیم نشده است.',
  'The AI provider is unavailable. Try again later.':
    'سرویس هوش مصنوعی در دسترس نیست. بعداً دوباره تلاش کنید.',
  'This bot runs in another region. Connect to its home server and retry.':
    'این ربات در منطقهٔ دیگری اجرا می‌شود. به سرور خودش وصل شوید و دوباره تلاش کنید.',
  'AI is disabled in account settings.': 'هوش مصنوعی در تنظیمات حساب خاموش است.',
  'Python isolation is unavailable on this server.':
    'این سرور نمی‌تواند پایتون را جدا و امن اجرا کند.',
  'The Python step failed. Review the code or ask AI to repair it.':
    'گام پایتون انجام نشد. کد را بازبینی کنید یا اصلاحش را به هوش مصنوعی بسپارید.',
  'Python exceeded its execution time limit.': 'اجرای پایتون بیش از حد مجاز طول کشید.',
  'You have reached the AI builder limit. Try again later.':
    'به سقف استفاده از سازندهٔ هوش مصنوعی رسیده‌اید. بعداً دوباره تلاش کنید.',
  'AI could not produce a valid workflow. Refine your request and retry.':
    'هوش مصنوعی نتوانست گردش کار درستی بسازد. درخواستتان را دقیق‌تر کنید و دوباره تلاش کنید.',
  'Review AI data sharing before generating a workflow.':
    'پیش از ساختن گردش کار، اشتراک داده با هوش مصنوعی را بازبینی کنید.',
  'That bot username is already taken.': 'این نام کاربری را ربات دیگری دارد.',
  'Use 5–32 letters, numbers or underscores, beginning with a letter.':
    '۵ تا ۳۲ حرف انگلیسی، عدد یا _ به کار ببرید که با حرف شروع شود.',
  'This draft changed on another device. Reload before saving.':
    'این پیش‌نویس در دستگاه دیگری تغییر کرده است. پیش از ذخیره، دوباره بارگذاری‌اش کنید.',
  'This bot is unavailable or you do not have access.':
    'این ربات در دسترس نیست یا شما به آن دسترسی ندارید.',
  'Grant the required permissions before publishing.': 'پیش از انتشار، اجازه‌های لازم را بدهید.',
  'Only the bot owner can do this.': 'فقط مالک ربات می‌تواند این کار را انجام دهد.',
  'You have view-only access to this bot.': 'شما فقط می‌توانید این ربات را ببینید.',
  'Connections cannot create a loop.': 'اتصال‌ها نباید حلقه بسازند.',
  'Connect every trigger to an action.': 'هر شروع را به یک کار وصل کنید.',
  'Connect every step or remove unused steps.':
    'همهٔ گام‌ها را وصل کنید یا گام‌های بی‌استفاده را بردارید.',
  'Connect both the Yes and No branches.': 'هر دو شاخهٔ «بله» و «خیر» را وصل کنید.',
  'Choose a valid connection between steps.': 'اتصال درستی میان گام‌ها انتخاب کنید.',
  'Review this bot’s current permissions before continuing.':
    'پیش از ادامه، اجازه‌های فعلی این ربات را بازبینی کنید.',
  'Wait for the current run to finish or cancel it.':
    'صبر کنید تا اجرای فعلی تمام شود یا لغوش کنید.',
  'This bot has reached its run limit. Try again later.':
    'این ربات به سقف اجرا رسیده است. بعداً دوباره تلاش کنید.',
  'This bot has no workflow for that message or command.':
    'این ربات برای آن پیام یا فرمان گردش کاری ندارد.',
  'Choose an approved service host.': 'یکی از سرویس‌های تأییدشده را انتخاب کنید.',
  'Grant access to this service first.': 'اول اجازهٔ دسترسی به این سرویس را بدهید.',
  'The credential is missing or belongs to another service.':
    'کلید دسترسی وجود ندارد یا برای سرویس دیگری است.',
  'Choose a value from the variable picker.': 'مقداری را از فهرست متغیرها انتخاب کنید.',
  'Choose a board and a list.': 'یک برد و یک فهرست انتخاب کنید.',
  'Choose an interval between 5 minutes and 7 days.': 'فاصله‌ای میان ۵ دقیقه و ۷ روز انتخاب کنید.',
  'Check the inserted values in this field.': 'مقدارهای واردشده در این بخش را بررسی کنید.',
  'A step produced too much text.': 'یکی از گام‌ها متن بیش از اندازه‌ای ساخت.',
  'The published workflow changed. Start a new run.':
    'گردش کار منتشرشده تغییر کرده است. اجرای تازه‌ای شروع کنید.',
  'Check the selected step’s fields and connections.':
    'بخش‌ها و اتصال‌های گام انتخاب‌شده را بررسی کنید.',
  'Could not complete this action. Check your connection and retry.':
    'این کار انجام نشد. اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.',
};
