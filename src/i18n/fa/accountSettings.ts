/** The settings of the account itself: profile, AI, security, account. */
export default {
  'Sign out?': 'از حساب خارج می‌شوید؟',
  'Some of your messages haven’t been sent yet. They would be deleted from this device.':
    'برخی از پیام‌های شما هنوز فرستاده نشده‌اند و از این دستگاه پاک می‌شوند.',

  // Profile
  'Change banner': 'تغییر تصویر سرصفحه',
  'Change avatar': 'تغییر تصویر نمایه',
  'Avatar updated': 'تصویر نمایه عوض شد',
  'Banner updated': 'تصویر سرصفحه عوض شد',
  'About you': 'دربارهٔ شما',
  Status: 'وضعیت',
  'A short line shown on your profile': 'خطی کوتاه که در نمایهٔ شما دیده می‌شود',
  "What you're up to": 'این روزها چه می‌کنید',
  Bio: 'معرفی',
  'Tell people a little about yourself': 'کمی دربارهٔ خودتان بگویید',
  'Profile color': 'رنگ نمایه',
  'Custom profile color': 'رنگ دلخواه نمایه',
  'Use {0}': 'استفاده از {0}',
  'Tints your profile banner and highlights for everyone who views you':
    'سرصفحه و جزئیات نمایهٔ شما برای همهٔ بینندگان به این رنگ درمی‌آید',
  Pronouns: 'ضمیرها',
  'they/them': 'او',
  Website: 'وب‌سایت',
  Birthday: 'تاریخ تولد',
  'Save changes': 'ذخیرهٔ تغییرات',
  'Profile saved': 'نمایه ذخیره شد',
  'Could not save profile': 'نمایه ذخیره نشد',
  'My QR code': 'کد QR من',
  'Friends can scan this to find you by username.':
    'دوستانتان با اسکن این کد، شما را با نام کاربری پیدا می‌کنند.',
  'Scanning opens Osmire with your username ready to add in Contacts.':
    'با اسکن آن، اسمایر باز می‌شود و نام کاربری شما آمادهٔ افزودن به مخاطبان است.',

  // AI
  'Osmire AI Pro': 'Osmire AI Pro',
  'Use AI': 'استفاده از هوش مصنوعی',
  'Use Osmire AI Pro features': 'استفاده از امکانات Osmire AI Pro',
  'Find tasks and reminders': 'پیدا کردن کارها و یادآوری‌ها',
  'Smart Action Detection': 'تشخیص هوشمند کارها',
  'Text suggestions (Ctrl+Space)': 'پیشنهاد متن (Ctrl+Space)',
  'Continue what I am typing': 'ادامه دادن آنچه می‌نویسم',
  'AI Features & Exploration': 'امکانات هوش مصنوعی و اکسپلور',
  'Enable AI Features': 'فعال کردن هوش مصنوعی',
  'Enable AI features': 'فعال کردن هوش مصنوعی',
  'Smart Commitment Detection': 'تشخیص هوشمند قول‌وقرارها',
  'Smart commitment detection': 'تشخیص هوشمند قول‌وقرارها',

  // Passkeys
  Passkeys: 'کلیدهای عبور',
  'Passkeys are unavailable in this browser.': 'این مرورگر کلید عبور ندارد.',
  'No passkeys yet.': 'هنوز کلید عبوری ندارید.',
  'Could not load your passkeys': 'کلیدهای عبور بارگذاری نشد',
  'Saved to your account': 'ذخیره‌شده در حساب شما',
  'Only on this device': 'فقط روی این دستگاه',
  'used {0}': 'آخرین استفاده: {0}',
  'Set up a passkey': 'ساختن کلید عبور',
  'Add another passkey': 'افزودن کلید عبور دیگر',
  'Confirm passkey setup': 'تأیید ساختن کلید عبور',
  'Passkey saved': 'کلید عبور ذخیره شد',
  'You can now sign in with {0}.': 'از این پس می‌توانید با {0} وارد شوید.',
  'Could not create a passkey': 'کلید عبور ساخته نشد',
  'Device-only passkey. Keep your password safe.':
    'این کلید عبور فقط روی یک دستگاه است. رمز عبورتان را خوب نگه دارید.',
  'Remove this passkey?': 'این کلید عبور حذف شود؟',
  'This is your only passkey. You will need your username and password to sign in again.':
    'این تنها کلید عبور شماست. برای ورود دوباره نام کاربری و رمز عبور لازم دارید.',
  'You can still sign in with your other passkeys or with your password.':
    'همچنان می‌توانید با کلیدهای عبور دیگر یا با رمز عبور وارد شوید.',
  'Keep it': 'نگه داشتن',
  'Confirm passkey removal': 'تأیید حذف کلید عبور',
  'Passkey removed': 'کلید عبور حذف شد',
  'Could not remove the passkey': 'کلید عبور حذف نشد',

  // Google
  Google: 'گوگل',
  'Google account linked': 'حساب گوگل وصل است',
  'Not linked': 'وصل نیست',
  'Link Google': 'وصل کردن گوگل',
  Unlink: 'قطع اتصال',
  'Unlink Google': 'قطع اتصال گوگل',
  'Unlink your Google account?': 'اتصال حساب گوگل قطع شود؟',
  'You will sign in with your password or a passkey instead. Nothing else about your account changes, and no messages are affected.':
    'از آن پس با رمز عبور یا کلید عبور وارد می‌شوید. چیز دیگری در حسابتان عوض نمی‌شود و پیام‌ها دست نمی‌خورند.',
  'Confirm this sign-in change': 'تأیید تغییر روش ورود',
  'Enter your password before changing how you sign in.':
    'پیش از تغییر روش ورود، رمز عبورتان را وارد کنید.',
  'Google linked': 'گوگل وصل شد',
  'You can now sign in with one press.': 'از این پس با یک لمس وارد می‌شوید.',
  'Google unlinked': 'اتصال گوگل قطع شد',
  'Sign in with your password or a passkey from now on.':
    'از این پس با رمز عبور یا کلید عبور وارد شوید.',
  'Could not link Google': 'گوگل وصل نشد',
  'Could not unlink Google': 'اتصال گوگل قطع نشد',
  'Google sign-in is still loading': 'ورود با گوگل هنوز در حال بارگذاری است',
  'Please try again in a moment.': 'چند لحظه بعد دوباره تلاش کنید.',
  'That Google account is already in use': 'آن حساب گوگل به حساب دیگری وصل است',
  'It is linked to a different Osmire account. Unlink it there first, or choose another Google account.':
    'آن حساب به حساب دیگری در اسمایر وصل است. اول آنجا قطعش کنید یا حساب گوگل دیگری انتخاب کنید.',
  'The sign-in did not complete. Please try again.': 'ورود کامل نشد. دوباره تلاش کنید.',

  // Encryption
  Security: 'امنیت',
  'Message privacy mode': 'حالت حریم خصوصی پیام‌ها',
  'Turn on Advanced encryption': 'روشن کردن رمزگذاری پیشرفته',
  'Advanced mode enabled': 'حالت پیشرفته روشن شد',
  'Save your recovery key. Eligible private chats now use end-to-end encryption.':
    'کلید بازیابی را نگه دارید. گفتگوهای خصوصیِ واجد شرایط از این پس رمزگذاری سرتاسری دارند.',
  'Confirm this security change': 'تأیید تغییر امنیتی',
  'Enter your password before changing keys, backups, or trusted devices.':
    'پیش از تغییر کلیدها، پشتیبان‌ها یا دستگاه‌های مورد اعتماد، رمز عبورتان را وارد کنید.',
  'End-to-end encryption': 'رمزگذاری سرتاسری',
  'Encryption keys': 'کلیدهای رمزگذاری',
  'ML-KEM-768 + P-256 active · key version {0}': 'ML-KEM-768 + P-256 فعال است · نسخهٔ کلید {0}',
  'Loading this device’s encryption keys…': 'در حال بارگذاری کلیدهای رمزگذاری این دستگاه…',
  'Restore your recovery key on this device.': 'کلید بازیابی را در این دستگاه وارد کنید.',
  'Post-quantum': 'پساکوانتومی',
  Locked: 'قفل',
  'Retry loading encryption keys': 'بارگذاری دوبارهٔ کلیدها',
  'Recovery key backup': 'پشتیبان کلید بازیابی',
  'Quantum-resistant recovery wrapping': 'محافظت مقاوم در برابر رایانه‌های کوانتومی',
  'Legacy recovery wrapping': 'محافظت به روش قدیمی',
  'No backup — only this device can decrypt': 'بدون پشتیبان؛ فقط این دستگاه رمزگشایی می‌کند',
  Protected: 'محافظت‌شده',
  None: 'ندارد',
  'Use Osmire at your other address': 'استفاده از اسمایر در نشانی دیگرتان',
  'Makes a new recovery key. Your old one stops working.':
    'کلید بازیابی جدیدی می‌سازد. کلید قبلی از کار می‌افتد.',
  'Get transfer key': 'گرفتن کلید انتقال',
  'New recovery key': 'کلید بازیابی جدید',
  'Replaces your old recovery key.': 'جای کلید بازیابی قبلی را می‌گیرد.',
  'Show new key': 'نمایش کلید جدید',
  'This makes a new recovery key. The one that you have written down stops working.':
    'با این کار کلید بازیابی جدیدی ساخته می‌شود و کلیدی که یادداشت کرده‌اید از کار می‌افتد.',
  'Could not create a new recovery key': 'کلید بازیابی جدید ساخته نشد',
  Devices: 'دستگاه‌ها',
  'Only this device is registered.': 'فقط همین دستگاه ثبت شده است.',
  'This device': 'همین دستگاه',
  'Unknown device': 'دستگاه ناشناس',
  '· key v{0}': '· کلید نسخهٔ {0}',
  'Remove device': 'حذف دستگاه',
  'If this device is lost or stolen, change your password too: only that signs it out.':
    'اگر این دستگاه گم یا دزدیده شده است، رمز عبورتان را هم عوض کنید؛ فقط با این کار از حساب خارج می‌شود.',
  'Device removed': 'دستگاه حذف شد',
  'Could not remove device': 'دستگاه حذف نشد',
  'Danger zone': 'بخش حساس',
  'Reset encryption identity': 'بازنشانی هویت رمزگذاری',
  'Existing encrypted messages become unreadable.': 'پیام‌های رمزگذاری‌شدهٔ کنونی خوانا نمی‌مانند.',
  'Reset encryption identity?': 'هویت رمزگذاری بازنشانی شود؟',
  'This replaces your encryption key everywhere. Existing encrypted messages will no longer be readable, and you’ll get a new recovery key.':
    'کلید رمزگذاری شما همه‌جا عوض می‌شود. پیام‌های رمزگذاری‌شدهٔ کنونی دیگر خوانا نیستند و کلید بازیابی جدیدی می‌گیرید.',
  'Reset & create new key': 'بازنشانی و ساختن کلید جدید',
  'Keep my present keys': 'نگه داشتن کلیدهای کنونی',
  'New encryption identity created': 'هویت رمزگذاری جدید ساخته شد',
  'Could not regenerate keys': 'کلیدهای جدید ساخته نشد',

  // Account
  Account: 'حساب',
  'Member since': 'عضو از',
  'Changing it signs out every browser and phone immediately.':
    'با تغییر آن، همهٔ مرورگرها و گوشی‌ها بی‌درنگ از حساب خارج می‌شوند.',
  'Change your password': 'تغییر رمز عبور',
  'Enter your current password and choose a new one.':
    'رمز عبور کنونی را وارد و رمز جدیدی انتخاب کنید.',
  'Your password stays on this device; Osmire receives only an SRP proof and verifier.':
    'رمز عبور در همین دستگاه می‌ماند؛ اسمایر فقط یک اثبات و تأییدکنندهٔ SRP می‌گیرد.',
  'Current password': 'رمز عبور کنونی',
  'Type the new password again': 'تکرار رمز عبور جدید',
  'Change and sign out': 'تغییر رمز و خروج',
  'The two new passwords do not match.': 'دو رمز عبور جدید یکی نیستند.',
  'Choose a password different from your current one.':
    'رمزی انتخاب کنید که با رمز کنونی فرق داشته باشد.',
  'Password changed': 'رمز عبور عوض شد',
  'Every existing session was signed out.': 'همهٔ دستگاه‌ها از حساب خارج شدند.',
  "Used to confirm it's you and to help you get back in if you forget your password.":
    'برای تأیید هویت شما و برگشتن به حساب، اگر رمز عبور را فراموش کنید.',
  Confirmed: 'تأییدشده',
  'No email on this account yet. Without one there is no way to prove the account is yours if you lose your password.':
    'این حساب هنوز ایمیل ندارد. بدون آن، اگر رمز عبور را گم کنید راهی برای اثبات مالکیت حساب نیست.',
  'Add my email address': 'افزودن ایمیل',
  'Change email address': 'تغییر ایمیل',
  'Send me a code': 'ارسال کد',
  'Email not configured': 'ایمیل راه‌اندازی نشده است',
  'The code was written to the server log.': 'کد در گزارش سرور نوشته شد.',
  'We sent a 6-digit code to': 'کدی شش‌رقمی فرستادیم به',
  "Don't see it after a minute? Check": 'بعد از یک دقیقه خبری نشد؟ این پوشه را ببینید:',
  'Spam or Junk': 'هرزنامه',
  ', then mark Osmire as': '؛ بعد برای پیام اسمایر',
  'Not spam': '«هرزنامه نیست»',
  'so future security codes reach your inbox.': 'را بزنید تا کدهای بعدی به صندوق ورودی برسند.',
  'Enter all 6 digits from the email': 'هر شش رقمی را که ایمیل شده وارد کنید',
  'Resend in {0}s': 'ارسال دوباره تا {0} ثانیهٔ دیگر',
  'Send another code': 'ارسال کد دیگر',
  'Confirm recovery-email change': 'تأیید تغییر ایمیل بازیابی',
  'A recovery address can reset your password, so confirm your current password first.':
    'با ایمیل بازیابی می‌توان رمز عبور را عوض کرد؛ پس اول رمز کنونی را تأیید کنید.',
  'Email confirmed': 'ایمیل تأیید شد',
  '{0} is now on your account.': '{0} اکنون روی حساب شماست.',
  'Your activity': 'فعالیت شما',
  'Data & privacy': 'داده‌ها و حریم خصوصی',
  'Export your data': 'دانلود داده‌های شما',
  'Download a copy of your account information.': 'نسخه‌ای از اطلاعات حسابتان را دانلود کنید.',
  'Download a JSON copy of your profile, contacts, and folders.':
    'نسخهٔ JSON نمایه، مخاطبان و پوشه‌هایتان را دانلود کنید.',
  Export: 'دانلود',
  'Export downloaded': 'داده‌ها دانلود شد',
  'Export failed': 'دانلود داده‌ها انجام نشد',
  'Delete account': 'حذف حساب',
  'Permanently remove your account, messages, and keys. This cannot be undone.':
    'حساب، پیام‌ها و کلیدهایتان برای همیشه حذف می‌شوند. برگشتی در کار نیست.',
  'Delete your account': 'حذف حساب شما',
  'This permanently erases everything. Confirm your password to proceed.':
    'همه‌چیز برای همیشه پاک می‌شود. برای ادامه رمز عبورتان را وارد کنید.',
  'All your conversations, contacts, and encryption keys will be destroyed. There is no recovery.':
    'همهٔ گفتگوها، مخاطبان و کلیدهای رمزگذاری‌تان نابود می‌شوند. راهی برای بازیابی نیست.',
  'Delete forever': 'حذف برای همیشه',
  'Account deleted': 'حساب حذف شد',
} as Record<string, string>;
