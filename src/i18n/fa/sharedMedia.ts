/** The attachments of a conversation in one place. */
export default {
  'Everything shared in this conversation, in one place.': 'هر چه در این گفتگو فرستاده شده، یک‌جا.',
  'Recent attachments': 'پیوست‌های تازه',
  'Media type': 'نوع رسانه',
  Photos: 'عکس‌ها',
  Videos: 'ویدیوها',
  Files: 'فایل‌ها',
  'Nothing in this category yet.': 'هنوز چیزی در این بخش نیست.',
  'No media yet': 'هنوز رسانه‌ای نیست',
  'Photos, videos and files you share will appear here.':
    'عکس‌ها، ویدیوها و فایل‌هایی که می‌فرستید اینجا دیده می‌شوند.',
  'Could not load the media': 'رسانه‌ها بارگذاری نشدند',
  'Unlock in chat': 'در گفتگو باز کنید',
  Unavailable: 'در دسترس نیست',
  'Message is unavailable': 'پیام در دسترس نیست',
} as Record<string, string>;
