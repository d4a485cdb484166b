const english =
  'angel april art august baker banks bell best bill bird brown case chance church cook cross dawn day dean faith ' +
  'field fisher ford fox frank ginger gold grace grant gray green guy hall hill holly hope hunt hunter joy june king ' +
  'lake lane little long love major mark max may miles moon park pat pearl penny power price ray read rich rob rose ' +
  'short silver sky snow star stone strong sue summer sunny walker ward waters west white will winter wise wood young';
const persian =
  'آذر آرام آرزو آزاد آسمان آهنگ امید ایمان باران بهار پروانه پیام جوان دریا راستی روشن رویا زیبا ستاره شادی شیرین ' +
  'صدا عزیز فرصت فرهنگ گل ماه محبت مهر نور نیاز هدیه هستی هنر یلدا';
const besideNames =
  'al and at bank barber bin boss cleaner coach da dad de del den dentist der di doctor dr driver du el electrician for ' +
  'from gym hairdresser home hotel in la landlord lawyer le me mechanic mom mother mr mrs my neighbor neighbour new nurse ' +
  'of office old plumber restaurant school shop taxi teacher the to trainer us van von with work you ' +
  'آرایشگاه آرایشگر آژانس آقا آقای از استاد با بابا باشگاه بانک برادر برقکار پدر پیک تاکسی تعمیرکار جان حاجی خاله خانم ' +
  'خانه خواهر داداش داروخانه دایی در دکتر راننده رستوران شرکت عمو عمه فروشگاه کار لوله‌کش مادر مامان مدرسه مدیر مطب معلم ' +
  'مغازه مکانیک مهندس نگهبان وکیل هتل همسایه همکار';

const groups =
  'book boys buddies chat class club college colleagues crew everybody family flat food football friends game games girls ' +
  'group gym hike holiday house job kids lunch movie music neighbors neighbours news notes our parents party project ' +
  'room school shopping sport study team travel trip uni university us weekend ' +
  'اخبار اداره باشگاه بچه‌ها برنامه تعطیلات تیم خانوادگی خانواده خبر خرید خواهرها دانشگاه درس دوره دورهمی دوستان ' +
  'رفقا سفر شرکت غذا فامیل فوتبال فیلم کتاب کلاس کوه کوهنوردی گروه ما محله مدرسه مهمانی موسیقی همسایه‌ها همکاران ورزش';

/** What stands between the parts of names, or beside them in an address book. */
export const wordsBesideNames: ReadonlySet<string> = new Set(besideNames.split(' '));

/** Parts of names that most people write for what else they mean. */
export const everydayNames: ReadonlySet<string> = new Set(
  `${english} ${persian} ${besideNames}`.split(' '),
);

/** What groups are called, and what most texts speak of: a title of these words alone tells nothing. */
export const everydayTitles: ReadonlySet<string> = new Set(`${groups} ${besideNames}`.split(' '));
