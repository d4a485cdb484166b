/**
 * Gives Persian wording for failures in setting up Android notifications, for account changes and
 * for refused control events or unconfirmed reactions. The Persian often drops the technical term:
 * the direct-dialog refusal says only that “this” works in two-person chats. The cast to
 * Record<string, string> widens the type, so the compiler no longer checks a looked-up key against
 * the entries here.
 */
export default {
  'Update Android System WebView to enable native notifications.':
    'برای روشن کردن اعلان‌ها، «Android System WebView» را به‌روزرسانی کنید.',
  'Android notification setup timed out. Please try again.':
    'راه‌اندازی اعلان‌های اندروید بیش از حد طول کشید. دوباره امتحان کنید.',
  'Account changed during notification setup.': 'هنگام راه‌اندازی اعلان‌ها، حساب عوض شد.',
  'Sign in before enabling notifications.': 'پیش از روشن کردن اعلان‌ها وارد حسابتان شوید.',

  'Account changed': 'حساب عوض شد',
  'Control events are supported only in direct dialogs':
    'این کار فقط در گفتگوهای دونفره ممکن است',
  'Invalid control event': 'این رویداد معتبر نیست',
  'Control events require an encrypted session': 'این کار به گفتگوی رمزگذاری‌شده نیاز دارد',
  'Reaction delivery could not be confirmed': 'رسیدن واکنش تأیید نشد',
} as Record<string, string>;
