import { withAsciiDigits } from '@/lib/asciiDigits';

/** People type as they speak, and keyboards have two letters where there is one. */
const spellings: readonly (readonly [RegExp, string])[] = [
  [/(?<=\d)\u066b(?=\d)/g, '.'],
  [/\u064a/g, '\u06cc'],
  [/\u0643/g, '\u06a9'],
  [/[\u200c\u200d]/g, ' '],
  [/[\u2018\u2019\u02bc]/g, "'"],
  [/دبگه/g, 'دیگه'],
  [/شمبه/g, 'شنبه'],
  [/پنچ(?= ?شنبه)/g, 'پنج'],
  [/(?<!\p{L})شیش(?!\p{L})/gu, 'شش'],
  [/(?<!\p{L})(?:دقه|دیقه|دقیقهٔ)(?!\p{L})/gu, 'دقیقه'],
  [/(?<!\p{L})صب(?!\p{L})/gu, 'صبح'],
  // «هفتهٔ بعد», «هفتۀ بعد» and «هفته‌ی بعد»
  [/\u0654/g, ''],
  [/\u06c0/g, 'ه'],
  [/(?<=ه) +ی(?!\p{L})|(?<=هفته)ی(?!\p{L})/gu, ''],
  [/\s+/g, ' '],
  [/\b(?:t[ou]m+[oa]r+[ow]{1,3}|tmm?o?r?r?w|tmr|2m(?:or+ow?|rw))\b/g, 'tomorrow'],
  [/\b(?:2day|tdy)\b/g, 'today'],
  [/\b(?:tonite|2nite|2night)\b/g, 'tonight'],
  [/\bmon(?:ady|dya)\b/g, 'monday'],
  [/\bt(?:ues|eus|usd?)day\b/g, 'tuesday'],
  [/\bwe(?:dn?s|dens|nds|nes|ns|dness)day\b/g, 'wednesday'],
  [/\bthu(?:r|rds|res|srs|s)day\b/g, 'thursday'],
  [/\bsat(?:e?r|u)day\b/g, 'saturday'],
  [/(?<![\p{L}_])([ap])\. ?m\b\.?/gu, '$1m'],
  [/(?<![\d.:])(\d{1,2})([0-5]\d)(?= ?[ap]m\b)/g, '$1:$2'],
  // "In 1h", "in 30m", "in 1h30".
  [/\b(in \d{1,2}) ?h ?(\d{1,2})(?: ?m(?:in)?)?\b/g, '$1 hours and $2 minutes'],
  [/\b(in \d{1,3}(?:\.\d)?) ?h\b/g, '$1 hours'],
  [/\b(in \d{1,3}) ?m\b/g, '$1 minutes'],
  [/\b(in \d{1,2} (?:hours?|hrs?)) ([1-5]?\d)(?=$|[.,!;])/g, '$1 and $2 minutes'],
  // "9.30 am" and «ساعت ۹.۳۰» are no fractions.
  [/(?<![\d.])(\d{1,2})\.([0-5]\d)(?= ?(?:[ap]m\b|صبح|ظهر|بعد ?از ?ظهر|عصر|غروب|شب))/g, '$1:$2'],
  [/(?<=ساعت )(\d{1,2})\.([0-5]\d)(?![\d.])/g, '$1:$2'],
  // Between them, morning and noon have no hour of their own.
  [/(?:قبل|پیش) از ظهر(?!\p{L})/gu, 'صبح'],
  // The number of an account, unless it says when: «ساعت ۱۰ شبا».
  [/(?<!\p{L}|\d ?)شبا(?!\p{L})/gu, 'iban'],
];

const persianPart = '(?:صبح|ظهر|بعد ?از ?ظهر|عصر|غروب|شب|روز|وقت)';

/** "Good evening", "Evening all!" and «شبتون بخیر» say nothing of an evening to come. */
const greetings = new RegExp(
  [
    String.raw`\b(?:good|nice|great|lovely|your) (?:morning|afternoon|evening|night|day)\b`,
    String.raw`(?:^|[.!] )(?:(?:hi|hey|hello),? )?(?:morning|afternoon|evening|night)(?: night)?(?=(?: \p{L}+){0,2} ?(?:$|[^\p{L}\p{N} ']))`,
    String.raw`(?<!\p{L})${persianPart}(?: ?(?:ت|تون|تان))?(?:(?: \p{L}+){0,2} ?(?:ب|به) ?خیر| ?(?:خوش|عالی))(?!\p{L})`,
    String.raw`(?<!\p{L})${persianPart} (?:خوب|خوش|آروم|آرام|عالی)ی? (?:داشته|براتون|برات)(?!\p{L})`,
  ].join('|'),
  'gu',
);

/** The form of a text that all patterns of the parser read. */
export function normalizeRequest(text: string): string {
  const typed = withAsciiDigits(text.normalize('NFKC')).toLowerCase();
  const spelled = spellings.reduce((read, [written, meant]) => read.replace(written, meant), typed);
  return spelled.replace(greetings, ',');
}
