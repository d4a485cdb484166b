/** Explore: the feed, its research, and what it may know of one's interests. */
export default {
  'Stream unavailable': 'جریان زنده در دسترس نیست',
  'Feed too large': 'حجم فید بیش از حد است',
  'Live update interrupted': 'به‌روزرسانی زنده قطع شد',
} as Record<string, string>;
