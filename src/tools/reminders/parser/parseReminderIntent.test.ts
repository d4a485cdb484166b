/*
 * Pins down what parseReminderIntent makes of Persian and English texts. Most checks are tables of
 * texts that go through read, which turns the returned intent into a short local date and time, or
 * null, so that a row holds just a text and its outcome. They share one fixed moment and zone, and
 * the expected dates are counted from these, so changing either shifts them. The tests after the
 * tables look at the returned object, at clock changes, at unusable input and at loading the
 * parser where group names may not repeat.
 */
import { expect, test } from 'vitest';
import { openOtherTab } from '@/testing/otherTab';
import { parseReminderIntent, type ReminderOptions } from './parseReminderIntent';

/** A Wednesday, 4 Tir 1404, at ten in the morning; Iran has had no summer time since 2022. */
const now = new Date('2025-06-25T06:30:00Z');
/**
 * With both options given, neither the system clock nor the zone of the machine has a say in the
 * outcome.
 */
const tehran = { now, timezone: 'Asia/Tehran' };

/** As people read it: local date and time, and a question mark where they have to confirm it. */
function read(text: string, options: ReminderOptions = tehran): string | null {
  const intent = parseReminderIntent(text, options);
  // Null passes through as it is. It stands for a text that asks for nothing as well as for one
  // without a usable time, so a row cannot tell these apart.
  if (intent === null) return null;
  // Swedish notation gives "2025-06-26 17:00", with the year first and 24 hours. The instant is in
  // UTC and has to be shown in the zone of the intent: 13:30Z is 17:00 in Tehran.
  const local = new Date(intent.dueAt).toLocaleString('sv-SE', {
    timeZone: intent.timezone,
    dateStyle: 'short',
    timeStyle: 'short',
  });
  // The mark is part of the compared string, so a row also fails when the time is right but the
  // need to confirm it is not. Title and confidence do not show here.
  return `${local}${intent.needsTimeConfirmation ? '?' : ''}`;
}

