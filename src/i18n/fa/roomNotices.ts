/** What a room reports: why one cannot join, what became of devices, recordings and people. */
export default {
  '{0} joined': '{0} به اتاق آمد',
  Member: 'عضو',
  'You were removed from the room.': 'شما از اتاق بیرون گذاشته شدید.',
  'The room was ended.': 'اتاق به پایان رسید.',
  'You joined this room from another tab.': 'از یک زبانهٔ دیگر وارد این اتاق شدید.',
  'The connection to the room was lost.': 'ارتباط با اتاق قطع شد.',
  'This room is full.': 'این اتاق پر است.',
  'Rooms are not available on this server yet.': 'این سرور هنوز اتاق ندارد.',
  'Could not get permission to join this room.': 'اجازهٔ ورود به این اتاق داده نشد.',
  'Could not connect to the room.': 'اتصال به اتاق برقرار نشد.',
  'This browser cannot end-to-end encrypt room media. Use a current Chrome, Edge, Safari or Firefox.':
    'این مرورگر نمی‌تواند صدا و تصویر اتاق را سرتاسر رمزگذاری کند. از نسخهٔ تازهٔ Chrome، Edge، Safari یا Firefox استفاده کنید.',
  'Unlock your encryption keys before joining a room.':
    'پیش از ورود به اتاق، قفل کلیدهای رمزگذاری خود را باز کنید.',

  // Devices
  'Camera or microphone blocked': 'دوربین یا میکروفون مسدود است',
  'Allow access in your browser to use them in the room.':
    'برای استفاده از آن‌ها در اتاق، در مرورگر خود اجازهٔ دسترسی بدهید.',
  'Camera or microphone unavailable': 'دوربین یا میکروفون در دسترس نیست',
  'You joined without them. Try again from the controls.':
    'بدون آن‌ها وارد شدید. با دکمه‌های اتاق دوباره تلاش کنید.',
  'A moderator turned off your microphone': 'مدیر اتاق میکروفون شما را خاموش کرد',
  'Microphone unavailable': 'میکروفون در دسترس نیست',
  'Screen share unavailable': 'اشتراک صفحه ممکن نیست',
  'Could not switch device': 'تغییر دستگاه ممکن نشد',
  'Media device error': 'خطای دستگاه صدا یا تصویر',
  'Tap anywhere to hear the room': 'برای شنیدن صدای اتاق، جایی از صفحه را بزنید',
  'Your browser is waiting for a click before playing audio.':
    'مرورگر شما پیش از پخش صدا منتظر یک کلیک است.',

  // Recording
  'Server is recording this room': 'سرور در حال ضبط این اتاق است',
  'The voice note is sent to the chat when you stop or the room ends.':
    'پیام صوتی پس از توقف ضبط یا پایان اتاق به گفتگو فرستاده می‌شود.',
  'Could not start recording': 'ضبط شروع نشد',
  'Could not stop recording': 'ضبط متوقف نشد',
  'Try again.': 'دوباره تلاش کنید.',
  'Try again from the room.': 'از داخل اتاق دوباره تلاش کنید.',
  'Wait until the room is secured': 'تا امن شدن اتاق صبر کنید',
  'The recorder needs the room key first.': 'ضبط‌کننده ابتدا به کلید اتاق نیاز دارد.',
  'Nothing was captured': 'چیزی ضبط نشد',
  'Stay in the room, unmute, and record again.':
    'در اتاق بمانید، میکروفون را روشن کنید و دوباره ضبط کنید.',
  'Sending the recording': 'در حال ارسال ضبط',
  'The server is posting the voice note into the chat.':
    'سرور در حال فرستادن پیام صوتی به گفتگو است.',
  'Join the room first': 'ابتدا وارد اتاق شوید',
  'Recording starts after you are in the call.': 'ضبط پس از ورود شما به اتاق شروع می‌شود.',

  // People
  'Muted for everyone': 'برای همه بی‌صدا شد',
  'Removed from the room': 'از اتاق بیرون گذاشته شد',
  'Moderation failed': 'این کار انجام نشد',
  'Could not end the room': 'پایان دادن به اتاق ممکن نشد',
};
