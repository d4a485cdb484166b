const english =
  'amber angel april art august autumn baker banks bean bell berry best bill bird bond bright brook brown bush case ' +
  'cash chance cherry christian church cook cross crystal daisy dawn day dean dear diamond faith field fields ' +
  'fisher ford fox frank frost ginger gold grace grant gray green guy hall heath heather hill holly hope hunt ' +
  'hunter ivy joy judge june junior justice king lake lane lily little long love major mark max may melody miles ' +
  'moon noble olive page park pat pearl penny pepper porter post power price ray read rice rich river rivers rob ' +
  'rocky rose ruby rush self sharp shepherd short silver singer sky small snow star steel stone storm strange ' +
  'strong sue summer sunny swift violet walker ward waters weeks west white wild will winter wise wood woods young';
const persian =
  'آذر آرام آرامش آرزو آزاد آزادی آسمان آهنگ الماس امید ایرانی ایمان باران بهار بهمن پروانه پیام جعفری جوان جهانی ' +
  'خورشید دانش دریا دنیا راستی رحمت روشن رویا زمانی زیبا ساحل ستاره شادی شیرین صحرا صدا طلا طوفان عزیز فرصت فرهنگ ' +
  'قدرت قربانی گل لبخند ماه محبت مهر مهربان نظری نعمت نور نیاز هدیه هستی هنر یلدا';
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

const nicks =
  'admin alone always baby bad beautiful big black blue boy broken coffee cool crazy cute dark dream dreamer fan free girl ' +
  'good great guest guy happy heart hello hey hi home hot just king lady life lonely lost lover mad man me music never ' +
  'new night nice nobody not official one only pretty princess queen real red sad seller simple sleepy smart smile somebody ' +
  'someone still super support sweet the tired true unknown user very woman world ' +
  'آدم آقا ادمین بی‌نام پرنسس پسر پشتیبانی تنها خاص خانوم خسته خوب خوش خوشحال داداشی دختر دل دلتنگ دوست دیوانه رفیق زندگی ' +
  'سفید سکوت سیاه شاد شب عاشق عشق غریبه غمگین فروش قلب قهوه کاربر کوچولو مدیریت مرد مسافر من مهمان ناشناس هیچ‌کس یک';

/** What stands between the parts of names, or beside them in an address book. */
export const wordsBesideNames: ReadonlySet<string> = new Set(besideNames.split(' '));

/** Parts of names that most people write for what else they mean. */
export const everydayNames: ReadonlySet<string> = new Set(
  `${english} ${persian} ${besideNames}`.split(' '),
);

/** What groups are called, and what most texts speak of: a title of these words alone tells nothing. */
export const everydayTitles: ReadonlySet<string> = new Set(`${groups} ${besideNames}`.split(' '));

/** What people call themselves where nobody knows them, and what else most texts are made of. */
export const nicknameWords: ReadonlySet<string> = new Set(nicks.split(' '));
