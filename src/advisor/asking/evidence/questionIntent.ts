/*
 * Reads from the wording of a question, in English or Persian, what retrieval should favour.
 * Keywords feed the matching, date and task words decide whether cards are ordered by due date,
 * and paired patterns raise evidence of the same kind.
 */
import { keywordsOf } from '@/lib/keywords';

const stopWords = new Set(
  (
    'what were have with from about this that show everything related please the and for our did we you me all are how ' +
    'can there which who when where لطفا لطفاً برای درباره همه چیزی چه را در به از با ما'
  ).split(' '),
);

export const questionKeywords = (question: string): string[] => keywordsOf(question, stopWords);

/**
 * Open at the end, so that "decide" and "agreement" match too. Persian stands outside the `\b`
 * group, since `\b` knows only ASCII word characters.
 */
const decisionQuestion = /\b(?:decid|agree|approv|conclusion)|تصمیم|توافق|تصویب/i;
const decisionEvidence = /\b(?:decided|agreed|approved|decision)\b|تصمیم|توافق|تصویب/i;
const taskQuestion = /\b(?:task|todo|action|deadline|due)|کارها|وظیفه|اقدام|مهلت/i;
const taskEvidence = /\b(?:please|todo|action item|deadline|due)\b|لطفاً|باید|وظیفه|اقدام|مهلت/i;
const dateQuestion =
  /\b(?:today|tomorrow|tonight|overdue|late|when|date|dates|calendar|agenda|schedule|week|weekend|month|priorit\w*)\b|امروز|فردا|امشب|هفته|تاریخ|موعد|سررسید|ددلاین|عقب|گذشته|تقویم|برنامه|اولویت/i;
const todayQuestion = /\btoday\b|امروز/i;

export const asksAboutToday = (question: string): boolean => todayQuestion.test(question);

/** Whether the due dates of cards decide what belongs to the answer. */
export const asksForDates = (question: string): boolean =>
  taskQuestion.test(question) || dateQuestion.test(question);

/** Tells for a text whether it speaks of decisions or tasks, when the question asks for those. */
export function answersIntentOf(question: string): (text: string) => number {
  const wanted = [
    decisionQuestion.test(question) && decisionEvidence,
    taskQuestion.test(question) && taskEvidence,
  ].filter((pattern) => pattern !== false);
  // Gives 0 to 2: for "Which tasks were agreed?" the text "Agreed, deadline Friday" gives 2.
  // Without the `g` flag the patterns keep no position between texts.
  return (text) => wanted.filter((pattern) => pattern.test(text)).length;
}
