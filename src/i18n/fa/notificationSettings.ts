/**
 * Maps English interface sentences about notifications to Persian, covering iPhone installation,
 * browser and Android permission, push, and in-app alerts. Each key is the English wording itself,
 * so changing a curly quote or dash makes a different key. The Safari instructions are one
 * sentence cut into three pieces around inserted content; Persian puts its verb last, so “tap” is
 * completed at the start of the second piece, and the three must be edited together. Labels quoted
 * inside longer texts, such as «نمایش متن پیام», repeat the Persian value of their own entry and
 * must change with it. {0} must survive translation.
 */
export default {
  Notifications: 'اعلان‌ها',
  Alerts: 'هشدارها',
  'Install on iPhone': 'نصب روی آیفون',
  'Osmire installs from Safari’s Share menu on iOS.':
    'در iOS، اسمایر از منوی اشتراک‌گذاری سافاری نصب می‌شود.',
  'Open this page in Safari, tap': 'این صفحه را در سافاری باز کنید، روی',
  ', then choose': ' بزنید و سپس این گزینه را انتخاب کنید:',
  '. Launch the new Osmire icon before enabling push notifications.':
    '. پیش از روشن کردن اعلان‌ها، اسمایر را از نماد تازه‌اش باز کنید.',

  'Tells you of messages and calls while you look at something else, as long as Osmire is open.':
    'تا وقتی اسمایر باز است، اگر سرگرم کار دیگری باشید هم از پیام‌ها و تماس‌ها باخبر می‌شوید.',
  'Choose “Allow” when your browser asks; if it does not ask, turn this on again.':
    'وقتی مرورگر پرسید، «اجازه دادن» را انتخاب کنید؛ اگر نپرسید، این را دوباره روشن کنید.',
  'This browser does not let Osmire notify you. Open the settings of this page beside its address, or those of the app, allow notifications, and turn this on.':
    'این مرورگر به اسمایر اجازهٔ اعلان نمی‌دهد. تنظیمات این صفحه را از کنار نشانی آن، یا تنظیمات برنامه را باز کنید، اعلان‌ها را مجاز کنید و بعد این را روشن کنید.',
  'Android does not let Osmire notify you. Open “Android notification settings” below, allow it, and try again.':
    'اندروید به اسمایر اجازهٔ اعلان نمی‌دهد. از «تنظیمات اعلان اندروید» در همین پایین اجازه بدهید و دوباره تلاش کنید.',

  'Push notifications': 'اعلان‌های فوری',
  'Get notified about new messages, even when Osmire is closed.':
    'از پیام‌های تازه باخبر شوید، حتی وقتی اسمایر بسته است.',
  'Enable on this device': 'روشن کردن در این دستگاه',
  'Enable notifications on this device': 'روشن کردن اعلان‌ها در این دستگاه',
  'This device will receive push notifications.': 'این دستگاه اعلان‌ها را دریافت می‌کند.',
  'Turn on to receive notifications here.': 'برای دریافت اعلان در اینجا، روشن کنید.',
  'Notifications enabled': 'اعلان‌ها روشن شد',
  'Notifications disabled': 'اعلان‌ها خاموش شد',
  'Could not enable notifications': 'اعلان‌ها روشن نشد',
  'Could not disable notifications': 'اعلان‌ها خاموش نشد',
  'Send a test': 'فرستادن اعلان آزمایشی',
  'Verify notifications are working.': 'ببینید اعلان‌ها کار می‌کنند یا نه.',
  Test: 'آزمایش',
  'Test sent': 'اعلان آزمایشی فرستاده شد',
  'Test failed': 'آزمایش ناموفق بود',
  'Push notifications are not configured on this server.':
    'اعلان‌های فوری روی این سرور راه‌اندازی نشده‌اند.',
  'Native Android alerts work when the app is in the background. Android force-stop and disabled notifications prevent delivery.':
    'اعلان‌های اندروید وقتی برنامه در پس‌زمینه است هم می‌رسند. اگر برنامه را به‌اجبار متوقف کنید یا اعلان‌ها را ببندید، نمی‌رسند.',
  'Android notification settings': 'تنظیمات اعلان اندروید',
  'Notification settings': 'تنظیمات اعلان',

  'In-app alerts': 'هشدارهای درون برنامه',
  'Banners and sounds while Osmire is open.': 'نوارها و صداها هنگامی که اسمایر باز است.',
  'Do Not Disturb': 'مزاحم نشوید',
  '— until {0}': '— تا {0}',
  'Show message previews': 'نمایش متن پیام',
  'When off, alerts only say “New message”.': 'اگر خاموش باشد، هشدارها فقط می‌گویند «پیام جدید».',
  'Off = banners say “New message” instead of the decrypted text.':
    'خاموش: نوارها به‌جای متن رمزگشایی‌شده می‌گویند «پیام جدید».',
  'Notification sound': 'صدای اعلان',
  Pop: 'پاپ',
  Chime: 'زنگ',
  Pulse: 'تپش',
  'Tip: mute individual chats from the ⋯ menu on any conversation in the list.':
    'نکته: هر گفتگو را از منوی ⋯ آن در فهرست بی‌صدا کنید.',
  'Notifications on this device show the text of direct messages and channels, and “New message” for groups. “Show message previews” turns the text off.':
    'اعلان‌های این دستگاه متن پیام‌های دونفره و کانال‌ها را نشان می‌دهند و برای گروه‌ها می‌گویند «پیام جدید». اگر «نمایش متن پیام» را خاموش کنید، متن نمی‌آید.',
  'Private message previews are hidden for your safety.':
    'برای امنیت شما، متن پیام‌های خصوصی در اعلان‌ها نمی‌آید.',
  'Direct-chat push previews are intentionally generic because only your clients can decrypt them. Group and channel previews follow your server-side preview preference.':
    'اعلان گفتگوهای دونفره عمداً متن پیام را ندارد، چون فقط دستگاه‌های شما می‌توانند آن را رمزگشایی کنند. در گروه‌ها و کانال‌ها انتخاب شما برای نمایش متن رعایت می‌شود.',
} as Record<string, string>;
