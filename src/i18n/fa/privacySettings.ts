/** The settings of performance and of privacy. */
export default {
  Performance: 'کارایی',
  Speed: 'سرعت',
  'Quick presets': 'تنظیم‌های آماده',
  'One tap to rebalance the whole app.': 'با یک لمس، کل برنامه تنظیم می‌شود.',
  'Best quality': 'بهترین کیفیت',
  'Power saver': 'صرفه‌جویی در باتری',
  'Best quality enabled': 'بهترین کیفیت روشن شد',
  'Power saver enabled': 'صرفه‌جویی در باتری روشن شد',
  'Liquid color, motion, sounds and media autoload are off.':
    'رنگ روان، حرکت‌ها، صداها و بارگذاری خودکار رسانه خاموش‌اند.',
  Rendering: 'نمایش',
  'Tune visual effects for this device.': 'جلوه‌های تصویری را برای این دستگاه تنظیم کنید.',
  'Liquid color': 'رنگ روان',
  'The optimized liquid mesh behind the app.': 'زمینهٔ رنگی روان و سبک پشت برنامه.',
  Animations: 'انیمیشن‌ها',
  'All transitions and motion effects.': 'همهٔ حرکت‌ها و جابه‌جایی‌های نرم.',
  'Data & media': 'داده و رسانه',
  'Control what loads automatically.': 'تعیین کنید چه چیزی خودکار بارگذاری شود.',
  'Auto-load media': 'بارگذاری خودکار رسانه',
  'When off, cached attachments still open instantly; new media waits for a tap.':
    'اگر خاموش باشد، پیوست‌های ذخیره‌شده همچنان فوری باز می‌شوند و رسانهٔ تازه منتظر لمس شما می‌ماند.',
  'Interface sounds': 'صداهای برنامه',
  'Synthesized send/receive ticks.': 'صدای کوتاه هنگام ارسال و دریافت.',
  'Changes apply instantly and persist on this device.':
    'تغییرها فوری اعمال می‌شوند و روی این دستگاه می‌مانند.',

  Everyone: 'همه',
  'My contacts': 'مخاطبان من',
  Nobody: 'هیچ‌کس',
  'Privacy setting not saved': 'تنظیم حریم خصوصی ذخیره نشد',
  Presence: 'حضور',
  'These rules are enforced by Osmire’s API and realtime presence service, across devices.':
    'سرور اسمایر این قاعده‌ها را در همهٔ دستگاه‌ها اجرا می‌کند.',
  'Last seen': 'آخرین بازدید',
  'Who can see when you were last active.': 'چه کسی ببیند آخرین بار کی فعال بوده‌اید.',
  'Online status': 'وضعیت آنلاین',
  'Who can see your live online indicator.': 'چه کسی ببیند که اکنون آنلاین هستید.',
  'Typing indicators': 'نشانگر نوشتن',
  'When off, the server drops typing events from every signed-in device.':
    'اگر خاموش باشد، سرور خبر نوشتن شما را از هیچ دستگاهی به دیگران نمی‌رساند.',
  'Read receipts': 'رسید خوانده شدن',
  'Read messages normally without sending per-message seen timestamps.':
    'اگر خاموش باشد، پیام‌ها را می‌خوانید و زمان دیدن آن‌ها فرستاده نمی‌شود.',
  'Profile visibility': 'نمایش نمایه',
  'Control which public profile fields other people receive.':
    'تعیین کنید دیگران کدام بخش‌های نمایهٔ شما را دریافت کنند.',
  'Profile photo & banner': 'عکس نمایه و تصویر سرصفحه',
  'Hidden images are removed from profile and conversation API responses.':
    'سرور تصویرهای پنهان را در نمایه و گفتگوها برای دیگران نمی‌فرستد.',
  'Bio & personal details': 'معرفی و اطلاعات شخصی',
  'Includes bio, status, birthday, website, location and pronouns.':
    'شامل معرفی، وضعیت، تاریخ تولد، وب‌سایت، موقعیت و ضمیرها.',
  'No phone-number exposure': 'شماره تلفنی در کار نیست',
  'Osmire accounts do not store or publish a phone number, so there is nothing to reveal.':
    'حساب‌های اسمایر شماره تلفنی ذخیره یا منتشر نمی‌کنند، پس چیزی برای فاش شدن نیست.',
  'Privacy updates apply server-side; another client cannot bypass them by ignoring the UI.':
    'این تنظیم‌ها در سرور اجرا می‌شوند و هیچ برنامهٔ دیگری نمی‌تواند آن‌ها را دور بزند.',
  'This passkey does not exist.': 'این کلید عبور وجود ندارد.',
} as Record<string, string>;
