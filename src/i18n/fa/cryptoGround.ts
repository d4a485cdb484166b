/** What the encryption of this device says when it cannot go on. */
export default {
  'This browser cannot safely serialize encrypted sends across tabs.':
    'این مرورگر نمی‌تواند ارسال‌های رمزگذاری‌شده را میان زبانه‌ها با ایمنی هماهنگ کند.',
} as Record<string, string>;
