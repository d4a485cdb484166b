/*
 * Builds two short status texts by rules: a summary of unread messages and a line about the state
 * of the device. The summary counts the messages and quotes the latest urgent one, question and
 * request, or else the latest message with words. The device line comes from the first condition
 * that holds: low battery, playing media, then the hour of the day.
 */
import type {
  AmbientModule,
  DeviceContext,
  MessageExcerpt,
  SummaryModule,
} from '../../src/contract/ai.ts';
import { asksForSomething, isQuestion, isUrgent } from './language/signs.ts';
import { firstSentence, numeral, oneLine, sayIn, shorten } from './language/text.ts';

const LONGEST_SUMMARY = 220;
/** Stands for a message without words, such as `[voice message]`. */
const placeholder = /^\[[a-z ]+\]$/;

/** What is covered in the conversation stays so in its summary. */
const withoutMarks = (text: string) =>
  text.replace(/\|\|[\s\S]+?\|\|/g, '…').replace(/\*\*|~~|==|`/g, '');

/** The most pressing messages in their own words, after how many there are. */
export function summarizeUnread(
  excerpts: readonly MessageExcerpt[],
  persian: boolean,
): SummaryModule {
  // Excerpts that are blank after cleaning are dropped here, so they are not counted in the
  // heading either.
  const texts = excerpts.map(({ text }) => oneLine(withoutMarks(text))).filter(Boolean);
  if (texts.length === 0) return { has_summary: false, text: null, category: 'casual' };
  const say = sayIn(persian);
  const quoted = (text: string) => {
    const words = shorten(firstSentence(text), 90);
    // English words would take the marks of the Persian sentence to their own side.
    return persian ? `“\u2068${words}\u2069”` : `“${words}”`;
  };
  // The three searches shut each other out, so one text is not quoted under two labels. An urgent
  // question appears as urgent, and a request put as a question appears as asked.
  const urgent = texts.findLast(isUrgent);
  const question = texts.findLast((text) => text !== urgent && isQuestion(text));
  const request = texts.findLast(
    (text) => text !== urgent && !isQuestion(text) && asksForSomething(text),
  );
  const parts = [
    urgent && `${say('Urgent', 'فوری')}: ${quoted(urgent)}`,
    question && `${say('Asked', 'پرسش')}: ${quoted(question)}`,
    request && `${say('To do', 'خواسته')}: ${quoted(request)}`,
  ].filter(Boolean);
  // Placeholders count as messages but are not quoted: a single "[voice message]" gives just "1
  // new message."
  const latest = texts.findLast((text) => !placeholder.test(text));
  if (parts.length === 0 && latest !== undefined) {
    parts.push(`${say('Latest', 'تازه‌ترین')}: ${quoted(latest)}`);
  }
  const count = numeral(texts.length, persian);
  const heading = say(
    texts.length === 1 ? '1 new message.' : `${count} new messages.`,
    `${count} پیام تازه.`,
  );
  return {
    has_summary: true,
    text: shorten(`${heading} ${parts.join(' ')}`, LONGEST_SUMMARY),
    category: urgent ? 'urgent' : question || request ? 'normal' : 'casual',
  };
}

export function describeMoment(device: Partial<DeviceContext>, persian: boolean): AmbientModule {
  const say = sayIn(persian);
  const { batteryPercent, charging, mediaPlaying, localTime = '' } = device;
  // Expects a time such as " 14:05" at the end of localTime. Anything else gives NaN, which ends
  // in an empty status below.
  const hour = Number(/ (\d\d):\d\d$/.exec(localTime)?.[1] ?? NaN);
  // An unknown charging state counts as not charging. This check stands first, so a low battery
  // hides the media and the greeting.
  if (typeof batteryPercent === 'number' && batteryPercent <= 20 && charging !== true) {
    const level = numeral(batteryPercent, persian);
    return {
      status_text: say(`Battery at ${level}%: time to charge`, `باتری ${level}٪: وقت شارژ`),
    };
  }
  if (mediaPlaying === true)
    return { status_text: say('Something is playing', 'چیزی در حال پخش است') };
  if (Number.isNaN(hour)) return { status_text: '' };
  if (hour < 5) return { status_text: say('Up late', 'شب‌بیداری') };
  if (hour < 12) return { status_text: say('Good morning', 'صبح بخیر') };
  if (hour < 18) return { status_text: say('Good afternoon', 'روز بخیر') };
  return { status_text: say('Good evening', 'شب بخیر') };
}
