/** What runs around the screens: connection, announced messages, events of other people. */
export default {
  'No internet connection': 'به اینترنت وصل نیستید',
  Reconnecting: 'در حال اتصال دوباره',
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
} as Record<string, string>;