// Without an hour or a part of the day, a named day gets 09:00 and a question mark. "Call mom at
// 5" names no day: 05:00 is over at ten, so it moves to tomorrow. "Today at 8am" is tied to its
// day and has its half, so it cannot move and gives null. At night, 12 and 1 to 4 count on from
// midnight: for «فردا ساعت ۱۲ شب» readClock gets 1440 + 0 minutes, which is 00:00 one day after
// the named one, and such a time is always to be confirmed.
test.for([
  // The day.
  ['remind me tomorrow', '2025-06-26 09:00?'],
  ['Remind me on Thursday at 9', '2025-06-26 09:00?'],
  ['پنج‌شنبه ساعت ۹ صبح یادم بنداز', '2025-06-26 09:00'],
  ['پس‌فردا جلسه داریم', '2025-06-27 09:00?'],
  ['پسفردا جلسه داریم', '2025-06-27 09:00?'],
  ['meeting monday or sunday', '2025-06-29 09:00?'],
  ['هفته دیگه شنبه جلسه', '2025-06-28 09:00?'],
  ['meeting next week saturday', '2025-07-05 09:00?'],
  ['هفته دیگه دوشنبه جلسه', '2025-06-30 09:00?'],
  ['meeting next week monday', '2025-06-30 09:00?'],
  ['call next wednesday', '2025-07-02 09:00?'],
  ['send the report wednesday', null],
  ['send the report today at 8am', null],
  // Dates.
  ['۱۵ مهر جلسه', '2025-10-07 09:00?'],
  ['۱۵ خرداد جلسه', '2026-06-05 09:00?'],
  ['۱۵ مهر ۱۴۰۵ جلسه', '2026-10-07 09:00?'],
  ['۱۵ مهرماه جلسه', '2025-10-07 09:00?'],
  ['۱۵ مهر سال آینده جلسه', '2026-10-07 09:00?'],
  ['۳۱ مهر جلسه', null],
  ['1404/07/15 meeting', '2025-10-07 09:00?'],
  ['1404/07/15 شب جلسه', '2025-10-07 21:00'],
  ['meeting 2025-07-02 at 14:30', '2025-07-02 14:30'],
  ['2026-02-30 meeting', null],
  ['پانزدهم مهر ساعت ۳ عصر جلسه', '2025-10-07 15:00'],
  // A day by its number: of the month and calendar that people would take.
  ['dentist on the 15th at 3pm', '2025-07-15 15:00?'],
  ['dentist at 3pm on the 28th', '2025-06-28 15:00?'],
  ['dentist on Saturday the 28th at 3pm', '2025-06-28 15:00'],
  ['۱۵ام ساعت ۳ عصر دکتر دارم', '2025-07-06 15:00?'],
  ['تا بیست و سوم باید قسط رو پرداخت کنم', '2025-07-14 09:00?'],
  ['سیم کارت بخر، ساعت ۳ عصر', '2025-06-25 15:00'],
  ['Call me at 8 this evening', '2025-06-25 20:00'],
  ['dinner at 10 this Friday', '2025-06-27 10:00?'],
  ['وقت دکترم ۹ تیره ساعت ۵ عصر', '2025-06-30 17:00'],
  ['جلسه ۱۵امه ساعت ۵ عصر', '2025-07-06 17:00?'],
  ['Our train on the 28th leaves at 7:52 am, set an alarm', '2025-06-28 07:52?'],
  ['class on Mondays at 6 pm', '2025-06-30 18:00'],
  // From now.
  ['remind me in 1.5 hours', '2025-06-25 11:30'],
  ['یک ربع دیگه زنگ بزن', '2025-06-25 10:15'],
  ['نیم ساعت دیگه زنگ بزن', '2025-06-25 10:30'],
  ['یک ساعت و نیم دیگه زنگ بزن', '2025-06-25 11:30'],
  ['call me half an hour later', '2025-06-25 10:30'],
  ['بیست و پنج دقیقه دیگه زنگ بزن', '2025-06-25 10:25'],
  ['۱٫۵ ساعت دیگه زنگ بزن', '2025-06-25 11:30'],
  ['سه روز دیگه زنگ بزن', '2025-06-28 09:00?'],
  ['یک ماه دیگه زنگ بزن', '2025-07-26 09:00?'],
  ['call me next month', '2025-07-25 09:00?'],
  ['in 1.5 days call', null],
  ['call me in 10001 days', null],
  ['دو روز بعد از جلسه زنگ بزن', null],
  ['meeting tomorrow at 2 pm for 15 minutes', '2025-06-26 14:00'],
  // The time.
  ['call mom at 5', '2025-06-26 05:00?'],
  ['call mom at 5 pm', '2025-06-25 17:00'],
  ['call mom tomorrow at 5 p.m.', '2025-06-26 17:00'],
  ['call mom tomorrow at 5.', '2025-06-26 05:00?'],
  ['فردا ساعت ۵ عصر جلسه داریم', '2025-06-26 17:00'],
  ['ساعت ۵ و نیم جلسه', '2025-06-26 05:30?'],
  ['فردا ساعت هفت و بیست دقیقه جلسه', '2025-06-26 07:20?'],
  ['call me tonight', '2025-06-25 21:00'],
  ['call me in the afternoon', '2025-06-25 17:00?'],
  ['فردا همین موقع زنگ بزن', '2025-06-26 10:00'],
  ['call me tomorrow at 25:00', null],
  ['i am at the meeting', null],
  ['meet the doctor at airport', null],
  ['meeting at a cafe', null],
  // The night begins on the named day and goes on after midnight.
  ['فردا ساعت ۱۲ شب زنگ بزن', '2025-06-27 00:00?'],
  ['call me tomorrow night at 2', '2025-06-27 02:00?'],
  ['call me tonight at 1 am', '2025-06-26 01:00?'],
  ['call me tonight at 11', '2025-06-25 23:00'],
  ['call me tomorrow at 12 pm', '2025-06-26 12:00'],
] as const)('“%s” is due %s', ([text, due]) => {
  // Rows with null include days that no calendar has, such as 31 Mehr and 30 February; they must
  // not roll over into the next month.
  expect(read(text)).toBe(due);
});

