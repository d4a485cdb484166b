/** The console of those who run the server. */
export default {
  Administration: 'مدیریت',
  'Loading administration…': 'در حال بارگذاری مدیریت…',
  'This area is only available to platform staff.': 'این بخش فقط برای گردانندگان سرور است.',
  'This could not be loaded.': 'این بخش بارگذاری نشد.',
  'Owners hold every capability.': 'مالک همهٔ اختیارها را دارد.',
  '{0} of {1} capabilities granted.': '{0} اختیار از {1} داده شده است.',
  Roles: 'نقش‌ها',
  'Audit log': 'گزارش کارها',

  'View members': 'دیدن اعضا',
  'Read the member directory and membership history': 'خواندن فهرست اعضا و سابقهٔ عضویت',
  'Moderate members': 'رسیدگی به اعضا',
  'Restrict or suspend accounts': 'محدود یا مسدود کردن حساب‌ها',
  'Delete members': 'حذف اعضا',
  'Permanently remove accounts and their content': 'حذف همیشگی حساب‌ها و محتوای آن‌ها',
  'Manage admins': 'مدیریت مدیران',
  'See the admin roster (granting stays owner-only)':
    'دیدن فهرست مدیران (دادن اختیار فقط با مالک است)',
  'Moderate content': 'رسیدگی به محتوا',
  'Remove reported content': 'برداشتن محتوای گزارش‌شده',
  'Configure Osmire AI Pro': 'تنظیم Osmire AI Pro',
  'Choose who may use Osmire AI Pro': 'تعیین اینکه چه کسی از Osmire AI Pro استفاده کند',
  'Invoke @ai inside a chat': 'صدا زدن \u2066@ai\u2069 در گفتگو',
  'View audit log': 'دیدن گزارش کارها',
  'Read the record of privileged actions': 'خواندن کارهایی که با اختیار مدیر انجام شده‌اند',
  '{0} for {1}': '{0} برای {1}',

  'Member directory': 'فهرست اعضا',
  '{0} accounts': '{0} حساب',
  'Search by username or display name': 'جستجو با نام کاربری یا نام نمایشی',
  'Search member directory': 'جستجو در فهرست اعضا',
  'No accounts match that search.': 'حسابی با این جستجو پیدا نشد.',
  Banned: 'مسدود',
  'no IP': 'بدون IP',
  'seen {0}': '{0} دیده شد',
  'never seen': 'هرگز دیده نشده',
  Previous: 'قبلی',
  Next: 'بعدی',
  'Page {0} of {1}': 'صفحهٔ {0} از {1}',
  'Pages of the directory': 'صفحه‌های فهرست',

  '@{0}': '\u2066@{0}\u2069',
  'Account metadata and membership history': 'مشخصات حساب و سابقهٔ عضویت',
  '← Back to directory': '→ بازگشت به فهرست',
  'Banned {0}': '{0} مسدود شد',
  'IP Address': 'نشانی IP',
  'Membership history': 'سابقهٔ عضویت',
  'Conversation #{0}': 'گفتگوی شمارهٔ {0}',
  'No group or channel activity recorded.': 'فعالیتی در گروه‌ها و کانال‌ها ثبت نشده است.',

  'Administrative permissions': 'اختیارهای مدیریتی',
  'Promote to administrator': 'مدیر کردن این عضو',
  'Grant only the operational capabilities this account needs.':
    'فقط اختیارهایی را بدهید که این حساب لازم دارد.',
  'Revoke admin': 'برکناری از مدیریت',
  'Administrative permissions saved for @{0}': 'اختیارهای مدیریتی \u2066@{0}\u2069 ذخیره شد',
  'Could not update permissions': 'اختیارها تغییر نکرد',
  'Remove all administrative access from @{0}?':
    'همهٔ اختیارهای مدیریتی \u2066@{0}\u2069 گرفته شود؟',
  '@{0} is no longer an admin': '\u2066@{0}\u2069 دیگر مدیر نیست',
  'Could not revoke access': 'اختیارها گرفته نشد',

  'Account controls': 'کنترل حساب',
  'Ban revokes every session and blocks new sign-ins. Delete permanently removes this account, its messages, direct conversations, uploads and training data from Osmire servers. Security audit and signed verification records remain under their retention policies. Copies already held by other devices cannot be recalled.':
    'مسدود کردن، همهٔ نشست‌ها را پایان می‌دهد و جلوی ورود دوباره را می‌گیرد. حذف، این حساب را با پیام‌ها، گفتگوهای دونفره، فایل‌ها و داده‌های آموزشی‌اش برای همیشه از سرورهای اسمایر پاک می‌کند. گزارش‌های امنیتی و سندهای امضاشده تا پایان مهلت نگهداری می‌مانند. نسخه‌هایی که روی دستگاه‌های دیگران است پس گرفته نمی‌شود.',
  'Ban member': 'مسدود کردن عضو',
  'Unban member': 'رفع مسدودی عضو',
  'Delete account and content': 'حذف حساب و محتوا',
  'Ban @{0}?': 'مسدود کردن \u2066@{0}\u2069؟',
  'Unban @{0}?': 'رفع مسدودی \u2066@{0}\u2069؟',
  'Permanently delete @{0}?': 'حذف همیشگی \u2066@{0}\u2069؟',
  "Type @{0}'s exact username. Osmire will request your password if a fresh sign-in is needed.":
    'نام کاربری \u2066@{0}\u2069 را دقیق بنویسید. اگر ورود تازه لازم باشد، اسمایر رمز شما را می‌پرسد.',
  'Confirm username': 'تأیید نام کاربری',
  Correct: 'درست',
  'Ban reason (optional)': 'دلیل مسدودی (اختیاری)',
  'Reason for the audit log (optional)': 'دلیل، برای گزارش کارها (اختیاری)',
  "This also removes other participants' messages in direct conversations with this account. This cannot be undone.":
    'پیام‌های طرف‌های دیگر در گفتگوهای دونفره با این حساب هم پاک می‌شود. این کار برگشت‌پذیر نیست.',
  'Confirm action': 'تأیید',
  'Confirm account action': 'تأیید کار روی حساب',
  'Verify your password to authorize this action.': 'برای انجام این کار رمز عبورتان را وارد کنید.',
  '@{0} is banned. Their active sessions have been revoked.':
    '\u2066@{0}\u2069 مسدود شد و نشست‌های بازش پایان یافت.',
  '@{0} can sign in again. Old sessions remain revoked.':
    '\u2066@{0}\u2069 می‌تواند دوباره وارد شود. نشست‌های قبلی بسته می‌مانند.',
  '@{0} was deleted. {1} uploaded files are queued for retry.':
    '\u2066@{0}\u2069 حذف شد. حذف {1} فایل بارگذاری‌شده دوباره امتحان می‌شود.',
  '@{0} and their server content were deleted.': '\u2066@{0}\u2069 و محتوایش روی سرور حذف شد.',

  'Roles and permissions': 'نقش‌ها و اختیارها',
  'Grant each moderator exactly the capabilities they need.':
    'به هر مدیر درست همان اختیارهایی را بدهید که لازم دارد.',
  'Only an owner can change what an admin may do.':
    'فقط مالک می‌تواند اختیارهای مدیران را تغییر دهد.',
  'Could not load admins': 'فهرست مدیران بارگذاری نشد',
  Revoke: 'برکناری',
  'Owners hold every capability and cannot be edited here.':
    'مالک همهٔ اختیارها را دارد و اینجا تغییر نمی‌کند.',
  'No administrators are configured.': 'مدیری تعیین نشده است.',

  'Osmire AI Pro access': 'دسترسی به Osmire AI Pro',
  'The local model is the default. A selected person may choose Osmire AI Pro themselves; granting access never switches their model automatically.':
    'مدل محلی پیش‌فرض است. کسی که دسترسی دارد خودش می‌تواند Osmire AI Pro را انتخاب کند؛ دادن دسترسی هرگز مدل او را عوض نمی‌کند.',
  'Osmire AI Pro is switched off for this server, so grants below have no effect until an operator sets':
    'Osmire AI Pro در این سرور خاموش است و دسترسی‌های زیر اثری ندارند، تا وقتی گردانندهٔ سرور این‌ها را تنظیم کند:',
  '. Conversation export also needs': '. برای گرفتن خروجی از گفتگوها این هم لازم است:',
  "Osmire AI Pro sends the text needed for an AI request to Google. The local model keeps it on the person's device.":
    'Osmire AI Pro متن لازم برای هر درخواست را به گوگل می‌فرستد. مدل محلی آن را روی دستگاه خود شخص نگه می‌دارد.',
  'Find a person by name or username': 'یافتن شخص با نام یا نام کاربری',
  'Search AI access accounts': 'جستجو در حساب‌های دسترسی به هوش مصنوعی',
  'Osmire AI Pro access for {0}': 'دسترسی {0} به Osmire AI Pro',
  'local model only': 'فقط مدل محلی',
  'granted {0}': '{0} داده شد',
  'granted {0} by @{1}': '{0} توسط \u2066@{1}\u2069 داده شد',
  '@{0} can now choose Osmire AI Pro.':
    '\u2066@{0}\u2069 اکنون می‌تواند Osmire AI Pro را انتخاب کند.',
  'Osmire AI Pro access removed for @{0}.': 'دسترسی \u2066@{0}\u2069 به Osmire AI Pro گرفته شد.',

  'Every privileged action, newest first. Read-only.':
    'همهٔ کارهای مدیران، از تازه‌ترین. فقط برای خواندن.',
  'Could not load the audit log': 'گزارش کارها بارگذاری نشد',
  'Nothing has been recorded yet.': 'هنوز چیزی ثبت نشده است.',

  // Refusals of the server
  'Only an owner can do this.': 'این کار را فقط یک مالک می‌تواند انجام دهد.',
  'Only staff can do this.': 'این کار فقط برای گردانندگان سرور ممکن است.',
  'The username does not match.': 'نام کاربری درست نیست.',
  'You cannot do this to this account.': 'نمی‌توانید این کار را با این حساب انجام دهید.',
} as Record<string, string>;
