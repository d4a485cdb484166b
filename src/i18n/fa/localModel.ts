/** The model that runs on the device. */
export default {
  'Osmire AI is disabled in this build.': 'هوش مصنوعی اسمایر در این نسخه غیرفعال است.',
  'Osmire AI stopped unexpectedly. Messaging is unaffected.':
    'هوش مصنوعی اسمایر ناگهان متوقف شد. پیام‌رسانی بدون مشکل ادامه دارد.',
  'AI is disabled': 'هوش مصنوعی خاموش است',
  'Explicit chat consent is required': 'اجازهٔ شما برای این گفتگو لازم است',
  'This browser cannot run Osmire AI.': 'این مرورگر نمی‌تواند هوش مصنوعی اسمایر را اجرا کند.',
  'Osmire AI could not start on this device.': 'هوش مصنوعی اسمایر روی این دستگاه راه‌اندازی نشد.',
  'Osmire AI could not answer. Please try again.':
    'هوش مصنوعی اسمایر نتوانست پاسخ بدهد. دوباره تلاش کنید.',

  // Its files.
  'Osmire AI model information is invalid.': 'اطلاعات مدل هوش مصنوعی اسمایر نامعتبر است.',
  'Osmire AI model information is unsupported.': 'اطلاعات مدل هوش مصنوعی اسمایر پشتیبانی نمی‌شود.',
  'Osmire AI model file list is invalid.': 'فهرست فایل‌های مدل هوش مصنوعی اسمایر نامعتبر است.',
  'Osmire AI model size does not match its files.':
    'حجم مدل هوش مصنوعی اسمایر با فایل‌های آن نمی‌خواند.',
  'Could not reach the Osmire AI download server.': 'سرور دریافت هوش مصنوعی اسمایر در دسترس نیست.',
  'Osmire AI is not published on this server yet.':
    'هوش مصنوعی اسمایر هنوز روی این سرور منتشر نشده است.',
  'A Osmire AI model file could not be downloaded.':
    'یکی از فایل‌های مدل هوش مصنوعی اسمایر دریافت نشد.',
  'A Osmire AI model file had the wrong size.':
    'حجم یکی از فایل‌های مدل هوش مصنوعی اسمایر نادرست بود.',
  'A Osmire AI model file is incomplete.': 'یکی از فایل‌های مدل هوش مصنوعی اسمایر ناقص است.',
  'A Osmire AI model file failed its integrity check.':
    'درستی یکی از فایل‌های مدل هوش مصنوعی اسمایر تأیید نشد.',
  'The Osmire AI model failed its integrity check.': 'درستی مدل هوش مصنوعی اسمایر تأیید نشد.',
  'The Osmire AI model is not installed.': 'مدل هوش مصنوعی اسمایر نصب نشده است.',
  'A Osmire AI model file is missing.': 'یکی از فایل‌های مدل هوش مصنوعی اسمایر پیدا نشد.',
  'A Osmire AI model path is invalid.': 'مسیر یکی از فایل‌های مدل هوش مصنوعی اسمایر نامعتبر است.',
  'Osmire AI is busy with its model in another tab.':
    'هوش مصنوعی اسمایر در زبانهٔ دیگری با مدل خود کار می‌کند.',
  'There is not enough browser storage for Osmire AI. Free some space and try again.':
    'فضای مرورگر برای هوش مصنوعی اسمایر کافی نیست. کمی فضا آزاد کنید و دوباره تلاش کنید.',
  'This browser cannot keep the Osmire AI model safely.':
    'این مرورگر نمی‌تواند مدل هوش مصنوعی اسمایر را با اطمینان نگه دارد.',

  'Legacy cached model files ({0})': 'فایل‌های ذخیره‌شدهٔ مدل قدیمی ({0})',
  '0 MB': '۰ مگابایت',
  'Free storage': 'آزاد کردن فضا',
  'Local storage freed': 'فضا آزاد شد',
  'Legacy model files have been removed from your browser.':
    'فایل‌های مدل قدیمی از مرورگر شما حذف شد.',
  'Failed to clear storage': 'فضا آزاد نشد',
};