// Minutes before an hour are negative: a quarter to 5 with «عصر» is 17 * 60 - 15 = 1005 minutes,
// so 16:45. "Today at 3" is over at ten and names no half of the day, so 12 hours are added, and
// the mark stays. Greetings become a comma before parts of the day are sought; otherwise "Evening!
// Call me tomorrow" would be due at 19:00 instead of 09:00. "430 pm" is respelled as "4:30 pm"
// first.
test.for([
  // The word beside the hour decides; one elsewhere is only a guess, and a greeting says nothing.
  ['فردا ساعت ۱۰ صبح زنگ بزن، شب مهمون داریم', '2025-06-26 10:00'],
  ['ساعت ۵ میام دنبالت عصر بریم خرید', '2025-06-25 17:00?'],
  ['Lunch tomorrow at 11:30, back by noon', '2025-06-26 11:30?'],
  ['Good evening everyone, the meeting is tomorrow at 9', '2025-06-26 09:00?'],
  ['Good morning! Call me at 5', '2025-06-26 05:00?'],
  ['عصر بخیر، فردا جلسه داریم', '2025-06-26 09:00?'],
  ['فردا به شبنم زنگ بزن', '2025-06-26 09:00?'],
  ['فردا ساعت ۱۱ ظهر جلسه داریم', '2025-06-26 11:00'],
  ['دوشنبه ظهر ناهار با علی قرار دارم', '2025-06-30 12:00'],
  ['Evening! Call me tomorrow', '2025-06-26 09:00?'],
  ['Evening Sara, please call me tomorrow', '2025-06-26 09:00?'],
  ['شب خوبی داشته باشی، فردا زنگ می‌زنم', '2025-06-26 09:00?'],
  // The half of the day that is left.
  ['Call me today at 3', '2025-06-25 15:00?'],
  ['امروز ساعت ۳ زنگ بزن', '2025-06-25 15:00?'],
  // Hours that are not whole.
  ['call me at half seven pm', '2025-06-25 19:30?'],
  ['call me tomorrow at 9.30 am', '2025-06-26 09:30'],
  ['get the kids at 430 pm', '2025-06-25 16:30'],
  ['یه ربع به ۵ عصر زنگ بزن', '2025-06-25 16:45'],
  ['ده دقیقه به هشت زنگ بزن', '2025-06-26 07:50?'],
  ['ساعت یک ربع به شش عصر نوبت دندون دارم', '2025-06-25 17:45'],
  ['هشت و نیم شب زنگ بزن', '2025-06-25 20:30'],
  ['call me at half past 5 pm', '2025-06-25 17:30'],
  ['call me at quarter to 6 pm', '2025-06-25 17:45'],
  ['call me at quarter of 6 pm', '2025-06-25 17:45'],
  ['call me at quarter after 6 pm', '2025-06-25 18:15'],
  // Several hours: the first of a range, else a question.
  ['فردا ساعت ۸ صبح تا ۵ عصر کلاس دارم', '2025-06-26 08:00'],
  ['class tomorrow 2-4 pm', '2025-06-26 14:00?'],
  ['the meeting was moved from 10 am to 2 pm tomorrow', '2025-06-26 10:00?'],
  ["dinner tonight at 8 pm, I'll call you at 5 pm", '2025-06-25 20:00?'],
  ['take two pills at 8 am and at 8 pm, set an alarm', '2025-06-26 08:00?'],
  ['فردا از ظهر تا ۴ عصر کلاس دارم', '2025-06-26 16:00?'],
  ['call me between noon and 2 pm', '2025-06-25 14:00?'],
  // Hours without a word that says so, and what is none.
  ['Set an alarm for 7 tomorrow', '2025-06-26 07:00?'],
  ["let's have dinner tonight around 8", '2025-06-25 20:00?'],
  ['امشب هشت زنگ بزن', '2025-06-25 21:00?'],
  ['Book a dinner table for 6 tonight', '2025-06-25 18:00?'],
  ['هتل رو برای ۵ شب رزرو کن', '2025-06-25 17:00?'],
  ['یه صبح جمعه بریم کوه', '2025-06-27 01:00?'],
  ['هر ۸ ساعت یه بار قرص بخور', null],
  ['لطفاً به این شبا واریز کن: IR12 0170 0000 0001 2345 6789 01', null],
  ['قرصت رو ساعت ۱۰ شبا بخور', '2025-06-25 22:00'],
  ['فردا ساعت ۹ قبل از ظهر جلسه داریم', '2025-06-26 09:00'],
  ['remind me at ten past eight pm', '2025-06-25 20:10'],
  // A weekday is a word of its own, however it is typed.
  ['جلسه شنبه ساعت ۱۰', '2025-06-28 10:00?'],
  ['کلینیک شنبه وقت دارم', '2025-06-28 09:00?'],
  ['۵شنبه ساعت ۴ عصر کلاس داریم', '2025-06-26 16:00'],
  ['ساعت سه شنبه جلسه داریم', '2025-06-28 03:00?'],
  ['يكشنبه ساعت ٣ بعد از ظهر جلسه داريم', '2025-06-29 15:00'],
  // Weeks from now.
  ['هفتهٔ بعد جلسه داریم', '2025-07-02 09:00?'],
  ['هفتۀ بعد جلسه داریم', '2025-07-02 09:00?'],
  ['هفته‌ی بعد جلسه داریم', '2025-07-02 09:00?'],
  ['دو هفته دیگه شنبه جلسه داریم', '2025-07-05 09:00?'],
  ['آخر هفته بعد جلسه داریم', '2025-07-04 09:00?'],
  ['چهارشنبه بعد ساعت ۵ عصر جلسه', '2025-07-02 17:00'],
  // Typed in a hurry.
  ['ok call u tmrw at 3pm', '2025-06-26 15:00'],
  ['call me tommorow at 3pm', '2025-06-26 15:00'],
  ['ده دیقه دیگه زنگ بزن', '2025-06-25 10:10'],
  ['فردا ساعت شیش عصر زنگ بزن', '2025-06-26 18:00'],
  // Two days are named, or two may be meant.
  ["Call me tomorrow. I'm in the office today at 3 pm", '2025-06-26 15:00?'],
  ['meeting tomorrow (Thursday) at 4 pm', '2025-06-26 16:00'],
  ['Dinner next Friday at 7 pm', '2025-06-27 19:00?'],
  ['شنبه ۱۵ تیر ساعت ۵ عصر جلسه', '2025-07-06 17:00?'],
  ['هفته بعد ساعت ۵ عصر جلسه داریم', '2025-07-02 17:00?'],
  ['ساعت ۸ شب به وقت برلین زنگ بزن', '2025-06-25 20:00?'],
  ['Call me at 3pm London time', '2025-06-25 15:00?'],
  // The hour belongs to something else than the day.
  ['The shop closes at 6 pm. Call me tomorrow', '2025-06-26 18:00?'],
  ['من ساعت ۱۱ شب می‌خوابم، فردا زنگ بزن', '2025-06-26 23:00?'],
  ['Remind me at 6 pm to call Sam tomorrow', '2025-06-26 18:00?'],
  ['Exam in 2 weeks. Let us work on it on Sunday at 5 pm', '2025-07-13 17:00?'],
  ["I'm at home today. Call me at 5 pm", '2025-06-25 17:00'],
  ['Dinner on Friday, at home, 7 pm', '2025-06-27 19:00'],
  ['Meeting tomorrow with Dr. Karimi at 5 pm', '2025-06-26 17:00'],
  ['Call me tonight at 8 or tomorrow morning', '2025-06-26 20:00?'],
  ['I get up at 7 am, call me after 8', '2025-06-26 07:00?'],
  ["I've been on the phone since 9 am", null],
  ['ساعت ۵ آذر رو بیار مهد کودک، باید برم', '2025-06-26 05:00?'],
  // From now, in two units.
  ['یک ساعت و بیست دقیقه دیگه زنگ بزن', '2025-06-25 11:20'],
  ['call me in 1 hour and 20 minutes', '2025-06-25 11:20'],
  ['سه ربع دیگه زنگ بزن', '2025-06-25 10:45'],
  ['دو روز و سه ساعت دیگه پرواز دارم', '2025-06-27 13:00'],
  ['یکی دو ساعت دیگه زنگ میزنم', '2025-06-25 12:00?'],
  ['call me in an hour or two', '2025-06-25 11:00?'],
  ['remind me in 1h', '2025-06-25 11:00'],
  ['remind me in 1h30', '2025-06-25 11:30'],
  ['call me in 30m', '2025-06-25 10:30'],
  ['We have a call in 1 hour 30', '2025-06-25 11:30'],
  ['یه ربع ساعت دیگه زنگ بزن', '2025-06-25 10:15'],
  ['سه ربع ساعت دیگه زنگ بزن', '2025-06-25 10:45'],
  ['call me in an hour and twenty', '2025-06-25 11:20'],
  ['یک ساعت و بیست دیگه زنگ بزن', '2025-06-25 11:20'],
  ['call me in an hour and 20 people will come', '2025-06-25 11:00?'],
  ['call me in two and a half hours', '2025-06-25 12:30'],
  ['دو سه روز دیگه ساعت ۵ عصر زنگ میزنم', '2025-06-28 17:00?'],
  ['دو و نیم ساعت دیگه زنگ بزن', '2025-06-25 12:30'],
  ['برو خونه و نیم ساعت دیگه زنگ بزن', '2025-06-25 10:30'],
  ['call me in a few days at 5 pm', null],
  // Weeks from a day.
  ['the exam is a week on Tuesday at 5 pm', '2025-07-08 17:00'],
  ['meeting Tuesday week at 5 pm', '2025-07-08 17:00'],
  ['class twice a week on Tuesday at 5 pm', '2025-07-01 17:00'],
  ['dinner two Sundays from now at 7 pm', '2025-07-06 19:00?'],
  ['call me a Wednesday from now at 7 pm', '2025-07-02 19:00'],
  ['دو تا جمعه‌ی دیگه ساعت ۵ عصر مهمونی، باید خرید کنم', '2025-07-04 17:00?'],
  ['دو تا سه‌شنبه دیگه ساعت ۵ عصر جلسه', '2025-07-08 17:00'],
  ['دو شنبه دیگه ساعت ۵ عصر جلسه', '2025-06-30 17:00'],
  // Not from now.
  ['یک ساعت قبل از جلسه فردا ساعت ۵ عصر یادم بنداز', '2025-06-26 17:00?'],
  ['a week from tomorrow I see the doctor at 10 am', null],
  ['call me the day after tomorrow at 7 pm', '2025-06-27 19:00'],
  ['یه ربع قبل از ۶ عصر یادم بنداز', '2025-06-25 18:00?'],
  // Amounts of two parts, and minutes in words.
  ['یه ساعت و یه ربع دیگه زنگ بزن', '2025-06-25 11:15'],
  ['یک ساعت، بیست دقیقه دیگه زنگ بزن', '2025-06-25 11:20'],
  ['remind me in one hour and twenty minutes', '2025-06-25 11:20'],
  ['call me at 20 to 6 pm tomorrow', '2025-06-26 17:40'],
  ['call me at twenty past 5 pm tomorrow', '2025-06-26 17:20'],
  ['آخر این هفته ساعت ۱۱ صبح جلسه', '2025-06-27 11:00'],
  // How people ask, and what is over.
  ["Don't forget to buy milk tomorrow", '2025-06-26 09:00?'],
  ['یادت نره فردا شیر بخری', '2025-06-26 09:00?'],
  ['یادت باشه فردا شیر بخری', '2025-06-26 09:00?'],
  ['یادمون باشه فردا شیر بگیریم', '2025-06-26 09:00?'],
  ['دیشب ساعت ۹ جلسه بود', null],
  ['پارسال سه‌شنبه ساعت ۹ جلسه داشتیم', null],
  ['جلسه ساعت ۵ عصر بود، یادت باشه', '2025-06-25 17:00?'],
  ['خیلی خوب بود، فردا ساعت ۵ عصر زنگ می‌زنم', '2025-06-26 17:00'],
  ['دو روز پیش ساعت ۶ عصر پیام دادم', null],
  ['We had lunch at 1 pm', '2025-06-25 13:00?'],
  ['صبح ساعت ۸ رفتم دکتر', null],
  ['اگه وقت داشتی فردا ساعت ۵ عصر زنگ بزن', '2025-06-26 17:00'],
  ['The meeting last night at 9 pm was long', null],
  ["Tomorrow's meeting at 4 pm is cancelled", null],
] as const)('people write “%s” and mean %s', ([text, due]) => {
  // An hour is also read with just the words around it. "The shop closes at 6 pm" ends at its full
  // stop and lacks "tomorrow", so the day differs and a mark is added; the dot after "dr" ends no
  // sentence, so "tomorrow" stays with 5 pm there. Where speaksOfPast holds, an hour that is over
  // is not moved to the next day, and one still ahead needs confirming.
  expect(read(text)).toBe(due);
});

