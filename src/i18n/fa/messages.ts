/** The messages of a conversation, and what can be done with one. */
export default {
  'Message actions': 'کارهای پیام',
  Reactions: 'واکنش‌ها',
  'React with {0}': 'واکنش با {0}',
  'Delete message?': 'پیام حذف شود؟',
  'This can’t be undone.': 'این کار بازگشت ندارد.',
  'Delete for everyone': 'حذف برای همه',
  'Delete for me': 'حذف برای من',
  '“For me” hides it on this device only.': '«برای من» فقط در این دستگاه پنهانش می‌کند.',
  Messages: 'پیام‌ها',
} as Record<string, string>;
