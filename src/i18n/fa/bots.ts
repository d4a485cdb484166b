/** Bots: what their workflows are made of. */
export default {
  // Steps
  Trigger: 'شروع',
  'Start with a message, command, schedule or webhook.':
    'با پیام، فرمان، زمان‌بندی یا وب‌هوک آغاز می‌شود.',
  'Send message': 'ارسال پیام',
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
  'Ask Osmire AI': 'پرسیدن از هوش مصنوعی اسمایر',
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
};