// These dates are written in ways the parser does not turn into a day, and it has to refuse them.
// If "20/6" were merely skipped, "meeting 20/6 at 3pm" would be due today at 15:00, a plausible
// but wrong reminder.
test.for([
  'اول بهمن ساعت ۹ صبح نوبت دکتر',
  'meeting June 20 at 3pm',
  'meeting on 20 June at 3pm',
  'call me in June at 9',
  'call mom Fri at 3pm',
  'next month on the 15th call me',
  '۲۰ ژوئن ساعت ۳ جلسه',
  'meeting 20/6 at 3pm',
  'meeting 20.06.2025 at 3pm',
  'birthday dinner sat 7pm',
  'call me this weekend at 5 pm',
  'اول ماه ساعت ۵ عصر جلسه داریم',
  'the following day at 5 pm we have a class',
  'همون روز ساعت ۵ عصر کلاس دارم',
  'remind me the night before the exam on friday',
  'جمعه‌ی بعد از این جمعه ساعت ۷ صبح بریم کوه',
])('a date that is not understood is no other day: “%s”', (text) => {
  // A text that asks for nothing gives null too, so a new row should clearly ask for something;
  // otherwise it passes without testing its date.
  expect(read(text)).toBe(null);
});

// The counterpart of the table above: ordinals, month names, short weekdays and fractions that are
// no dates here. A stricter refusal of dates has to keep these working.
test.for([
  'send the 2nd draft at 3pm',
  'call June at 3pm',
  'we sat in the sun, call at 3pm',
  'This may help: call at 3pm',
  'check the 24/7 support at 3pm',
  'طبقه ۲ جلسه ساعت ۳ عصر',
])('what only looks like a date is none: “%s”', (text) => {
  // One outcome fits all rows, as each says three in the afternoon and no day. At ten that hour is
  // still ahead, so it stays on today, and its half is named, so there is no mark.
  expect(read(text)).toBe('2025-06-25 15:00');
});

