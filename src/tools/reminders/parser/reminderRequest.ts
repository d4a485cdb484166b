import { withAsciiDigits } from '@/lib/asciiDigits';
import { partOfDay } from './partsOfDay';
import { wholeWord } from './reminderWords';

/** "Good evening" and «شبتون بخیر» say nothing of an evening to come. */
const greeting =
  /(?<!\p{L})(?:(?:good|nice|great|lovely) (?:morning|afternoon|evening|night|day)|(?:صبح|ظهر|بعد ?از ?ظهر|عصر|غروب|شب|روز|وقت) ?(?:ت|تون|تان)?(?: (?:شما|همه|همگی|همتون|دوستان))? ?(?:ب ?خیر|به خیر|خوش))(?!\p{L})/gu;

export function normalizeRequest(text: string): string {
  return (
    withAsciiDigits(text.normalize('NFKC'))
      .replace(/(?<=\d)\u066b(?=\d)/g, '.')
      .replaceAll('\u064a', '\u06cc')
      .replaceAll('\u0643', '\u06a9')
      .replace(/[\u200c\u200d]/g, ' ')
      .replace(/[\u2018\u2019\u02bc]/g, "'")
      .replaceAll('دبگه', 'دیگه')
      .replaceAll('شمبه', 'شنبه')
      .replace(/پنچ(?= ?شنبه)/g, 'پنج')
      // «هفتهٔ بعد», «هفتۀ بعد» and «هفته‌ی بعد»
      .replaceAll('\u0654', '')
      .replaceAll('\u06c0', 'ه')
      .replace(/(?<=ه) +ی(?!\p{L})|(?<=هفته)ی(?!\p{L})/gu, '')
      .replace(/\s+/g, ' ')
      .toLowerCase()
      .replace(/(?<![\p{L}_])([ap])\. ?m\b\.?/gu, '$1m')
      // Between them, morning and noon have no hour of their own.
      .replace(/(?:قبل|پیش) از ظهر(?!\p{L})/gu, 'صبح')
      // The number of an account, unless it says when: «ساعت ۱۰ شبا».
      .replace(/(?<!\p{L}|\d ?)شبا(?!\p{L})/gu, 'iban')
      .replace(greeting, ',')
  );
}

const explicitRequest = wholeWord("remind me|set reminder|set an? reminder|don't let me forget");
const explicitPersianRequest = /یادآوری کن|یادم بنداز/;

const persianQuestion = /(?:^| )(?:آیا|ایا|چطور|چگونه|کی|چی|کجا|چند)(?=$|[ .,!،])/;
const question = wholeWord('why|what|when|where|how|who|will you|can you|could you|are you');
const cancellation =
  /لغو|کنسل|حذف|بیخیال|don't remind|cancel the reminder|nevermind|cancell?ed|called off/;
const past = new RegExp(
  String.raw`(?<!\p{L})(?:${[
    'دیروز|پریروز|دیشب|پریشب|yesterday|(?:minutes?|hours?|days?|weeks?|months?|years?) ago',
    'last (?:night|week|month|year|(?:sun|mon|tues|wednes|thurs|fri|satur)day)',
  ].join(
    '|',
  )})(?!\p{L})|(?:دقیقه|ساعت|روز|هفته|ماه|سال|شنبه|جمعه) ?(?:پیش|گذشته)(?! (?:از|رو))(?!\p{L})`,
  'u',
);
const comingDay =
  /(?<!\p{L})(?:فردا|پس فردا|امروز|امشب|tomorrow|today|tonight|next week|هفته بعد)(?!\p{L})/u;
const negation =
  /(?<!\p{L})نمی|ندارم|نداریم|نیست|نخواهم|can't|cannot|won't|will not|do not|don't(?! (?:let me )?forget)|\bnot\b/u;
const contrast = /ولی|اما|but|however/;

/** "I do", "we do": the end of a verb after "می", written apart or together. */
const ownVerb =
  /می ?(?:فرستم|فرستیم|آرم|ارم|اریم|آورم|آوریم|کنم|کنیم|دهم|دم|دیم|روم|رم|ریم|گیرم|گیریم|ام|ایم|آیم|آییم|نویسم|نویسیم|خرم|خریم|بینم|بینیم|زنم|زنیم|ذارم|ذاریم|سپارم|سپاریم)/;

const persianAction = new RegExp(
  [
    'ارسال|فرستادن|انجام|تماس|تحویل|بررسی|تسویه|پیگیری|هماهنگ|آماده|واریز|خرید|دیدار|ملاقات|صحبت',
    'حاضر|پیام|زنگ|جلسه|نوبت|دکتر|باید|یادآور|یادم|قرار|پرداخت|مهلت|گزارش|پیش ?نویس|کلاس|امتحان',
    'آزمون|آزمایش|ازمایش|چکاپ|پروژه|وظیفه|کار|ثبت|تنظیم|بذار|بگذار|رزرو|یادداشت|تمرین|ورزش|دارو',
    'قرص|بیمارستان|پرواز|بلیت|حرکت|دیدن|رفتن|برم|بریم|بیا|برس|تلفن|فراموش ?نکن|وقت|بنداز',
    'یاد(?:ت|تون|تان|مون|مان) ?(?:نره|نرود|باش)',
  ].join('|'),
);

const englishAction = wholeWord(
  [
    'i.ll|we.ll|i will|we will|send|submit|finish|finalize|deliver|meeting|appointment|remind|reminder|pay',
    'call|deadline|review|bring|todo|schedule|task|doctor|dentist|flight|class|exam|interview|lunch|dinner',
    'don.?t forget|follow ?up|work on|prepare|talk|phone|check|test|buy|get|set|remember|calendar|event',
  ].join('|'),
);

const asksToAct = (text: string) =>
  englishAction.test(text) || persianAction.test(text) || ownVerb.test(text);

const was = /(?<!\p{L})(?:was|were|took|finished|بود(?:م|ی|یم|ید|ن|ند)?)(?!\p{L})/u;

const endOfClause = /[.!,;،؛](?= |$)/;
const time = new RegExp(String.raw`\d|ساعت|${partOfDay}`, 'u');

/** Whether an hour of the text may belong to what is over: "it was at 5 pm", but not "it was fine, call me at 5 pm". */
export const speaksOfPast = (text: string) =>
  text
    .split(endOfClause)
    .some((clause) => (past.test(clause) || was.test(clause)) && time.test(clause));

/** Whether a text asks for something to be done, in place of asking, telling or taking it back. */
export function asksForAction(text: string): boolean {
  // Most texts end here, so this comes first.
  if (!asksToAct(text)) return false;
  const isExplicit = explicitRequest.test(text) || explicitPersianRequest.test(text);
  if (!isExplicit && (/[?؟]/.test(text) || question.test(text))) return false;
  if (persianQuestion.test(text) || cancellation.test(text)) return false;
  if (past.test(text) && !comingDay.test(text)) return false;
  return !negation.test(text) || contrast.test(text);
}
