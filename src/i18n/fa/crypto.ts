/**
 * Maps English encryption messages to their Persian wording, from attachment and payload errors
 * through protection levels and blocked sends to group membership checks. The English sentence
 * itself is the key, so changing even a dash or a curly apostrophe makes a different key. Where a
 * key holds {0}, its translation holds it too, though its place may move: the notices about
 * turning protection on or off put it last, after a colon, so the Persian sentence reads correctly
 * whatever is inserted. The cast to Record<string, string> hides the literal keys from the type
 * checker, so looking up a misspelt key is not reported as an unknown property.
 */
export default {
  // What the encryption of this device says when it cannot go on.
  'This browser cannot safely serialize encrypted sends across tabs.':
    'این مرورگر نمی‌تواند ارسال‌های رمزگذاری‌شده را میان زبانه‌ها با ایمنی هماهنگ کند.',
  'The capability statement offered for this contact is older than one already seen':
    'اطلاعات امنیتی‌ای که برای این مخاطب رسیده، قدیمی‌تر از چیزی است که قبلاً دیده شده است',
  'This contact’s security level appears to have been lowered':
    'به نظر می‌رسد سطح امنیت این مخاطب پایین آمده است',
  'This device has no encryption identity to publish.':
    'در این دستگاه هیچ هویت رمزگذاری‌ای برای انتشار وجود ندارد.',
  'Publishing this device’s key still needs your password.':
    'برای انتشار کلید این دستگاه هنوز به رمز عبور شما نیاز است.',
  'Attachment is too large': 'حجم فایل پیوست بیش از حد مجاز است',
  'Attachment metadata is malformed': 'اطلاعات فایل پیوست درست نیست',
  'Attachment MIME type is malformed': 'نوع فایل پیوست درست نیست',
  'Attachment name is malformed': 'نام فایل پیوست درست نیست',
  'Attachment size is malformed': 'حجم فایل پیوست درست نیست',
  'Attachment render metadata is malformed': 'اطلاعات نمایشی فایل پیوست درست نیست',
  'Attachment reply identifier is malformed':
    'پیامی که این فایل در پاسخ به آن فرستاده می‌شود، درست مشخص نشده است',

  // Direct conversations: levels of protection, private payloads, sessions, and why a message was not sent.
  Encrypted: 'رمزگذاری‌شده',
  'End-to-end encrypted group': 'گروه با رمزگذاری سرتاسری',
  'Only the members of this group can read these messages — Osmire cannot. Each member’s messages use their own key, and the keys are replaced whenever somebody joins or leaves. Keys are handed out over post-quantum hybrid channels; the messages themselves use classical AES-256 and P-256 signatures. Who is in the group is still visible to us, because we have to know where to deliver.':
    'این پیام‌ها را فقط اعضای گروه می‌توانند بخوانند؛ اسمایر نمی‌تواند. پیام‌های هر عضو کلید خودش را دارد و با هر ورود یا خروج، کلیدها عوض می‌شوند. کلیدها از راه کانال‌های ترکیبی پساکوانتومی به اعضا می‌رسند و خود پیام‌ها با AES-256 و امضای P-256 محافظت می‌شوند. فهرست اعضای گروه را همچنان می‌بینیم، چون باید بدانیم پیام‌ها را به چه کسانی برسانیم.',
  Strongest: 'قوی‌ترین',
  'Strongest protection': 'قوی‌ترین محافظت',
  'Only you and this person can read these messages. Each message uses its own key, and they stay unreadable even to a future quantum computer.':
    'این پیام‌ها را فقط شما و این شخص می‌توانید بخوانید. هر پیام کلید خودش را دارد و حتی رایانه‌های کوانتومی آینده هم از پس خواندن آن‌ها برنمی‌آیند.',
  'Strong protection': 'محافظت قوی',
  'Only you and this person can read these messages — and they stay unreadable even to a future quantum computer.':
    'این پیام‌ها را فقط شما و این شخص می‌توانید بخوانید و حتی رایانه‌های کوانتومی آینده هم از پس خواندن آن‌ها برنمی‌آیند.',
  'Standard protection': 'محافظت معمولی',
  'Only you and this person can read these messages. The extra protection against future quantum computers is off.':
    'این پیام‌ها را فقط شما و این شخص می‌توانید بخوانید. محافظت اضافی در برابر رایانه‌های کوانتومی آینده خاموش است.',
  'We can read this chat': 'ما می‌توانیم این گفتگو را بخوانیم',
  'Messages are encrypted where we store them, so a stolen copy of our database is useless to whoever took it. But we hold the key, so Osmire can read this conversation. The other two options mean we cannot.':
    'پیام‌ها در محل نگهداری‌شان رمزگذاری شده‌اند؛ پس نسخهٔ دزدیده‌شدهٔ پایگاه دادهٔ ما به کار کسی نمی‌آید. اما کلید پیش ماست و اسمایر می‌تواند این گفتگو را بخواند. با دو گزینهٔ دیگر، ما هم نمی‌توانیم.',

  '{0} turned off end-to-end encryption for this chat.':
    'رمزگذاری سرتاسری این گفتگو خاموش شد. تغییردهنده: {0}',
  '{0} turned off quantum protection for this chat.':
    'محافظت کوانتومی این گفتگو خاموش شد. تغییردهنده: {0}',
  '{0} turned on the strongest protection for this chat.':
    'قوی‌ترین محافظت این گفتگو روشن شد. تغییردهنده: {0}',
  'Neither of you uses end-to-end encryption. New private messages are blocked until encryption is ready.':
    'هیچ‌کدام از شما از رمزگذاری سرتاسری استفاده نمی‌کنید. تا رمزگذاری آماده نشود، پیام خصوصی جدیدی فرستاده نمی‌شود.',
  'End-to-end encryption is switched off for this chat. New private messages are blocked until encryption is ready.':
    'رمزگذاری سرتاسری این گفتگو خاموش است. تا رمزگذاری آماده نشود، پیام خصوصی جدیدی فرستاده نمی‌شود.',
  'You have end-to-end encryption turned off for your account, so this chat is not end-to-end encrypted — even though {0} uses it. New private messages are blocked until encryption is ready.':
    'رمزگذاری سرتاسری در حساب شما خاموش است؛ برای همین این گفتگو رمزگذاری سرتاسری ندارد، هرچند {0} از آن استفاده می‌کند. تا رمزگذاری آماده نشود، پیام خصوصی جدیدی فرستاده نمی‌شود.',
  '{0} does not use end-to-end encryption. New private messages are blocked until encryption is ready.':
    '{0} از رمزگذاری سرتاسری استفاده نمی‌کند. تا رمزگذاری آماده نشود، پیام خصوصی جدیدی فرستاده نمی‌شود.',
  'Encryption details': 'جزئیات رمزگذاری',
  'Set up end-to-end encryption': 'راه‌اندازی رمزگذاری سرتاسری',
  'Turn on end-to-end encryption': 'روشن کردن رمزگذاری سرتاسری',
  'Ask {0} to use encryption': 'درخواست رمزگذاری از {0}',
  'Set up post-quantum end-to-end encryption before sending private messages.':
    'پیش از فرستادن پیام خصوصی، رمزگذاری سرتاسری پساکوانتومی را راه‌اندازی کنید.',

  'Private message payload is malformed': 'ساختار پیام خصوصی درست نیست',
  'Private message payload has unknown fields': 'پیام خصوصی بخش‌های ناشناخته دارد',
  'Private message body has an invalid length': 'طول متن پیام خصوصی مجاز نیست',
  'Private {0} identifier is invalid': 'شناسهٔ {0} در پیام خصوصی نامعتبر است',
  'Private forward payload has unknown fields': 'اطلاعات هدایت پیام خصوصی بخش‌های ناشناخته دارد',
  'Private forward attribution is invalid': 'نام فرستندهٔ اصلی پیام هدایت‌شده نامعتبر است',
  'Private application payload is too large': 'دادهٔ همراه پیام خصوصی بیش از حد بزرگ است',
  'Private reaction emoji is invalid': 'شکلک واکنش خصوصی نامعتبر است',
  'Private control timestamp is invalid': 'زمان رویداد خصوصی نامعتبر است',
  'Private delivery token is invalid': 'توکن تحویل خصوصی نامعتبر است',
  'Private control payload has unknown fields': 'رویداد خصوصی بخش‌های ناشناخته دارد',
  'Unknown private control kind': 'نوع رویداد خصوصی ناشناخته است',
  'Private control payload reached the text path': 'یک رویداد خصوصی به‌جای پیام متنی دریافت شد',

  'This contact’s security keys have changed.': 'کلیدهای امنیتی این مخاطب تغییر کرده است.',
  'This message was sent before this contact’s security code changed.':
    'این پیام پیش از تغییر کد امنیتی این مخاطب فرستاده شده است.',
  'This contact’s key directory could not be verified. Try again when connected.':
    'فهرست کلیدهای این مخاطب تأیید نشد. پس از اتصال دوباره تلاش کنید.',

  'Encryption locked': 'رمزگذاری قفل است',
  'Unlock your keys in Settings → Security to send.':
    'برای فرستادن پیام، کلیدهای خود را در تنظیمات ← امنیت باز کنید.',
  'Recipient not ready': 'گیرنده آماده نیست',
  'This contact has not set up encryption yet.': 'این مخاطب هنوز رمزگذاری را راه‌اندازی نکرده است.',
  'Conversation not ready': 'گفتگو آماده نیست',
  'Reopen this chat and try again.': 'این گفتگو را دوباره باز کنید و باز هم تلاش کنید.',
  'Encryption identity conflict': 'تداخل در هویت رمزگذاری',
  'Restore your encryption from Settings → Security to send in this chat.':
    'برای فرستادن پیام در این گفتگو، رمزگذاری خود را از تنظیمات ← امنیت بازیابی کنید.',
  'Saved Messages identity mismatch': 'هویت پیام‌های ذخیره‌شده نمی‌خواند',
  'Your current device keys could not be verified against your account. Open Settings → Security to check encryption on this device.':
    'کلیدهای این دستگاه با حساب شما نمی‌خواند. برای بررسی رمزگذاری این دستگاه، تنظیمات ← امنیت را باز کنید.',
  'Security code changed': 'کد امنیتی تغییر کرده است',
  'Osmire could not reconnect this chat yet — they may still be setting up their new device. It will retry automatically.':
    'اسمایر هنوز نتوانسته این گفتگو را دوباره وصل کند؛ شاید طرف مقابل در حال راه‌اندازی دستگاه جدیدش باشد. اسمایر خودکار دوباره تلاش می‌کند.',
  'This contact has not set up encryption': 'این مخاطب رمزگذاری را راه‌اندازی نکرده است',
  'They need to open Osmire once on an up-to-date app before they can receive encrypted messages.':
    'برای دریافت پیام‌های رمزگذاری‌شده، باید یک بار اسمایر را در برنامهٔ به‌روز باز کند.',
  'Could not start a secure session': 'ارتباط امن شروع نشد',
  'This contact has not published their keys yet. Try again shortly.':
    'این مخاطب هنوز کلیدهایش را منتشر نکرده است. کمی بعد دوباره تلاش کنید.',
  'Encryption failed': 'رمزگذاری انجام نشد',
  'Your message was not sent.': 'پیام شما فرستاده نشد.',
  'Post-quantum setup required': 'راه‌اندازی پساکوانتومی لازم است',
  'This contact must open the updated Osmire app before you can send.':
    'پیش از آنکه بتوانید پیام بفرستید، این مخاطب باید نسخهٔ به‌روز اسمایر را باز کند.',
  'Reconnected to {0}': 'گفتگو با {0} دوباره وصل شد',
  Reconnected: 'دوباره وصل شد',
  'Their security code is new and shows as unverified — compare it from the header to confirm it is really them.':
    'کد امنیتی این مخاطب جدید است و تأییدنشده نشان داده می‌شود. برای اطمینان از هویتش، کد را از بالای گفتگو مقایسه کنید.',

  // Encryption of groups: who belongs to them, and why a key does not reach somebody.
  'Group state payload is malformed': 'ساختار فهرست اعضای گروه درست نیست',
  'A group must begin at epoch 1': 'تاریخچهٔ اعضای این گروه از ابتدا شروع نمی‌شود',
  'A genesis state must not chain': 'اولین فهرست اعضای گروه نباید به فهرست دیگری وابسته باشد',
  'The group creator is not an admin of it': 'سازندهٔ گروه مدیر آن نیست',
  'This membership record belongs to another conversation':
    'این فهرست اعضا به گفتگوی دیگری تعلق دارد',
  'The group membership history has a gap': 'بخشی از تاریخچهٔ اعضای گروه جا افتاده است',
  'The group membership history does not follow on':
    'تاریخچهٔ اعضای گروه با آنچه قبلاً دیده شده نمی‌خواند',
  'This membership change was not authorised by a group admin':
    'هیچ‌یک از مدیران گروه این تغییر در فهرست اعضا را تأیید نکرده است',
  'The group membership record is not correctly signed': 'امضای فهرست اعضای گروه معتبر نیست',
  'A membership change was signed by an account with no known identity':
    'تغییری در فهرست اعضا را حسابی امضا کرده که هویتش شناخته‌شده نیست',
  'The group has no membership record': 'این گروه فهرست اعضای امضاشده ندارد',
  'This group has no verified membership history.': 'تاریخچهٔ اعضای این گروه تأیید نشده است.',
  'Group membership could not be checked. Try again when connected.':
    'فهرست اعضای گروه بررسی نشد. پس از اتصال دوباره تلاش کنید.',
  'The group membership record could not be verified': 'فهرست اعضای گروه تأیید نشد',
  'A group admin’s security code changed. Confirm their new security code above, then send again.':
    'کد امنیتی یکی از مدیران گروه تغییر کرده است. کد جدید را در بالا تأیید کنید و پیام را دوباره بفرستید.',

  'No admin has approved this person yet. Approve them first.':
    'هنوز هیچ مدیری این شخص را تأیید نکرده است. اول او را تأیید کنید.',
  'Not everybody in this group is approved': 'همهٔ اعضای این گروه تأیید نشده‌اند',
  'The server lists {0} member(s) whom no admin has approved. They cannot read your messages. An admin can add them again or remove them.':
    'در فهرست سرور {0} عضو هست که هیچ مدیری تأییدشان نکرده است. آن‌ها نمی‌توانند پیام‌های شما را بخوانند. مدیر گروه می‌تواند دوباره اضافه‌شان یا حذفشان کند.',
  '{0} member(s) have not finished setting up encryption':
    '{0} عضو هنوز راه‌اندازی رمزگذاری را تمام نکرده‌اند',
  '{0} member(s) changed their security code. Confirm the new code above — then this group can keep going.':
    'کد امنیتی {0} عضو تغییر کرده است. کد جدید را در بالا تأیید کنید تا گفتگوی گروه ادامه یابد.',
  'Nobody else in this group could receive the new encryption key yet. Try again in a moment.':
    'کلید جدید رمزگذاری هنوز به هیچ‌کس دیگری در این گروه نرسیده است. کمی بعد دوباره تلاش کنید.',
} as Record<string, string>;
