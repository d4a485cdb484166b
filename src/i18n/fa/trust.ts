/** The account's keys, the recovery key, comparing codes, and the protection of a conversation. */
export default {
  // Bringing keys into use
  "Encryption setup could not finish. Retry loading this device's saved keys; if it still fails, restore your encryption recovery key. Your existing keys were not reset.":
    'راه‌اندازی رمزگذاری به پایان نرسید. کلیدهای ذخیره‌شدهٔ این دستگاه را دوباره بارگذاری کنید؛ اگر باز هم نشد، با کلید بازیابی رمزگذاری را برگردانید. کلیدهای فعلی شما عوض نشده‌اند.',
  'This browser does not support the Web Crypto features Osmire needs.':
    'این مرورگر قابلیت‌های رمزگذاری موردنیاز اسمایر را ندارد.',
  'This device has no room left for your keys. Free some space, then retry.':
    'این دستگاه دیگر جایی برای کلیدهای شما ندارد. کمی فضا خالی کنید و دوباره تلاش کنید.',
  'This browser keeps nothing for Osmire. Leave private browsing, or allow site data in its settings, then retry.':
    'این مرورگر چیزی برای اسمایر نگه نمی‌دارد. از حالت مرور خصوصی بیرون بیایید یا در تنظیمات مرورگر ذخیرهٔ داده‌های سایت را مجاز کنید و دوباره تلاش کنید.',
  'Osmire could not open protected storage on this device. No message was decrypted; close other Osmire tabs and retry.':
    'اسمایر نتوانست حافظهٔ محافظت‌شدهٔ این دستگاه را باز کند. هیچ پیامی رمزگشایی نشد؛ زبانه‌های دیگر اسمایر را ببندید و دوباره تلاش کنید.',
  'Osmire could not verify your encryption state. Your keys were not changed. Check your connection and retry.':
    'اسمایر نتوانست وضعیت رمزگذاری شما را بررسی کند. کلیدهای شما تغییری نکرده‌اند. اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.',
  'Osmire could not read your encrypted key backup. Nothing was reset; retry when the connection is stable.':
    'اسمایر نتوانست نسخهٔ پشتیبان رمزگذاری‌شدهٔ کلیدتان را بخواند. چیزی بازنشانی نشد؛ وقتی اتصال پایدار بود دوباره تلاش کنید.',
  'Osmire could not create new encryption keys. Nothing was changed on the server.':
    'اسمایر نتوانست کلیدهای رمزگذاری جدید بسازد. چیزی روی سرور تغییر نکرد.',
  'Osmire could not finish setting up your new encryption keys. They are safe on this device: check your connection and retry.':
    'راه‌اندازی کلیدهای جدید شما ناتمام ماند. کلیدها روی همین دستگاه در امان هستند: اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.',
  'Not signed in.': 'وارد حساب نشده‌اید.',

  // Recovery key and backup
  'Backup not uploaded': 'نسخهٔ پشتیبان فرستاده نشد',
  'Save this recovery key — it stays the right one, and the upload retries automatically.':
    'این کلید بازیابی را نگه دارید؛ همین کلید درست می‌ماند و اسمایر خودش نسخهٔ پشتیبان را دوباره می‌فرستد.',
  'The server refused it, so the recovery key that you have opens nothing. Get a new one in Settings → Security.':
    'سرور آن را نپذیرفت و کلید بازیابی شما فعلاً چیزی را باز نمی‌کند. در تنظیمات ← امنیت کلید تازه‌ای بگیرید.',
  'Could not upload the new backup. Check your connection and try again.':
    'نسخهٔ پشتیبان جدید فرستاده نشد. اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.',
  'There is no recovery backup to restore.': 'نسخهٔ پشتیبانی برای بازیابی وجود ندارد.',
  'This account predates recovery keys. Reset your encryption to continue.':
    'این حساب پیش از کلیدهای بازیابی ساخته شده است. برای ادامه، رمزگذاری را بازنشانی کنید.',
  'This recovery key belongs to keys that you have replaced since. Open Osmire on the device with your new keys, then enter the recovery key that it shows you.':
    'این کلید بازیابی مال کلیدهایی است که بعداً عوضشان کرده‌اید. اسمایر را روی دستگاهی که کلیدهای جدید را دارد باز کنید و کلید بازیابی‌ای را که نشان می‌دهد اینجا وارد کنید.',
  'Backup upgrade pending': 'به‌روزرسانی نسخهٔ پشتیبان در انتظار است',
  'Keep this device signed in and retry when the connection is stable.':
    'از این دستگاه خارج نشوید و وقتی اتصال پایدار بود دوباره تلاش کنید.',
  'Unlock your encryption before changing the recovery key.':
    'پیش از عوض کردن کلید بازیابی، قفل رمزگذاری را باز کنید.',
  'No local key available to back up.': 'کلیدی روی این دستگاه نیست که از آن پشتیبان گرفته شود.',
  'This device has no prekey signing identity to back up.':
    'این دستگاه کلید امضایی برای پشتیبان‌گیری ندارد.',
  'Osmire detected an older recovery backup than this device has previously authenticated.':
    'نسخهٔ پشتیبانی که رسید از نسخه‌ای که این دستگاه قبلاً تأیید کرده قدیمی‌تر است.',
  'Confirm your password to change your recovery key.':
    'برای عوض کردن کلید بازیابی، رمز عبورتان را تأیید کنید.',
  'The recovery backup generation is invalid.': 'شمارهٔ نسخهٔ پشتیبان معتبر نیست.',
  'The post-quantum identity seed is invalid.': 'بخش پساکوانتومی کلید هویت معتبر نیست.',
  'The prekey signing identity is missing from this backup.': 'کلید امضا در این نسخهٔ پشتیبان نیست.',
  'Incorrect recovery key — could not restore your encryption identity.':
    'کلید بازیابی درست نیست و رمزگذاری شما بازیابی نشد.',
  'That recovery key is incomplete or invalid.': 'این کلید بازیابی ناقص یا نادرست است.',
  'This encryption backup is missing its signing identity.':
    'این نسخهٔ پشتیبان کلید امضای خود را ندارد.',
  'This encryption backup has an invalid signing identity.':
    'کلید امضای این نسخهٔ پشتیبان معتبر نیست.',
  'This encryption backup has an unsupported format.': 'قالب این نسخهٔ پشتیبان پشتیبانی نمی‌شود.',
  'This recovery backup has inconsistent rollback metadata.':
    'شماره‌های این نسخهٔ پشتیبان با هم نمی‌خوانند.',
  'The stored recovery backup has invalid rollback metadata.':
    'شمارهٔ نسخهٔ پشتیبان ذخیره‌شده معتبر نیست.',

  // Before the app opens on a new device
  'Set up encryption on this device': 'راه‌اندازی رمزگذاری روی این دستگاه',
  'Restore your encryption': 'بازیابی رمزگذاری',
  'Generate a new encryption identity. Content tied only to the previous identity may no longer be readable.':
    'کلیدهای جدیدی برای رمزگذاری بسازید. ممکن است آنچه فقط با کلیدهای قبلی باز می‌شد دیگر خواندنی نباشد.',
  'Enter the recovery key you saved when you set up encryption. It brings your keys to this device, and with them your messages.':
    'کلید بازیابی‌ای را که هنگام راه‌اندازی رمزگذاری نگه داشتید وارد کنید. با آن، کلیدها و پیام‌هایتان روی این دستگاه برمی‌گردند.',
  'Enter your recovery key.': 'کلید بازیابی خود را وارد کنید.',
  'Recovery key': 'کلید بازیابی',
  'Restore encryption': 'بازیابی رمزگذاری',
  'Your recovery key is not your password. The server never has it, so only you can restore access.':
    'کلید بازیابی همان رمز عبور نیست. سرور هرگز آن را ندارد؛ پس فقط خودتان می‌توانید دسترسی را برگردانید.',
  'Already using Osmire at the other address? Osmire stores your key in the browser, separately for each address, so this one needs your recovery key once. Enter it here and both stay in sync.':
    'از اسمایر در نشانی دیگرش هم استفاده می‌کنید؟ اسمایر کلید شما را در مرورگر و برای هر نشانی جداگانه نگه می‌دارد؛ برای همین این نشانی یک بار کلید بازیابی را لازم دارد. آن را همین‌جا وارد کنید تا هر دو همگام بمانند.',
  'Don’t have it to hand? On the device where Osmire still works, open Settings → Security → “Use Osmire at your other address” and paste the key it shows here. That keeps every chat working — creating new keys instead is what breaks them.':
    'کلید دم دستتان نیست؟ روی دستگاهی که اسمایر هنوز در آن کار می‌کند، به «تنظیمات ← امنیت ← استفاده از اسمایر در نشانی دیگرتان» بروید و کلیدی را که می‌بینید اینجا بچسبانید. این‌طور همهٔ گفتگوها سالم می‌مانند؛ ساختن کلید جدید است که آن‌ها را از کار می‌اندازد.',
  'Lost your recovery key for good? Start over (breaks every chat)':
    'کلید بازیابی را برای همیشه گم کرده‌اید؟ از نو شروع کنید (همهٔ گفتگوها از کار می‌افتند)',
  'Your private key never left your devices, so it can only be recreated — not recovered — without the recovery key.':
    'کلید خصوصی شما هرگز از دستگاه‌هایتان بیرون نرفته است؛ پس بدون کلید بازیابی نمی‌شود آن را برگرداند، فقط می‌شود از نو ساختش.',
  'This cannot be undone, and it is almost never the right choice.':
    'این کار برگشت‌پذیر نیست و تقریباً هیچ‌وقت تنها راه نیست.',
  'Every existing chat stops working for you': 'همهٔ گفتگوهای فعلی از کار می‌افتند، برای شما',
  and: 'و',
  'for the people you talk to.': 'برای کسانی که با آن‌ها گفتگو می‌کنید.',
  'Messages already sent to your current key can never be read again.':
    'پیام‌هایی که با کلید فعلی برایتان فرستاده شده دیگر هرگز خوانده نمی‌شوند.',
  'Everyone you talk to sees your security code change and has to accept it.':
    'هر کسی که با شما گفتگو می‌کند می‌بیند کد امنیتی‌تان عوض شده و باید آن را بپذیرد.',
  'You still have a recovery backup — restoring keeps all of this working.':
    'هنوز نسخهٔ پشتیبان دارید؛ با بازیابی، همهٔ این‌ها سالم می‌ماند.',
  'Type RESET to confirm': 'برای تأیید بنویسید RESET',
  'Type RESET to confirm.': 'برای تأیید بنویسید RESET.',
  'Type RESET above to enable this button.': 'برای فعال شدن این دکمه، بالا بنویسید RESET.',
  'Create new keys': 'ساختن کلیدهای جدید',
  'Go back — I have my recovery key': 'برگشت — کلید بازیابی‌ام را دارم',
  'New encryption keys created': 'کلیدهای جدید ساخته شدند',
  'Save the new recovery key when prompted.': 'وقتی کلید بازیابی جدید را دیدید، آن را نگه دارید.',
  'Encryption identity restored': 'رمزگذاری شما بازیابی شد',
  'Your messages can now be read on this device.': 'پیام‌هایتان اکنون روی این دستگاه خواندنی‌اند.',
  'Confirm your password': 'رمز عبورتان را تأیید کنید',
  'Creating new encryption keys needs your password, because it changes your identity.':
    'ساختن کلیدهای جدید رمز عبور می‌خواهد، چون هویت رمزگذاری شما را عوض می‌کند.',
  'Restoring your encryption identity needs your password.':
    'برای بازیابی رمزگذاری، رمز عبورتان لازم است.',
  'You just set up keys somewhere else': 'به‌تازگی جای دیگری کلید ساخته‌اید',
  'Doing it again here would undo that.': 'اگر اینجا هم بسازید، آن یکی از کار می‌افتد.',
  'Restore with my recovery key': 'بازیابی با کلید بازیابی',
  'Create new keys anyway — I understand this breaks my other device':
    'با این حال کلید جدید می‌سازم؛ می‌دانم دستگاه دیگرم از کار می‌افتد',
  'Your encryption key is safe': 'کلید رمزگذاری شما در امان است',
  'Osmire could not access local secure storage or verify the server just now. It will never reset or rotate your identity because of a refresh or network error.':
    'اسمایر الان نتوانست به حافظهٔ امن این دستگاه یا به سرور دسترسی پیدا کند. خطای شبکه یا تازه‌سازی صفحه هرگز کلیدهای شما را عوض یا بازنشانی نمی‌کند.',
  'Close any other Osmire tabs, check your connection, and retry.':
    'زبانه‌های دیگر اسمایر را ببندید، اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.',
  'Retry safely': 'تلاش دوباره، بدون خطر',

  // One password check
  'Finish setting up encryption': 'راه‌اندازی رمزگذاری را تمام کنید',
  'One password check, and only on this device.':
    'فقط یک بار رمز عبور لازم است، و فقط روی همین دستگاه.',
  "Osmire needs it once to publish this device's encryption key, so people can message you.":
    'اسمایر یک بار به آن نیاز دارد تا کلید رمزگذاری این دستگاه را منتشر کند و دیگران بتوانند به شما پیام بدهند.',
  'Osmire needs it once to store the backup that your recovery key opens.':
    'اسمایر یک بار به آن نیاز دارد تا نسخهٔ پشتیبانی را که با کلید بازیابی شما باز می‌شود ذخیره کند.',
  'Until this is done, anyone trying to start a new chat with you is told you have not set up encryption — and there is no way for them to tell that is wrong. Your existing chats are unaffected.':
    'تا آن زمان، هر کس بخواهد گفتگوی جدیدی با شما شروع کند پیام می‌بیند که رمزگذاری را راه نینداخته‌اید، و راهی ندارد بفهمد که این درست نیست. گفتگوهای فعلی شما مشکلی ندارند.',
  'Until this is done, the recovery key you saved cannot bring your keys to another device. Your chats are unaffected.':
    'تا آن زمان، با کلید بازیابی‌ای که نگه داشته‌اید نمی‌شود کلیدهایتان را به دستگاه دیگری برد. گفتگوهای شما مشکلی ندارند.',
  'Confirm password and finish': 'تأیید رمز عبور و پایان',
  'Nobody can start a new chat with you yet': 'فعلاً کسی نمی‌تواند گفتگوی جدیدی با شما شروع کند',
  'Your encryption keys have not reached the server. Osmire keeps trying; your existing chats are unaffected.':
    'کلیدهای رمزگذاری شما هنوز به سرور نرسیده‌اند. اسمایر همچنان تلاش می‌کند؛ گفتگوهای فعلی شما مشکلی ندارند.',
  'Another encryption identity is registered for your account. Open Settings → Security to check encryption on this device.':
    'برای حساب شما هویت رمزگذاری دیگری ثبت شده است. تنظیمات ← امنیت را باز کنید و رمزگذاری این دستگاه را بررسی کنید.',
  'Encryption finished setting up': 'راه‌اندازی رمزگذاری تمام شد',
  'People can start new encrypted chats with you again.':
    'دیگران دوباره می‌توانند گفتگوی رمزگذاری‌شده با شما شروع کنند.',
  'Your recovery key is ready to use.': 'کلید بازیابی شما آمادهٔ استفاده است.',
  'Could not finish setting up encryption': 'راه‌اندازی رمزگذاری تمام نشد',

  // Comparing codes
  'Verify encryption': 'بررسی رمزگذاری',
  'Confirm your conversation with {0} is private.': 'مطمئن شوید گفتگوی شما با {0} خصوصی است.',
  'Call {0} or meet them, and open this screen on both devices. The numbers must be the same.':
    'با {0} تماس بگیرید یا همدیگر را ببینید و این صفحه را روی هر دو دستگاه باز کنید. شماره‌ها باید یکی باشند.',
  'This v3 code covers P-256 agreement, ECDSA prekey signing, and ML-KEM-768 identities. Compare it with {0} in person or over a separately trusted channel.':
    'این کد (نسخهٔ ۳) کلیدهای P-256، امضای ECDSA و ML-KEM-768 هر دو نفر را در بر می‌گیرد. آن را حضوری یا از راه مطمئن دیگری با {0} مقایسه کنید.',
  'I compared the codes — they match': 'کدها را مقایسه کردم؛ یکی هستند',
  'I compared the codes in person too': 'کدها را حضوری هم مقایسه کردم',
  'Codes match — reconnect': 'کدها یکی هستند؛ اتصال دوباره',
  'Verified automatically': 'خودکار تأیید شد',
  'Osmire checked these keys against the public key transparency log and they match. Comparing the code above with {0} in person is still the strongest check.':
    'اسمایر این کلیدها را با فهرست عمومی کلیدها مقایسه کرد و یکی بودند. با این حال، مقایسهٔ حضوری کد بالا با {0} مطمئن‌ترین راه است.',
  'Verified on this device': 'روی این دستگاه تأیید شد',
  '{0} is using a new security code — almost always a reinstall or a new device. Compare these numbers with them first. Reconnect only if they match.':
    'کد امنیتی {0} عوض شده است؛ تقریباً همیشه به این خاطر که برنامه را دوباره نصب کرده یا دستگاه جدیدی دارد. اول این شماره‌ها را با او مقایسه کنید و فقط اگر یکی بودند دوباره وصل شوید.',
  'Can’t show the code yet': 'هنوز نمی‌شود کد را نشان داد',
  '{0} hasn’t published a complete ML-KEM-768 + P-256 identity yet.':
    'کلیدهای رمزگذاری {0} هنوز کامل منتشر نشده‌اند.',
  'Unlock your hybrid encryption identity first.': 'اول قفل رمزگذاری خودتان را باز کنید.',
  'Reconnect without a code': 'اتصال دوباره بدون کد',
  'Could not accept the new keys yet': 'کلیدهای جدید هنوز پذیرفته نشدند',
  '{0} has not finished setting up Osmire on their new device. Ask them to open the app once, then try again.':
    '{0} هنوز اسمایر را روی دستگاه جدیدش کامل راه نینداخته است. از او بخواهید یک بار برنامه را باز کند و بعد دوباره تلاش کنید.',
  'Confirm the new code first, then reconnect.': 'اول کد جدید را تأیید کنید و بعد دوباره وصل شوید.',
  'Unlock your keys in Settings → Security first.':
    'اول از «تنظیمات ← امنیت» قفل کلیدهایتان را باز کنید.',
  'Compare security codes': 'مقایسهٔ کدهای امنیتی',
  'Open a member and read the numbers aloud with them. Matching codes means nobody is in the middle.':
    'یکی از اعضا را باز کنید و شماره‌ها را بلند برای هم بخوانید. اگر کدها یکی باشند، کسی گفتگویتان را شنود نمی‌کند.',
  'Code changed — compare again': 'کد عوض شده؛ دوباره مقایسه کنید',
  'Tap to compare codes': 'برای مقایسهٔ کدها بزنید',
  'Encryption not ready yet': 'رمزگذاری هنوز آماده نیست',
  'Security codes could not be loaded': 'کدهای امنیتی بارگذاری نشد',
  'No one to compare with yet': 'هنوز کسی برای مقایسه نیست',
  'Codes appear here once someone else is in this group.':
    'وقتی کس دیگری به این گروه بیاید، کدها اینجا دیده می‌شوند.',

  // Somebody has new keys

  // The protection of one conversation
  'Chat privacy': 'حریم خصوصی گفتگو',
  'Choose how new messages with {0} are protected. This affects only this conversation.':
    'مشخص کنید پیام‌های جدید با {0} چطور محافظت شوند. این فقط روی همین گفتگو اثر دارد.',
  'Chat privacy could not be loaded. Nothing was changed.':
    'حریم خصوصی گفتگو بارگذاری نشد. چیزی تغییر نکرد.',
  'Simple mode': 'حالت ساده',
  'This chat used legacy Simple mode. Turn on encryption before sending new private messages.':
    'این گفتگو در حالت سادهٔ قدیمی بوده است. پیش از فرستادن پیام خصوصی جدید، رمزگذاری را روشن کنید.',
  'End-to-end encrypted': 'رمزگذاری سرتاسری',
  'Only the participants can read message content. Direct messages use OMR1 and private groups use OGS1; Osmire does not hold the content keys.':
    'فقط شرکت‌کنندگان می‌توانند متن پیام‌ها را بخوانند. پیام‌های دونفره با OMR1 و گروه‌های خصوصی با OGS1 رمز می‌شوند و کلید آن‌ها دست اسمایر نیست.',
  'This conversation’s privacy mode is managed automatically and cannot be changed here.':
    'حریم خصوصی این گفتگو خودکار تنظیم می‌شود و از اینجا تغییر نمی‌کند.',
  'Encryption is required for private messages. It cannot be turned off.':
    'رمزگذاری برای پیام‌های خصوصی الزامی است و خاموش نمی‌شود.',
  'Encryption setup is required': 'باید رمزگذاری را راه بیندازید',
  'Historical messages keep their original protection. New messages require post-quantum end-to-end encryption.':
    'پیام‌های قدیمی همان محافظت قبلی را دارند. پیام‌های جدید به رمزگذاری سرتاسری پساکوانتومی نیاز دارند.',
  'Upgrade this chat back to end-to-end protection with post-quantum security. Only you and {0} will be able to read new messages.':
    'این گفتگو را به رمزگذاری سرتاسری با امنیت پساکوانتومی برگردانید. پیام‌های جدید را فقط شما و {0} می‌توانید بخوانید.',
  'Encryption on': 'رمزگذاری روشن شد',
  'Only the two of you can read new messages in this chat. They can see this change too.':
    'پیام‌های جدید این گفتگو را فقط شما دو نفر می‌توانید بخوانید. طرف مقابل هم این تغییر را می‌بیند.',
  'Only the two of you can read new messages in this chat.':
    'پیام‌های جدید این گفتگو را فقط شما دو نفر می‌توانید بخوانید.',
  'Could not turn on encryption': 'رمزگذاری روشن نشد',
  'Asked {0} to turn on encryption': 'از {0} خواسته شد رمزگذاری را روشن کند',
  'New private messages are blocked until encryption setup is complete.':
    'تا راه‌اندازی رمزگذاری تمام نشود، نمی‌شود پیام خصوصی جدید فرستاد.',
  'Could not send the request': 'درخواست فرستاده نشد',
  'Could not dismiss the request': 'درخواست رد نشد',
  'Encryption is required': 'رمزگذاری الزامی است',
  'Private messages must stay end-to-end encrypted.':
    'پیام‌های خصوصی باید رمزگذاری سرتاسری داشته باشند.',
  'The encryption keys of this account were replaced a short while ago, perhaps on another device.':
    'کلیدهای رمزگذاری این حساب به‌تازگی، شاید روی دستگاهی دیگر، عوض شده‌اند.',
} as Record<string, string>;
