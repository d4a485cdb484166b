/*
 * Answers questions about a conversation by picking messages and quoting them with their ids, so
 * no statement is made that a reader could not look up. The mode, which a free question may
 * change, decides how messages are picked: by keywords, by signs of a decision or a request, or by
 * sections for what was missed. The language follows the question, or the messages if the question
 * is empty.
 */
import type { ConversationExcerpt, ConversationQuestionMode } from '../../src/contract/ai.ts';
import { asksForSomething, isQuestion, speaksOfDecision } from './language/signs.ts';
import {
  countHits,
  isPersian,
  keywordsOf,
  plain,
  type Say,
  sayIn,
  shorten,
} from './language/text.ts';

const MOST_FINDINGS = 6;
const MOST_LISTED = 12;

/** What stands for messages without words. */
const inPersian: Readonly<Record<string, string>> = {
  '[photo]': '[عکس]',
  '[video]': '[ویدیو]',
  '[audio]': '[صدا]',
  '[voice message]': '[پیام صوتی]',
  '[video message]': '[پیام ویدیویی]',
  '[file]': '[فایل]',
  '[call]': '[تماس]',
  '[attachment]': '[پیوست]',
};

/**
 * The mark [m5] names message 5; other code finds and removes marks of this form, so it must stay
 * the same.
 */
const quote = ({ id, text }: ConversationExcerpt) => `- ${shorten(text, 240)} [m${id}]`;
const listing = (heading: string, excerpts: readonly ConversationExcerpt[]) =>
  `${heading}\n\n${excerpts.map(quote).join('\n')}`;

/** What says most of the keywords, in the order of the conversation. */
function findingsFor(
  excerpts: readonly ConversationExcerpt[],
  keywords: readonly string[],
): ConversationExcerpt[] {
  // Sorts twice: first by hits, with the newer message ahead on a tie, to choose the best six,
  // then by id to restore the order of the conversation. Cutting after the second sort would keep
  // the oldest instead of the best.
  return excerpts
    .map((excerpt) => ({ excerpt, hits: countHits(excerpt.text, keywords) }))
    .filter(({ hits }) => hits > 0)
    .sort((a, b) => b.hits - a.hits || b.excerpt.id - a.excerpt.id)
    .slice(0, MOST_FINDINGS)
    .map(({ excerpt }) => excerpt)
    .sort((a, b) => a.id - b.id);
}

function missed(excerpts: readonly ConversationExcerpt[], say: Say): string {
  const questions = excerpts.filter(({ text }) => isQuestion(text));
  // A question that also asks for something is listed among the questions, so no message is quoted
  // twice.
  const requests = excerpts.filter(({ text }) => !isQuestion(text) && asksForSomething(text));
  const rest = excerpts.filter((one) => !questions.includes(one) && !requests.includes(one));
  // The negative slices keep the newest of each section, still in their order.
  const sections: [string, ConversationExcerpt[]][] = [
    [say('Questions', 'پرسش‌ها'), questions.slice(-MOST_FINDINGS)],
    [say('Requests', 'خواسته‌ها'), requests.slice(-MOST_FINDINGS)],
    [say('Latest', 'تازه‌ترین‌ها'), rest.slice(-3)],
  ];
  return sections
    .filter(([, found]) => found.length > 0)
    .map(([heading, found]) => listing(`**${heading}**`, found))
    .join('\n\n');
}

/**
 * Has no word boundary at the end, so “decided” and “agreement” count too.
 */
const DECISIONS = /\b(decide|decision|agree)|تصمیم|توافق/u;
const TASKS = /\b(next steps?|tasks?|to-?dos?)\b|گام|وظیفه|وظایف|کارها/u;

/** A free question may ask for what one of the other modes finds. */
function modeOf(mode: ConversationQuestionMode, question: string): ConversationQuestionMode {
  // A mode that was chosen outright stays, whatever the question says.
  if (mode !== 'ask') return mode;
  if (DECISIONS.test(plain(question))) return 'decisions';
  return TASKS.test(plain(question)) ? 'tasks' : mode;
}

/** Answers by quoting: each line names the message that it comes from. */
export function answerAboutConversation(
  asked: ConversationQuestionMode,
  question: string,
  given: readonly ConversationExcerpt[],
): string {
  const mode = modeOf(asked, question);
  const say = sayIn(isPersian(question || given.map(({ text }) => text).join(' ')));
  // Labels are replaced only if they are the whole text of a message and the answer is in Persian.
  // This comes before the search, so Persian keywords are compared with the Persian labels.
  const excerpts = given.map(({ id, text }) => ({ id, text: say(text, inPersian[text] ?? text) }));
  if (excerpts.length === 0) {
    return say('There are no readable messages here.', 'اینجا پیام خوانایی نیست.');
  }
  if (mode === 'missed') return missed(excerpts, say);
  const keywords = keywordsOf(question);
  if (mode === 'find' || mode === 'ask') {
    const found = findingsFor(excerpts, keywords);
    return found.length > 0
      ? listing(say('These messages speak of it:', 'این پیام‌ها از آن می‌گویند:'), found)
      : say('These messages say nothing about that.', 'در این پیام‌ها چیزی در این باره نیست.');
  }
  // Both remaining modes run through the same steps and differ in these three values: the test,
  // the heading and the answer when nothing passes.
  const [speaks, heading, none] =
    mode === 'decisions'
      ? [
          speaksOfDecision,
          say('Messages that speak of a decision:', 'پیام‌هایی که از تصمیم می‌گویند:'),
          say('These messages name no decision.', 'در این پیام‌ها تصمیمی نیامده است.'),
        ]
      : [
          asksForSomething,
          say('Messages that ask for something:', 'پیام‌هایی که کاری می‌خواهند:'),
          say('These messages ask for nothing.', 'در این پیام‌ها کاری خواسته نشده است.'),
        ];
  const all = excerpts.filter(({ text }) => speaks(text));
  // A question of the app's own ("Which decisions were made?") names nothing that the messages say.
  const narrowed = findingsFor(all, keywords);
  // If the keywords match none of the messages that passed, the newest twelve of them are listed,
  // so a general question still gets an answer.
  const found = narrowed.length > 0 ? narrowed : all.slice(-MOST_LISTED);
  return found.length > 0 ? listing(heading, found) : none;
}
