/** What the API client says, and what the server answers in English. */
export default {
  'You appear to be offline. Check your connection and try again.':
    'به نظر می‌رسد آفلاین هستید. اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.',
  'No answer came from the server. Check your connection and try again.':
    'پاسخی از سرور نرسید. اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.',
  'Request failed ({0})': 'درخواست انجام نشد ({0})',
  'Too many requests — please slow down and retry shortly.':
    'درخواست‌ها بیش از حد بود. کمی صبر کنید و دوباره تلاش کنید.',
  'Your session has expired. Please sign in again.': 'از حسابتان خارج شده‌اید. دوباره وارد شوید.',
  'This chat is end-to-end encrypted. Restore your encryption keys to continue.':
    'این گفتگو رمزگذاری سرتاسری دارد. برای ادامه، کلیدهای رمزگذاری خود را بازیابی کنید.',
  'Something went wrong on our end. Please try again in a moment.':
    'مشکلی از سمت ما پیش آمد. کمی بعد دوباره تلاش کنید.',
  'An unexpected error occurred.': 'خطایی غیرمنتظره رخ داد.',
  'Voice to text is turned off on this server.': 'تبدیل صدا به متن در این سرور خاموش است.',
  'Ask the server admin to set VOICE_TRANSCRIBE_API_KEY in .env.':
    'از مدیر سرور بخواهید VOICE_TRANSCRIBE_API_KEY را در ‎.env تنظیم کند.',
  'Voice to text needs a secure HTTPS transcription endpoint.':
    'تبدیل صدا به متن به یک نشانی امن HTTPS نیاز دارد.',
  'The transcription model is not configured correctly.': 'مدل رونویسی درست تنظیم نشده است.',
  'The transcription endpoint is not configured correctly.':
    'نشانی سرویس رونویسی درست تنظیم نشده است.',
  'The transcription service rejected the API key.': 'سرویس رونویسی کلید API را نپذیرفت.',
  'Too many transcription requests — try again shortly.':
    'درخواست‌های رونویسی بیش از حد بود. کمی بعد دوباره تلاش کنید.',
  'Gemini is busy right now. Please try again in a moment.':
    'Gemini اکنون مشغول است. کمی بعد دوباره تلاش کنید.',
  'A transcription part timed out. Please retry.':
    'رونویسی بخشی از صدا بیش از حد طول کشید. دوباره تلاش کنید.',
  'Preparing the audio timed out. Please retry.':
    'آماده‌سازی صدا بیش از حد طول کشید. دوباره تلاش کنید.',
  'Audio processing is unavailable on this server.': 'پردازش صدا در این سرور در دسترس نیست.',
  'This recording exceeds the two-hour transcription limit.':
    'این صدا از سقف دوساعتهٔ رونویسی بلندتر است.',
  'A voice job is already running. Wait for it to finish or cancel it.':
    'یک پردازش صوتی در جریان است. تا پایان آن صبر کنید یا لغوش کنید.',
  'The voice job expired. Please start again.': 'مهلت پردازش صوتی به پایان رسید. از نو شروع کنید.',
  'A transcript is needed to create meeting minutes.': 'برای نوشتن صورت‌جلسه به متن گفتگو نیاز است.',
  'The transcript is too long for meeting minutes.':
    'متن گفتگو برای نوشتن صورت‌جلسه بیش از حد طولانی است.',
  'The AI provider returned empty meeting minutes. Please retry.':
    'سرویس هوش مصنوعی صورت‌جلسه‌ای خالی برگرداند. دوباره تلاش کنید.',
  'The transcription service failed. Try again in a moment.':
    'سرویس رونویسی با خطا روبه‌رو شد. کمی بعد دوباره تلاش کنید.',
  'No speech was detected in that voice note.': 'در این پیام صوتی گفتاری شنیده نشد.',
  'Choose a supported spoken language and try again.':
    'یکی از زبان‌های پشتیبانی‌شده را انتخاب کنید و دوباره تلاش کنید.',
  'That voice note is too large to transcribe.': 'این پیام صوتی برای رونویسی بیش از حد بزرگ است.',
  'This audio format cannot be transcribed.': 'این قالب صوتی را نمی‌توان رونویسی کرد.',
  'Could not read the voice file for transcription.': 'فایل صوتی برای رونویسی خوانده نشد.',
  'Confirm you want to send this decrypted voice note for transcription.':
    'تأیید کنید که این پیام صوتی رمزگشایی‌شده برای رونویسی فرستاده شود.',
  'Only voice messages can be turned into text.': 'فقط پیام‌های صوتی به متن تبدیل می‌شوند.',
  'That voice message could not be found.': 'این پیام صوتی پیدا نشد.',
} as Record<string, string>;
