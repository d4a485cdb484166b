/**
 * Supplies Persian text for the notice shown when Osmire sits inside a Telegram Web frame, and for
 * Android notification setup problems. A whole paragraph serves as one key here, so its dash and
 * punctuation must stay identical to the English text being looked up. The WebView entry says more
 * than its key: it first explains that instant notifications work in the Android app, then asks
 * only readers who are there to update.
 */
export default {
  'Open Osmire in your browser': 'اسمایر را در مرورگر باز کنید',
  "Telegram Web runs mini apps inside a frame, and Osmire's session is deliberately locked to its own site — it will not travel into another page's frame. The Telegram apps for Android, iOS and desktop open Osmire in full, end inside Telegram.":
    'تلگرام وب، مینی‌اپ‌ها را در قابی درون صفحهٔ خودش اجرا می‌کند، اما ورود شما به اسمایر عمداً به سایت خود اسمایر بسته است و به قاب صفحه‌ای دیگر راه پیدا نمی‌کند. برنامه‌های تلگرام برای اندروید، iOS و رایانه، اسمایر را کامل و در خود تلگرام باز می‌کنند.',
  'Open Osmire': 'باز کردن اسمایر',
  'Your keys and messages never leave your device — which is exactly why this frame cannot borrow them.':
    'کلیدها و پیام‌های شما هرگز از دستگاهتان بیرون نمی‌روند؛ درست به همین دلیل، این قاب نمی‌تواند آن‌ها را قرض بگیرد.',

  'Update Android System WebView to enable native notifications.':
    'اعلان‌های فوری در برنامهٔ اندروید کار می‌کنند. اگر آنجا هستید، «Android System WebView» را به‌روزرسانی کنید.',
  'Android notification setup timed out. Please try again.':
    'راه‌اندازی اعلان‌های اندروید بیش از حد طول کشید. دوباره تلاش کنید.',
  'Account changed during notification setup.': 'هنگام راه‌اندازی اعلان‌ها، حساب عوض شد.',
  'Sign in before enabling notifications.': 'پیش از روشن کردن اعلان‌ها وارد حسابتان شوید.',
} as Record<string, string>;
