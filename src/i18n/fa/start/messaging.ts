export default {
  // Sending texts and files, and why it failed.
  'Could not verify message protection': 'محافظت از پیام تأیید نشد',
  'Your message was not sent. Reconnect and try again.':
    'پیام شما فرستاده نشد. دوباره وصل شوید و باز هم تلاش کنید.',
  'This device could not store it. Free some space, then try again.':
    'این دستگاه نتوانست آن را ذخیره کند. کمی فضا خالی کنید و دوباره تلاش کنید.',
  'The server says that others than before can read this chat. Nothing was sent.':
    'به گفتهٔ سرور، حالا افراد دیگری هم می‌توانند این گفتگو را بخوانند. چیزی فرستاده نشد.',
  'Could not prepare message': 'پیام آماده نشد',
  'Your message was not sent. Try again.': 'پیام شما فرستاده نشد. دوباره تلاش کنید.',
  'A message can have up to 5,000 characters. Shorten it and send it again.':
    'هر پیام حداکثر ۵٬۰۰۰ حرف جا دارد. کوتاهش کنید و دوباره بفرستید.',
  'This device’s encryption identity needs recovery. Open Settings → Security and restore your encryption keys before saving messages.':
    'هویت رمزگذاری این دستگاه باید بازیابی شود. پیش از ذخیرهٔ پیام، کلیدهای رمزگذاری خود را از تنظیمات ← امنیت بازیابی کنید.',
  'Could not prepare your encrypted Saved Messages session. Reconnect and try again.':
    'رمزگذاری پیام‌های ذخیره‌شده آماده نشد. دوباره وصل شوید و باز هم تلاش کنید.',
  'Some members have not finished setting up encryption yet.':
    'بعضی از اعضا هنوز راه‌اندازی رمزگذاری را تمام نکرده‌اند.',
  'Sent without some members': 'به بعضی از اعضا نرسید',
  '{0} member(s) changed their security code. Confirm the new code above so they can read new messages.':
    'کد امنیتی {0} عضو تغییر کرده است. کد جدید را در بالا تأیید کنید تا بتوانند پیام‌های جدید را بخوانند.',

  'Unlock your keys in Settings → Security to send media.':
    'برای فرستادن فایل، کلیدهای خود را در تنظیمات ← امنیت باز کنید.',
  'The current group sender key could not be prepared.':
    'کلید شما برای فرستادن در این گروه آماده نشد.',
  'No file was uploaded. Reconnect and try again.':
    'فایلی فرستاده نشد. دوباره وصل شوید و باز هم تلاش کنید.',
  'Could not verify message protection. Reopen this chat and try again.':
    'محافظت از پیام تأیید نشد. این گفتگو را دوباره باز کنید و باز هم تلاش کنید.',
  'Conversation not ready. Reopen this chat and try again.':
    'گفتگو آماده نیست. دوباره بازش کنید و باز هم تلاش کنید.',
  'Upload failed': 'فایل فرستاده نشد',
  'Tap to retry, or check your connection.':
    'برای تلاش دوباره بزنید یا اتصال اینترنت را بررسی کنید.',
  'Upload failed. Check your connection and try again.':
    'فایل فرستاده نشد. اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.',
  'Upload failed. Please try again.': 'فایل فرستاده نشد. لطفاً دوباره تلاش کنید.',
  'Your session expired. Sign in again before uploading.':
    'از حسابتان خارج شده‌اید. پیش از فرستادن فایل دوباره وارد شوید.',
  'This file is too large. Choose a lower video quality and try again.':
    'حجم این فایل بیش از حد مجاز است. کیفیت پایین‌تری برای ویدیو انتخاب کنید و دوباره بفرستید.',
  'This file is larger than 200 MB. Choose a smaller one.':
    'حجم این فایل بیش از ۲۰۰ مگابایت است. فایل کوچک‌تری انتخاب کنید.',
  'This file has changed or is gone. Choose it again.':
    'این فایل تغییر کرده یا دیگر در دسترس نیست. دوباره انتخابش کنید.',
  'Keep Osmire open until this file is sent': 'تا این فایل فرستاده نشده، اسمایر را نبندید',
  'This device has no room left to store it.': 'این دستگاه دیگر جایی برای نگه‌داشتن آن ندارد.',
  'Retry unavailable': 'تلاش دوباره ممکن نیست',
  'Choose the attachment again to resend it.': 'برای ارسال دوباره، پیوست را از نو انتخاب کنید.',
  'Cannot edit': 'ویرایش ممکن نیست',
  'Edit failed': 'ویرایش انجام نشد',
  'It was changed on another device. Save again to replace that.':
    'این پیام در دستگاه دیگری تغییر کرده است. برای جایگزین کردن آن، دوباره ذخیره کنید.',
  'It has been deleted. Your words are in the message field.':
    'این پیام حذف شده است. نوشتهٔ شما در کادر پیام است.',
  'Sign in again to edit this message.': 'برای ویرایش این پیام دوباره وارد شوید.',
  'Unlock your encryption keys first.': 'اول قفل کلیدهای رمزگذاری خود را باز کنید.',
  'The encrypted edit could not be saved.': 'ویرایش رمزگذاری‌شده ذخیره نشد.',
  'Reconnect and try again.': 'دوباره وصل شوید و باز هم تلاش کنید.',
  'Group created, but its signed membership record could not be published yet':
    'گروه ساخته شد، اما فهرست امضاشدهٔ اعضای آن هنوز منتشر نشده است',
  'Signed membership record not updated': 'فهرست امضاشدهٔ اعضا به‌روز نشد',
  'Other members may refuse to send until an admin retries.':
    'شاید اعضای دیگر تا تلاش دوبارهٔ یکی از مدیران نتوانند پیام بفرستند.',

  'Account changed': 'حساب عوض شد',
  'Control events are supported only in direct dialogs': 'این کار فقط در گفتگوهای دونفره ممکن است',
  'Invalid control event': 'این رویداد معتبر نیست',
  'Control events require an encrypted session': 'این کار به گفتگوی رمزگذاری‌شده نیاز دارد',
  'Reaction delivery could not be confirmed': 'رسیدن واکنش تأیید نشد',

  // The conversation list and the loading of messages.
  'Osmire Assistant': 'دستیار اسمایر',
  'AI · Bots · Reminders · Calendar': 'هوش مصنوعی · ربات‌ها · یادآورها · تقویم',
  'Saved Messages': 'پیام‌های ذخیره‌شده',
  Channel: 'کانال',
  Group: 'گروه',
  'No messages yet': 'هنوز پیامی نیست',
  'Nothing in this folder yet': 'هنوز چیزی در این پوشه نیست',
  'While it is open, new messages are kept in it.':
    'تا وقتی باز است، پیام‌های تازه در همین پوشه می‌مانند.',
  Attachment: 'پیوست',
  'Encrypted message': 'پیام رمزگذاری‌شده',
  '📷 Photo': '📷 عکس',
  '🎬 Video': '🎬 ویدیو',
  '🎵 Audio': '🎵 فایل صوتی',
  '🎤 Voice message': '🎤 پیام صوتی',
  '📹 Video message': '📹 پیام ویدیویی',
  '📎 File': '📎 فایل',
  '📹 Room': '📹 اتاق',
  'Failed to load messages': 'پیام‌ها بارگذاری نشدند',
  'Loading more messages…': 'در حال بارگذاری پیام‌های بیشتر…',
  'Load more messages': 'بارگذاری پیام‌های بیشتر',
  'Could not load earlier messages': 'پیام‌های قدیمی‌تر بارگذاری نشدند',

  // What runs around the screens: connection, announced messages, events of other people.
  'No internet connection': 'به اینترنت وصل نیستید',
  'Back online': 'دوباره وصل شدید',

  'New message': 'پیام جدید',
  'Open {0}: {1}': 'باز کردن {0}: {1}',
  'Dismiss notification': 'بستن اعلان',

  'Message not delivered': 'پیام نرسید',
  'Message rejected': 'پیام پذیرفته نشد',
  'Encryption required': 'رمزگذاری لازم است',
  'Restore your encryption keys to send in this chat.':
    'برای فرستادن پیام در این گفتگو، کلیدهای رمزگذاری خود را بازیابی کنید.',
  'Realtime error': 'خطا در ارتباط زنده',

  'Open the chat to turn encryption on, or leave it as it is.':
    'گفتگو را باز کنید و رمزگذاری را روشن کنید، یا همین‌طور که هست بگذارید بماند.',
  'Encryption turned off': 'رمزگذاری خاموش شد',
  '{0} turned off encryption for your chat.': '{0} رمزگذاری گفتگوی شما را خاموش کرد.',
  'Protection reduced': 'محافظت کمتر شد',
  '{0} turned off quantum protection for your chat.':
    '{0} محافظت کوانتومی گفتگوی شما را خاموش کرد.',
  'Protection increased': 'محافظت بیشتر شد',
  '{0} turned encryption back on for your chat.': '{0} رمزگذاری گفتگوی شما را دوباره روشن کرد.',

  'Could not open the chat': 'گفتگو باز نشد',
  // The sign stays in front of a Latin handle.
  'Could not open @{0}': '\u2066@{0}\u2069 باز نشد',
  'Request sent': 'درخواست فرستاده شد',
  'An administrator of @{0} will review it.': 'یکی از مدیران \u2066@{0}\u2069 آن را بررسی می‌کند.',
  You: 'شما',
  Bot: 'ربات',
  Unknown: 'ناشناس',
  Someone: 'یک نفر',
  'Reconnecting…': 'در حال اتصال دوباره…',
  '🎤 Room recording': '🎤 ضبط اتاق',
  'Room recording': 'ضبط اتاق',
  '[Spoiler]': '[متن پنهان]',
  Sticker: 'استیکر',
  Gift: 'هدیه',
  GIF: 'گیف',
  Emoji: 'شکلک',
  'Custom emoji': 'شکلک سفارشی',
  Article: 'مقاله',
} as Record<string, string>;
