/** Formatted texts: spoilers, code, quotes, tasks, pictures and sources. */
export default {
  'Message #{0}': 'پیام شمارهٔ {0}',
  Image: 'تصویر',
  'Open image': 'باز کردن تصویر',
  'Copy code': 'کپی کد',
  Copied: 'کپی شد',
  'Code copied to clipboard': 'کد کپی شد',
  'Failed to copy code': 'کد کپی نشد',
  'Reveal spoiler': 'نمایش متن پنهان',
  'Hide spoiler': 'پنهان کردن متن',
  'Spoiler — tap to reveal': 'متن پنهان — برای نمایش بزنید',
  'Tap to hide spoiler': 'برای پنهان کردن بزنید',
  'Expand quote': 'باز کردن نقل‌قول',
  'Collapse quote': 'جمع کردن نقل‌قول',
  'Task status': 'وضعیت کار',
} as Record<string, string>;
