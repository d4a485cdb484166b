/** The screen of a conversation: its rows and its categories. */
export default {
  'Missed Voice call': 'تماس صوتی بی‌پاسخ',
  'Voice call declined': 'تماس صوتی رد شد',
  '{0}h {1}m': '{0} ساعت و {1} دقیقه',
  '{0}m {1}s': '{0} دقیقه و {1} ثانیه',
  '{0}s': '{0} ثانیه',
  'Voice call · {0}': 'تماس صوتی · {0}',
  'Voice call ended': 'تماس صوتی پایان یافت',
  'Voice call': 'تماس صوتی',
  'Missed Video call': 'تماس تصویری بی‌پاسخ',
  'Video call declined': 'تماس تصویری رد شد',
  'Video call · {0}': 'تماس تصویری · {0}',
  'Video call ended': 'تماس تصویری پایان یافت',
  'Video call': 'تماس تصویری',
  'This contact’s capability statement is malformed': 'گواهی توانایی‌های این مخاطب خراب است',
  'Give the category a name.': 'نامی برای دسته بنویسید.',
  'There is already a category with that name.': 'دسته‌ای با این نام هست.',
} as Record<string, string>;
