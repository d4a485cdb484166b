/** Refusals that the server words itself and that people read. */
export default {
  'A code was just sent. Please wait a minute before asking for another.':
    'همین حالا کدی فرستاده شد. یک دقیقه صبر کنید و بعد دوباره کد بخواهید.',
  'Choose a picture.': 'یک تصویر انتخاب کنید.',
  'Choose a colour like #3366ff.': 'رنگی مانند \u2066#3366ff\u2069 انتخاب کنید.',
  'Confirm your password to continue.': 'برای ادامه، رمز عبورتان را تأیید کنید.',
  'Please confirm your email address again.': 'لطفاً ایمیلتان را دوباره تأیید کنید.',
  'Push notifications are not set up on this server.':
    'اعلان‌های فوری روی این سرور راه‌اندازی نشده است.',
  'That code is wrong or has expired.': 'این کد نادرست است یا مهلت آن گذشته است.',
  'That password is not right.': 'رمز عبور درست نیست.',
  'That username is taken. Please choose another one.':
    'این نام کاربری قبلاً گرفته شده است. نام دیگری انتخاب کنید.',
  'This account does not exist.': 'چنین حسابی وجود ندارد.',
  'This account has been suspended.': 'این حساب مسدود شده است.',
  'This email address already belongs to an account.': 'این ایمیل از قبل به یک حساب تعلق دارد.',
  'This picture has too many pixels.': 'ابعاد این تصویر بیش از حد بزرگ است.',
  'This file is too large.': 'حجم این فایل بیش از حد مجاز است.',
  'Too many attempts. Please wait a few minutes and try again.':
    'تعداد تلاش‌ها بیش از حد بوده است. چند دقیقه صبر کنید و دوباره تلاش کنید.',

  // Conversations
  'A handle has 2 to 32 letters, digits and underscores.':
    'شناسه باید ۲ تا ۳۲ حرف انگلیسی، عدد یا _ باشد.',
  'Encryption can only be strengthened.': 'رمزگذاری را فقط می‌توان قوی‌تر کرد.',
  'Enter a name for the folder.': 'نامی برای پوشه بنویسید.',
  'Enter a name for this contact.': 'نامی برای این مخاطب بنویسید.',
  'Enter a name of up to 100 characters.': 'نامی با حداکثر ۱۰۰ حرف بنویسید.',
  'Messages here must be end-to-end encrypted.':
    'پیام‌های این گفتگو باید رمزگذاری سرتاسری داشته باشند.',
  'Nobody can be added here.': 'نمی‌توان کسی را به اینجا اضافه کرد.',
  'Nobody can join here at the moment.': 'فعلاً کسی نمی‌تواند اینجا عضو شود.',
  'Nobody has this handle.': 'کسی با این شناسه پیدا نشد.',
  'Only its author can edit a message.': 'پیام را فقط نویسندهٔ آن می‌تواند ویرایش کند.',
  'Only the other person can accept your request.': 'درخواست شما را فقط طرف مقابل می‌تواند بپذیرد.',
  'Only the owner and admins can change how this is found.':
    'فقط مالک و مدیران می‌توانند شیوهٔ پیدا شدن اینجا را تغییر دهند.',
  'Only the owner and admins can do this.': 'این کار را فقط مالک و مدیران می‌توانند انجام دهند.',
  'Only the owner and admins see who follows this channel.':
    'فهرست دنبال‌کنندگان این کانال را فقط مالک و مدیران می‌بینند.',
  'Only the owner can change roles.': 'نقش‌ها را فقط مالک می‌تواند تغییر دهد.',
  'Only the owner can delete this for everyone.': 'فقط مالک می‌تواند این را برای همه حذف کند.',
  'Slow mode is on. Please wait a little before the next message.':
    'حالت آهسته روشن است. پیش از پیام بعدی کمی صبر کنید.',
  'This is private. Ask a member to add you.':
    'اینجا خصوصی است. از یکی از اعضا بخواهید شما را اضافه کند.',
  'The attached file was not found.': 'فایل پیوست پیدا نشد.',
  'The description can have up to 500 characters.': 'توضیحات می‌تواند حداکثر ۵۰۰ حرف باشد.',
  'The owner cannot leave.': 'مالک نمی‌تواند خارج شود.',
  'This conversation was not found.': 'این گفتگو پیدا نشد.',
  'This folder was not found.': 'این پوشه پیدا نشد.',
  'This handle is taken.': 'این شناسه قبلاً گرفته شده است.',
  'This message was changed in the meantime.': 'این پیام در این فاصله تغییر کرده است.',
  'This message was deleted.': 'این پیام حذف شده است.',
  'This message was not found.': 'این پیام پیدا نشد.',
  'This person is not a member.': 'این شخص عضو نیست.',
  'This person was not found.': 'این شخص پیدا نشد.',
  'This request was withdrawn or answered already.':
    'این درخواست پس گرفته شده یا قبلاً پاسخ داده شده است.',
  'This request was withdrawn.': 'این درخواست پس گرفته شده است.',
  'You are not allowed to do this here.': 'اجازهٔ این کار را در اینجا ندارید.',
  'You cannot delete this message.': 'نمی‌توانید این پیام را حذف کنید.',
  'You cannot do this to the owner or an admin.': 'این کار برای مالک و مدیران ممکن نیست.',
  'You cannot send files here.': 'نمی‌توانید در اینجا فایل بفرستید.',
  'You cannot send media here.': 'نمی‌توانید در اینجا رسانه بفرستید.',
  'You cannot write in this conversation.': 'نمی‌توانید در این گفتگو بنویسید.',
} as Record<string, string>;