// Many rows come in pairs that differ by little, such as "Forget about" and "Don’t forget about",
// so loosening a pattern for one tends to break the other. Curly apostrophes appear on purpose:
// they are made straight before any pattern reads the text. The last row asks for something but
// has 16 + 4985 = 5001 characters, one above the limit, which is checked before the text is
// trimmed.
test.for([
  ['Can you send it tomorrow?', false],
  ['remind me to send it tomorrow?', true],
  ['فردا کی میای جلسه', false],
  ["I can't come tomorrow", false],
  ["Don't forget there's no class tomorrow at 5 pm", false],
  ['ساعت ۵ عصر زنگ نزن', false],
  ['I can’t come tomorrow, call me', false],
  ["I can't come today but call me tomorrow", true],
  ['Don’t let me forget the meeting tomorrow', true],
  ["yesterday's meeting notes at 11", false],
  ['جلسه فردا لغو شد', false],
  ['Class at 5 pm tomorrow is off', false],
  ['Tomorrow’s dinner’s off', false],
  ['The class tomorrow at 5 pm isn’t happening', false],
  ['No need to call me tomorrow at 5 pm', false],
  ['No need to worry, call me tomorrow', true],
  ['Forget about the meeting tomorrow at 5 pm', false],
  ['Don’t forget about the meeting tomorrow at 5 pm', true],
  ['کلاس فردا ساعت ۵ عصر تعطیله', false],
  ['قرار فردا ساعت ۵ به هم خورد', false],
  ['Tom is off tomorrow, call him at 5 pm', true],
  ['dinner is off the hook, call me tomorrow', true],
  ['فردا تعطیله، ساعت ۹ صبح بریم کوه', true],
  ['بلیت سفر تعطیلات رو فردا بخر', true],
  ['فردا هوا خوبه', false],
  ['فردا برات می‌فرستم', true],
  [`call me tomorrow${' '.repeat(4985)}`, false],
] as const)('“%s” asks for something: %s', ([text, asks]) => {
  // Only whether there is a result counts here; a wrong day or hour would go unnoticed in this
  // table.
  expect(read(text) !== null).toBe(asks);
});

