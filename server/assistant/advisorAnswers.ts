/*
 * Answers an advisor's prompt by rules, from the context sent with it. Patterns sort the prompt
 * into a reminder, letter, look back, reply or list of duties, tried in that order, and the first
 * that fits decides. Anything else becomes a search through the memories, and where that finds
 * nothing, a list of what is open. Answers are Markdown, in which an ACTION line carries something
 * for the app to do.
 */
import type { AdvisorStreamRequest } from '../../src/contract/ai.ts';
import { type Duty, dutiesIn, type Memory, memoriesIn, readContext } from './advisorContext.ts';
import { findMoment } from './language/moments.ts';
import { asksForSomething, isQuestion, isUrgent, speaksOfDecision } from './language/signs.ts';
import {
  countHits,
  isPersian,
  keywordsOf,
  plain,
  type Say,
  sayIn,
  sentencesOf,
  shorten,
} from './language/text.ts';
import { asksForChecklist, checklist } from './notes.ts';
import { suggestTexts } from './suggestions.ts';

/**
 * These patterns have no i flag, so capitals would not match; they are run on what plain or
 * keywordsOf returned. Without a g flag, test carries no position from one call to the next.
 */
const REMINDER =
  /\b(remind me|set (a |an )?reminder|don't let me forget)\b|یادم ?بنداز|یادآوری کن/u;
/**
 * The English part needs a verb and then a noun on one line: "write a reply" matches, "reply"
 * alone does not.
 */
const REPLY =
  /\b(draft|write|reply|respond)\b.*\b(reply|response|message|answer)\b|پاسخ|جواب|پیش ?نویس پیام/u;
const ABOVE = /\babove\b|بالا/u;
const DUTIES =
  /\b(commitments?|agenda|overdue|due|tasks?|deadlines?|briefing|schedule|reminders?|priorit\w*)\b|تعهد|کارها|مهلت|وظیفه|برنامه|اولویت|یادآور|موعد|ددلاین/u;
const OVERDUE = /\boverdue\b|\blate\b|عقب|گذشته/u;
const TODAY = /\btoday\b|امروز/u;
const DECISIONS = /\b(decisions?|decide|decided|agreements?|agree|agreed)\b|تصمیم|توافق/u;
/**
 * The English stems are open at the end, so "summar" finds both "summary" and "summarize".
 */
const OVERVIEW =
  /\b(briefing|synthesi|summar|overview|review|wrap-?up|plan)|جمع ?بندی|گزارش|خلاصه|تحلیل|مرور/u;
/**
 * The Persian word needs a start or a space before it, because \b does not know Persian letters.
 * Otherwise it would be found inside برنامه, which belongs to DUTIES.
 */
const LETTER = /\b(letter|memo|memorandum|clause)\b|(^| )نامه/u;
const MOST_FINDINGS = 8;

const linkTo = (url: string) => (url === '' ? '' : ` [↗](${url})`);

/**
 * Places come in the order in which they first appear, and so do the lines within each. After a
 * search, the place of the best match therefore comes first.
 */
function byPlace(memories: readonly Memory[]): string {
  const places = [...new Set(memories.map(({ place }) => place))];
  const lines = (place: string) =>
    memories
      .filter((memory) => memory.place === place)
      .map(({ text, url }) => `- ${text}${linkTo(url)}`);
  return places.map((place) => `**${place}**\n\n${lines(place).join('\n')}`).join('\n\n');
}

/** The app's own questions quote a memory, whose words ask for nothing. */
const withoutQuotes = (prompt: string) =>
  // From the beginning: each opening mark would be read to the end.
  prompt.replace(/^([^"“«]*)["“«].*["”»]/su, '$1""');

/** A flat object, as the app reads it: up to the first closing brace. */
const action = (name: string, fields: Record<string, string>) =>
  `ACTION:${name}:${JSON.stringify(fields).slice(0, -1).replaceAll('}', ')')}}`;

function reminder(prompt: string, now: number, timezone: string, say: Say): string {
  // Two cuts make the title: "Please remind me tomorrow to call home" becomes "tomorrow to call
  // home", then "call home". The lookbehind wants "to" as a word of its own, so the end of "photo"
  // does not count.
  const request = prompt.replace(/^.*?(remind me|reminder|یادم بنداز|یادآوری کن)\s*/iu, '');
  const title = shorten(request.replace(/^.*?(?<!\S)(to|that|که)\s+/iu, ''), 200);
  const moment = findMoment(prompt, now, timezone);
  // Without a time there is no action to offer, just a question back.
  if (moment === null) {
    return say('When? Name a day or a time.', 'چه وقت؟ روز یا ساعتی بگویید.');
  }
  const { dueAt } = moment;
  // If the cuts leave nothing, as in "Tomorrow at nine, remind me", the whole prompt becomes the
  // title. Inside the action a closing brace in a value turns into a parenthesis, "{blue}" into
  // "{blue)", or the app would stop reading there.
  const priority = isUrgent(prompt) ? 'urgent' : 'normal';
  return `${say('Check this reminder before you save it.', 'پیش از ذخیره، این یادآور را ببینید.')}\n\n${action('CREATE_REMINDER', { title: title || shorten(prompt, 200), dueAt, priority })}`;
}

/** What is due, the earliest first; only what is late or due today, when that is asked. */
function duties(
  all: readonly Duty[],
  asked: string,
  now: number,
  timezone: string,
  say: Say,
): string {
  // The en-CA form is year, month, day with leading zeros, so comparing the strings compares the
  // dates. An empty timezone counts as UTC.
  const dayOf = (time: number | string) =>
    new Date(time).toLocaleDateString('en-CA', { timeZone: timezone || 'UTC' });
  const today = dayOf(now);
  // Cards have a day, and no hour.
  const isLate = ({ dueAt, url }: Duty) =>
    url === '' ? Date.parse(dueAt) < now : dueAt.slice(0, 10) < today;
  // An empty url marks a duty with an hour, whose day depends on the timezone. A card's day is
  // taken as written.
  const dayOfDuty = ({ dueAt, url }: Duty) => (url === '' ? dayOf(dueAt) : dueAt.slice(0, 10));
  // The order of `all` is kept. Overdue is tested first and wins if both are asked for; "today"
  // also takes in what is already late.
  const wanted = all.filter((duty) => {
    if (OVERDUE.test(asked)) return isLate(duty);
    return !TODAY.test(asked) || dayOfDuty(duty) <= today;
  });
  if (wanted.length === 0) {
    return OVERDUE.test(asked)
      ? say('Nothing is overdue.', 'چیزی عقب نیفتاده است.')
      : say('Nothing is due.', 'موعد چیزی نرسیده است.');
  }
  // Cards are shown in UTC: a bare day is read as midnight there and would appear as the day
  // before in zones to the west.
  const dateOf = ({ dueAt, url }: Duty) =>
    new Date(dueAt).toLocaleString(say('en-US', 'fa-IR'), {
      timeZone: url === '' ? timezone || 'UTC' : 'UTC',
      dateStyle: 'medium',
      ...(url === '' && { timeStyle: 'short' }),
    });
  const lines = wanted.map((duty) => {
    const late = isLate(duty) ? ` (${say('overdue', 'گذشته')})` : '';
    return `- ${duty.title}: ${dateOf(duty)}${late}${duty.isUrgent ? ' ❗' : ''}${linkTo(duty.url)}`;
  });
  return `**${say('What is due', 'موعدها')}**\n\n${lines.join('\n')}`;
}

/** A draft for what was last asked in the conversations at hand. */
function replyTo(memories: readonly Memory[], prompt: string, say: Say): string | null {
  const said = memories.filter((memory) => memory.said !== null);
  // The last question is preferred, even if other things were said after it.
  const last = said.findLast(({ text }) => isQuestion(text)) ?? said.at(-1);
  // Null lets answerAdvisor go on to its other kinds of answer.
  if (last === undefined) return null;
  // Cuts the speaker's name: "Speaker 1: Can you come?" becomes "Can you come?". A square bracket
  // may occur before the colon only as a whole ENTITY mark.
  const text = last.text.replace(/^(?:\[ENTITY_\w+\]|[^:[]){1,60}: /, '');
  const [draft = ''] = suggestTexts({
    dialogId: 0,
    mode: 'reply',
    tone: 'normal',
    level: 3,
    count: 1,
    draft: prompt,
    context: [{ role: 'them', text }],
  });
  const heading = `${say('In answer to', 'در پاسخ به')} “${shorten(text, 160)}”${linkTo(last.url)}`;
  return `${heading}\n\n${action('DRAFT_MESSAGE', { draft, targetChat: last.place })}`;
}

/** What says most of the words that were asked for. */
function findMemories(memories: readonly Memory[], prompt: string): Memory[] {
  // "Decide" finds only those who put it in the same words.
  const keywords = keywordsOf(prompt).filter((word) => !DECISIONS.test(word));
  // The name of the place counts as well as the text. Equal scores keep their order, since sorting
  // is stable, and the list passed in stays as it was.
  const found = memories
    .map((memory) => ({ memory, hits: countHits(`${memory.place} ${memory.text}`, keywords) }))
    .filter(({ hits }) => hits > 0)
    .sort((a, b) => b.hits - a.hits)
    .map(({ memory }) => memory);
  if (!DECISIONS.test(plain(prompt))) return found.slice(0, MOST_FINDINGS);
  // A question for decisions names nothing that their words say.
  const decided = (among: readonly Memory[]) => among.filter(({ text }) => speaksOfDecision(text));
  // Decisions among the matches come first, then decisions anywhere. Matches that decide nothing
  // are shown only if there is no decision at all.
  const narrowed = decided(found);
  const wanted = narrowed.length > 0 ? narrowed : decided(memories);
  return (wanted.length > 0 ? wanted : found).slice(0, MOST_FINDINGS);
}

/** Where nothing was found: what still waits for an answer. */
function openPoints(all: readonly Memory[], asked: string, say: Say): string {
  const said = all.filter((memory) => memory.said !== null);
  const memories = said.length > 0 ? said : all;
  const requests = memories.filter(({ text }) => asksForSomething(text) || isQuestion(text));
  // Nothing is ranked here, so the end of the list is taken, unlike the best matches at the start
  // in findMemories.
  const shown = (requests.length > 0 ? requests : memories).slice(-MOST_FINDINGS);
  // Reached only when there are no memories at all, since without requests the others are shown.
  if (shown.length === 0) {
    return say(
      'Nothing that I was given speaks of this. Choose conversations that may, and ask again.',
      'در آنچه به من داده شد چیزی در این باره نیست. گفتگوهای دیگری انتخاب کنید و دوباره بپرسید.',
    );
  }
  const heading = OVERVIEW.test(asked)
    ? say('What is open:', 'کارهای باز:')
    : say(
        'Nothing speaks of exactly this. What is open:',
        'دقیقاً در این باره چیزی پیدا نشد. کارهای باز:',
      );
  return `${heading}\n\n${byPlace(shown)}`;
}

/** This service quotes; it has no words of its own for a letter. */
function noLetter(memories: readonly Memory[], prompt: string, say: Say): string {
  const points = findMemories(memories, prompt);
  const excuse = say(
    'I cannot write letters: I only quote what you have.',
    'من نامه نمی‌نویسم و فقط از آنچه دارید نقل می‌کنم.',
  );
  if (points.length === 0) return excuse;
  return `${excuse} ${say('This may belong into it:', 'شاید این‌ها به کارتان بیاید:')}\n\n${byPlace(points)}`;
}

/**
 * Answers from what the request carries: commitments, notes and excerpts of conversations and boards, in their
 * own words, each with the way to where it stands.
 */
export function answerAdvisor(
  request: Pick<AdvisorStreamRequest, 'prompt' | 'context' | 'history' | 'timezone'>,
  now: number,
): string {
  const { prompt, history, timezone } = request;
  const context = readContext(request.context);
  // A Persian prompt gets a Persian answer whatever language is preferred.
  const say = sayIn(context.preferredLanguage === 'fa' || isPersian(prompt));
  // Only the choice of answer ignores the quotation. The full prompt is passed on, because the
  // quoted words help to find the memory they came from.
  const asked = plain(withoutQuotes(prompt));
  if (REMINDER.test(asked)) return reminder(prompt, now, timezone, say);

  const memories = memoriesIn(context, say);
  // Comes before REPLY, which would otherwise take "write a letter in response".
  if (LETTER.test(asked)) return noLetter(memories, prompt, say);
  const before = history.findLast(({ role }) => role === 'assistant')?.content;
  // With no earlier answer to look back on, the word "above" is ignored and the prompt is handled
  // like any other.
  if (before !== undefined && ABOVE.test(asked)) {
    return asksForChecklist(asked) ? checklist(before) : sentencesOf(before).slice(0, 4).join(' ');
  }
  const reply = REPLY.test(asked) ? replyTo(memories, prompt, say) : null;
  if (reply !== null) return reply;

  const due = dutiesIn(context);
  // With no duties at all, the question goes to the search, so the answers for an empty list in
  // `duties` appear only when its filter left nothing.
  if (due.length > 0 && DUTIES.test(asked)) {
    const list = duties(due, asked, now, timezone, say);
    // Who asks for dates wants nothing else.
    if (OVERDUE.test(asked) || TODAY.test(asked)) return list;
    // Memories that link to a board are left out, as the list may already name those cards.
    const others = findMemories(memories, prompt).filter(({ url }) => !url.includes('/boards/'));
    return others.length > 0 ? `${list}\n\n${byPlace(others)}` : list;
  }
  const found = findMemories(memories, prompt);
  return found.length > 0 ? byPlace(found) : openPoints(memories, asked, say);
}
