/** The map of what the advisor remembers. */
export default {
  'Brain Mind Map': 'نقشه ذهنی مغز',
  'A living view of decisions, tasks, people and ideas.':
    'نمایی زنده از تصمیم‌ها، کارها، افراد و ایده‌ها.',
  'Sync latest memories': 'همگام‌سازی خاطره‌های تازه',
  'Sync latest': 'همگام‌سازی',
  'Syncing new messages…': 'در حال همگام‌سازی پیام‌های تازه…',
  'Live · saved encrypted on this device': 'زنده · رمزگذاری‌شده روی این دستگاه ذخیره شد',
  'Live · securing this map on your device…': 'زنده · در حال ذخیره امن نقشه روی دستگاه…',
  memories: 'خاطره',
  connections: 'ارتباط',
  'conversations read': 'گفتگوی خوانده‌شده',
  boards: 'برد',
  'voice results': 'نتیجه صوتی',
  'Connecting your memories': 'در حال پیوند خاطره‌های شما',
  'Your memory is ready to grow': 'حافظه شما آماده رشد است',
  'Reading {0}/{1} conversations': 'خواندن گفتگوها: {0} از {1}',
  'Reading authorized conversations {0}/{1}. The map saves securely on this device as soon as it is ready.':
    'در حال خواندن گفتگوهای مجاز: {0} از {1}. نقشه همین که آماده شود، امن روی این دستگاه ذخیره می‌شود.',
  'Choose a conversation in Memory & preferences.': 'گفتگویی را در تنظیمات حافظه انتخاب کنید.',
  'Osmire builds this map automatically from the conversations you allow. Choose a conversation scope in Memory & preferences if none is available.':
    'اسمایر این نقشه را خودکار از گفتگوهایی می‌سازد که اجازه می‌دهید. اگر گفتگویی در دسترس نیست، محدوده را در تنظیمات حافظه انتخاب کنید.',
  'Retry sync': 'تلاش دوباره',
  'Indexed {0} readable messages in the selected scope.':
    '{0} پیام خواندنی در محدوده انتخاب‌شده نمایه شد.',
  '{0} older messages were omitted to keep the map responsive.':
    '{0} پیام قدیمی‌تر کنار گذاشته شد تا نقشه روان بماند.',
  '{0} histories extend beyond this recent window.':
    'تاریخچه {0} گفتگو از این بازه تازه فراتر می‌رود.',
  '{0} sources were partial or unavailable.': '{0} منبع ناقص یا بیرون از دسترس بود.',
  '{0} voice sources show excerpts; open their messages for full text.':
    '{0} منبع صوتی فقط بخشی را نشان می‌دهد؛ برای متن کامل پیام آن را باز کنید.',
  'Saved securely on this device from content you can access.':
    'از محتوایی که به آن دسترسی دارید، امن روی این دستگاه ذخیره شده است.',
  'Built on this device from conversations you allow and boards you can access. OMR1 and OGS1 messages use Osmire’s verified decryption path. No new server memory is created.':
    'روی این دستگاه از گفتگوهایی که اجازه می‌دهید و بردهایی که به آن‌ها دسترسی دارید ساخته می‌شود. پیام‌های OMR1 و OGS1 از مسیر رمزگشایی تأییدشده اسمایر می‌گذرند. روی سرور حافظه تازه‌ای ساخته نمی‌شود.',

  'Find a person, project, decision…': 'جستجوی فرد، پروژه یا تصمیم…',
  'Search memories': 'جستجوی خاطره‌ها',
  'Filter memory type': 'فیلتر نوع خاطره',
  '{0} of {1} memories · search to focus': '{0} از {1} خاطره · برای تمرکز جستجو کنید',
  '{0} connected memories': '{0} خاطره متصل',
  'Interactive memory network': 'شبکه تعاملی خاطره‌ها',
  'No memories match this filter.': 'خاطره‌ای با این فیلتر پیدا نشد.',
  'Select a memory to reveal its sources · Drag to move · Scroll to zoom':
    'برای دیدن منبع‌ها خاطره‌ای را انتخاب کنید · برای جابه‌جایی بکشید · برای بزرگ‌نمایی بچرخانید',
  ACTIONS: 'کارها',
  IDEAS: 'ایده‌ها',
  SOURCES: 'منابع',
  MEMORY: 'حافظه',

  'Follow a thought': 'یک فکر را دنبال کنید',
  'Choose a node to see its sources, related conversations, and questions to ask Osmire.':
    'گره‌ای را انتخاب کنید تا منبع‌ها، گفتگوهای مرتبط و پرسش‌هایی برای اسمایر را ببینید.',
  'related memories': 'خاطره مرتبط',
  sources: 'منبع',
  'Source context': 'زمینه منبع',
  'Select a linked node for its source context.':
    'برای دیدن زمینه منبع، گره پیوندی را انتخاب کنید.',
  'Connected memories': 'خاطره‌های متصل',
  Participant: 'شرکت‌کننده',
  'Worth revisiting': 'ارزش مرور دوباره',
  'From your sources': 'از منبع‌های شما',
  'Saved message': 'پیام ذخیره‌شده',
  Reminder: 'یادآور',
  'Board comment': 'نظر برد',

  'Recent decisions': 'تصمیم‌های اخیر',
  'What did we decide recently? Summarize with source conversations and message links.':
    'به‌تازگی چه تصمیم‌هایی گرفته‌ایم؟ با گفتگوهای منبع و پیوند پیام‌ها خلاصه کن.',
  'What needs action?': 'چه کاری باید انجام شود؟',
  'What tasks and deadlines need attention? Cite the source messages.':
    'کدام کارها و مهلت‌ها نیاز به توجه دارند؟ پیام‌های منبع را ذکر کن.',
  'Project overview': 'نمای کلی پروژه‌ها',
  'Show the main projects, people, and open decisions across my permitted conversations. Cite sources.':
    'پروژه‌ها، افراد و تصمیم‌های باز اصلی را در گفتگوهای مجاز من نشان بده. منبع‌ها را ذکر کن.',
  'What should I do?': 'گام بعدی چیست؟',
  'What is the status of "{0}" and what should I do next? Use available evidence and cite sources.':
    'وضعیت «{0}» چیست و گام بعدی من چه باشد؟ از شواهد موجود استفاده و منبع‌ها را ذکر کن.',
  'Decision brief': 'خلاصه تصمیم',
  'Summarize the decision "{0}", its context, and any next steps. Cite the source messages.':
    'تصمیم «{0}»، زمینه آن و گام‌های بعدی را خلاصه کن. پیام‌های منبع را ذکر کن.',
  'Explore this topic': 'بررسی این موضوع',
  'Summarize everything known about "{0}", including decisions, tasks, people, and open questions. Cite sources.':
    'هر آنچه درباره «{0}» می‌دانیم، از تصمیم‌ها و کارها تا افراد و پرسش‌های باز، خلاصه کن. منبع‌ها را ذکر کن.',
  'Explain this memory': 'توضیح این خاطره',
  'Explain the context and related decisions for "{0}" using only available evidence. Cite sources.':
    'زمینه و تصمیم‌های مرتبط با «{0}» را فقط با شواهد موجود توضیح بده. منبع‌ها را ذکر کن.',
  'Show related context': 'نمایش زمینه مرتبط',
  'Show everything related to "{0}" in my permitted conversations and boards, with sources.':
    'هر آنچه در گفتگوها و بردهای مجاز من به «{0}» مربوط است، با منبع‌ها نشان بده.',
};
