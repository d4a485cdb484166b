/*
 * Holds the invented news of seven subjects as one constant list, with no logic of its own. Each
 * entry joins the interests that select it, a label and publisher in English and Persian, a site
 * name and five stories. A story carries its wording twice, under `en` and `fa`, as a pair of
 * title and Markdown text, and the type makes both languages compulsory. Position carries meaning:
 * by the rule stated on `SampleSubject`, the order within `stories` decides where a story appears,
 * so the list is not free to be sorted.
 */
import type { SampleSubject } from './sample.ts';

/**
 * With five stories to a subject, indexes 0 to 2 are for the feed and 3 and 4 are left for
 * research; in energy, the lift shaft and the shared pump are those two. Inserting a story at the
 * front therefore pushes the third one out of the feed. The three pictures, `wind`, `bridge` and
 * `dawn`, each belong to a first story. Interests are kept as separate spellings, such as `Tech`
 * and `tech`, and need not equal the label: `Finance` is shown as Economy. Each `site` is used
 * once. Within a text, `\n\n` parts Markdown blocks, so a heading needs it on both sides.
 */
export const worldSubjects: readonly SampleSubject[] = [
  {
    interests: ['energy'],
    label: { en: 'Energy', fa: 'انرژی' },
    publisher: { en: 'Coast & Current', fa: 'ساحل و جریان' },
    site: 'coast',
    stories: [
      {
        picture: 'wind',
        en: [
          'The island that keeps its wind in warm sand',
          'At night the turbines make more than the island can use. Now the surplus heats four thousand tonnes of sand, and in the morning the school, the bakery and ninety houses wake up to it.\n\n## Why sand\n\nIt is cheap, it does not wear out, and it stays hot for months.',
        ],
        fa: [
          'جزیره‌ای که باد را در شنِ گرم نگه می‌دارد',
          'توربین‌ها شب‌ها بیش از نیاز جزیره برق می‌سازند. حالا این برقِ اضافه چهار هزار تن شن را گرم می‌کند و صبح، مدرسه و نانوایی و نود خانه با همان گرما بیدار می‌شوند.\n\n## چرا شن\n\nارزان است، فرسوده نمی‌شود و ماه‌ها داغ می‌ماند.',
        ],
      },
      {
        en: [
          'A village that cools itself with vines',
          'Green walls on the sunny side lowered the demand of forty houses at noon. The grapes were not part of the plan.',
        ],
        fa: [
          'روستایی که با تاک خنک می‌شود',
          'دیوارهای سبزِ رو به آفتاب مصرف برق چهل خانه را در میانهٔ روز پایین آورد. انگورها جزو نقشه نبودند.',
        ],
      },
      {
        en: [
          'The old mill turns again, slowly on purpose',
          'Its new wheel makes little power, but it makes it all night, when the roofs make none. The fish pass beside it.',
        ],
        fa: [
          'آسیاب قدیمی دوباره می‌چرخد، عمداً آهسته',
          'چرخ تازه‌اش برق کمی می‌سازد، اما تمام شب می‌سازد، وقتی از بام‌ها چیزی نمی‌آید. ماهی‌ها از کنارش می‌گذرند.',
        ],
      },
      {
        en: [
          'A lift shaft that stores the afternoon',
          'When the sun is high, a weight goes up twenty floors. In the evening it comes down and lights the stairs.',
        ],
        fa: [
          'چاه آسانسوری که بعدازظهر را ذخیره می‌کند',
          'وقتی آفتاب بالاست، وزنه‌ای بیست طبقه بالا می‌رود. عصر پایین می‌آید و پله‌ها را روشن می‌کند.',
        ],
      },
      {
        en: [
          'One street, one pump, sixty warm kitchens',
          'The neighbours dug a single well for heat instead of sixty. The hardest part was agreeing where the bench goes.',
        ],
        fa: [
          'یک کوچه، یک پمپ، شصت آشپزخانهٔ گرم',
          'همسایه‌ها به‌جای شصت چاه، یک چاه برای گرما کندند. سخت‌ترین بخش، توافق بر سر جای نیمکت بود.',
        ],
      },
    ],
  },
  {
    interests: ['Tech', 'tech', 'Technology & AI', 'تکنولوژی و هوش مصنوعی'],
    label: { en: 'Technology', fa: 'فناوری' },
    publisher: { en: 'The Quiet Machine', fa: 'ماشین آرام' },
    site: 'machine',
    stories: [
      {
        en: [
          'The library that repairs its own computers',
          'Every Tuesday, children open a broken machine and close a working one. The waiting list is longer than that for novels.',
        ],
        fa: [
          'کتابخانه‌ای که رایانه‌هایش را خودش تعمیر می‌کند',
          'هر سه‌شنبه بچه‌ها دستگاهی خراب را باز می‌کنند و دستگاهی سالم را می‌بندند. صف انتظارش از صف رمان‌ها بلندتر است.',
        ],
      },
      {
        en: [
          'A phone made to be opened with a coin',
          'Six parts, one tool, no glue. Its makers sell more screens than phones, and call that a success.',
        ],
        fa: [
          'تلفنی که با یک سکه باز می‌شود',
          'شش قطعه، یک ابزار، بدون چسب. سازندگانش بیشتر از تلفن، صفحه‌نمایش می‌فروشند و اسمش را موفقیت می‌گذارند.',
        ],
      },
      {
        en: [
          'Why the lighthouse still runs software from 1988',
          'It does one thing, it has never stopped, and two people know how it works. The third is learning.',
        ],
        fa: [
          'چرا فانوس دریایی هنوز با نرم‌افزار سال ۱۹۸۸ کار می‌کند',
          'یک کار می‌کند، هرگز نایستاده است و دو نفر بلدند چطور کار می‌کند. نفر سوم دارد یاد می‌گیرد.',
        ],
      },
      {
        en: [
          'The network of a valley without a cable',
          'Eleven barns, eleven aerials. When snow covers one, the messages take the way round.',
        ],
        fa: [
          'شبکهٔ دره‌ای که کابل ندارد',
          'یازده انبار، یازده آنتن. وقتی برف یکی را می‌پوشاند، پیام‌ها راه دیگری پیدا می‌کنند.',
        ],
      },
      {
        en: [
          'A keyboard for people who think in drawings',
          'Its keys have no letters. Architects learned it in a day, accountants in a week.',
        ],
        fa: [
          'صفحه‌کلیدی برای کسانی که با طرح فکر می‌کنند',
          'روی کلیدهایش حرفی نیست. معمارها یک‌روزه یادش گرفتند و حسابدارها یک‌هفته‌ای.',
        ],
      },
    ],
  },
  {
    interests: ['AI'],
    label: { en: 'Artificial intelligence', fa: 'هوش مصنوعی' },
    publisher: { en: 'Small Models', fa: 'مدل‌های کوچک' },
    site: 'models',
    stories: [
      {
        en: [
          'The model that says “I do not know” most often',
          'Its answers are fewer, and its users ask it twice as much. Trust, it turns out, can be counted.',
        ],
        fa: [
          'مدلی که بیشتر از همه می‌گوید «نمی‌دانم»',
          'کمتر جواب می‌دهد و کاربرانش دو برابر از آن می‌پرسند. معلوم شد اعتماد را هم می‌شود شمرد.',
        ],
      },
      {
        en: [
          'Listening for bees with an old phone',
          'A hive that is about to leave hums differently. The phone hears it a day before the beekeeper does.',
        ],
        fa: [
          'گوش دادن به زنبورها با یک تلفن کهنه',
          'کندویی که می‌خواهد کوچ کند جور دیگری وزوز می‌کند. تلفن یک روز زودتر از زنبوردار می‌شنود.',
        ],
      },
      {
        en: [
          'A translator for three hundred speakers',
          'The youngest one is seventy. She corrects the machine every morning, and it has started to make her jokes.',
        ],
        fa: [
          'مترجمی برای سیصد گویشور',
          'جوان‌ترینشان هفتاد سال دارد. هر صبح غلط‌های ماشین را می‌گیرد و ماشین کم‌کم شوخی‌های او را تکرار می‌کند.',
        ],
      },
      {
        en: [
          'What a chess program learned from losing politely',
          'It was taught to keep games interesting, not to win them. Its pupils win more elsewhere.',
        ],
        fa: [
          'برنامهٔ شطرنج از باختِ مؤدبانه چه آموخت',
          'یادش دادند بازی را جذاب نگه دارد، نه اینکه ببرد. شاگردانش جای دیگر بیشتر می‌برند.',
        ],
      },
      {
        en: [
          'The archive that reads its own handwriting',
          'Four hundred years of weather notes, in nine hands. Only the ninth still gives the machine trouble.',
        ],
        fa: [
          'بایگانی‌ای که دست‌خط خودش را می‌خواند',
          'چهارصد سال یادداشت هوا به نُه دست‌خط. فقط نهمی هنوز ماشین را به دردسر می‌اندازد.',
        ],
      },
    ],
  },
  {
    interests: ['crypto', 'Crypto & finance', 'رمزارز و مالی'],
    label: { en: 'Crypto', fa: 'رمزارز' },
    publisher: { en: 'Plain Ledger', fa: 'دفتر روشن' },
    site: 'ledger',
    stories: [
      {
        en: [
          'A ledger that a whole town can check',
          'The market hall writes its stalls and fees into a public chain. Nobody trades it; that was the idea.',
        ],
        fa: [
          'دفتری که همهٔ شهر می‌تواند وارسی‌اش کند',
          'بازارچه غرفه‌ها و اجاره‌ها را در زنجیره‌ای عمومی می‌نویسد. کسی با آن معامله نمی‌کند؛ قرار همین بود.',
        ],
      },
      {
        en: [
          'Twelve words, three friends, one safe',
          'How a family splits its key so that no one can spend alone, and no one can lose it alone either.',
        ],
        fa: [
          'دوازده کلمه، سه دوست، یک گاوصندوق',
          'خانواده‌ای کلیدش را چنان تقسیم کرده که هیچ‌کس نه به‌تنهایی خرج کند و نه به‌تنهایی گمش کند.',
        ],
      },
      {
        en: [
          'The exchange that closes at lunch',
          'For one hour nobody can buy or sell. The service desk says that most regrets used to happen then.',
        ],
        fa: [
          'صرافی‌ای که وقت ناهار می‌بندد',
          'یک ساعت نه کسی می‌خرد و نه می‌فروشد. پشتیبانی می‌گوید بیشترِ پشیمانی‌ها همان ساعت پیش می‌آمد.',
        ],
      },
      {
        en: [
          'What a fee of one cent changes',
          'A choir sells single songs to listeners abroad. The bank transfer used to cost more than the song.',
        ],
        fa: [
          'کارمزدِ یک سنتی چه چیزی را عوض می‌کند',
          'گروه کری آهنگ‌هایش را تک‌تک به شنوندگان خارج می‌فروشد. پیش‌تر هزینهٔ حواله از خود آهنگ بیشتر بود.',
        ],
      },
      {
        en: [
          'A museum of coins that never existed',
          'Ninety failed currencies, each with the promise it was sold by. Entry is paid in cash.',
        ],
        fa: [
          'موزهٔ سکه‌هایی که هرگز وجود نداشتند',
          'نود ارز شکست‌خورده، هر کدام با وعده‌ای که با آن فروخته شد. بلیتش نقدی است.',
        ],
      },
    ],
  },
  {
    interests: ['Finance'],
    label: { en: 'Economy', fa: 'اقتصاد' },
    publisher: { en: 'Household Economics', fa: 'اقتصاد خانه' },
    site: 'household',
    stories: [
      {
        en: [
          'The shop that shows what things cost it',
          'Two prices on every label: what you pay, and what the shop paid. Sales went up, complaints went away.',
        ],
        fa: [
          'مغازه‌ای که قیمت خریدش را هم نشان می‌دهد',
          'روی هر برچسب دو قیمت است: آنچه شما می‌دهید و آنچه مغازه داده. فروش بالا رفت و گلایه‌ها تمام شد.',
        ],
      },
      {
        en: [
          'A street that saves together',
          'Every month thirty households put the same sum into one pot, and one of them takes it home. The order is drawn in spring.',
        ],
        fa: [
          'کوچه‌ای که با هم پس‌انداز می‌کند',
          'هر ماه سی خانواده مبلغی برابر روی هم می‌گذارند و یکی آن را به خانه می‌برد. نوبت‌ها را بهار قرعه می‌کشند.',
        ],
      },
      {
        en: [
          'Why the baker pays his flour in advance',
          'He buys the harvest before it is sown. In a bad year he loses with the farmer, and in a good one both bake.',
        ],
        fa: [
          'چرا نانوا پول آرد را پیش‌پیش می‌دهد',
          'محصول را پیش از کاشت می‌خرد. سالِ بد با کشاورز ضرر می‌کند و سالِ خوب هر دو نان دارند.',
        ],
      },
      {
        en: [
          'The four-day week of a very small bank',
          'It closes on Wednesdays. Customers noticed after seven months.',
        ],
        fa: [
          'هفتهٔ چهارروزهٔ یک بانک خیلی کوچک',
          'چهارشنبه‌ها تعطیل است. مشتری‌ها بعد از هفت ماه فهمیدند.',
        ],
      },
      {
        en: [
          'Counting what a repair is worth',
          'A town adds up the things that were not thrown away. Last year it was eleven lorries.',
        ],
        fa: [
          'شمردنِ ارزشِ یک تعمیر',
          'شهری چیزهایی را که دور ریخته نشد جمع می‌زند. پارسال یازده کامیون شد.',
        ],
      },
    ],
  },
  {
    interests: ['War'],
    label: { en: 'War and peace', fa: 'جنگ' },
    publisher: { en: 'The Long Table', fa: 'میز بلند' },
    site: 'table',
    stories: [
      {
        picture: 'bridge',
        en: [
          'The bridge that both banks rebuilt',
          'Each side laid half of the stones. They meet in the middle, four centimetres apart, and nobody wants that mended.',
        ],
        fa: [
          'پلی که هر دو کرانه از نو ساختند',
          'هر طرف نیمی از سنگ‌ها را چید. وسط پل چهار سانتی‌متر فاصله دارند و هیچ‌کس نمی‌خواهد درستش کنند.',
        ],
      },
      {
        en: [
          'How people listen to a ceasefire',
          'Observers sit on a roof with a notebook and write down every sound. On good nights the page stays white.',
        ],
        fa: [
          'آتش‌بس را چطور گوش می‌دهند',
          'ناظران با دفترچه‌ای روی بام می‌نشینند و هر صدا را می‌نویسند. شب‌های خوب، صفحه سفید می‌ماند.',
        ],
      },
      {
        en: [
          'A field that was given back to tulips',
          'It took nine years to clear it of mines. The first to walk across were the dogs that had searched it.',
        ],
        fa: [
          'زمینی که به لاله‌ها پس داده شد',
          'نُه سال طول کشید تا از مین پاک شود. نخستین کسانی که از آن گذشتند سگ‌هایی بودند که جست‌وجویش کرده بودند.',
        ],
      },
      {
        en: [
          'The school with two history books',
          'Pupils read both, then write the third one. Theirs has more questions.',
        ],
        fa: [
          'مدرسه‌ای با دو کتاب تاریخ',
          'دانش‌آموزان هر دو را می‌خوانند و بعد سومی را می‌نویسند. کتاب آن‌ها پرسش بیشتری دارد.',
        ],
      },
      {
        en: [
          'Letters that arrived forty years late',
          'A post office found a sack behind a wall. Half of the addresses still had somebody who could read them.',
        ],
        fa: [
          'نامه‌هایی که چهل سال دیر رسیدند',
          'در یک اداره پست، پشت دیوار کیسه‌ای پیدا شد. در نیمی از نشانی‌ها هنوز کسی بود که بخواندشان.',
        ],
      },
    ],
  },
  {
    interests: ['Space'],
    label: { en: 'Space', fa: 'نجوم' },
    publisher: { en: 'Night Window', fa: 'پنجرهٔ شب' },
    site: 'night',
    stories: [
      {
        picture: 'dawn',
        en: [
          'The town that switches off for the Milky Way',
          'Once a month the street lamps rest. Children who had never seen it thought it was a cloud.',
        ],
        fa: [
          'شهری که برای راه شیری خاموش می‌شود',
          'ماهی یک بار چراغ‌های خیابان استراحت می‌کنند. بچه‌هایی که هرگز ندیده بودندش گمان کردند ابر است.',
        ],
      },
      {
        en: [
          'A telescope made of two hundred back gardens',
          'Each sees a little, at its own hour. Together they watched an asteroid turn.',
        ],
        fa: [
          'تلسکوپی از دویست حیاط خانه',
          'هر کدام کمی می‌بیند، در ساعت خودش. با هم چرخیدن یک سیارک را تماشا کردند.',
        ],
      },
      {
        en: [
          'What the moon does to a garden clock',
          'Its full light is enough to read the time, if one subtracts forty-eight minutes a day.',
        ],
        fa: [
          'ماه با ساعت آفتابیِ باغچه چه می‌کند',
          'نور ماه کامل برای خواندن ساعت بس است، به شرطی که روزی چهل‌وهشت دقیقه کم کنید.',
        ],
      },
      {
        en: [
          'The quietest room for the faintest signal',
          'No phones, no ovens, not even a spark plug. Its one guard walks.',
        ],
        fa: [
          'ساکت‌ترین جا برای ضعیف‌ترین سیگنال',
          'نه تلفن، نه اجاق، نه حتی یک شمع خودرو. تنها نگهبانش پیاده می‌رود.',
        ],
      },
      {
        en: [
          'A meteorite with a return address',
          'The farmer wrote his own on it and lent it to the university. It comes back every harvest.',
        ],
        fa: [
          'شهاب‌سنگی با نشانیِ برگشت',
          'کشاورز نشانی خودش را روی آن نوشت و به دانشگاه امانت داد. هر فصل درو برمی‌گردد.',
        ],
      },
    ],
  },
];
