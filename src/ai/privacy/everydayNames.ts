const english =
  'amber angel april art august autumn baker banks bell best bill bird bishop bond brown case chance chase church ' +
  'cook cross daisy dawn day dean drew faith farmer field fisher ford fox frank ginger gold grace grant gray green ' +
  'guy hall harmony heather hill holly hope hunt hunter iris ivy joy june king lake lane lily little long love major ' +
  'mark marsh mason max may melody miles miller moon noble norm olive page park pat pearl penny pepper piper poppy ' +
  'power price ray read rich rivers rob robin rose ruby rusty sage sharp short silver singer sky snow star stone ' +
  'strong sue summer sunny swift taylor violet walker ward waters west white will winter wise wolf wood woods young';
const englishBesideNames =
  'al and at bin boss da dad de del den der di doctor dr du el for from home in la le me mom mother mr mrs my new ' +
  'of office old the to us van von with work you';
const persian =
  'آرام آرزو آزاد آزاده آسمان آوا آهنگ افسانه الماس امید ایمان باران بهار بهشتی پاک پروانه پیام پیمان ترانه توانا ' +
  'جلال جوان دریا دوست راستی رضا روشن رویا زمانی زیبا ستاره سپیده سحر سرور سعادت سلامت شاد شادی شایسته شجاع شکوه ' +
  'شکوفه شیرین صادق صبا صدا صفا طلا عزیز عزیزی غزل فراز فرصت فرهنگ کمال گل لاله ماه محبت معصوم مهتاب مهر مهربان ' +
  'ناز نرگس نسیم نگاه نور نیاز نیک وفا هدیه هستی همت هنر یاری یاس یلدا';
const persianBesideNames =
  'آقا آقای از با بابا برادر پدر جان حاج حاجی خاله خانم خانه خواهر دایی در دکتر عمو عمه کار مادر مامان مهندس';

/** What stands between the parts of names, or beside them in an address book. */
export const wordsBesideNames: ReadonlySet<string> = new Set(
  `${englishBesideNames} ${persianBesideNames}`.split(' '),
);

/** Parts of names that most people write for what else they mean. In the form of `foldText`. */
export const everydayNames: ReadonlySet<string> = new Set([
  ...`${english} ${persian}`.split(' '),
  ...wordsBesideNames,
]);
