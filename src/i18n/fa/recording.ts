/** Recording voice and video messages, and the camera. */
export default {
  'Up to 1 hour': 'تا ۱ ساعت',
  'Up to 1 minute': 'تا ۱ دقیقه',
  'That recording was too short. Try recording again.': 'ضبط خیلی کوتاه بود. دوباره ضبط کنید.',
  'Could not finish the recording. Please try again.': 'ضبط کامل نشد. لطفاً دوباره تلاش کنید.',
  'Could not send. Your recording is still here — try again.':
    'ارسال نشد. ضبط شما همین‌جاست؛ دوباره تلاش کنید.',
  'Position in the recording': 'جای پخش ضبط',
  Voice: 'صدا',
  'Recording mode': 'نوع ضبط',
  PREVIEW: 'پیش‌نمایش',
  PAUSED: 'مکث',
  RECORDING: 'در حال ضبط',
  'YOUR MOMENT': 'لحظهٔ شما',
  'Voice message': 'پیام صوتی',
  'Video message': 'پیام ویدیویی',
  'Take a listen. Keep it, or try another take.': 'گوش کنید؛ نگهش دارید یا دوباره ضبط کنید.',
  '{0} remaining · Stop to preview': '{0} مانده · برای پیش‌نمایش متوقف کنید',
  '{0} · Preview before sending': '{0} · پیش‌نمایش پیش از ارسال',
  'Discard recording': 'دور انداختن ضبط',
  'Pause recording': 'مکث ضبط',
  'Resume recording': 'ادامهٔ ضبط',
  Retake: 'ضبط دوباره',
  'Stop & preview': 'توقف و پیش‌نمایش',
  'Record voice message': 'ضبط پیام صوتی',
  'Record video message': 'ضبط پیام ویدیویی',
  'Opening microphone…': 'در حال باز کردن میکروفون…',
  'Make it personal': 'خودمانی‌ترش کنید',
  'Play it back before you send.': 'پیش از ارسال پخشش کنید.',
  'A little more you, in every message.': 'کمی بیشتر از خودتان در هر پیام.',
  'Your browser may ask for permission.': 'شاید مرورگر از شما اجازه بخواهد.',
  'Nothing is sent until you choose Send.': 'تا «ارسال» را نزنید چیزی فرستاده نمی‌شود.',
  microphone: 'میکروفون',
  'camera and microphone': 'دوربین و میکروفون',
  'Allow Osmire to use your {0} in the settings of your browser, then try again.':
    'در تنظیمات مرورگر به اسمایر اجازهٔ استفاده از {0} را بدهید و دوباره تلاش کنید.',
  'Could not start your {0}. Close other apps that record or make calls, then try again.':
    '{0} راه نیفتاد. برنامه‌های دیگری را که ضبط می‌کنند یا تماس می‌گیرند ببندید و دوباره تلاش کنید.',
  'Your browser found no {0}. Connect what is missing, then try again.':
    'مرورگر {0} را پیدا نکرد. دستگاه را وصل کنید و دوباره تلاش کنید.',
  'Could not start your {0}{1}. Update your browser, then try again.':
    '{0} راه نیفتاد{1}. مرورگر را به‌روز کنید و دوباره تلاش کنید.',
  'Allow {0} in Android Settings → Apps → Osmire Beta → Permissions. Also check Android’s Camera access and Microphone access switches.':
    'در تنظیمات اندروید، بخش برنامه‌ها ← Osmire Beta ← مجوزها، {0} را مجاز کنید. کلیدهای دسترسی به دوربین و میکروفون در اندروید را هم بررسی کنید.',
  'Android could not start your {0}. Close other camera/recording apps, check the privacy switches, then try again.':
    'اندروید نتوانست {0} را راه بیندازد. برنامه‌های دیگر دوربین و ضبط را ببندید، کلیدهای حریم خصوصی را بررسی کنید و دوباره تلاش کنید.',
  'Android WebView could not open your {0}. Update Osmire Beta and Android System WebView, check app permissions, then retry.':
    'Android WebView نتوانست {0} را باز کند. Osmire Beta و Android System WebView را به‌روز کنید، مجوزهای برنامه را بررسی کنید و دوباره تلاش کنید.',
  'Could not start your {0}{1}. Check Android app permissions and update Android System WebView.':
    '{0} راه نیفتاد{1}. مجوزهای برنامه را در اندروید بررسی و Android System WebView را به‌روز کنید.',
  'Camera unavailable': 'دوربین در دسترس نیست',
  'Video recording unavailable': 'ضبط ویدیو ممکن نیست',
  'This browser cannot record video in the camera.': 'این مرورگر نمی‌تواند با دوربین ویدیو ضبط کند.',
  'This browser cannot record video. You can still choose a video from your library.':
    'این مرورگر نمی‌تواند ویدیو ضبط کند. هنوز می‌توانید ویدیویی از گالری انتخاب کنید.',
  'Video recording failed': 'ضبط ویدیو ناموفق بود',
  'Try recording again, or choose a video from your library.':
    'دوباره ضبط کنید یا ویدیویی از گالری انتخاب کنید.',
  'Recording stopped unexpectedly. The camera is still on — try again.':
    'ضبط ناگهان متوقف شد. دوربین هنوز روشن است؛ دوباره تلاش کنید.',
  'Close the camera and try again, or choose a video from your library.':
    'دوربین را ببندید و دوباره تلاش کنید، یا ویدیویی از گالری انتخاب کنید.',
  'Video recording is unavailable. Try choosing a video from your library.':
    'ضبط ویدیو ممکن نیست. ویدیویی از گالری انتخاب کنید.',
  'Try recording again.': 'دوباره ضبط کنید.',
  'Take photo (hold for video)': 'گرفتن عکس (برای ویدیو نگه دارید)',
  'Close camera': 'بستن دوربین',
  'Flip camera': 'چرخاندن دوربین',
  REC: 'ضبط',
  'Tap for photo · hold for video': 'برای عکس بزنید · برای ویدیو نگه دارید',
};
