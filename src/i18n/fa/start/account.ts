/** Signing in and out, registration, recovery, and what the server answers on the way. */
export default {
  'This page is not secure': 'این صفحه امن نیست',
  'Osmire needs HTTPS or localhost: without them the browser keeps no keys, and nothing can be encrypted.':
    'اسمایر به HTTPS یا localhost نیاز دارد؛ بدون آن مرورگر کلیدی نگه نمی‌دارد و چیزی رمزگذاری نمی‌شود.',
  // The frame of the entrance
  'Osmire Chat': 'گفتگوی اسمایر',
  "Tomorrow's privacy.": 'حریم خصوصیِ فردا.',
  'Real-time speed.': 'سرعتِ بی‌درنگ.',
  'Stay in touch, simply.': 'به همین سادگی در تماس بمانید.',
  'Socket-native messaging with P-256/AES-GCM protection for direct chats — fast, explicit, and honest about its boundaries.':
    'پیام‌رسانی بی‌درنگ با محافظت P-256/AES-GCM در گفتگوهای دونفره؛ سریع، شفاف و روراست دربارهٔ محدودیت‌هایش.',
  'Encrypted conversations': 'گفتگوهای رمزگذاری‌شده',
  'Compatible direct and private-group text and media are sealed before upload. Channels and routing metadata remain server-visible.':
    'متن و رسانهٔ گفتگوهای دونفره و گروه‌های خصوصیِ سازگار پیش از ارسال رمزگذاری می‌شود. کانال‌ها و اطلاعات مسیریابی را سرور همچنان می‌بیند.',
  'Zero-knowledge login': 'ورود بدون افشای رمز',
  'SRP means your password never travels the wire — not even hashed.':
    'با SRP رمز عبورتان هرگز از دستگاه بیرون نمی‌رود؛ حتی به شکل هش‌شده.',
  'Realtime, everywhere': 'بی‌درنگ، همه‌جا',
  'Instant delivery, typing, and read receipts over a single secure socket.':
    'تحویل آنی، نشانهٔ «در حال نوشتن» و رسید خوانده شدن، همه روی یک اتصال امن.',
  '© {0} Osmire': '© {0} اسمایر',
  'Simple Mode is on': 'حالت ساده روشن است',
  'Larger buttons and fewer explanations. Your messages stay encrypted as before.':
    'دکمه‌ها بزرگ‌تر و توضیح‌ها کمتر می‌شوند. پیام‌هایتان مثل قبل رمزگذاری‌شده می‌مانند.',
  'This is not the Simple Mode of the screens, which changes nothing about encryption.':
    'این با «حالت سادهٔ» صفحه‌ها فرق دارد؛ آن به رمزگذاری کاری ندارد.',
  'Turn on Simple Mode': 'روشن کردن حالت ساده',
  'Turn off Simple Mode': 'خاموش کردن حالت ساده',

  // Signing in
  'Offline chat · LAN / mesh': 'گفتگوی آفلاین · شبکهٔ محلی',
  'Encrypted session': 'ورود امن',
  'Welcome back': 'خوش برگشتید',
  'Use your confirmed email or pseudonymous username. Your email stays private and your password never leaves this device.':
    'با ایمیل تأییدشده یا نام کاربری‌تان وارد شوید. ایمیلتان خصوصی می‌ماند و رمز عبور از این دستگاه بیرون نمی‌رود.',
  'Finish Google sign-in here. Osmire will reopen automatically without putting a session token in this browser.':
    'ورود با گوگل را همین‌جا تمام کنید. اسمایر خودش دوباره باز می‌شود و چیزی از ورود شما در این مرورگر نمی‌ماند.',
  'Sign in with fingerprint or face': 'ورود با اثر انگشت یا چهره',
  or: 'یا',
  'Email address or username': 'ایمیل یا نام کاربری',
  'name@example.com or yourname': 'name@example.com یا yourname',
  Password: 'رمز عبور',
  'Forgot your password?': 'رمز عبور را فراموش کرده‌اید؟',
  'Sign in': 'ورود',
  'Enter Osmire': 'ورود به اسمایر',
  'New to Osmire?': 'تازه به اسمایر آمده‌اید؟',
  'Create an account': 'ساختن حساب',
  'Enter your email address or username and password.':
    'ایمیل یا نام کاربری و رمز عبورتان را وارد کنید.',
  'Complete the human check before signing in.': 'پیش از ورود، بررسی «ربات نیستم» را کامل کنید.',
  'That email address, username or password is not right.':
    'ایمیل، نام کاربری یا رمز عبور درست نیست.',
  'Turnstile failed to load': 'بررسی «ربات نیستم» بارگذاری نشد',
  'Server identity could not be verified. Aborting login for your safety.':
    'هویت سرور تأیید نشد. برای امنیت شما ورود متوقف شد.',
  'SRP: server sent invalid B (≡ 0 mod N)': 'SRP: مقدار B که سرور فرستاد نامعتبر است (≡ 0 mod N)',
  'SRP: u is zero': 'SRP: مقدار u صفر است',

  // Google
  'Continue with Google': 'ادامه با گوگل',
  'Google sign-in is still loading. Please try again in a moment.':
    'ورود با گوگل هنوز در حال بارگذاری است. چند لحظه بعد دوباره تلاش کنید.',
  'Google sign-in could not be loaded': 'ورود با گوگل بارگذاری نشد',
  'Google sign-in loaded but exposed no API': 'ورود با گوگل بارگذاری شد اما کار نمی‌کند',
  'Google sign-in failed': 'ورود با گوگل انجام نشد',
  'Google sign-in could not be opened': 'پنجرهٔ ورود با گوگل باز نشد',
  'Osmire returned an invalid Android sign-in handoff.':
    'پاسخ اسمایر برای ورود در برنامهٔ اندروید نامعتبر بود.',
  'This account has Registration Lock switched on, so Google cannot be linked from the sign-in screen. Sign in with your password once, then link Google in Settings → Security.':
    'قفل ثبت‌نام این حساب روشن است و نمی‌توان از صفحهٔ ورود گوگل را به آن وصل کرد. یک بار با رمز عبور وارد شوید و بعد در تنظیمات ← امنیت، گوگل را وصل کنید.',
  'A different Google account is already linked to the Osmire account using that address. Sign in with your password, or use the Google account you linked.':
    'حساب گوگل دیگری به حساب اسمایرِ این ایمیل وصل است. با رمز عبور وارد شوید یا همان حساب گوگل را به کار ببرید.',
  'Google has not confirmed the email address on that account, so it cannot prove who you are. Confirm it with Google, or sign in with your password.':
    'گوگل ایمیل آن حساب را تأیید نکرده است و نمی‌تواند هویت شما را ثابت کند. ایمیل را در گوگل تأیید کنید یا با رمز عبور وارد شوید.',
  'That sign-in took too long or was started in another browser. Please press Continue with Google again.':
    'ورود بیش از حد طول کشید یا در مرورگر دیگری شروع شده بود. دوباره «ادامه با گوگل» را بزنید.',
  'Your session ended before Google answered. Sign in again, then link Google from Settings.':
    'پیش از پاسخ گوگل از حسابتان خارج شدید. دوباره وارد شوید و از تنظیمات گوگل را وصل کنید.',
  'Google sign-in is not available on this server right now.':
    'ورود با گوگل فعلاً در این سرور در دسترس نیست.',
  'That Google sign-in could not be completed. Please try again, or use your password.':
    'ورود با گوگل کامل نشد. دوباره تلاش کنید یا رمز عبورتان را وارد کنید.',

  // Passkeys
  'This device already has a passkey for your account.':
    'این دستگاه از قبل یک کلید عبور برای حساب شما دارد.',
  'This device cannot create a passkey.': 'این دستگاه نمی‌تواند کلید عبور بسازد.',
  'Passkeys need a secure (https) connection.': 'کلید عبور به اتصال امن (https) نیاز دارد.',
  'This passkey does not belong to an account here.':
    'این کلید عبور به هیچ حسابی در اینجا تعلق ندارد.',
  'This passkey could not be added. Please try again.':
    'این کلید عبور اضافه نشد. دوباره تلاش کنید.',

  // Registration
  Back: 'بازگشت',
  Continue: 'ادامه',
  'Step {0} of {1}': 'گام {0} از {1}',
  'Already have an account?': 'حساب دارید؟',
  'Confirm your email': 'تأیید ایمیل',
  'Use your email to sign in. Other people cannot see it.':
    'با ایمیلتان وارد می‌شوید. دیگران آن را نمی‌بینند.',
  'Your email is required for sign-in and recovery. It stays private and is never shown on your profile.':
    'ایمیل برای ورود و بازیابی حساب لازم است. خصوصی می‌ماند و هرگز در نمایهٔ شما دیده نمی‌شود.',
  'Email address': 'ایمیل',
  'Please enter a complete email address, like name@example.com.':
    'ایمیل کامل را وارد کنید؛ مثلاً name@example.com.',
  'Privacy first: your password never reaches Osmire, your email is not shared with other users, and the sign-in lookup is protected by a server-keyed one-way hash.':
    'حریم خصوصی در اولویت است: رمز عبورتان هرگز به اسمایر نمی‌رسد، ایمیلتان به دیگران نشان داده نمی‌شود و هنگام ورود فقط به شکل رمزشده جستجو می‌شود.',
  'Email me a code': 'ارسال کد به ایمیل',
  'Enter your code': 'کد را وارد کنید',
  'We sent six digits to {0}.': 'کدی شش‌رقمی به {0} فرستادیم.',
  '{0}-digit verification code': 'کد تأیید {0} رقمی',
  'Digit {0}': 'رقم {0}',
  'Enter all 6 digits from the email.': 'هر شش رقمی را که ایمیل شده وارد کنید.',
  'Nothing after a minute? Check Spam or Junk, then mark Osmire as Not spam.':
    'بعد از یک دقیقه خبری نشد؟ پوشهٔ هرزنامه را ببینید و برای پیام اسمایر «هرزنامه نیست» را بزنید.',
  'Confirm email': 'تأیید ایمیل',
  'Send again in {0}s': 'ارسال دوباره تا {0} ثانیهٔ دیگر',
  'Send a new code': 'ارسال کد جدید',
  'Pick a username': 'یک نام کاربری انتخاب کنید',
  'This is a public pseudonym people can use to find you. For anonymity, choose one that does not reveal your real name.':
    'دیگران با این نام مستعار عمومی شما را پیدا می‌کنند. برای ناشناس ماندن، نامی بگذارید که نام واقعی‌تان را لو ندهد.',
  'Google confirmed {0}, so there is no code to enter. You will still choose a password — it is what encrypts your account and lets you recover it if you ever lose that Google account.':
    'گوگل {0} را تأیید کرد و کدی لازم نیست. با این حال باید رمز عبور هم انتخاب کنید؛ حسابتان با آن رمزگذاری می‌شود و اگر روزی آن حساب گوگل را از دست بدهید، با همان برمی‌گردید.',
  Username: 'نام کاربری',
  'Display name': 'نام نمایشی',
  'Optional — defaults to your username.': 'اختیاری؛ اگر خالی بماند همان نام کاربری است.',
  'Your name': 'نام شما',
  'Your username must be 3–30 characters.': 'نام کاربری باید ۳ تا ۳۰ حرف باشد.',
  'Usernames can use letters, numbers and underscores only.':
    'در نام کاربری فقط حروف انگلیسی، عدد و _ مجاز است.',
  'Protect your private chats': 'از گفتگوهای خصوصی‌تان محافظت کنید',
  'Advanced mode keeps message content between devices. Save your recovery key to restore your encryption identity.':
    'در حالت پیشرفته پیام‌ها فقط روی دستگاه‌های شما و طرف گفتگویتان خوانده می‌شوند. کلید بازیابی را نگه دارید تا بتوانید آن‌ها را برگردانید.',
  Recommended: 'پیشنهاد ما',
  'Only you and the person you are talking to can read your messages — not even we can.':
    'پیام‌ها را فقط شما و طرف گفتگویتان می‌توانید بخوانید؛ حتی ما هم نمی‌توانیم.',
  'Protected against future quantum computers, so messages saved today stay unreadable.':
    'در برابر رایانه‌های کوانتومی آینده مقاوم است؛ پیامی که امروز ذخیره شود فردا هم خوانده نمی‌شود.',
  'You get a recovery key. Keep it safe: it brings your messages to a new device.':
    'یک کلید بازیابی می‌گیرید. خوب نگهش دارید: پیام‌هایتان را به دستگاه جدید می‌آورد.',
  'Choose a password': 'یک رمز عبور انتخاب کنید',
  'Your password never leaves this device — it is used to prove who you are without ever being sent. Your confirmed email can recover the account if you forget it.':
    'رمز عبور هرگز از این دستگاه بیرون نمی‌رود؛ بدون فرستادنش هویت شما را ثابت می‌کند. اگر فراموشش کنید، با ایمیل تأییدشده حساب را برمی‌گردانید.',
  'At least 9 characters': '۹ حرف یا بیشتر',
  'Confirm password': 'تکرار رمز عبور',
  'Type it again': 'دوباره بنویسید',
  'Use a password with 9–128 characters. Spaces are allowed.':
    'رمز عبور باید ۹ تا ۱۲۸ حرف یا عدد باشد. فاصله هم مجاز است.',
  'Too short': 'خیلی کوتاه',
  Weak: 'ضعیف',
  Fair: 'متوسط',
  Good: 'خوب',
  Strong: 'قوی',
  'Accept the account rules to continue.': 'برای ادامه، قوانین حساب را بپذیرید.',
  'Those two passwords are not the same.': 'این دو رمز عبور یکی نیستند.',
  'Confirm your email address before creating your account.':
    'پیش از ساختن حساب، ایمیلتان را تأیید کنید.',
  'Complete the human check before creating your account.':
    'پیش از ساختن حساب، بررسی «ربات نیستم» را کامل کنید.',
  'Create my account': 'ساختن حساب من',
  'Your account was created. Please sign in to continue.':
    'حساب شما ساخته شد. برای ادامه وارد شوید.',
  'Create your account in the app': 'حسابتان را در برنامه بسازید',
  'Accounts are made in the Osmire Android app. Install it, sign up there, then come back and sign in here with the same details.':
    'حساب‌ها در برنامهٔ اندروید اسمایر ساخته می‌شوند. برنامه را نصب و در آن ثبت‌نام کنید، بعد با همان مشخصات اینجا وارد شوید.',
  'Download Osmire beta': 'دانلود نسخهٔ آزمایشی اسمایر',
  'Osmire AI works across all your chats for answers, reminders and summaries. Relevant message text, including decrypted private messages, may be sent to our AI service. Turn it off in Settings anytime.':
    'هوش مصنوعی اسمایر در همهٔ گفتگوهایتان برای پاسخ دادن، یادآوری و خلاصه کردن کار می‌کند. متن پیام‌های مرتبط، از جمله پیام‌های خصوصیِ رمزگشایی‌شده، ممکن است به سرویس هوش مصنوعی ما فرستاده شود. هر وقت خواستید از تنظیمات خاموشش کنید.',
  'I accept the account rules and allow Osmire AI in all my chats.':
    'قوانین حساب را می‌پذیرم و هوش مصنوعی اسمایر را در همهٔ گفتگوهایم مجاز می‌دانم.',
  'I allow Osmire AI in all my chats.': 'هوش مصنوعی اسمایر را در همهٔ گفتگوهایم مجاز می‌دانم.',
  Terms: 'شرایط استفاده',
  Privacy: 'حریم خصوصی',

  // Recovery by e-mail
  'Recover your account': 'بازیابی حساب',
  'Enter the confirmed email address on your account.': 'ایمیل تأییدشدهٔ حسابتان را وارد کنید.',
  'Send recovery code': 'ارسال کد بازیابی',
  'If {0} belongs to an account, a six-digit code is on its way.':
    'اگر {0} متعلق به حسابی باشد، کدی شش‌رقمی در راه است.',
  'Recovery code': 'کد بازیابی',
  "Don't see the message after a minute? Check Spam or Junk and mark Osmire as Not spam.":
    'بعد از یک دقیقه پیام را نمی‌بینید؟ پوشهٔ هرزنامه را ببینید و برای پیام اسمایر «هرزنامه نیست» را بزنید.',
  'Verify code': 'بررسی کد',
  'Enter the six digits from the email.': 'شش رقمی را که ایمیل شده وارد کنید.',
  'The connection broke off while the code was checked. A new one is on its way.':
    'هنگام بررسی کد، ارتباط قطع شد. کد تازه‌ای در راه است.',
  'The connection broke off while the code was checked. If it is the one from the email, it is used up: ask for a new one. Otherwise, type it again.':
    'هنگام بررسی کد، ارتباط قطع شد. اگر همان کد ایمیل را نوشته‌اید، دیگر کار نمی‌کند؛ کد تازه‌ای بخواهید. وگرنه دوباره بنویسیدش.',
  'Recovery proof did not identify an account.': 'حسابی برای این بازیابی پیدا نشد.',
  'Choose a new password. Every existing session will be signed out.':
    'رمز عبور جدیدی انتخاب کنید. همهٔ دستگاه‌ها از حساب خارج می‌شوند.',
  'New password': 'رمز عبور جدید',
  '9–128 characters; spaces are allowed.': '۹ تا ۱۲۸ حرف یا عدد؛ فاصله هم مجاز است.',
  'The two passwords do not match.': 'دو رمز عبور یکی نیستند.',
  'Reset password and sign out devices': 'تغییر رمز و خروج همهٔ دستگاه‌ها',
  'Password reset': 'رمز عبور عوض شد',
  'Your old password and every existing session are now invalid.':
    'رمز عبور قبلی دیگر کار نمی‌کند و همهٔ دستگاه‌ها از حساب خارج شده‌اند.',
  'Sign in with the new password': 'ورود با رمز عبور جدید',

  // Proving the password again
  'Confirm it is you': 'تأیید کنید که خودتان هستید',
  'Enter your password before changing this security setting.':
    'پیش از تغییر این تنظیم امنیتی، رمز عبورتان را وارد کنید.',
  'Your password is verified with SRP and is never sent to Osmire.':
    'رمز عبورتان با SRP بررسی می‌شود و هرگز به اسمایر فرستاده نمی‌شود.',
  Cancel: 'لغو',
  Confirm: 'تأیید',
  'Server identity could not be verified. Reauthentication was cancelled.':
    'هویت سرور تأیید نشد. تأیید دوبارهٔ رمز عبور لغو شد.',
  'Server identity could not be verified. Treat the password change as untrusted.':
    'هویت سرور تأیید نشد. به این تغییر رمز عبور اعتماد نکنید.',

  // The recovery key
  'Save your recovery key': 'کلید بازیابی را نگه دارید',
  'This key brings your messages to a new device. If you lose it and this device, they are gone: your password and email cannot bring them back. Store it safely — it is shown only once.':
    'با این کلید، پیام‌هایتان روی دستگاه جدید برمی‌گردند. اگر هم این کلید و هم این دستگاه را گم کنید، پیام‌ها از دست می‌روند؛ رمز عبور و ایمیل آن‌ها را برنمی‌گردانند. کلید را جای امنی بگذارید؛ فقط یک بار نشان داده می‌شود.',
  Copy: 'کپی',
  Download: 'دانلود',
  'Recovery key copied': 'کلید بازیابی کپی شد',
  'Copy failed': 'کپی نشد',
  'Protected with HKDF-SHA-512 and AES-256-GCM. Anyone with this key can restore and impersonate your encryption identity. Never share it.':
    'هرگز این کلید را به کسی ندهید: هر کس آن را داشته باشد می‌تواند خود را جای شما جا بزند. با HKDF-SHA-512 و AES-256-GCM محافظت می‌شود.',
  'I’ve saved my recovery key somewhere safe.': 'کلید بازیابی را جای امنی نگه داشتم.',
  Done: 'انجام شد',
  'Osmire recovery key for @{0}': 'کلید بازیابی اسمایر برای @{0}',
  'Keep this somewhere safe and private. It is the ONLY way to restore your':
    'این کلید را جایی امن و خصوصی نگه دارید. تنها راه برگرداندن',
  'encryption identity on a new device, and with it your messages.':
    'هویت رمزگذاری و پیام‌هایتان در دستگاه جدید همین است.',
  'Osmire cannot recover it for you.': 'اسمایر نمی‌تواند آن را برایتان بازیابی کند.',

  // Answers of the server
  'Enter a valid email address.': 'ایمیل معتبری وارد کنید.',
  'Use 3–30 letters, numbers or underscores for your username.':
    'برای نام کاربری ۳ تا ۳۰ حرف انگلیسی، عدد یا _ به کار ببرید.',
  'The password could not be read. Please try again.': 'رمز عبور خوانده نشد. دوباره تلاش کنید.',
  'Please sign in.': 'لطفاً وارد شوید.',
  'Advanced encryption': 'رمزگذاری پیشرفته',
} as Record<string, string>;
