/** Finding people, rooms and bots, new conversations, and contacts. */
export default {
  // New conversation
  Contacts: 'مخاطبان',
  'New group': 'گروه جدید',
  'New channel': 'کانال جدید',
  'Could not open Osmire Assistant.': 'دستیار اسمایر باز نشد.',
  'Invite a friend': 'دعوت از دوست',
  'Share my link': 'اشتراک‌گذاری پیوند من',
  'Your link is copied. Send it to a friend.': 'پیوند شما کپی شد. آن را برای دوستتان بفرستید.',
  'Could not share your link.': 'پیوند شما به اشتراک گذاشته نشد.',
  'Search people and groups': 'جستجوی افراد و گروه‌ها',
  'Search people and bots': 'جستجوی افراد و ربات‌ها',
  'Find people and bots': 'افراد و ربات‌ها را پیدا کنید',
  'Search by name or @username to start a conversation.':
    'برای شروع گفتگو، نام یا ‎@نام کاربری را جستجو کنید.',
  'No matches': 'چیزی پیدا نشد',
  'No people or bots found for “{0}”.': 'کسی یا رباتی با «{0}» پیدا نشد.',
  Bots: 'ربات‌ها',

  // New group or channel
  'Groups use end-to-end encryption when every member is ready. If anyone uses Simple mode, new group content uses server-readable storage protection instead.':
    'وقتی همهٔ اعضا آماده باشند، گروه رمزگذاری سرتاسری دارد. اگر کسی حالت ساده داشته باشد، سرور می‌تواند مطالب تازهٔ گروه را بخواند.',
  'Group name': 'نام گروه',
  'Weekend plans': 'برنامه‌های آخر هفته',
  'Let people discover this group and request or join access.':
    'دیگران این گروه را پیدا کنند و عضو شوند یا درخواست عضویت بدهند.',
  'Public group username': 'نام کاربری عمومی گروه',
  'Create group': 'ساختن گروه',
  'Could not create group': 'گروه ساخته نشد',
  'Broadcast to subscribers. Only admins can post. Channel content is server-readable.':
    'برای دنبال‌کنندگان منتشر کنید. فقط مدیران می‌توانند بنویسند. سرور می‌تواند مطالب کانال را بخواند.',
  'Channel name': 'نام کانال',
  Announcements: 'اطلاعیه‌ها',
  'Let people discover this channel and request or join access.':
    'دیگران این کانال را پیدا کنند و عضو شوند یا درخواست عضویت بدهند.',
  'Public channel username': 'نام کاربری عمومی کانال',
  'Create channel': 'ساختن کانال',
  'Could not create channel': 'کانال ساخته نشد',
  Description: 'توضیح',
  Optional: 'اختیاری',
  "What's this about?": 'دربارهٔ چیست؟',
  'Public directory': 'فهرست عمومی',
  'List in the public directory': 'نمایش در فهرست عمومی',
  'Optional · enables @mentions and direct links': 'اختیاری · برای نام بردن با @ و پیوند مستقیم',
  'Add members': 'افزودن اعضا',
  'Enter full name or @username': 'نام کامل یا ‎@نام کاربری را بنویسید',
  Remove: 'حذف',

  // Search
  'Search people, bots and conversations': 'جستجوی افراد، ربات‌ها و گفتگوها',
  'Search people, bots and conversations…': 'جستجوی افراد، ربات‌ها و گفتگوها…',
  'Type at least two characters to search.': 'برای جستجو دست‌کم دو حرف بنویسید.',
  'No results for “{0}”.': 'نتیجه‌ای برای «{0}» پیدا نشد.',
  Conversations: 'گفتگوها',
  'Public groups and channels': 'گروه‌ها و کانال‌های عمومی',
  People: 'افراد',
  'Public channel': 'کانال عمومی',
  '{0} subscribers': '{0} دنبال‌کننده',
  '{0} members': '{0} عضو',
  Pending: 'در انتظار',
  Closed: 'بسته',
  Request: 'درخواست',
  Join: 'پیوستن',
  'A channel administrator will review it.': 'یکی از مدیران کانال آن را بررسی می‌کند.',
  'An administrator of {0} will review it.': 'یکی از مدیران {0} آن را بررسی می‌کند.',
  'Could not open conversation': 'گفتگو باز نشد',
  'Could not open that room': 'این گروه یا کانال باز نشد',

  // Contacts
  'Saved names for people you message.': 'نام‌هایی که برای دیگران ذخیره کرده‌اید.',
  'Could not load your contacts': 'مخاطبان بارگذاری نشدند',
  'No contacts yet': 'هنوز مخاطبی ندارید',
  'Search above to save people with a custom name.':
    'برای ذخیرهٔ افراد با نام دلخواه، بالا جستجو کنید.',
  'Added {0}': '{0} افزوده شد',
  'Could not add contact': 'مخاطب افزوده نشد',
  'Could not rename': 'نام تغییر نکرد',
  'Could not remove': 'حذف نشد',
  Message: 'پیام',
  Rename: 'تغییر نام',
  Save: 'ذخیره',
  'Name for @{0}': 'نام برای \u2066@{0}\u2069',
};
