/*
 * Supplies sample stories about everyday subjects, each in English and Persian, as plain data.
 * posts.ts joins them to the world subjects and turns every story into one post per language. The
 * order is part of the data: it decides the ids and times of the posts and which of them are
 * visible from the start.
 */
import type { SampleSubject } from './sample.ts';

/**
 * Seven subjects with five stories each give 7 × 5 × 2 = 70 posts, 42 of them written at the
 * start. The first interest becomes the default topic, and a subject is also found by its other
 * interests and both labels. `site` becomes part of the ids and of a host such as
 * "kitchen.example.org", so it must be unique and fit a host name. `picture` names an SVG without
 * its ending. Add new stories at the end: one put in between renumbers those after it, and a
 * subject needs three for the feed tests.
 */
export const lifeSubjects: readonly SampleSubject[] = [
  {
    interests: ['food', 'Food', 'آشپزی'],
    label: { en: 'Food & cooking', fa: 'خوراکی و آشپزی' },
    publisher: { en: 'Kitchen Notes', fa: 'یادداشت‌های آشپزخانه' },
    site: 'kitchen',
    stories: [
      {
        picture: 'tea',
        en: [
          'Why the second glass of tea tastes better',
          'It is not the leaves. A kitchen chemist measured what happens in the pot during the first ten minutes.',
        ],
        fa: [
          'چرا چای دوم خوش‌طعم‌تر است',
          'کار برگ‌ها نیست. یک شیمی‌دانِ آشپزخانه اندازه گرفت که در ده دقیقهٔ نخست در قوری چه می‌گذرد.',
        ],
      },
      {
        en: [
          'The sourdough that moved house three times',
          'It is older than its baker. Each kitchen left something in it, and the last one left patience.',
        ],
        fa: [
          'خمیرترشی که سه بار اسباب‌کشی کرد',
          'از نانوایش پیرتر است. هر آشپزخانه چیزی در آن جا گذاشت و آخری صبر را.',
        ],
      },
      {
        en: [
          'A soup for whoever is late',
          'It is ready at six and better at nine:\n\n- onions, slowly\n- lentils, twice rinsed\n- lemon, only at the door',
        ],
        fa: [
          'سوپی برای کسی که دیر می‌رسد',
          'ساعت شش آماده است و ساعت نُه بهتر:\n\n- پیاز، آهسته\n- عدس، دو بار آبکشی\n- لیمو، فقط دمِ در',
        ],
      },
      {
        en: [
          'The market that rings a bell for ripe peaches',
          'They last one day. The bell can be heard in four streets, and the fifth has asked for one.',
        ],
        fa: [
          'بازاری که برای هلوی رسیده زنگ می‌زند',
          'یک روز بیشتر نمی‌مانند. صدای زنگ به چهار کوچه می‌رسد و کوچهٔ پنجم هم زنگ خواسته است.',
        ],
      },
      {
        en: [
          'Salt, and what it does before you taste it',
          'Sprinkled an hour early it is an ingredient. Sprinkled at the table it is a correction.',
        ],
        fa: [
          'نمک، پیش از آنکه بچشیدش',
          'اگر یک ساعت زودتر بپاشید، بخشی از غذاست. سرِ سفره فقط غلط‌گیری است.',
        ],
      },
    ],
  },
  {
    interests: ['design', 'Design'],
    label: { en: 'Design', fa: 'طراحی' },
    publisher: { en: 'Plain Signs', fa: 'نشانه‌های ساده' },
    site: 'signs',
    stories: [
      {
        picture: 'train',
        en: [
          'A timetable that people can read from a running train',
          'Bigger numbers, fewer lines, one colour for “now”. What the new boards leave out is the interesting part.',
        ],
        fa: [
          'جدولی که از قطارِ در حال حرکت هم خوانده می‌شود',
          'عددهای بزرگ‌تر، خط‌های کمتر، یک رنگ برای «اکنون». بخش جالبش چیزهایی است که تابلوهای تازه حذف کرده‌اند.',
        ],
      },
      {
        en: [
          'The chair that was redrawn by its users',
          'After ten years the designer measured where the paint had gone. The next one has wood there.',
        ],
        fa: [
          'صندلی‌ای که کاربرانش دوباره طراحی کردند',
          'طراح پس از ده سال اندازه گرفت که رنگ از کجا رفته است. در صندلی بعدی، آن‌جا چوب است.',
        ],
      },
      {
        en: [
          'One alphabet for two directions',
          'Its letters look at home in Persian and in English on the same line. The full stop took longest.',
        ],
        fa: [
          'یک قلم برای دو جهت',
          'حرف‌هایش در یک سطر هم در فارسی جا می‌افتند و هم در انگلیسی. نقطهٔ پایان بیشترین وقت را گرفت.',
        ],
      },
      {
        en: [
          'A door that nobody pulls by mistake',
          'No sign, no arrow: one side has a plate, the other a handle. The architect calls it her shortest text.',
        ],
        fa: [
          'دری که هیچ‌کس اشتباهی نمی‌کشد',
          'نه نوشته‌ای، نه پیکانی: یک طرف صفحه دارد و طرف دیگر دستگیره. معمار می‌گوید کوتاه‌ترین متن اوست.',
        ],
      },
      {
        en: [
          'The map that shows only benches',
          'Made for a grandfather, printed for a town. Now the town counts where benches are missing.',
        ],
        fa: [
          'نقشه‌ای که فقط نیمکت‌ها را نشان می‌دهد',
          'برای یک پدربزرگ کشیده شد و برای یک شهر چاپ شد. حالا شهر می‌شمارد کجا نیمکت کم دارد.',
        ],
      },
    ],
  },
  {
    interests: ['fitness', 'Fitness'],
    label: { en: 'Fitness', fa: 'تناسب اندام' },
    publisher: { en: 'Every Second Day', fa: 'یک روز در میان' },
    site: 'second-day',
    stories: [
      {
        picture: 'ridge',
        en: [
          'The club that only walks uphill',
          'Down they take the bus. Their knees, members say, voted for it.',
        ],
        fa: [
          'باشگاهی که فقط سربالایی می‌رود',
          'پایین را با اتوبوس برمی‌گردند. اعضا می‌گویند زانوهایشان رأی داده‌اند.',
        ],
      },
      {
        en: [
          'Seven minutes between two meetings',
          'A stair, a wall and a door frame are enough. The plan fits on a sticky note, and should stay there.',
        ],
        fa: [
          'هفت دقیقه میان دو جلسه',
          'یک پله، یک دیوار و یک چهارچوب در کافی است. برنامه‌اش روی یک برگهٔ یادداشت جا می‌شود و بهتر است همان‌جا بماند.',
        ],
      },
      {
        en: [
          'Swimming for people who do not like water',
          'The first three lessons take place beside the pool. Lesson four is a foot.',
        ],
        fa: [
          'شنا برای کسانی که آب را دوست ندارند',
          'سه جلسهٔ اول کنار استخر است. جلسهٔ چهارم یک پا است.',
        ],
      },
      {
        en: [
          'What a rest day does at night',
          'Runners who slept one hour more were slower on Monday and faster on Saturday.',
        ],
        fa: [
          'روز استراحت شب‌ها چه می‌کند',
          'دوندگانی که یک ساعت بیشتر خوابیدند دوشنبه کندتر بودند و شنبه تندتر.',
        ],
      },
      {
        en: [
          'The oldest beginner in the rowing club',
          'She is eighty-one and steers. Nobody has contradicted her yet.',
        ],
        fa: [
          'سالمندترین تازه‌کارِ باشگاه قایقرانی',
          'هشتادویک سال دارد و سکان را می‌گیرد. هنوز کسی با او مخالفت نکرده است.',
        ],
      },
    ],
  },
  {
    interests: ['Movies'],
    label: { en: 'Films', fa: 'سینما' },
    publisher: { en: 'Row Seven', fa: 'ردیف هفت' },
    site: 'row-seven',
    stories: [
      {
        en: [
          'The cinema that stops before the last scene',
          'Guests talk for ten minutes about how it should end. Then the lights go down again.',
        ],
        fa: [
          'سینمایی که پیش از صحنهٔ آخر می‌ایستد',
          'تماشاگران ده دقیقه دربارهٔ پایان فیلم حرف می‌زنند. بعد چراغ‌ها دوباره خاموش می‌شود.',
        ],
      },
      {
        en: [
          'A film made of one long breakfast',
          'Five people, two eggs, ninety minutes. Critics left hungry and in a good mood.',
        ],
        fa: [
          'فیلمی که یک صبحانهٔ بلند است',
          'پنج نفر، دو تخم‌مرغ، نود دقیقه. منتقدان گرسنه و خوش‌خلق بیرون آمدند.',
        ],
      },
      {
        en: [
          'Who makes the sound of snow',
          'Potato starch in a leather bag. The real thing sounds like nothing on a microphone.',
        ],
        fa: [
          'صدای برف را چه کسی می‌سازد',
          'نشاستهٔ سیب‌زمینی در کیسه‌ای چرمی. برفِ واقعی در میکروفن صدایی ندارد.',
        ],
      },
      {
        en: [
          'The village that played itself',
          'For one summer everybody had a role, also the priest’s goat. It is the only one with an agent now.',
        ],
        fa: [
          'روستایی که نقش خودش را بازی کرد',
          'یک تابستان همه نقشی داشتند، حتی بزِ کدخدا. حالا فقط او مدیر برنامه دارد.',
        ],
      },
      {
        en: [
          'Subtitles that wait for you',
          'They stay a little longer for slow readers, and nobody else notices. The trick is in the blinks.',
        ],
        fa: [
          'زیرنویسی که منتظرتان می‌ماند',
          'برای کسانی که آرام می‌خوانند کمی بیشتر می‌ماند و دیگران نمی‌فهمند. رازش در پلک زدن‌هاست.',
        ],
      },
    ],
  },
  {
    interests: ['Gaming'],
    label: { en: 'Games', fa: 'بازی ویدیویی' },
    publisher: { en: 'Save Point', fa: 'نقطهٔ ذخیره' },
    site: 'save-point',
    stories: [
      {
        en: [
          'A game that ends when you are tired',
          'It notices slower moves, lets the sun set and puts the sheep to bed. Sleep researchers sent flowers.',
        ],
        fa: [
          'بازی‌ای که وقتی خسته‌اید تمام می‌شود',
          'حرکت‌های کندتر را می‌فهمد، خورشید را پایین می‌برد و گوسفندها را می‌خواباند. پژوهشگران خواب برایش گل فرستادند.',
        ],
      },
      {
        en: [
          'The map that players drew in the margins',
          'For twenty years fans shared one on squared paper. The new edition has it on the inside of the box.',
        ],
        fa: [
          'نقشه‌ای که بازیکنان در حاشیه کشیدند',
          'طرفداران بیست سال نقشه‌ای را روی کاغذ شطرنجی دست‌به‌دست کردند. نسخهٔ تازه آن را داخل جعبه دارد.',
        ],
      },
      {
        en: [
          'Two controllers, one grandmother',
          'She plays the bird, because the bird cannot fall. She has found three secret rooms.',
        ],
        fa: [
          'دو دسته، یک مادربزرگ',
          'نقش پرنده با اوست، چون پرنده نمی‌افتد. تا حالا سه اتاق مخفی پیدا کرده است.',
        ],
      },
      {
        en: [
          'Why the hardest level has a bench',
          'A place to sit made more players finish. They did not sit; they liked that they could.',
        ],
        fa: [
          'چرا سخت‌ترین مرحله یک نیمکت دارد',
          'جایی برای نشستن باعث شد بازیکنان بیشتری تمامش کنند. ننشستند؛ خوششان آمد که می‌توانستند.',
        ],
      },
      {
        en: [
          'The arcade that repairs by ear',
          'Its owner hears a worn spring from across the room. The machines are tuned like pianos, on Mondays.',
        ],
        fa: [
          'سالن بازی‌ای که با گوش تعمیر می‌شود',
          'صاحبش صدای فنر فرسوده را از آن سرِ سالن می‌شنود. دستگاه‌ها را دوشنبه‌ها مثل پیانو کوک می‌کنند.',
        ],
      },
    ],
  },
  {
    interests: ['Music'],
    label: { en: 'Music', fa: 'موسیقی' },
    publisher: { en: 'Half Tone', fa: 'نیم‌پرده' },
    site: 'half-tone',
    stories: [
      {
        en: [
          'The choir that rehearses on a ferry',
          'Forty minutes there, forty back. The captain holds the low note at the pier.',
        ],
        fa: [
          'گروه کری که روی کشتی تمرین می‌کند',
          'چهل دقیقه رفت، چهل دقیقه برگشت. ناخدا کنار اسکله نُت بم را نگه می‌دارد.',
        ],
      },
      {
        en: [
          'A piano for the waiting room',
          'Nobody may play it well, says the sign. The queue has become shorter, or feels so.',
        ],
        fa: [
          'پیانویی برای اتاق انتظار',
          'روی تابلو نوشته: خوب زدن ممنوع. صف کوتاه‌تر شده است، یا این‌طور به نظر می‌رسد.',
        ],
      },
      {
        en: [
          'How a tar remembers its owner',
          'The skin dries to the hand that warms it. Makers can tell left-handed players from the sound.',
        ],
        fa: [
          'تار چطور صاحبش را به یاد می‌آورد',
          'پوستش با دستی که گرمش می‌کند شکل می‌گیرد. سازندگان نوازندهٔ چپ‌دست را از صدا می‌شناسند.',
        ],
      },
      {
        en: [
          'The orchestra without a second hand',
          'They start when the street is quiet. Last night that was at 20:14.',
        ],
        fa: ['ارکستری که ساعت ندارد', 'وقتی خیابان ساکت شد شروع می‌کنند. دیشب ساعت ۲۰:۱۴ بود.'],
      },
      {
        en: [
          'Songs that shepherds send across a valley',
          'Three notes mean bread, four mean rain. A student wrote down sixty and was corrected on two.',
        ],
        fa: [
          'آوازهایی که چوپان‌ها از این سوی دره به آن سو می‌فرستند',
          'سه نُت یعنی نان، چهار نُت یعنی باران. دانشجویی شصت‌تا را نوشت و دو غلطش را گرفتند.',
        ],
      },
    ],
  },
  {
    interests: ['Travel'],
    label: { en: 'Travel', fa: 'سفر' },
    publisher: { en: 'Slow Lines', fa: 'خط‌های آهسته' },
    site: 'slow-lines',
    stories: [
      {
        picture: 'lake',
        en: [
          'The lake that has no road',
          'One walks for four hours, or one has a cousin with a boat. Most people find the cousin on the way back.',
        ],
        fa: [
          'دریاچه‌ای که جاده ندارد',
          'یا چهار ساعت پیاده می‌روید، یا پسرعمویی دارید که قایق دارد. بیشترِ مردم پسرعمو را در راه برگشت پیدا می‌کنند.',
        ],
      },
      {
        picture: 'road',
        en: [
          'A bus that waits for the view',
          'At kilometre 61 the driver switches off the engine. It is in the timetable: “view, 3 min”.',
        ],
        fa: [
          'اتوبوسی که برای منظره می‌ایستد',
          'راننده در کیلومتر ۶۱ موتور را خاموش می‌کند. در برنامه هم آمده است: «منظره، ۳ دقیقه».',
        ],
      },
      {
        en: [
          'Packing for rain that does not come',
          'A hiker weighed what she never used. It was the weight of a tent.',
        ],
        fa: [
          'بستن بار برای بارانی که نمی‌آید',
          'کوهنوردی چیزهایی را که هرگز لازمش نشد وزن کرد. هم‌وزن یک چادر بود.',
        ],
      },
      {
        en: [
          'The hotel with one room and two keys',
          'The second one is for the neighbour, who brings the bread. Guests have tried to book her.',
        ],
        fa: [
          'هتلی با یک اتاق و دو کلید',
          'کلید دوم دستِ همسایه است که نان می‌آورد. مهمان‌ها خواسته‌اند خودِ او را رزرو کنند.',
        ],
      },
      {
        en: [
          'Crossing a border by library',
          'Its shelves stand in one country and its chairs in another. Returning a book late is an international matter.',
        ],
        fa: [
          'گذشتن از مرز از راه کتابخانه',
          'قفسه‌هایش در یک کشور است و صندلی‌هایش در کشوری دیگر. دیر پس دادنِ کتاب موضوعی بین‌المللی است.',
        ],
      },
    ],
  },
];
