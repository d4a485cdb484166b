/** Refusals that the server words itself and that people read. */
export default {
  'A code was just sent. Please wait a minute before asking for another.':
    'همین حالا کدی فرستاده شد. یک دقیقه صبر کنید و بعد دوباره کد بخواهید.',
  'Choose a picture.': 'یک تصویر انتخاب کنید.',
  'Confirm your password to continue.': 'برای ادامه، رمز عبورتان را تأیید کنید.',
  'Please confirm your email address again.': 'لطفاً نشانی ایمیل خود را دوباره تأیید کنید.',
  'Push notifications are not set up on this server.':
    'اعلان‌های فوری روی این سرور راه‌اندازی نشده است.',
  'That code is wrong or has expired.': 'این کد نادرست است یا منقضی شده.',
  'That password is not right.': 'رمز عبور درست نیست.',
  'That username is taken. Please choose another one.':
    'این نام کاربری قبلاً گرفته شده است. نام دیگری انتخاب کنید.',
  'This account does not exist.': 'چنین حسابی وجود ندارد.',
  'This account has been suspended.': 'این حساب مسدود شده است.',
  'This email address already belongs to an account.':
    'این نشانی ایمیل از قبل به یک حساب تعلق دارد.',
  'This file is too large.': 'حجم این فایل بیش از حد مجاز است.',
  'Too many attempts. Please wait a few minutes and try again.':
    'تعداد تلاش‌ها بیش از حد بوده است. چند دقیقه صبر کنید و دوباره امتحان کنید.',
} as Record<string, string>;
