/*
 * Turns the text of a message into a suggested decision, task or deadline, or null. Quotes,
 * refusals, hedges and questions that are no polite request are thrown out before anything is
 * looked for. Patterns run over a lowercased copy of equal length, so that the place of a match
 * can cut the title from the text as written. A decision wins over a task, and only a confident
 * date that has not passed makes a deadline.
 */
import { zonedDateParts } from '@/tools/reminders/parser/calendars';
import { parseReminderIntent } from '@/tools/reminders/parser/parseReminderIntent';
import { wholeWord } from '@/tools/reminders/parser/reminderWords';
import { englishActions, persianActions } from './actionVerbs';

/** Finds tasks, decisions and deadlines in messages, by rules on the device alone. */

export interface BoardAction {
  kind: 'task' | 'deadline' | 'decision';
  title: string;
  /** YYYY-MM-DD */
  dueDate: string | null;
  /** The message named a date that has passed. */
  pastDate: boolean;
}

const SHORTEST_TEXT = 8;
const LONGEST_TEXT = 3000;
const SHORTEST_TITLE = 4;
const LONGEST_TITLE = 200;

const rejection = wholeWord(
  "cancel|cancelled|never mind|nevermind|do not|don't|won't|will not|no longer|not going to|not to|decided against|rejected",
);
const persianRejection = /لغو|کنسل|بیخیال|نمی ?خواهیم|قرار نیست|انجام نشد/;
const hedge = wholeWord(
  'maybe|perhaps|might|thinking about|consider|considering|if we|if you|should we|could we|would we|not sure|undecided|tentative',
);
const persianHedge = /شاید|احتمالاً|احتمالا|ممکنه|ممکن است|هنوز تصمیم|اگر/;

const politeRequest =
  /(?<![\p{L}\p{N}_])(?:can you|could you|would you|please)\s+(?:send|share|submit|finish|review|check|update|create|write|book|schedule|call|pay|fix|confirm|prepare|publish|upload)(?![\p{L}\p{N}_])|لطفاً|لطفا/u;

const decisionPhrase =
  /(?<![\p{L}\p{N}_])(?:we (?:decided|agreed|settled on|chose) (?:to |that )?|(?:the )?(?:final )?decision(?: is)?\s*:\s*|agreed outcome\s*:\s*|let's go with\s+)|تصمیم گرفتیم|تصمیم گرفته شد|تصمیم نهایی|توافق کردیم|توافق شد|قرار شد/u;

const verbs = String.raw`(?:${englishActions})(?![\p{L}\p{N}_])`;
/**
 * A bare verb counts only at the very start of the text, since there is no m flag. The last
 * pattern allows up to 100 characters between the asking word and the verb, but no end of a
 * sentence.
 */
const taskPhrase = new RegExp(
  [
    String.raw`(?<![\p{L}\p{N}_])(?:task|todo|action item)\s*:\s*`,
    String.raw`(?<![\p{L}\p{N}_])(?:i'll|i will|we'll|we will|we need to|we have to|you need to|let's)\s+${verbs}`,
    String.raw`(?<![\p{L}\p{N}_])(?:please|can you|could you|would you)\s+${verbs}`,
    String.raw`^\s*${verbs}`,
    String.raw`(?:لطفاً|لطفا|باید|وظیفه\s*:|کار\s*:|اقدام\s*:|پیگیری)\s*[^.!?؟\n]{0,100}?(?:${persianActions})`,
  ].join('|'),
  'u',
);

/**
 * This and leadIn meet the text as written, with its capitals and curly apostrophes, hence the i
 * flag and both apostrophes.
 */
const label = /^(?:task|todo|action item|(?:final )?decision(?: is)?|agreed outcome)\s*:\s*/i;
const leadIn =
  /^(?:please|can you|could you|would you|i['’]ll|i will|we['’]ll|we will|we need to|we have to|you need to|(?:we decided|we agreed|we settled on|we chose)(?: to| that)?|let['’]s go with|let['’]s)\s+/i;

/** What is to be done, from where it begins in the text to the end of its sentence. */
export function extractActionTitle(text: string, start: number): string {
  // A full stop ends the sentence only with space after it, so “10.30” stays whole.
  const [sentence = ''] = text.slice(start).split(/\n|(?<=[.!؟])\s/, 1);
  // The label goes before the lead-in, so “Task: please call Omid” loses both. The last trim takes
  // a space that the cut at 200 may leave.
  return sentence
    .trimStart()
    .replace(label, '')
    .replace(leadIn, '')
    .replace(/^لطفاً?\s+/, '')
    .replace(/\s+/g, ' ')
    .replace(/[.!?؟،,;:]+\s*$/, '')
    .trim()
    .slice(0, LONGEST_TITLE)
    .trim();
}

/**
 * Fixed widths let the keys be compared as strings in the order of their dates.
 */
function zonedDateKey(instant: Date, zone: string): string {
  const { year, month, day } = zonedDateParts(instant, zone);
  const two = (part: number) => String(part).padStart(2, '0');
  return `${String(year).padStart(4, '0')}-${two(month)}-${two(day)}`;
}

/** Letter for letter as long as the text, so that places in one are places in the other. */
const searchable = (text: string) =>
  text
    .replaceAll('\u064a', '\u06cc')
    .replaceAll('\u0643', '\u06a9')
    .replace(/[\u200c\u200d]/g, ' ')
    .replace(/[\u2018\u2019\u02bc]/g, "'")
    .replace(/[A-Z]/g, (letter) => letter.toLowerCase());

export function detectBoardAction(
  text: string,
  createdAt: string,
  now = new Date(),
  zone?: string,
): BoardAction | null {
  const written = text.normalize('NFKC').trim();
  if (written.length < SHORTEST_TEXT || written.length > LONGEST_TEXT) return null;
  // Only A to Z are lowered there: lowering “İ” would add a code unit and shift the places after
  // it.
  const words = searchable(written);
  if (words.startsWith('>')) return null;
  if (rejection.test(words) || persianRejection.test(words)) return null;
  if (hedge.test(words) || persianHedge.test(words)) return null;
  if (/[?؟]$/.test(words) && !politeRequest.test(words)) return null;

  const decision = decisionPhrase.exec(words);
  const task = taskPhrase.exec(words);
  const sentAt = new Date(createdAt);
  // Relative dates count from the sending, so “tomorrow” does not move when the message is read
  // later.
  const intent = parseReminderIntent(text, { now: sentAt, timezone: zone });
  if (decision === null && task === null && intent === null) return null;

  // A decision at place 0 must be kept, which || would pass over in favour of the task.
  const title = extractActionTitle(written, decision?.index ?? task?.index ?? 0);
  if (title.length < SHORTEST_TITLE) return null;
  const found = {
    kind: decision ? 'decision' : 'task',
    title,
    dueDate: null,
    pastDate: false,
  } as const;
  if (decision !== null || intent === null || intent.confidence < 0.8) return found;
  const dueDate = zonedDateKey(new Date(intent.dueAt), intent.timezone);
  // Days are compared, not times, so something due earlier today is still a deadline.
  if (dueDate < zonedDateKey(now, intent.timezone)) return { ...found, pastDate: true };
  return { ...found, kind: 'deadline', dueDate };
}
