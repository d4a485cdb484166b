/** Where bots are made, kept and found. */
export default {
  'Opening bots…': 'در حال باز کردن ربات‌ها…',
  'Opening bot…': 'در حال باز کردن ربات…',
  'Opening Osmire Assistant…': 'در حال باز کردن دستیار اسمایر…',
  'OSMIRE ASSISTANT': 'دستیار اسمایر',
  'Your bots': 'ربات‌های شما',
  'A little help for the things you do every day.': 'کمکی کوچک برای کارهای هرروزهٔ شما.',
  'Create bot': 'ساختن ربات',
  'Runs on Osmire. You decide what each bot can do.':
    'روی اسمایر اجرا می‌شود. شما می‌گویید هر ربات چه کاری می‌تواند بکند.',

  // An idea
  'Create with AI': 'ساختن با هوش مصنوعی',
  'What would make your day easier?': 'چه چیزی روزتان را آسان‌تر می‌کند؟',
  'Tell us your idea. Turn it into a bot that takes care of the details.':
    'ایده‌تان را بگویید و آن را به رباتی تبدیل کنید که به جزئیات می‌رسد.',
  'Describe your bot idea': 'ایدهٔ رباتتان را بنویسید',
  'A bot that asks customers what they need and adds their requests to my board…':
    'رباتی که از مشتری‌ها می‌پرسد چه لازم دارند و درخواستشان را به برد من اضافه می‌کند…',
  'No coding needed': 'بدون نیاز به برنامه‌نویسی',
  'Build with AI': 'ساختن با هوش مصنوعی',
  'Try an idea': 'یک ایده را امتحان کنید',
  'Collect customer requests': 'درخواست‌های مشتریان را جمع کن',
  'Answer common questions': 'به پرسش‌های رایج پاسخ بده',
  'Plan my daily check-in': 'یادآوری روزانه‌ام را برنامه‌ریزی کن',

  // The library
  'Bot library': 'کتابخانهٔ ربات‌ها',
  'My bots': 'ربات‌های من',
  'Search bots': 'جستجوی ربات‌ها',
  'Loading bots': 'در حال بارگذاری ربات‌ها',
  Draft: 'پیش‌نویس',
  Paused: 'متوقف',
  'Ready to make things a little easier.': 'آماده است تا کارها را کمی آسان‌تر کند.',
  'Ready to build': 'آمادهٔ ساختن',
  'Open conversation': 'باز کردن گفتگو',
  'Open workflow': 'باز کردن گردش کار',
  'Your first bot starts here': 'اولین ربات شما از اینجا شروع می‌شود',
  'Describe an idea above or choose a template below.':
    'ایده‌ای در بالا بنویسید یا از پایین الگویی انتخاب کنید.',
  'No bots found': 'رباتی پیدا نشد',
  'Try another search to find a bot.': 'برای یافتن ربات، جستجوی دیگری را امتحان کنید.',
  'Start with a template': 'شروع با یک الگو',
  'A head start, ready to make your own.': 'شروعی آماده که به سلیقهٔ خودتان تغییر می‌دهید.',
  'View all': 'دیدن همه',
  'Show less': 'نمایش کمتر',

  // A new bot
  'Name your new bot': 'نام ربات تازه‌تان',
  'Create a bot': 'ساختن یک ربات',
  'Give it a name. Your idea will be ready in the AI builder.':
    'نامی به آن بدهید. ایده‌تان در سازندهٔ هوش مصنوعی آماده است.',
  'Choose a name and a starting point. You can change everything later.':
    'نام و نقطهٔ شروعی انتخاب کنید. بعداً همه چیز را می‌توانید تغییر دهید.',
  'My bot': 'ربات من',
  'My helpful assistant': 'دستیار کارآمد من',
  'Bot username': 'نام کاربری ربات',
  '5–32 letters, numbers or underscores. Start with a letter.':
    '۵ تا ۳۲ حرف انگلیسی، عدد یا _؛ با حرف شروع کنید.',
  'Starting workflow': 'نقطهٔ شروع',
  'Continue to AI builder': 'رفتن به سازندهٔ هوش مصنوعی',
};
