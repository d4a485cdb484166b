/*
 * Proposes changes to a board and lists its risks by fixed rules, without changing the board
 * itself. Tasks come from an excerpt of a conversation if there is one, otherwise from a list in
 * the prompt, and they become new cards in the first list that is not archived. Open cards without
 * a date get one when the prompt speaks of scheduling. Days are reckoned in UTC throughout, so
 * dates can be compared as text.
 */
import type { Board, BoardCard, BoardOperation, BoardPlan } from '../../src/contract/boards.ts';
import { findMoment } from './language/moments.ts';
import { asksForSomething, isOver } from './language/signs.ts';
import {
  isPersian,
  numeral,
  oneLine,
  plain,
  type Say,
  sayIn,
  sentencesOf,
  shorten,
} from './language/text.ts';

const DAY = 86_400_000;
const MOST_RISKS = 10;
const MOST_CHANGES = 20;
/**
 * Tested against the prompt after plain and oneLine, so the signs are written in lower case.
 */
const SCHEDULING = /\b(plan|schedule|week|when)\b|هفته|زمان ?بندی|برنامه/u;

type Card = Omit<BoardCard, 'comments'>;

interface BoardContent {
  lists: Board['lists'];
  cards: readonly Card[];
}

interface BoardQuestion {
  prompt: string;
  /** An excerpt of a conversation, to find tasks in. */
  excerpt: string;
  /**
   * Milliseconds since 1970, handed in so that the same question gives the same plan.
   */
  now: number;
}

/**
 * Gives a form such as 2027-01-01, whose order as text is its order in time.
 */
const toDate = (time: number) => new Date(time).toISOString().slice(0, 10);

/** What stands in a list after a colon, or in lines with a mark before them. */
function listedTasks(prompt: string): string[] {
  // Marked lines win over a colon: with “1. Milk” and “2. Eggs” in the prompt, the other lines are
  // ignored.
  const marked = prompt.split('\n').filter((line) => /^\s*([-*•]|[\d۰-۹]+[.)])\s/.test(line));
  if (marked.length > 0) return marked.map((line) => line.replace(/^\s*\S+\s+/, ''));
  // For “Add: milk, eggs” the part after the colon is split at the comma. Without a colon the
  // result is a single empty string, which newCards drops.
  const [, list = ''] = /:\s(.+)$/s.exec(prompt) ?? [];
  return list.split(/[,،;؛\n]/);
}

/** An answer about a conversation is a list that names its sources. */
const withoutMarks = (excerpt: string) =>
  // White space that may hold line breaks would be read to its end from each of them.
  excerpt.replace(/ ?\[m\d+\]/g, '').replace(/^[\t ]*[-*•]\s+/gm, '');

function newCards(
  { lists, cards }: BoardContent,
  { prompt, excerpt, now }: BoardQuestion,
): BoardOperation[] {
  const list = lists.find(({ archived }) => !archived);
  if (list === undefined) return [];
  const asked = sentencesOf(withoutMarks(excerpt)).filter(
    (text) => asksForSomething(text) && !isOver(text),
  );
  // Holds the titles of archived and completed cards too, so a task that was once on the board is
  // not proposed again. Titles found below are added, which also removes repeats within the same
  // question.
  const known = new Set(cards.map(({ title }) => plain(title)));
  return (excerpt === '' ? listedTasks(prompt) : asked).flatMap((text) => {
    const title = shorten(text, 200);
    if (title === '' || known.has(plain(title))) return [];
    known.add(plain(title));
    const due = findMoment(text, now, 'UTC')?.dueAt.slice(0, 10);
    return [{ type: 'addCard', listId: list.id, title, ...(due && { dueDate: due }) } as const];
  });
}

/** One card a working day, from tomorrow on. */
function spreadOut(cards: readonly Card[], now: number): BoardOperation[] {
  let time = now;
  return cards.map(({ id }) => {
    // Steps first and checks afterwards, so today is never given. From Friday, January 1, 2027 the
    // first card skips Saturday and Sunday and gets January 4, the second January 5.
    do time += DAY;
    while ([0, 6].includes(new Date(time).getUTCDay()));
    return { type: 'updateCard', id, dueDate: toDate(time) };
  });
}

function risksOf(
  open: readonly Card[],
  cards: readonly Card[],
  today: string,
  say: Say,
): BoardPlan['risks'] {
  return open.flatMap(({ id: cardId, title, dueDate, dependencies = [] }) => {
    // Looks through the cards of the whole board, not just the open ones, and stops at the first
    // unfinished dependency, so a card brings at most two risks.
    const blocker = cards.find((card) => dependencies.includes(card.id) && !card.completed);
    // A card that is due today is not late yet.
    const late = dueDate !== null && dueDate < today;
    return [
      late && say(`“${title}” was due on ${dueDate}.`, `مهلت «${title}» ${dueDate} بود.`),
      blocker &&
        say(`“${title}” waits for “${blocker.title}”.`, `«${title}» منتظر «${blocker.title}» است.`),
    ].flatMap((text) => (text ? [{ text, cardId }] : []));
  });
}

/** Plans by rules: late and blocked cards, tasks that the question names, days for cards without one. */
export function planBoard(
  content: BoardContent,
  question: BoardQuestion,
): Omit<BoardPlan, 'version'> {
  const { prompt, excerpt, now } = question;
  const persian = isPersian(excerpt || prompt);
  const say = sayIn(persian);
  const activeLists = new Set(content.lists.filter((list) => !list.archived).map(({ id }) => id));
  // A card in an archived list counts as archived, even if it is not marked so itself.
  const active = content.cards.filter((card) => !card.archived && activeLists.has(card.listId));
  const open = active.filter((card) => !card.completed);
  const undated = open.filter((card) => card.dueDate === null);
  // With an excerpt the question is about finding tasks, so existing cards keep their missing
  // dates.
  const isScheduling = excerpt === '' && SCHEDULING.test(plain(oneLine(prompt)));
  // New cards come first, so the limit cuts dates before cards: 15 new cards and 10 undated ones
  // give 15 additions and 5 dates.
  const operations = [
    ...newCards(content, question),
    ...(isScheduling ? spreadOut(undated, now) : []),
  ].slice(0, MOST_CHANGES);
  // Counted after the cut, so the summary names the number of changes that are really returned.
  const [done, all, changes] = [active.length - open.length, active.length, operations.length].map(
    (count) => numeral(count, persian),
  );
  return {
    summary: say(
      `${done} of ${all} cards are complete. Proposed changes: ${changes}.`,
      `${done} کارت از ${all} کارت انجام شده است. تغییرهای پیشنهادی: ${changes}.`,
    ),
    risks: risksOf(open, content.cards, toDate(now), say).slice(0, MOST_RISKS),
    operations,
  };
}
