/** AI by a service of the person's own. */
export default {
  'Osmire AI access is not enabled': 'دسترسی به هوش مصنوعی اسمایر فعال نیست',
  'Ask an owner to grant the Use Osmire AI permission.':
    'از یکی از مالکان بخواهید اجازهٔ استفاده از هوش مصنوعی اسمایر را به شما بدهد.',
  'Osmire AI access is not available for this account.':
    'این حساب به هوش مصنوعی اسمایر دسترسی ندارد.',
  'Osmire AI is not set up': 'هوش مصنوعی اسمایر راه‌اندازی نشده است',
  'Add an API key in Settings → Osmire AI.':
    'کلید API را در تنظیمات ← هوش مصنوعی اسمایر وارد کنید.',
  'Add your API key in Settings → Osmire AI first.':
    'ابتدا کلید API خود را در تنظیمات ← هوش مصنوعی اسمایر وارد کنید.',
  'Add a Gemini model name in Settings → Osmire AI.':
    'نام یک مدل Gemini را در تنظیمات ← هوش مصنوعی اسمایر وارد کنید.',
  'The AI base URL must be a valid https:// address.':
    'نشانی پایهٔ هوش مصنوعی باید یک نشانی معتبر https:// باشد.',
  'Nothing readable was selected': 'پیام خوانایی انتخاب نشده است',
  'Open the messages first so they can be decrypted.': 'ابتدا پیام‌ها را باز کنید تا رمزگشایی شوند.',
  'Could not reach the AI provider.': 'ارتباط با سرویس هوش مصنوعی برقرار نشد.',
  'The AI provider rejected your API key.': 'سرویس هوش مصنوعی کلید API شما را نپذیرفت.',
  'The AI provider returned an empty response.': 'سرویس هوش مصنوعی پاسخ خالی داد.',
  'Osmire AI failed': 'هوش مصنوعی اسمایر ناموفق بود',
  'Osmire AI auto-answer failed': 'پاسخ خودکار هوش مصنوعی اسمایر ناموفق بود',
  'Osmire AI is preparing an automatic reply…':
    'هوش مصنوعی اسمایر در حال آماده‌کردن پاسخ خودکار است…',
  'Osmire AI sent an automatic reply': 'هوش مصنوعی اسمایر پاسخی خودکار فرستاد',
  'Osmire AI drafted a reply': 'هوش مصنوعی اسمایر پیش‌نویس پاسخی را آماده کرد',
  'Review it before sending.': 'پیش از فرستادن آن را بازبینی کنید.',
};
