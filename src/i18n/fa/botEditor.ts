/** Where a bot is built: its workflow, its runs, and what leads to publishing it. */
export default {
  // The frame
  Workflow: 'گردش کار',
  Runs: 'اجراها',
  Records: 'رکوردها',
  Activity: 'فعالیت',
  Data: 'داده‌ها',
  'Bot workspace sections': 'بخش‌های کارگاه ربات',
  'Back to bots': 'بازگشت به ربات‌ها',
  'Unsaved changes': 'ذخیره‌نشده',
  'Saved draft': 'پیش‌نویس ذخیره شد',
  'Chat with bot': 'گفتگو با ربات',
  'AI builder': 'سازندهٔ هوشمند',
  'Workflow options': 'گزینه‌های گردش کار',
  'Export workflow': 'ذخیرهٔ گردش کار در فایل',
  'Import workflow': 'آوردن گردش کار از فایل',
  'Bot settings': 'تنظیمات ربات',
  'Draft saved.': 'پیش‌نویس ذخیره شد.',
  'Your bot is published.': 'ربات شما منتشر شد.',
  'AI draft applied. Review and test before publishing.':
    'پیش‌نویس هوش مصنوعی به کار رفت. پیش از انتشار، آن را بازبینی و آزمایش کنید.',
  'What you have made here is not saved yet.': 'آنچه اینجا ساخته‌اید هنوز ذخیره نشده است.',
  'Leave without saving?': 'بدون ذخیره می‌روید؟',
  'Your unsaved changes are back.': 'تغییرهای ذخیره‌نشدهٔ شما برگشت.',
  'Your changes to this bot are not saved yet.': 'تغییرهای این ربات هنوز ذخیره نشده است.',

  // Steps
  '{0} steps': '{0} گام',
  Steps: 'گام‌ها',
  Canvas: 'بوم',
  'Step list': 'فهرست گام‌ها',
  'Visual canvas': 'نمای بوم',
  'Workflow view': 'نمای گردش کار',
  'Tap a step to make it yours.': 'روی هر گام بزنید تا به دلخواه تغییرش دهید.',
  'Edit {0}': 'ویرایش {0}',
  'End of workflow': 'پایان گردش کار',
  'Add step': 'افزودن گام',
  'Add a step': 'افزودن یک گام',
  'Choose what happens next.': 'انتخاب کنید بعد چه شود.',
  'Step picker': 'انتخاب گام',
  'Close step picker': 'بستن انتخاب گام',
  'Search steps': 'جستجوی گام‌ها',
  Redo: 'انجام دوباره',
  'Workflow connections': 'اتصال‌های گردش کار',
  'Connect to {0}': 'اتصال به {0}',
  'Connect {0} output': 'اتصال خروجی {0}',
  'Connect output': 'اتصال خروجی',
  'Choose a destination step': 'گام مقصد را انتخاب کنید',
  Zoom: 'بزرگ‌نمایی بوم',
  'Fit workflow': 'نمایش همهٔ گردش کار',

  // The settings of a step
  'Step settings': 'تنظیمات گام',
  'Close step settings': 'بستن تنظیمات گام',
  'Step name': 'نام گام',
  'Next steps': 'گام‌های بعدی',
  'Nothing follows yet. Choose a step under “Next steps”.':
    'هنوز گامی پس از این نیست. زیر «گام‌های بعدی» یک گام انتخاب کنید.',
  'Nothing leads here yet. Open the step before it and choose this one under “Next steps”.':
    'هنوز هیچ گامی به اینجا نمی‌رسد. گام قبلی را باز کنید و زیر «گام‌های بعدی» این گام را انتخاب کنید.',
  'Yes branch': 'اگر بله',
  'No branch': 'اگر نه',
  'Continue to': 'ادامه با',
  'End workflow': 'پایان گردش کار',
  'Delete step': 'حذف گام',
  '{0} · result': '{0} · نتیجه',
  'Insert a value': 'درج مقدار',
  'Insert value into {0}': 'درج مقدار در {0}',
  'Start when': 'شروع با',
  'Bot command': 'فرمان ربات',
  'Manual run': 'اجرای دستی',
  Schedule: 'زمان‌بندی',
  Webhook: 'وب‌هوک',
  'Command without /': 'فرمان، بدون /',
  'Every (minutes)': 'هر چند دقیقه',
  'Runs in your bot conversation. Minimum 5 minutes.':
    'در گفتگوی شما با ربات اجرا می‌شود. دست‌کم ۵ دقیقه.',
  'Generate a webhook token in Permissions after publishing.':
    'پس از انتشار، توکن وب‌هوک را در بخش تنظیمات بسازید.',
  Buttons: 'دکمه‌ها',
  'Button label': 'نوشتهٔ دکمه',
  'Button response': 'پاسخ دکمه',
  'Remove button': 'حذف دکمه',
  'Add button': 'افزودن دکمه',
  'Save answer as': 'ذخیرهٔ پاسخ با نام',
  'The next message resumes this workflow. A new command starts its own workflow.':
    'پیام بعدی همین گردش کار را ادامه می‌دهد. فرمان تازه، گردش کار خودش را شروع می‌کند.',
  'Value to check': 'مقداری که بررسی می‌شود',
  Rule: 'قاعده',
  Equals: 'برابر است با',
  Contains: 'شامل',
  'Starts with': 'شروع می‌شود با',
  'Is empty': 'خالی است',
  'Greater than': 'بزرگ‌تر است از',
  'Less than': 'کوچک‌تر است از',
  'Compare with': 'مقایسه با',
  Value: 'مقدار',
  'Memory name': 'نام در حافظه',
  'Wait (seconds)': 'انتظار (ثانیه)',
  'Maximum 7 days. Runs resume automatically.': 'حداکثر ۷ روز. اجرا خودبه‌خود ادامه می‌یابد.',
  'Python input': 'ورودی پایتون',
  'Python code': 'کد پایتون',
  'Define main(data) and return a JSON value. No network, host files or subprocesses. AI can write this step for you.':
    'تابع main(data) را بنویسید و مقداری JSON برگردانید. بدون شبکه، فایل‌های سرور و برنامه‌های دیگر. هوش مصنوعی می‌تواند این گام را برایتان بنویسد.',
  'AI instructions': 'دستور به هوش مصنوعی',
  'AI prompt': 'درخواست از هوش مصنوعی',
  'Search the web before answering': 'جستجو در وب پیش از پاسخ',
  'AI requires Osmire AI Pro for the owner and user. Web search also requires the internet permission.':
    'هوش مصنوعی برای مالک و کاربر به Osmire AI Pro نیاز دارد. جستجوی وب اجازهٔ اینترنت هم می‌خواهد.',
  'Internet action': 'کار در اینترنت',
  'Read a web page': 'خواندن صفحهٔ وب',
  'Public web URL': 'نشانی صفحهٔ عمومی',
  'Search query': 'عبارت جستجو',
  'Grant internet access in Permissions. Results include verified source links.':
    'اجازهٔ اینترنت را در بخش تنظیمات بدهید. نتیجه‌ها با پیوند منابع می‌آیند.',
  'HTTPS endpoint': 'نشانی HTTPS سرویس',
  'Only approved hosts. GET requests only. No redirects.':
    'فقط سرویس‌های تأییدشده، فقط درخواست GET، بدون هدایت به نشانی دیگر.',
  'Use public web page instead': 'به جای آن یک صفحهٔ عمومی بخوان',
  'Private credential': 'کلید خصوصی',
  'No credential': 'بدون کلید',
  'Approved hosts': 'سرویس‌های تأییدشده',
  'None configured': 'هیچ‌کدام',
  'Record fields': 'فیلدهای رکورد',
  'Field name': 'نام فیلد',
  'Field value': 'مقدار فیلد',
  'Remove field': 'حذف فیلد',
  'Add field': 'افزودن فیلد',
  'Insert record value': 'درج مقدار در رکورد',
  'Card description': 'توضیح کارت',
  'The owner must grant this board in Permissions.':
    'مالک باید اجازهٔ این برد را در بخش تنظیمات بدهد.',

  // Runs and records
  queued: 'در صف',
  running: 'در حال اجرا',
  sleeping: 'در انتظار زمان',
  awaiting: 'در انتظار پاسخ',
  succeeded: 'انجام شد',
  failed: 'ناموفق',
  cancelled: 'لغو شد',
  simulated: 'شبیه‌سازی شد',
  command: 'فرمان',
  'Retry run': 'اجرای دوباره',
  'No runs yet. Publish your bot and start a conversation.':
    'هنوز اجرایی نیست. ربات را منتشر کنید و با آن گفتگو کنید.',
  'Collected fields are visible to the bot team. Private conversation messages are visible only to the person chatting.':
    'فیلدهای گردآوری‌شده را تیم ربات می‌بیند. پیام‌های خصوصی گفتگو را فقط همان کسی می‌بیند که گفتگو می‌کند.',
  'No records collected yet.': 'هنوز رکوردی گردآوری نشده است.',

  // Trying and publishing
  'Test workflow': 'آزمایش گردش کار',
  'Preview replies and branches. AI, Python, services and writes are simulated; nothing is sent or saved.':
    'پاسخ‌ها و مسیرها را پیشاپیش ببینید. هوش مصنوعی، پایتون، سرویس‌ها و ذخیره‌ها شبیه‌سازی می‌شوند؛ چیزی فرستاده یا ذخیره نمی‌شود.',
  'Test message': 'پیام آزمایشی',
  'Preview workflow': 'پیش‌نمایش گردش کار',
  'Run published workflow': 'اجرای گردش کار منتشرشده',
  'Publish your bot': 'انتشار ربات',
  'Publish bot': 'انتشار',
  'The current draft becomes a fixed version. Review permissions before publishing.':
    'پیش‌نویس فعلی نسخه‌ای ثابت می‌شود. پیش از انتشار، اجازه‌ها را بازبینی کنید.',
  'Who can chat with this bot?': 'چه کسی می‌تواند با این ربات گفتگو کند؟',
  'Only me and my bot team': 'فقط من و تیم رباتم',
  'Anyone on Osmire': 'همه در اسمایر',
  'Allow the permissions required by this workflow before publishing.':
    'پیش از انتشار، اجازه‌هایی را که این گردش کار می‌خواهد بدهید.',
  'AI features require Osmire AI Pro for the owner and user.':
    'امکانات هوش مصنوعی برای مالک و کاربر به Osmire AI Pro نیاز دارد.',

  // Building with AI
  'Describe your automation in English or Persian. AI creates connected steps and can write isolated Python logic.':
    'به فارسی یا انگلیسی بگویید چه می‌خواهید. هوش مصنوعی گام‌های به‌هم‌پیوسته می‌سازد و می‌تواند منطق پایتون هم بنویسد.',
  'What should your bot do?': 'ربات شما چه کند؟',
  'Ask customers for their name and request, classify it, and save a record. Reply in Persian.':
    'نام و درخواست مشتری را بپرس، دسته‌بندی کن و رکوردی ذخیره کن. به فارسی پاسخ بده.',
  'Share this request and the current workflow with Osmire’s configured AI provider. Credentials and conversations are excluded.':
    'این درخواست و گردش کار فعلی به سرویس هوش مصنوعی اسمایر فرستاده شود. کلیدها و گفتگوها فرستاده نمی‌شوند.',
  'Generate workflow': 'ساختن گردش کار',
  'Regenerate draft': 'ساختن دوباره',
  'Recent AI drafts': 'پیش‌نویس‌های اخیر هوش مصنوعی',
  'Open draft': 'باز کردن',
  Resume: 'ادامه',
  'Your workflow is ready to review': 'گردش کار شما آمادهٔ بازبینی است',
  'Applying changes only the draft. Test it and review permissions before publishing.':
    'با این کار فقط پیش‌نویس عوض می‌شود. پیش از انتشار، آن را آزمایش و اجازه‌ها را بازبینی کنید.',
  'Apply to draft': 'به کار بردن در پیش‌نویس',

  // When another device was first
  'Reload latest draft': 'آوردن آخرین پیش‌نویس',
  'Reload draft': 'آوردن پیش‌نویس',
  'Your unsaved changes will be replaced with the latest saved draft.':
    'آخرین پیش‌نویسِ ذخیره‌شده جای تغییرهای ذخیره‌نشدهٔ شما را می‌گیرد.',
  'You can export your workflow before reloading.':
    'پیش از آن می‌توانید گردش کار خود را در فایلی نگه دارید.',
  'Give the bot a name first.': 'اول نامی برای ربات بنویسید.',
};
