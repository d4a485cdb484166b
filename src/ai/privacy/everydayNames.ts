const english =
  'amber angel april archer art august autumn baker banks barber bean bell berry best bill bird bishop black bond ' +
  'branch bridges bright brook brooks brown burns bush butcher butler carpenter case cash chance chase cherry ' +
  'christian church cook cotton crane cross crystal daisy dawn day dean dear diamond drake faith farmer field ' +
  'fields fish fisher flood flower flowers ford forest fox frank frost gates ginger glass gold good grace grant ' +
  'graves gray green guy hall hand hardy hawk heath heather hill holly hood hope horn house hunt hunter iron ivy ' +
  'joy judge june junior justice keys king knight lake lamb land lane law lemon light lily little lock long love ' +
  'major mark marsh mason max may mead meadows melody miles mills moon moss noble olive page painter parish park ' +
  'parks pat peacock pearl penny pepper pike pond pope porter post potter pound power price quick rains ray read ' +
  'reed rice rich river rivers rob rock rocky root rose ruby rush salmon sands sandy savage self sharp shepherd ' +
  'shore short silver singer skinner sky slaughter small smart snow sparks speed star steel stone storm strange ' +
  'street strong sue summer summers sunny swan sweet swift tanner temple thorn tower violet walker wall walls ward ' +
  'waste waters weaver weeks wells west wheeler white wild will winter wise wolf wood woods workman worth wren ' +
  'young';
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
