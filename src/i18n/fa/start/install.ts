export default {
  'Install Osmire': 'نصب اسمایر',
  'Open full screen from your Home Screen': 'تمام‌صفحه، از صفحهٔ اصلی گوشی',
  'Full screen, offline, and instant launch': 'اجرای تمام‌صفحه، آفلاین و فوری',
  How: 'چطور؟',
  Install: 'نصب',
  // The pieces of each step are read one after the other. Safari has no Persian, so its commands stay as they are.
  Tap: 'روی',
  Share: 'اشتراک‌گذاری',
  "in Safari's toolbar": 'در نوار ابزار Safari بزنید',
  Choose: 'انتخاب کنید:',
  'Add to Home Screen': 'Add to Home Screen',
  Keep: 'اگر گزینهٔ',
  'Open as Web App': 'Open as Web App',
  'enabled if shown, tap': 'را دیدید روشن بگذارید و روی',
  ', then launch Osmire from your Home Screen.':
    ' بزنید؛ حالا اسمایر را از صفحهٔ اصلی گوشی باز کنید.',
} as Record<string, string>;
