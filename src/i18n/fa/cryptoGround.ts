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
  'Attachment is too large': 'حجم فایل پیوست بیش از حد مجاز است',
  'Attachment metadata is malformed': 'اطلاعات فایل پیوست درست نیست',
  'Attachment MIME type is malformed': 'نوع فایل پیوست درست نیست',
  'Attachment name is malformed': 'نام فایل پیوست درست نیست',
  'Attachment size is malformed': 'حجم فایل پیوست درست نیست',
  'Attachment render metadata is malformed': 'اطلاعات نمایشی فایل پیوست درست نیست',
  'Attachment reply identifier is malformed':
    'پیامی که این فایل در پاسخ به آن فرستاده می‌شود، درست مشخص نشده است',
} as Record<string, string>;
