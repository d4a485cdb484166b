/** The screen of a conversation: its rows and its categories. */
export default {
  'Missed Voice call': 'تماس صوتی بی‌پاسخ',
  'Voice call declined': 'تماس صوتی رد شد',
  'Voice call · {0}s': 'تماس صوتی · {0} ثانیه',
  'Voice call ended': 'تماس صوتی پایان یافت',
  'Voice call': 'تماس صوتی',
  'Missed Video call': 'تماس تصویری بی‌پاسخ',
  'Video call declined': 'تماس تصویری رد شد',
  'Video call · {0}s': 'تماس تصویری · {0} ثانیه',
  'Video call ended': 'تماس تصویری پایان یافت',
  'Video call': 'تماس تصویری',
  'This contact’s capability statement is malformed': 'گواهی توانایی‌های این مخاطب خراب است',
  'Give the category a name.': 'نامی برای دسته بنویسید.',
  'There is already a category with that name.': 'دسته‌ای با این نام هست.',
} as Record<string, string>;
