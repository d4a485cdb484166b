/** Questions to the advisor, its answers and proposals, and the chats with it. */
export default {
  'Mind Map': 'نقشه ذهنی',
  'Osmire AI view': 'نمای هوش مصنوعی',
  'Open chat history': 'باز کردن تاریخچه گفتگوها',
  'Close chat history': 'بستن تاریخچه گفتگوها',
  'Start new conversation': 'شروع گفتگوی جدید',
  'New Conversation': 'گفتگوی جدید',
  'Chat History': 'تاریخچه گفتگوها',
  '+ New Chat': 'گفتگوی جدید',
  'Search chats...': 'جستجوی گفتگوها...',
  'Previous 7 Days': '۷ روز گذشته',
  Older: 'قدیمی‌تر',
  'Delete chat': 'حذف گفتگو',
  'Clear current chat': 'پاک کردن گفتگوی فعلی',
  'Clear messages in this conversation?': 'پیام‌های این گفتگو پاک شوند؟',
  'Your chats could not be saved on this device.': 'گفتگوهای شما روی این دستگاه ذخیره نشد.',

  'Active Commitments': 'تعهد و موعد فعال',
  'Dependency Alerts': 'هشدار وابستگی',
  'View summary': 'مشاهده خلاصه',

  'What’s on your mind?': 'چه چیزی در ذهن شماست؟',
  'Send to Osmire AI': 'ارسال به هوش مصنوعی اسمایر',
  'Ideas to try': 'ایده‌هایی برای پرسیدن',
  'Suggested prompts': 'پرسش‌های پیشنهادی',
  'Thinking & synthesizing…': 'در حال تحلیل و نگارش پاسخ…',
  'Synthesizing response…': 'در حال پردازش زمینه و درخواست…',

  'Advisor unavailable.': 'مشاور در دسترس نیست.',
  'Osmire AI is unavailable. Please retry once the AI service is connected.':
    'هوش مصنوعی اسمایر در دسترس نیست. پس از اتصال سرویس دوباره تلاش کنید.',
  'Conversation access is disabled for this account or server. Enable AI conversation access to use Osmire AI with your chats.':
    'دسترسی به گفتگوها برای این حساب یا سرور خاموش است. برای استفاده از هوش مصنوعی اسمایر با گفتگوهایتان آن را روشن کنید.',
  'Your notes and names could not be read. Open “Memory & preferences” and save them again.':
    'یادداشت‌ها و نام‌های شما خوانده نشد. «حافظه و تنظیمات» را باز کنید و دوباره ذخیره کنید.',
  'The advisor could not save what it goes on from.':
    'مشاور نتوانست آنچه را از آن ادامه می‌دهد ذخیره کند.',
  'Selected context is too large. Choose fewer conversations.':
    'زمینهٔ انتخاب‌شده بیش از اندازه بزرگ است. گفتگوهای کمتری انتخاب کنید.',
  'Memory is too large for this selection. Shorten your notes or select fewer conversations.':
    'حافظه برای این انتخاب بیش از اندازه بزرگ است. یادداشت‌ها را کوتاه‌تر کنید یا گفتگوهای کمتری انتخاب کنید.',
  'Too many conversations for a useful excerpt. Choose Groups or a specific conversation.':
    'گفتگوهای انتخاب‌شده بیش از اندازه زیادند. «گروه‌ها» یا یک گفتگوی مشخص را انتخاب کنید.',
  'No conversation excerpts fit in this request.':
    'هیچ گزیده‌ای از گفتگوها در این درخواست جا نمی‌شود.',

  'Proposed Draft Reply': 'پیش‌نویس پیام پیشنهادی',
  'For: {0}': 'برای: {0}',
  'Copy Draft': 'کپی متن',
  'Copied ✓': 'کپی شد ✓',
  'Calendar & Reminder Proposal': 'پیشنهاد هوشمند یادآور و تقویم',
  'Added to Calendar & Reminders': 'ثبت شده در تقویم و یادآورها',
  'Osmire AI prepared this task based on your conversation':
    'مشاور هوشمند زمان و عنوان زیر را پیشنهاد داده است',
  'You will receive a notification when this task is due':
    'این رویداد در زمان مشخص‌شده به شما اعلان خواهد داد',
  'Reminder Title': 'عنوان یادآور',
  '+2h': '+۲ ساعت',
  '+24h': '+۲۴ ساعت',
  'Add to Reminders & Calendar': 'تأیید و افزودن به یادآورها',
  'Saving...': 'در حال ثبت...',
  'Saved ✓': 'ذخیره شد ✓',
  'Choose a valid future date and time': 'لطفاً زمان آینده معتبری انتخاب کنید',
  'Failed to create reminder': 'یادآور ساخته نشد',

  'Good morning': 'صبح بخیر',
  'Good afternoon': 'عصر بخیر',
  'Good evening': 'وقت بخیر',
  '{0}, {1}! What shall we accomplish?': '{0} {1}! چطور می‌توانم کمکتان کنم؟',
  '{0}! What shall we accomplish?': '{0} همکار گرامی! چطور می‌توانم کمکتان کنم؟',
  'YOUR THINKING SPACE': 'هوش مصنوعی پیشرفته و محرمانه اسمایر',
  'Bring a question, an idea, or a first draft. Let’s turn it into something useful.':
    'دستیار خصوصی شما برای تدوین نامه‌های رسمی، جمع‌بندی جلسات، پیگیری تعهدات و پاسخ‌های استراتژیک',
  Start: 'ارسال درخواست',
  Deadlines: 'تعهدات و تقویم',
  'Make a plan': 'برنامه و ددلاین‌های امروز',
  'Review today’s key priorities, meetings, and deadlines.':
    'خلاصه تعهدات، ددلاین‌ها و اولویت‌های کاری من چیست؟',
  'What are my top priorities, meetings, and deadlines for today?':
    'خلاصه تعهدات، ددلاین‌ها و اولویت‌های کاری امروز من چیست؟',
  'Official Drafting': 'مکاتبات اداری',
  'Find the right words': 'نگارش نامه رسمی اداری',
  'Draft formal correspondence or executive memos.':
    'یک نامه رسمی جهت پیگیری تسویه و اجرای قرارداد بنویس',
  'Please draft a formal business letter to follow up on the contract execution and next milestones.':
    'لطفاً یک نامه اداری رسمی و محترمانه جهت پیگیری تسویه و اجرای قرارداد بنویس.',
  Synthesis: 'جمع‌بندی گفتگوها',
  'Bring it all together': 'خلاصه گفتگوهای اخیر',
  'Extract key takeaways, agreements, and next steps.':
    'نکات کلیدی، توافقات و تصمیمات مهم را استخراج کن',
  'Please summarize the key takeaways, agreements, and action items from this conversation.':
    'لطفاً نکات کلیدی، توافقات و تصمیمات مهم در این گفتگو را خلاصه‌سازی کن.',
  'Strategic Response': 'پاسخ هوشمند',
  'Think through a reply': 'پاسخ حرفه‌ای و دیپلماتیک',
  'Draft a thoughtful, diplomatic, and clear answer.':
    'پیش‌نویس پاسخی قاطع و روشن به یک پیشنهاد یا توافق',
  'Help me draft a clear, diplomatic, and assertive response regarding the proposed project terms.':
    'یک پاسخ حرفه‌ای، مؤدبانه و روشن برای بررسی شرایط همکاری آماده کن.',

  'Prioritize my tasks': 'اولویت‌بندی کارهای من',
  'What board tasks should I focus on?': 'روی کدام کارهای بردهایم تمرکز کنم؟',
  'Find overdue tasks': 'پیدا کردن کارهای عقب‌افتاده',
  'Which of my board tasks are overdue?': 'کدام کارهای بردهایم عقب افتاده‌اند؟',
  'Urgent: {0}...': 'اقدام فوری: {0}...',
  'Action required on commitment "{0}". Please assess the status and provide a step-by-step priority plan.':
    'تعهد مهم «{0}» نیاز به اقدام فوری دارد. لطفاً مراحل گام‌به‌گام لازم برای تکمیل آن را اولویت‌بندی کن.',
  "Today's Commitments ({0})": 'برنامه‌ریزی ددلاین‌های امروز ({0})',
  'Please review my commitments due today and organize an optimal schedule and priority order.':
    'لطفاً با توجه به تعهدات کاری امروز من، یک برنامه‌ریزی دقیق زمان‌بندی‌شده و استراتژی انجام کارها ارائه کن.',
  'Multi-Chat Synthesis': 'تحلیل جامع تمام مکالمات',
  'Synthesize all my ongoing conversations, projects, and commitments into a high-level executive briefing.':
    'تمام گفتگوها، پروژه‌ها و ددلاین‌های من را به طور جامع تحلیل کن و اولویت‌ها و نکات کلیدی را گزارش بده.',
  'Active Chat': 'گفتگوی فعال',
  'Summarize "{0}"': 'جمع‌بندی پیام‌های «{0}»',
  'Please analyze recent messages from "{0}" and extract key decisions, agreements, and next steps.':
    'لطفاً پیام‌های اخیر گفتگوی «{0}» را به دقت مرور کرده و تصمیمات نهایی، توافقات و وظایف مشخص شده را فهرست کن.',
  'Draft reply to "{0}"': 'پاسخ اداری به «{0}»',
  'Draft a professional, clear, and constructive response tailored to recent discussions in "{0}".':
    'متناسب با آخرین گفتگوهای «{0}»، یک پاسخ اداری، شفاف و سازنده پیشنهاد بده.',
  'Add terms & settlement clause': 'افزودن ضمانت اجرا و تسویه',
  'Please add a clear clause regarding deliverables, liability, and settlement timeline to the draft above.':
    'لطفاً به پیش‌نویس بالا یک بند حقوقی مشخص در خصوص ضمانت اجرا و موعد تسویه مالی اضافه کن.',
  'Make concise & decisive': 'خلاصه‌تر و قاطعانه‌تر کن',
  'Rewrite the draft above into two concise, assertive paragraphs.':
    'پیش‌نویس بالا را در ۲ بند کوتاه و قاطع بازنویسی کن.',
  'Convert to Action Checklist': 'تبدیل به چک‌لیست عملیاتی',
  'Convert the analysis above into an actionable checklist with owners and deadlines.':
    'بر اساس تحلیل و پاسخ بالا، یک چک‌لیست گام‌به‌گام با اولویت‌های اجرایی استخراج کن.',
  'Executive Morning Briefing': 'بریفینگ اجرایی صبحگاهی',
  'Provide an executive morning briefing summarizing my key objectives, meetings, and priority tasks for today.':
    'یک گزارش بریفینگ صبحگاهی شامل اهداف کاری، جلسات و اولویت‌های امروز من ارائه بده.',
  'Midday Progress Check': 'بررسی پیشرفت و رفع موانع',
  "Review today's ongoing tasks and suggest tactics to eliminate bottlenecks and accelerate progress.":
    'کارهای در حال انجام امروز را بررسی کن و راهکارهای تسریع و رفع موانع را پیشنهاد بده.',
  'Evening Wrap-up & Tomorrow': 'جمع‌بندی روز و برنامه‌ریزی فردا',
  "Summarize today's accomplishments and outline the top 3 priorities for tomorrow.":
    'دستاوردهای امروز را جمع‌بندی کن و ۳ اولویت کلیدی برای آغاز فردا پیشنهاد بده.',
  'Draft Formal Business Memo': 'نگارش نامه رسمی اداری',
  'Please draft a formal, polished executive memorandum regarding project deliverables and follow-up.':
    'لطفاً یک نامه رسمی و اداری محترمانه جهت پیگیری قرارداد و توافقات کاری بنویس.',
};
