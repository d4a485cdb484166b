/** What the encryption of this device says when it cannot go on. */
export default {
  'This browser cannot safely serialize encrypted sends across tabs.':
    'این مرورگر نمی‌تواند ارسال‌های رمزگذاری‌شده را میان زبانه‌ها با ایمنی هماهنگ کند.',
  'The capability statement offered for this contact is older than one already seen':
    'اطلاعات امنیتی‌ای که برای این مخاطب رسیده، قدیمی‌تر از چیزی است که پیش‌تر دیده شده است',
  'This contact’s security level appears to have been lowered':
    'به نظر می‌رسد سطح امنیت این مخاطب پایین آمده است',
  'This device has no encryption identity to publish.':
    'در این دستگاه هیچ هویت رمزگذاری‌ای برای انتشار وجود ندارد.',
  'Publishing this device’s key still needs your password.':
    'برای انتشار کلید این دستگاه هنوز به رمز عبور شما نیاز است.',
} as Record<string, string>;
