/** What the app notices in messages: reminders and cards for boards. */
export default {
  'More suggestions': 'پیشنهادهای بیشتر',
  'Suggested reminder': 'یادآور پیشنهادی',
  'Time needs review': 'زمان را بازبینی کنید',
  'Confirm time': 'زمان را تأیید کنید',
  'Create reminder': 'ساختن یادآور',
  Review: 'بازبینی',
  'Checking reminders…': 'در حال بررسی یادآورها…',
  'Waiting for message to send…': 'در انتظار ارسال پیام…',
  'Reminders unavailable': 'یادآورها در دسترس نیستند',
  'Reminder set': 'یادآور تنظیم شد',
  Snoozed: 'به تعویق افتاده',
  'Snooze +1 hour': 'یک ساعت به تعویق',
  'View reminders': 'دیدن یادآورها',
  'Could not update reminder. Try again.': 'یادآور به‌روز نشد. دوباره تلاش کنید.',
  'Could not save reminder. Try again.': 'یادآور ذخیره نشد. دوباره تلاش کنید.',
  'Could not save reminder.': 'یادآور ذخیره نشد.',

  'Review reminder': 'بازبینی یادآور',
  'Check the details before saving this reminder.': 'پیش از ذخیره، جزئیات یادآور را بررسی کنید.',
  'Suggested from chat': 'پیشنهاد از گفتگو',
  'Due date & time': 'تاریخ و ساعت',
  'Reminder date and time': 'تاریخ و ساعت یادآور',
  'Quick times': 'زمان‌های آماده',
  'In 15 minutes': '۱۵ دقیقهٔ دیگر',
  '+2 Hours': '۲ ساعت دیگر',
  'The suggested time has passed. Choose a new time for this reminder.':
    'زمان پیشنهادی گذشته است. برای این یادآور زمان تازه‌ای انتخاب کنید.',
  "Exact time wasn't specified in the message. Please confirm date and time.":
    'زمان پیام کاملاً روشن نیست. تاریخ و ساعت را تأیید کنید.',
  'Reminder priority': 'اولویت یادآور',
  'From this message': 'از این پیام',
  'Will remind you {0}': 'یادآوری در {0}',
  'Save reminder': 'ذخیرهٔ یادآور',
  Saving: 'در حال ذخیره',
  'Saving…': 'در حال ذخیره…',

  Task: 'کار',
  Deadline: 'مهلت',
  Decision: 'تصمیم',
  'Suggested {0}': '{0} پیشنهادی',
  'Saved to board': 'در برد ذخیره شد',
  'Open board': 'باز کردن برد',
  'Review board card': 'بازبینی کارت برد',
  'Check the suggestion before sharing it with a board.':
    'پیش از گذاشتن روی برد، پیشنهاد را بررسی کنید.',
  'Card title': 'عنوان کارت',
  'Due date (optional)': 'مهلت (اختیاری)',
  'The date in this message has passed. Choose a new due date if needed.':
    'تاریخ این پیام گذشته است. اگر لازم است مهلت تازه‌ای انتخاب کنید.',
  'Date suggested from the message. Please confirm it.':
    'تاریخ از پیام برداشته شده است. آن را تأیید کنید.',
  'Destination board': 'برد مقصد',
  'Choose a board': 'انتخاب برد',
  'Board list': 'فهرست برد',
  'Choose a list': 'انتخاب فهرست',
  'Loading boards…': 'در حال بارگذاری بردها…',
  'Could not load boards. Retry': 'بردها بارگذاری نشدند. تلاش دوباره',
  'Create a board or ask for editing access to import tasks.':
    'برای آوردن کارها بردی بسازید یا اجازهٔ ویرایش بگیرید.',
  'Add a list to this board first.': 'ابتدا فهرستی به این برد اضافه کنید.',
  'This message is already on this board.': 'این پیام هم‌اکنون روی این برد است.',
  'Source message': 'پیام اصلی',
  'Board members will see the message text, sender and time in the new card.':
    'اعضای برد متن پیام، فرستنده و زمان آن را در کارت تازه می‌بینند.',
  'This board or list is no longer editable. Choose another destination.':
    'این برد یا فهرست دیگر ویرایش‌پذیر نیست. مقصد دیگری انتخاب کنید.',
  'Could not add the card. Check your connection and try again.':
    'کارت اضافه نشد. اتصال خود را بررسی و دوباره تلاش کنید.',
  'Add card to board': 'افزودن کارت به برد',
  'Adding…': 'در حال افزودن…',
};
