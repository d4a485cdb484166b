import type { AdvisorStreamRequest } from '../../src/contract/ai.ts';
import { isRecord } from '../../src/lib/ids.ts';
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

const REMINDER =
  /\b(remind me|set (a |an )?reminder|don't let me forget)\b|یادم ?بنداز|یادآوری کن/u;
const REPLY =
  /\b(draft|write|reply|respond)\b.*\b(reply|response|message|answer)\b|پاسخ|جواب|پیش ?نویس پیام/u;
const ABOVE = /\babove\b|بالا/u;
const DUTIES =
  /\b(commitment|agenda|overdue|due|task|deadline|briefing|schedule|reminder|priorit)|تعهد|کارها|مهلت|وظیفه|برنامه|اولویت|یادآور/u;
const DECISIONS = /\b(decision|decided|agreement|agreed)|تصمیم|توافق/u;
const OVERVIEW =
  /\b(briefing|synthesi|summar|overview|review|wrap-?up|plan)|جمع ?بندی|گزارش|خلاصه|تحلیل|مرور/u;
const LETTER = /\b(letter|memo|memorandum)\b|(^| )نامه/u;
const MOST_FINDINGS = 8;

interface Memory {
  /** The conversation, board or notes that it comes from. */
  place: string;
  text: string;
}

interface Commitment {
  title: string;
  dueAt: string;
  priority: string;
}

const recordsOf = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

function readContext(json: string): Record<string, unknown> {
  try {
    const context: unknown = JSON.parse(json);
    return isRecord(context) ? context : {};
  } catch {
    return {};
  }
}

/** "[time] sender: text [source: /chat/…]" becomes the words of the sender with a link. */
function readLine(line: string): string {
  const [, words = line, link] = /^(.*?)(?: \[source: (\/chat\/.+)\])?$/su.exec(line) ?? [];
  const said = shorten(words.replace(/^\[[^\]]*\] /, ''), 240);
  return link === undefined ? said : `${said} [↗](${link})`;
}

function memoriesIn(context: Record<string, unknown>, say: Say): Memory[] {
  const notes = textOf(context.personalNotesAndDependencies).split('\n').filter(Boolean);
  const voice = isRecord(context.focusedVoiceSource) ? context.focusedVoiceSource : {};
  return [
    ...notes.map((text) => ({ place: say('Your notes', 'یادداشت‌های شما'), text })),
    ...[voice.minutes, voice.transcript]
      .flatMap((text) => sentencesOf(textOf(text)))
      .map((text) => ({ place: say('Voice message', 'پیام صوتی'), text })),
    ...recordsOf(context.memoryGraphEvidence).map((item) => ({
      place: textOf(item.conversation),
      text: textOf(item.excerpt),
    })),
    ...recordsOf(context.boardMemories).map((item) => ({
      place: textOf(item.board),
      text: textOf(item.excerpt),
    })),
    ...recordsOf(context.recentConversationsHistory).flatMap((conversation) =>
      (Array.isArray(conversation.recentMessages) ? conversation.recentMessages : []).map(
        (line) => ({ place: textOf(conversation.dialog), text: readLine(textOf(line)) }),
      ),
    ),
  ].filter(({ text }) => text.trim() !== '');
}

function byPlace(memories: readonly Memory[]): string {
  const places = [...new Set(memories.map(({ place }) => place))];
  const lines = (place: string) =>
    memories.filter((memory) => memory.place === place).map(({ text }) => `- ${text}`);
  return places.map((place) => `**${place}**\n\n${lines(place).join('\n')}`).join('\n\n');
}

/** A flat object, as the app reads it: up to the first closing brace. */
const action = (name: string, fields: Record<string, string>) =>
  `ACTION:${name}:${JSON.stringify(fields).slice(0, -1).replaceAll('}', ')')}}`;

function reminder(prompt: string, now: number, timezone: string, say: Say): string {
  const title = shorten(
    prompt.replace(/^.*?(remind me|reminder|یادم بنداز|یادآوری کن)( to| that| که)?\s*/iu, ''),
    200,
  );
  const moment = findMoment(prompt, now, timezone);
  if (moment === null) {
    return say('When? Name a day or a time.', 'چه وقت؟ روز یا ساعتی بگویید.');
  }
  const { dueAt } = moment;
  const priority = isUrgent(prompt) ? 'urgent' : 'normal';
  return `${say('Check this reminder before you save it.', 'پیش از ذخیره، این یادآور را ببینید.')}\n\n${action('CREATE_REMINDER', { title: title || shorten(prompt, 200), dueAt, priority })}`;
}

