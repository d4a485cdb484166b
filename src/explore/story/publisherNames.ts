export const unnamedPublisher = 'منبع خبری';

/**
 * How outlets are called in Persian, by what their names are made of. The first key that a longer name contains counts,
 * so the longer keys come before those that they contain.
 */
const publisherPersianNames: Readonly<Record<string, string>> = {
  'associated press': 'آسوشیتدپرس',
  'ap news': 'آسوشیتدپرس',
  ap: 'آسوشیتدپرس',
  reuters: 'رویترز',
  'agence france presse': 'خبرگزاری فرانسه',
  afp: 'خبرگزاری فرانسه',
  'bbc persian': 'بی‌بی‌سی فارسی',
  'bbc news': 'بی‌بی‌سی',
  bbc: 'بی‌بی‌سی',
  cnn: 'سی‌ان‌ان',
  cnbc: 'سی‌ان‌بی‌سی',
  'nbc news': 'ان‌بی‌سی نیوز',
  'abc news': 'ای‌بی‌سی نیوز',
  'cbs news': 'سی‌بی‌اس نیوز',
  npr: 'ان‌پی‌آر',
  'al jazeera': 'الجزیره',
  aljazeera: 'الجزیره',
  'deutsche welle': 'دویچه وله',
  dw: 'دویچه وله',
  'france 24': 'فرانس ۲۴',
  euronews: 'یورونیوز',
  'new york times': 'نیویورک تایمز',
  nyt: 'نیویورک تایمز',
  'washington post': 'واشنگتن پست',
  'wall street journal': 'وال استریت ژورنال',
  wsj: 'وال استریت ژورنال',
  'financial times': 'فایننشال تایمز',
  ft: 'فایننشال تایمز',
  'los angeles times': 'لس‌آنجلس تایمز',
  guardian: 'گاردین',
  economist: 'اکونومیست',
  'the times': 'تایمز',
  bloomberg: 'بلومبرگ',
  forbes: 'فوربز',
  fortune: 'فورچون',
  'business insider': 'بیزینس اینسایدر',
  politico: 'پولیتیکو',
  axios: 'آکسیوس',
  'le monde': 'لوموند',
  'der spiegel': 'اشپیگل',
  'the verge': 'ورج',
  techcrunch: 'تک‌کرانچ',
  'ars technica': 'آرس تکنیکا',
  wired: 'وایرد',
  engadget: 'انگجت',
  cnet: 'سی‌نت',
  'mit technology review': 'ام‌آی‌تی تکنالوژی ریویو',
  'national geographic': 'نشنال جئوگرافیک',
  'scientific american': 'ساینتیفیک امریکن',
  'new scientist': 'نیو ساینتیست',
  nature: 'نیچر',
  space: 'اسپیس',
  nasa: 'ناسا',
  coindesk: 'کوین‌دسک',
  cointelegraph: 'کوین‌تلگراف',
  variety: 'ورایتی',
  irna: 'ایرنا',
  isna: 'ایسنا',
  zoomit: 'زومیت',
  digiato: 'دیجیاتو',
  wire: unnamedPublisher,
};

/** An outlet as Persian readers know it. Latin names that are in no list would stand out of the text. */
export function localizePublisherName(name: string): string {
  const trimmed = name.trim();
  if (trimmed === '') return unnamedPublisher;
  if (!/[a-z]/i.test(trimmed)) return trimmed.slice(0, 48);
  const key = trimmed
    .toLowerCase()
    .replace(/[^a-z0-9\u0600-\u06ff]+/g, ' ')
    .trim();
  if (Object.hasOwn(publisherPersianNames, key)) return publisherPersianNames[key] as string;
  const part = Object.keys(publisherPersianNames).find(
    (known) => known.length >= 3 && key.includes(known),
  );
  return part === undefined ? unnamedPublisher : (publisherPersianNames[part] as string);
}