test('the title is the text as it was written', () => {
  // The spaces around the text go, but the Persian digit stays, since only a normalized copy is
  // read for the time. Confidence is 0.96 because an hour is written; a text without one gets
  // 0.85, and a span from now 0.95. «عصر» beside the hour settles the half of the day, so nothing
  // is left to confirm.
  expect(parseReminderIntent('  فردا ساعت ۵ عصر جلسه  ', tehran)).toEqual({
    title: 'فردا ساعت ۵ عصر جلسه',
    dueAt: '2025-06-26T13:30:00.000Z',
    timezone: 'Asia/Tehran',
    confidence: 0.96,
    needsTimeConfirmation: false,
  });
});

test('the clocks of the zone count, also when they change', () => {
  // Noon in Berlin on the day before summer time begins there: the offset is one hour today and
  // two from the coming night on.
  const berlin = { now: new Date('2025-03-29T11:00:00Z'), timezone: 'Europe/Berlin' };
  // Results stay in UTC here, because a local time would read 18:00 on both days and hide a wrong
  // offset.
  const dueAt = (text: string) => parseReminderIntent(text, berlin)?.dueAt ?? null;
  expect(dueAt('call me today at 18:00')).toBe('2025-03-29T17:00:00.000Z');
  expect(dueAt('call me tomorrow at 18:00')).toBe('2025-03-30T16:00:00.000Z');
  // That night the clocks go from 02:00 straight to 03:00, so 2:30 never comes. Null is wanted
  // rather than a time nearby.
  expect(dueAt('call me tomorrow at 2:30 am')).toBe(null);
  // A span counts real hours, not clock time: 24 hours after 11:00Z is 11:00Z, though the clocks
  // in Berlin then show 13:00 instead of 12:00.
  expect(dueAt('call me in 24 hours')).toBe('2025-03-30T11:00:00.000Z');
});

