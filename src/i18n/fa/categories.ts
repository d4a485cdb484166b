/** The folders of a conversation, which are made by hand or by AI. */
export default {
  'Could not open folders. Unlock your encryption identity and try again.':
    'پوشه‌ها باز نشدند. قفل رمزگذاری خود را باز کنید و دوباره تلاش کنید.',
  'Your encryption identity is locked or incomplete.': 'هویت رمزگذاری شما قفل یا ناقص است.',
  'This contact has not finished encryption setup.':
    'این مخاطب هنوز راه‌اندازی رمزگذاری را تمام نکرده است.',
  'Search folders': 'جستجوی پوشه‌ها',
  'Keep related messages together. Create a folder for a topic, plan or project.':
    'پیام‌های مرتبط را کنار هم نگه دارید. برای هر موضوع، برنامه یا پروژه یک پوشه بسازید.',
  'Sort with AI': 'دسته‌بندی با هوش مصنوعی',
  'Category emoji': 'شکلک دسته',
  'Category name': 'نام دسته',
  'Add category': 'افزودن دسته',
  'Could not add the category.': 'دسته افزوده نشد.',
  'Branch from this message': 'شاخه از این پیام',
  'Continue this conversation in another folder. New messages go into the selected folder; earlier messages stay in their folders.':
    'این گفتگو را در پوشه‌ای دیگر ادامه دهید. پیام‌های تازه به پوشهٔ انتخاب‌شده می‌روند و پیام‌های قبلی در پوشهٔ خود می‌مانند.',
  'Create branch': 'ساختن شاخه',
  'Chat categories': 'دسته‌های گفتگو',
  'Could not load the categories': 'دسته‌ها بارگذاری نشدند',
  'What this chat has been about, from the last {0} messages.':
    'موضوع‌های این گفتگو، از {0} پیام آخر.',
  'Organize messages into categories you control.':
    'پیام‌ها را در دسته‌هایی که خودتان می‌سازید مرتب کنید.',
  'These categories are encrypted': 'این دسته‌ها رمزگذاری شده‌اند',
  'Unlock your encryption keys to read them.':
    'برای خواندنشان قفل کلیدهای رمزگذاری خود را باز کنید.',
  'Not sorted yet': 'هنوز دسته‌بندی نشده',
  'No categories yet': 'هنوز دسته‌ای نیست',
  'The selected AI model reads the last {0} available messages and groups them into categories you can jump through.':
    'مدل هوش مصنوعی انتخاب‌شده {0} پیام آخر را می‌خواند و در دسته‌هایی می‌گذارد که می‌توانید میانشان بگردید.',
  'Create a category from the category bar, then file messages into it as you chat.':
    'از نوار دسته‌ها یک دسته بسازید تا پیام‌ها هنگام گفتگو در آن قرار بگیرند.',
  'Only the two of you can read the saved result.':
    'فقط شما دو نفر می‌توانید نتیجهٔ ذخیره‌شده را بخوانید.',
  'Sorted {0} messages': '{0} پیام دسته‌بندی شد',
  Sorted: 'دسته‌بندی شد',
  '· by {0}': '· توسط {0}',
  you: 'شما',
  '{0} new since': '{0} پیام تازه از آن پس',
  'end-to-end': 'سرتاسری',
  'Open in chat': 'باز کردن در گفتگو',
  Yours: 'ساختهٔ شما',
  'Found by AI': 'یافتهٔ هوش مصنوعی',
  'Delete category': 'حذف دسته',
  'Clear categories': 'پاک کردن همهٔ دسته‌ها',
  'Clear them for both of you?': 'برای هر دوی شما پاک شوند؟',
  'The other person may still be able to read them. This cannot be undone.':
    'شاید طرف مقابل هنوز بتواند آن‌ها را بخواند. این کار بازگشت ندارد.',
  'Keep categories': 'نگه داشتن دسته‌ها',
  'That message is no longer in this chat.': 'آن پیام دیگر در این گفتگو نیست.',
  'Reading the conversation…': 'در حال خواندن گفتگو…',
  'Sort new messages': 'دسته‌بندی پیام‌های تازه',
  'Sort this chat': 'دسته‌بندی این گفتگو',
  'After your consent, the last messages go to Osmire AI Pro. The result is encrypted so only this chat can read it.':
    'پس از رضایت شما، پیام‌های آخر به Osmire AI Pro می‌روند. نتیجه رمزگذاری می‌شود تا فقط در همین گفتگو خوانده شود.',
  'Osmire AI Pro sorts this chat. The result is shared with the chat.':
    'Osmire AI Pro این گفتگو را دسته‌بندی می‌کند. نتیجه در اختیار گفتگو قرار می‌گیرد.',
  'The local model sorts messages on this device. The saved result is encrypted for this chat.':
    'مدل محلی پیام‌ها را روی همین دستگاه دسته‌بندی می‌کند. نتیجهٔ ذخیره‌شده برای این گفتگو رمزگذاری می‌شود.',
  'The local model sorts messages on this device. The result is shared with the chat.':
    'مدل محلی پیام‌ها را روی همین دستگاه دسته‌بندی می‌کند. نتیجه در اختیار گفتگو قرار می‌گیرد.',
  'Osmire AI Pro unavailable': 'Osmire AI Pro در دسترس نیست',
  'Osmire AI Pro is currently unavailable.': 'Osmire AI Pro اکنون در دسترس نیست.',
  'Nothing new to sort': 'چیز تازه‌ای برای دسته‌بندی نیست',
  'Every message is already in a category.': 'همهٔ پیام‌ها از پیش در دسته‌ای هستند.',
  '{0} new categories': '{0} دستهٔ تازه',
  '{0} updated': '{0} به‌روز شد',
  ', ': '، ',
  'Your existing categories were kept.': 'دسته‌های قبلی شما سر جای خود ماندند.',
  'There is not enough in this conversation to sort yet.':
    'در این گفتگو هنوز چیز زیادی برای دسته‌بندی نیست.',
  'Allow AI in this chat first.': 'اول هوش مصنوعی را در این گفتگو مجاز کنید.',
  'AI access to end-to-end encrypted chats is disabled on this server.':
    'در این سرور، هوش مصنوعی به گفتگوهایی که رمزگذاری سرتاسری دارند دسترسی ندارد.',
  'Too many requests — give it a minute.': 'درخواست‌ها زیاد شد؛ یک دقیقه صبر کنید.',
  'Sorting this chat failed.': 'دسته‌بندی این گفتگو انجام نشد.',
  'This chat is end-to-end encrypted': 'این گفتگو رمزگذاری سرتاسری دارد',
  'Only you and them can read it — including us.':
    'فقط شما و طرف مقابل می‌توانید آن را بخوانید؛ حتی ما هم نمی‌توانیم.',
  // One sentence with the next four: a number and the bold words stand between them.
  'To sort this conversation, the AI has to read it. The last':
    'برای دسته‌بندی این گفتگو، هوش مصنوعی باید آن را بخواند.',
  'messages of': 'پیام آخر',
  'this chat': 'این گفتگو',
  'leave your device and are sent to Osmire AI Pro, which groups them through Osmire’s server.':
    'از دستگاه شما بیرون می‌روند و به Osmire AI Pro فرستاده می‌شوند که آن‌ها را از راه سرور اسمایر دسته‌بندی می‌کند.',
  'The categories that come back are encrypted again before they are stored, so the other person sees the same list and Osmire sees neither. Nothing is sent unless you ask for it.':
    'دسته‌هایی که برمی‌گردند پیش از ذخیره دوباره رمزگذاری می‌شوند؛ پس طرف مقابل همان فهرست را می‌بیند و اسمایر هیچ‌کدام را. تا شما نخواهید چیزی فرستاده نمی‌شود.',
} as Record<string, string>;