function duties(commitments: readonly Commitment[], now: number, say: Say): string {
  const sorted = commitments.toSorted((a, b) => a.dueAt.localeCompare(b.dueAt));
  const lines = sorted.map(({ title, dueAt, priority }) => {
    const late = Date.parse(dueAt) < now ? ` (${say('overdue', 'گذشته')})` : '';
    return `- ${title}: ${dueAt.slice(0, 16).replace('T', ' ')} UTC${late}${priority === 'urgent' ? ' ❗' : ''}`;
  });
  return `**${say('Your commitments', 'تعهدهای شما')}**\n\n${lines.join('\n')}`;
}

/** A draft for what was last asked in the conversations at hand. */
function replyTo(memories: readonly Memory[], prompt: string, say: Say): string | null {
  const last = memories.findLast(({ text }) => isQuestion(text)) ?? memories.at(-1);
  if (last === undefined) return null;
  const text = last.text.replace(/^[^:]{1,60}: | \[↗\]\(.*\)$/g, '');
  const [draft = ''] = suggestTexts({
    dialogId: 0,
    mode: 'reply',
    tone: 'normal',
    level: 3,
    count: 1,
    draft: prompt,
    context: [{ role: 'them', text }],
  });
  const heading = `${say('In answer to', 'در پاسخ به')} “${shorten(text, 160)}”`;
  return `${heading}\n\n${action('DRAFT_MESSAGE', { draft, targetChat: last.place })}`;
}

function letterAbout(memories: readonly Memory[], say: Say): string {
  const points = memories.map(({ text }) => `- ${text}`).join('\n');
  return say(
    `Hello,\n\nI write about these points:\n\n${points}\n\nPlease tell me how we go on.\n\nKind regards`,
    `با سلام،\n\nدربارهٔ این موارد می‌نویسم:\n\n${points}\n\nلطفاً بفرمایید چگونه پیش برویم.\n\nبا احترام`,
  );
}

/** What says most of the words that were asked for. */
function findMemories(memories: readonly Memory[], prompt: string): Memory[] {
  const keywords = keywordsOf(prompt);
  const found = memories
    .map((memory) => ({ memory, hits: countHits(`${memory.place} ${memory.text}`, keywords) }))
    .filter(({ hits }) => hits > 0)
    .sort((a, b) => b.hits - a.hits)
    .slice(0, MOST_FINDINGS)
    .map(({ memory }) => memory);
  const decided = found.filter(({ text }) => speaksOfDecision(text) || asksForSomething(text));
  return DECISIONS.test(plain(prompt)) && decided.length > 0 ? decided : found;
}

/** Where nothing was found: what still waits for an answer. */
function openPoints(memories: readonly Memory[], asked: string, say: Say): string {
  const requests = memories.filter(({ text }) => asksForSomething(text) || isQuestion(text));
  const shown = (requests.length > 0 ? requests : memories).slice(-MOST_FINDINGS);
  if (shown.length === 0) {
    return say(
      'Nothing that I was given speaks of this. Choose conversations that may, and ask again.',
      'در آنچه به من داده شد چیزی در این باره نیست. گفتگوهای دیگری برگزینید و دوباره بپرسید.',
    );
  }
  if (LETTER.test(asked)) return letterAbout(shown, say);
  const heading = OVERVIEW.test(asked)
    ? say('What is open:', 'آنچه باز است:')
    : say(
        'Nothing speaks of exactly this. What is open:',
        'چیزی درست در این باره نیست. آنچه باز است:',
      );
  return `${heading}\n\n${byPlace(shown)}`;
}

/**
 * Answers from what the request carries: commitments, notes and excerpts of conversations and boards, in their
 * own words.
 */
export function answerAdvisor(
  request: Pick<AdvisorStreamRequest, 'prompt' | 'context' | 'history' | 'timezone'>,
  now: number,
): string {
  const { prompt, history, timezone } = request;
  const context = readContext(request.context);
  const say = sayIn(context.preferredLanguage === 'fa' || isPersian(prompt));
  const asked = plain(prompt);
  if (REMINDER.test(asked)) return reminder(prompt, now, timezone, say);

  const before = history.findLast(({ role }) => role === 'assistant')?.content;
  if (before !== undefined && ABOVE.test(asked)) {
    return asksForChecklist(asked) ? checklist(before) : sentencesOf(before).slice(0, 4).join(' ');
  }

  const memories = memoriesIn(context, say);
  const reply = REPLY.test(asked) ? replyTo(memories, prompt, say) : null;
  if (reply !== null) return reply;

  const commitments = recordsOf(context.activeCommitments).map((item) => ({
    title: textOf(item.title),
    dueAt: textOf(item.dueAt),
    priority: textOf(item.priority),
  }));
  const found = findMemories(memories, prompt);
  const sections: string[] = [];
  if (commitments.length > 0 && DUTIES.test(asked)) sections.push(duties(commitments, now, say));
  if (found.length > 0) sections.push(byPlace(found));
  return sections.length > 0 ? sections.join('\n\n') : openPoints(memories, asked, say);
}