test('a zone or a time that does not exist gives nothing', () => {
  // Intl throws a RangeError for a zone it does not know, and parseReminderIntent turns just that
  // kind of error into null; others are thrown on.
  expect(read('call me tomorrow', { now, timezone: 'Mars/Olympus' })).toBe(null);
  // An invalid date is turned away before any parsing, so the zone left out here is never looked
  // up.
  expect(read('call me tomorrow', { now: new Date(Number.NaN) })).toBe(null);
});

test('browsers that allow a name of a group only once can load it', async () => {
  const tab = openOtherTab();
  // The constructor is kept before it is replaced below. Building patterns through the replaced
  // one would lead back into readPattern without end.
  const { RegExp: Pattern } = tab.window;
  const readPattern = (_: unknown, [source, flags]: [string | RegExp, string?]) => {
    // Lookbehinds such as "(?<=" and "(?<!" are not taken for names, since a word character has to
    // follow the "<".
    const names = Array.from(String(source).matchAll(/\(\?<(\w+)>/g), ([, name]) => name);
    // A set holds each name once: "year", "month", "year" gives 2 against 3, so the pattern is
    // refused even if the names stand in separate alternatives, which newer engines allow.
    if (new Set(names).size < names.length) throw new Error('Duplicate capture group name');
    return new Pattern(source, flags);
  };
  // This has to happen before the parser is loaded, because its modules build patterns while they
  // load. Only patterns made with "new RegExp" pass through here; literals do not.
  Object.assign(tab.window, { RegExp: new Proxy(Pattern, { construct: readPattern }) });
  const path = '/src/tools/reminders/parser/parseReminderIntent.ts';
  const parser = await tab.load<{ parseReminderIntent: typeof parseReminderIntent }>(path);
  // Calling the parser as well reaches patterns that would be built only on use. Which day comes
  // out does not matter here.
  expect(parser.parseReminderIntent('call me next week', tehran)).not.toBe(null);
  tab.close();
});
