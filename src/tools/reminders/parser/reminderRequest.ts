import { partOfDay } from './partsOfDay';
import { wholeWord } from './reminderWords';

const explicitRequest = wholeWord("remind me|set reminder|set an? reminder|don't let me forget");
const explicitPersianRequest = /یادآوری کن|یادم بنداز/;

const persianQuestion = /(?:^| )(?:آیا|ایا|چطور|چگونه|کی|چی|کجا|چند)(?=$|[ .,!،])/;
const question = wholeWord('why|what|when|where|how|who|will you|can you|could you|are you');
const cancellation =
  /لغو|کنسل|حذف|بیخیال|منتفی|don't remind|cancel the reminder|nevermind|cancell?ed|called off|\bno need to (?:call|come|bring|buy|get|pay|send|book|prepare|remind)\b|(?:^|[.!,] )forget (?:about|it)\b/;
/** "Class at 5 pm is off", «کلاس فردا تعطیله»: said of a person, or of no event, it cancels nothing. */
const eventIsOff = new RegExp(
  [
    String.raw`\b(?:class|exam|lunch|dinner|meeting|appointment|interview|flight|call|event|party|trip)\b[^.,;!]*(?: is|'s| are) off(?!\p{L}| (?:the|to|by)\b)`,
    String.raw`(?:کلاس|جلسه|امتحان|آزمون|قرار(?!ه)|پرواز|تمرین|مهمونی|سفر)[^.,،؛!]* (?:تعطیله?(?!\p{L})|(?:به ?هم|بهم) خورد)`,
  ].join('|'),
  'u',
);
const past = new RegExp(
  String.raw`(?<!\p{L})(?:${[
    'دیروز|پریروز|دیشب|پریشب|پارسال|yesterday|(?:minutes?|hours?|days?|weeks?|months?|years?) ago',
    'last (?:night|week|month|year|(?:sun|mon|tues|wednes|thurs|fri|satur)day)',
  ].join(
    '|',
  )})(?!\p{L})|(?:دقیقه|ساعت|روز|هفته|ماه|سال|شنبه|جمعه) ?(?:پیش|گذشته)(?! (?:از|رو))(?!\p{L})`,
  'u',
);
const comingDay =
  /(?<!\p{L})(?:فردا|پس فردا|امروز|امشب|tomorrow|today|tonight|next week|هفته بعد)(?!\p{L})/u;
const negation =
  /(?<!\p{L})(?:نمی|(?:نزن|نیا|نیار|نرو|نخر|نفرست)(?:ید|ین)?(?!\p{L}))|ندارم|نداریم|نیست|نخواهم|can't|cannot|won't|isn't|aren't|will not|do not|don't(?! (?:let me )?forget)|\bnot\b|\bno (?:class|exam|lunch|dinner|meeting)\b/u;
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

const was = new RegExp(
  String.raw`(?<!\p{L})(?:${[
    'was|were|been|took|finished|had|went|called|sent|paid|came|met|saw|arrived',
    '(?:بود|داشت|رفت|زد)(?:م|ی|یم|ید|ن|ند)?',
    '(?:کرد|داد|دید|خرید|خورد|رسید|فرستاد|آورد|آمد|اومد|گرفت|نوشت)(?:م|ی|یم|ند)',
    '(?:تموم|تمام) شد',
  ].join('|')})(?!\p{L})`,
  'u',
);
const tomorrow = /فردا|tomorrow/;

const endOfClause = /[.!,;،؛](?= |$)/;
const time = new RegExp(String.raw`\d|ساعت|${partOfDay}`, 'u');

/** Whether an hour of the text may belong to what is over: "it was at 5 pm", but not "it was fine, call me at 5 pm". */
export const speaksOfPast = (text: string) =>
  text
    .split(endOfClause)
    .some(
      (clause) =>
        (past.test(clause) || (was.test(clause) && !tomorrow.test(clause))) && time.test(clause),
    );

/** Whether a text asks for something to be done, in place of asking, telling or taking it back. */
export function asksForAction(text: string): boolean {
  // Most texts end here, so this comes first.
  if (!asksToAct(text)) return false;
  const isExplicit = explicitRequest.test(text) || explicitPersianRequest.test(text);
  if (!isExplicit && (/[?؟]/.test(text) || question.test(text))) return false;
  if ([persianQuestion, cancellation, eventIsOff].some((pattern) => pattern.test(text)))
    return false;
  if (past.test(text) && !comingDay.test(text)) return false;
  return !negation.test(text) || contrast.test(text);
}
