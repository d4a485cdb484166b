/** The chat with devices nearby, without a server. */
export default {
  'Direct Connect': 'اتصال مستقیم',
  'Add a mesh neighbor': 'افزودن همسایه به مش',

  // Exchange of codes
  'Connection mode': 'شیوهٔ اتصال',
  'Same network': 'همین شبکه',
  'Offline mesh': 'مش آفلاین',
  'Pair two devices on the same Wi-Fi, LAN, or hotspot. No internet or account needed.':
    'دو دستگاه را روی یک وای‌فای، شبکهٔ محلی یا هات‌اسپات به هم وصل کنید. اینترنت و حساب لازم نیست.',
  'Connect nearby neighbors on Wi-Fi, LAN, or a hotspot. Messages reach everyone in the cluster. No internet or account needed.':
    'همسایه‌های نزدیک را با وای‌فای، شبکهٔ محلی یا هات‌اسپات به هم وصل کنید. پیام‌ها به همهٔ اعضای گروه می‌رسند. اینترنت و حساب لازم نیست.',
  'Share your code': 'کد خود را بدهید',
  'Your reply code': 'کد پاسخ شما',
  'Your invite code': 'کد دعوت شما',
  'New invite': 'دعوت تازه',
  'Send this reply back to the person who invited you.':
    'این پاسخ را برای کسی که دعوتتان کرده بفرستید.',
  'Create an invite and send it to the other device.': 'یک دعوت بسازید و برای دستگاه دیگر بفرستید.',
  'Your code will appear here…': 'کد شما اینجا می‌آید…',
  'Create invite': 'ساختن دعوت',
  'Show QR': 'نمایش QR',
  'Hide QR': 'بستن QR',
  'Your code QR': 'کد شما به شکل QR',
  'Enter peer code': 'کد طرف مقابل را وارد کنید',
  'Peer code': 'کد طرف مقابل',
  Paste: 'چسباندن',
  'Paste their invite or reply. We detect which one it is.':
    'دعوت یا پاسخ او را بچسبانید. خودمان تشخیص می‌دهیم کدام است.',
  'Paste their code here…': 'کد او را اینجا بچسبانید…',
  'Use peer code': 'استفاده از کد',
  'Code copied': 'کد کپی شد',
  'Only one device needs to create an invite. Both devices stay on this screen.':
    'فقط یکی از دو دستگاه دعوت می‌سازد. هر دو در همین صفحه بمانند.',
  'Send your invite. They paste it here, send their reply back, and you paste that reply below.':
    'دعوت خود را بفرستید. او آن را در همین صفحه می‌چسباند و پاسخش را برایتان می‌فرستد؛ آن پاسخ را پایین بچسبانید.',
  'Reply ready. Copy your reply above and send it back. Keep this screen open while they connect.':
    'پاسخ آماده است. آن را از بالا کپی کنید و پس بفرستید. تا وصل شدن، این صفحه را باز نگه دارید.',
  'Reply accepted. Connecting to the other device…':
    'پاسخ پذیرفته شد. در حال وصل شدن به دستگاه دیگر…',
  'Connection timed out. Your codes are still here. Create a fresh invite to retry.':
    'مهلت اتصال تمام شد. کدهایتان هنوز اینجاست. برای تلاش دوباره دعوت تازه‌ای بسازید.',

  // What goes wrong
  'This code is incomplete or invalid. Copy the entire invite or reply and try again.':
    'این کد ناقص یا نادرست است. همهٔ دعوت یا پاسخ را کپی کنید و دوباره تلاش کنید.',
  'That is your own invite. Paste the other device’s code.':
    'این دعوت خودتان است. کد دستگاه دیگر را بچسبانید.',
  'Use an offline mesh invite to add a neighbor to this cluster.':
    'برای افزودن همسایه به این گروه، دعوت «مش آفلاین» لازم است.',
  'Could not create invite': 'دعوت ساخته نشد',
  'Could not use peer code': 'نشد از این کد استفاده کرد',
  'Your code is selected. Use your device’s Copy action to share it.':
    'کد شما انتخاب شده است. با گزینهٔ کپی دستگاهتان آن را بردارید.',
  'Tap the peer-code field and paste using your device’s Paste action.':
    'روی خانهٔ کد طرف مقابل بزنید و با گزینهٔ چسباندن دستگاهتان آن را بچسبانید.',
  'Invalid Direct Connect description': 'توصیف اتصال مستقیم نادرست است',
  'Invalid Direct Connect code': 'کد اتصال مستقیم نادرست است',
  'Invalid mesh invite': 'دعوت مش نادرست است',
  'No local network address found. Connect to Wi-Fi or a hotspot and try again.':
    'نشانی‌ای در شبکهٔ محلی پیدا نشد. به وای‌فای یا هات‌اسپات وصل شوید و دوباره تلاش کنید.',
  'Local address gathering timed out. Check Wi-Fi and retry.':
    'پیدا کردن نشانی‌های محلی بیش از حد طول کشید. وای‌فای را بررسی و دوباره تلاش کنید.',
  'Wait for the current invite to finish.': 'صبر کنید تا دعوت فعلی آماده شود.',
  'Connection cancelled': 'اتصال لغو شد',
  'You cannot join your own invite.': 'نمی‌توانید به دعوت خودتان بپیوندید.',
  'This invite belongs to another cluster. Disconnect first.':
    'این دعوت از گروه دیگری است. اول اتصال را قطع کنید.',
  'This invite was already used on this device.': 'این دعوت قبلاً در این دستگاه استفاده شده است.',
  'Maximum of 16 neighbor connections reached.': 'بیش از ۱۶ همسایه ممکن نیست.',
  'Direct Connect needs HTTPS or localhost and a browser with WebRTC.':
    'اتصال مستقیم به HTTPS یا localhost و مرورگری با WebRTC نیاز دارد.',
  'Reply does not match a pending invite.': 'این پاسخ با هیچ دعوت منتظری جور نیست.',
  'This reply has already been applied.': 'این پاسخ قبلاً به کار رفته است.',

  // The chat
  'Link unstable — retrying': 'اتصال ناپایدار — تلاش دوباره',
  '{0} neighbors · offline mesh': '{0} همسایه · مش آفلاین',
  'Anonymous peer · LAN': 'طرف ناشناس · شبکهٔ محلی',
  'Add neighbor': 'افزودن همسایه',
  'Cluster messages are shared with all members. Delivery confirms a neighbor received the message.':
    'پیام‌های این گروه به همهٔ اعضا می‌رسد. تحویل یعنی یک همسایه پیام را گرفته است.',
  'Compare through another trusted channel before sharing anything sensitive:':
    'پیش از گفتن هر چیز حساس، این کد را از راه مطمئن دیگری با هم مقایسه کنید:',
  'Say hello — messages go straight to the other device.':
    'سلام کنید — پیام‌ها یکراست به دستگاه دیگر می‌روند.',
  'Direct message': 'پیام مستقیم',
  Disconnect: 'قطع اتصال',

  // Above the conversations
  'Peer link active': 'اتصال برقرار است',
  'Link unstable · retrying': 'اتصال ناپایدار · تلاش دوباره',
  '{0} saved direct messages': '{0} پیام ذخیره‌شده',
};
