/*
 * Answers a prompt by quoting the sentences and pages that share keywords with its first line. If
 * none does, it repeats the question or sums up the line, and adds a due day when the line is a
 * request with a moment in it.
 */
import { findMoment } from './language/moments.ts';
import { asksForSomething, isQuestion } from './language/signs.ts';
import {
  countHits,
  firstSentence,
  isPersian,
  keywordsOf,
  sayIn,
  sentencesOf,
  shorten,
} from './language/text.ts';
import type { PublicPage } from './publicPages.ts';

const MOST_QUOTES = 4;

/** The first line of the prompt is what is asked, the rest and the pages are what may answer it. */
export function answerPrompt(prompt: string, pages: readonly PublicPage[], now: number): string {
  // Trimming first keeps blank lines at the start from being taken for the question.
  const [asked = '', ...rest] = prompt.trim().split('\n');
  const say = sayIn(isPersian(asked || prompt));
  // The prompt's own sentences stand before the pages, so the limit on quotes drops pages first.
  const material = [
    ...sentencesOf(rest.join('\n').replace(/^Sources: ?/, '')),
    ...pages.map(({ title, snippet }) => `${title}: ${snippet}`),
  ];
  const keywords = keywordsOf(asked);
  const found = material.filter((sentence) => countHits(sentence, keywords) > 0);
  if (found.length > 0) {
    const heading = say('What I found:', 'آنچه یافتم:');
    const quotes = found.slice(0, MOST_QUOTES).map((sentence) => `- ${shorten(sentence, 300)}`);
    return `${heading}\n\n${quotes.join('\n')}`;
  }
  const lines = [
    isQuestion(asked)
      ? say(
          `You ask “${shorten(asked, 200)}”. I work by simple rules and only know what stands in your message.`,
          `می‌پرسید «${shorten(asked, 200)}». من با قاعده‌های ساده کار می‌کنم و فقط آنچه را در پیام شماست می‌دانم.`,
        )
      : say(`In short: ${firstSentence(asked)}`, `خلاصه: ${firstSentence(asked)}`),
  ];
  const moment = findMoment(asked, now, 'UTC');
  // A date alone is not enough: a line that merely mentions a day asks for nothing and has no due
  // day.
  if (moment !== null && asksForSomething(asked)) {
    const day = moment.dueAt.slice(0, 10);
    lines.push(say(`It is due on ${day}.`, `موعد آن ${day} است.`));
  }
  return lines.join('\n\n');
}
