/**
 * Supplies the Persian text for choosing colours, surfaces, chat style, fonts and shared theme
 * codes, keyed by the full English sentence. Property lookup is exact, so curly quotes, dashes and
 * emoji in a key count, and rewording the English means changing the key too. Some values quote
 * others: the mode hint repeats «سیستم» from System, and the sharing hint repeats «وارد کردن ظاهر»
 * from 'Import theme', so change each pair together. Keep {0} in '{0} theme applied'; filled with
 * شب it reads «ظاهر شب اعمال شد». The cast to Record<string, string> accepts any string key, so
 * the compiler won't report a missing entry.
 */
export default {
  'Live preview': 'پیش‌نمایش زنده',
  light: 'روشن',
  dark: 'تیره',
  'How does this look? ✨': 'این چطور است؟ ✨',
  'Smooth, clear and fully yours. ✨': 'روان، شفاف و کاملاً به سلیقهٔ شما. ✨',

  'Theme presets': 'ظاهرهای آماده',
  'Start with a complete look, then customize every detail below.':
    'با یک ظاهر کامل شروع کنید و سپس جزئیات را در پایین تغییر دهید.',
  Classic: 'کلاسیک',
  'Clean and familiar': 'ساده و آشنا',
  Day: 'روز',
  'Bright and crisp': 'روشن و واضح',
  Night: 'شب',
  'Calm low-light palette': 'رنگ‌های آرام برای نور کم',
  Tinted: 'رنگین',
  'Color-matched surfaces': 'سطح‌های هم‌رنگ',
  AMOLED: 'AMOLED',
  'True black surfaces': 'سطح‌های کاملاً سیاه',
  '{0} theme applied': 'ظاهر {0} اعمال شد',

  Mode: 'حالت',
  'Choose how Osmire looks. System follows your device.':
    'ظاهر اسمایر را انتخاب کنید. «سیستم» از دستگاه شما پیروی می‌کند.',
  System: 'سیستم',

  Accent: 'رنگ اصلی',
  'A single color threads through buttons, links, bubbles and highlights.':
    'یک رنگ برای دکمه‌ها، پیوندها، حباب‌ها و برجسته‌سازی‌ها.',
  Iris: 'زنبقی',
  Azure: 'لاجوردی',
  Emerald: 'زمردی',
  Cyan: 'فیروزه‌ای',
  Coral: 'مرجانی',
  Hue: 'رنگ‌مایه',
  Vibrance: 'شدت رنگ',

  'The living liquid color field behind the app. Pick a mood or use your own photo.':
    'زمینهٔ رنگی زنده و روان پشت برنامه. یک حال‌وهوا انتخاب کنید یا عکس خودتان را بگذارید.',
  'Sync background with accent': 'هماهنگی پس‌زمینه با رنگ اصلی',
  'Tint the whole app — aurora, panels and bubbles — to your accent color.':
    'کل برنامه، از زمینه تا صفحه‌ها و حباب‌ها، رنگ اصلی شما را می‌گیرد.',
  'Match accent to wallpaper': 'گرفتن رنگ اصلی از پس‌زمینه',
  'Pull the accent color out of your background, then theme everything around it.':
    'رنگ اصلی از پس‌زمینهٔ شما برداشته می‌شود و همه‌چیز با آن هماهنگ می‌شود.',
  Match: 'هماهنگ کن',
  'Accent matched to your wallpaper': 'رنگ اصلی با پس‌زمینهٔ شما هماهنگ شد',
  'Remove custom photo': 'حذف عکس خودم',
  'Background updated': 'پس‌زمینه تغییر کرد',
  'Could not load image': 'تصویر بارگذاری نشد',
  'Try a different photo.': 'عکس دیگری را امتحان کنید.',
  'This photo could not be saved': 'این عکس ذخیره نشد',
  'There is not enough room for it on this device. Try a smaller photo.':
    'روی این دستگاه جای کافی برای آن نیست. عکس کوچک‌تری را امتحان کنید.',

  Surfaces: 'سطح‌ها',
  'Frosted controls floating over a liquid color background.':
    'صفحه‌های شیشه‌ای مات بر زمینه‌ای از رنگ روان.',
  Frosted: 'شیشه‌ای',
  'Translucent panes that blur what is behind them down to pure color.':
    'صفحه‌های نیمه‌شفاف؛ از پشتشان فقط رنگ دیده می‌شود.',
  Solid: 'یکدست',
  'Flat opaque surfaces, no borders, no blur. The fastest option.':
    'سطح‌های ساده، بدون حاشیه و محوشدگی. سریع‌ترین گزینه.',
  'Glass level': 'میزان شیشه‌ای بودن',
  Fastest: 'سریع‌ترین',
  Regular: 'معمولی',
  Heavy: 'زیاد',
  'Most blur': 'بیشترین محوشدگی',
  'Liquid background': 'پس‌زمینهٔ روان',
  'The color field behind the interface.': 'زمینهٔ رنگی پشت برنامه.',
  'Soft synthesized ticks when messages are sent and received.':
    'صداهای کوتاه و نرم هنگام ارسال و دریافت پیام.',

  'Chat style': 'سبک گفتگو',
  'Shape the conversation exactly how you like it — applied live.':
    'گفتگو را همان‌طور که دوست دارید بسازید؛ همان لحظه اعمال می‌شود.',
  'This is how messages look': 'پیام‌ها این شکلی‌اند',
  'Looking sharp ✨': 'خیلی خوب شده ✨',
  'Message text size': 'اندازهٔ متن پیام',
  Small: 'کوچک',
  Large: 'بزرگ',
  'Your bubble style': 'سبک حباب شما',
  Gradient: 'طیف رنگ',
  Blurred: 'محو',
  'Corner roundness': 'گردی گوشه‌ها',
  'Bubble corner roundness': 'گردی گوشه‌های حباب',
  'Chat list density': 'فشردگی فهرست گفتگوها',
  Cozy: 'باز',
  Compact: 'فشرده',
  'Enter key sends': 'ارسال با کلید Enter',
  'Off = Enter makes a new line; Ctrl+Enter sends.':
    'خاموش: Enter خط تازه می‌سازد و Ctrl+Enter می‌فرستد.',
  'Show when I’m typing': 'نمایش اینکه در حال نوشتنم',
  'Off = others never see your “typing…” indicator.':
    'خاموش: دیگران هرگز نشانگر «در حال نوشتن…» شما را نمی‌بینند.',
  'Could not save that': 'ذخیره نشد',

  'Typography & schedule': 'فونت و زمان‌بندی',
  'The app font and when dark mode takes over.': 'فونت برنامه و زمان حالت تیره.',
  'App font': 'فونت برنامه',
  Mono: 'هم‌عرض',
  'Automatic night mode': 'حالت شب خودکار',
  'Force dark theme from 19:00 to 07:00, whatever the mode above says.':
    'از ۱۹:۰۰ تا ۰۷:۰۰ ظاهر تیره می‌شود، هر حالتی که بالا انتخاب شده باشد.',
  'Privacy screen': 'پردهٔ حریم خصوصی',
  'Blur the whole app whenever the window loses focus.':
    'وقتی سراغ برنامهٔ دیگری می‌روید، صفحه محو می‌شود.',
  'Reset appearance to defaults': 'بازگرداندن ظاهر به پیش‌فرض',

  'Copy theme code': 'کپی کد ظاهر',
  'Import theme': 'وارد کردن ظاهر',
  'Paste a Osmire theme code:': 'کد ظاهر اسمایر را بچسبانید:',
  'Theme code copied': 'کد ظاهر کپی شد',
  'Send it to a friend — they can paste it with “Import theme”.':
    'آن را برای دوستی بفرستید؛ او می‌تواند با «وارد کردن ظاهر» آن را بچسباند.',
  'Could not copy the theme code': 'کد ظاهر کپی نشد',
  'That doesn’t look like a valid theme code': 'این کد ظاهر معتبری به نظر نمی‌رسد',
  'Theme imported ✨': 'ظاهر وارد شد ✨',
} as Record<string, string>;
