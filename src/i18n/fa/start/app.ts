/**
 * Pairs English interface text with its Persian wording for session loading, sign-out, the chat
 * overview and presence. The English sentence itself is the key, so a change to its wording, case
 * or the single character … makes it a different key. The cast to Record<string, string> hides the
 * literal keys from the type checker, which therefore cannot report a misspelled lookup. A value
 * must keep the {0} of its key: with 14:05 put there, 'last seen today at {0}' becomes 'آخرین
 * بازدید امروز ساعت 14:05'.
 */
export default {
  Osmire: 'اسمایر',
  'Securing your session…': 'در حال ایمن‌سازی ورود شما…',
  'Loading…': 'در حال بارگذاری…',
  'This page could not be loaded': 'این صفحه بارگذاری نشد',
  'Check your connection and try again. You stay signed in.':
    'اتصال اینترنت را بررسی کنید و دوباره تلاش کنید. از حسابتان خارج نمی‌شوید.',
  'Encryption could not be loaded. Check your connection and try again.':
    'رمزگذاری بارگذاری نشد. اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.',

  'Back to sign in': 'بازگشت به ورود',
  'Sign out': 'خروج از حساب',
  'Signing out…': 'در حال خروج از حساب…',
  'The language could not be saved on this device.': 'زبان روی این دستگاه ذخیره نشد.',

  'Your chats': 'گفتگوهای شما',
  'New chat': 'گفتگوی جدید',
  'Find a chat': 'پیدا کردن گفتگو',
  'AI tools': 'ابزارهای هوش مصنوعی',
  'Everything starts here': 'همه‌چیز از اینجا شروع می‌شود',
  'Message someone, discover a public community, or pick up where you left off.':
    'به کسی پیام بدهید، گروهی عمومی پیدا کنید یا از همان‌جا که بودید ادامه دهید.',
  'New conversation': 'گفتگوی جدید',
  'Person, group, or channel': 'شخص، گروه یا کانال',
  'Find anything': 'جستجوی هر چیز',
  'People and communities': 'آدم‌ها و گروه‌ها',
  'Privacy you control': 'حریم خصوصی در اختیار شما',
  'Ctrl K': 'Ctrl K',
  'Quick search': 'جستجوی سریع',
  'Synced everywhere': 'همگام در همهٔ دستگاه‌ها',

  unknown: 'نامشخص',
  Today: 'امروز',
  Yesterday: 'دیروز',
  online: 'آنلاین',
  offline: 'آفلاین',
  'last seen today at {0}': 'آخرین بازدید امروز ساعت {0}',
  'last seen yesterday at {0}': 'آخرین بازدید دیروز ساعت {0}',
  'last seen {0}': 'آخرین بازدید {0}',
  'just now': 'همین الان',
} as Record<string, string>;
