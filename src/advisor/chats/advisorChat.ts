import type { AdvisorTurn } from '@/contract/ai';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isRecord } from '@/lib/isRecord';
import { cutText } from '@/lib/texts';

export interface ChatTurn extends AdvisorTurn {
  /** The app has worded the question: it asks for nothing but an answer. */
  isSuggested?: boolean;
  /** When it was said, in milliseconds; older ones do not know. */
  at?: number;
  /** The conversations that the answer could be made of; older ones do not know. */
  scopes?: readonly number[];
  /** The messages that the answer could quote; older ones do not know. */
  messageIds?: readonly number[];
}

/** How an answer came about. */
export type TurnSources = Pick<ChatTurn, 'boardContext' | 'scopes' | 'messageIds' | 'isSuggested'>;

/** One conversation with the advisor. */
export interface AdvisorSession {
  id: string;
  title: string;
  /** In milliseconds. */
  createdAt: number;
  updatedAt: number;
  turns: readonly ChatTurn[];
}

const LONGEST_TITLE = 32;
const NEW = text('New Conversation');
/** As earlier versions and the other language wrote it. */
const newTitles = new Set(['', NEW, 'گفتگوی جدید']);

/** A title that was never given by anybody is shown in the language of the app. */
export const shownTitle = ({ title }: AdvisorSession): string =>
  newTitles.has(title) ? translate(NEW) : title;

export function createAdvisorSession(title: string = translate(NEW)): AdvisorSession {
  const now = Date.now();
  const random = Math.random().toString(36).slice(2, 7).padEnd(5, '0');
  return { id: `sess_${now}_${random}`, title, createdAt: now, updatedAt: now, turns: [] };
}

/** The first line of a question, from its first letter or digit on. */
export function advisorSessionTitle(words: string): string {
  const [line = ''] = words.replace(/^[^\p{L}\p{N}]+/u, '').split('\n');
  const title = line.trim();
  if (title === '') return translate(NEW);
  return title.length <= LONGEST_TITLE ? title : `${cutText(title, LONGEST_TITLE)}…`;
}

export function isTurn(value: unknown): value is AdvisorTurn {
  if (!isRecord(value) || typeof value.content !== 'string') return false;
  return value.role === 'user' || value.role === 'assistant';
}

const timeIn = (value: unknown) => (typeof value === 'number' && value > 0 ? value : 0);

/** What is stored, without what cannot be shown. */
export function parseSessions(stored: string | null): AdvisorSession[] {
  let list: unknown;
  try {
    list = JSON.parse(stored ?? '');
  } catch {
    return [];
  }
  if (!Array.isArray(list)) return [];
  return list.filter(isRecord).flatMap(({ id, title, createdAt, updatedAt, turns }) => {
    if (typeof id !== 'string' || id === '') return [];
    return {
      id,
      title: typeof title === 'string' ? title : '',
      createdAt: timeIn(createdAt),
      updatedAt: timeIn(updatedAt) || timeIn(createdAt),
      turns: Array.isArray(turns) ? turns.filter(isTurn) : [],
    };
  });
}

/** A change of the list. It is made to the list as it is stored at that moment: another tab may have written since. */
export type ChatChange = (sessions: readonly AdvisorSession[]) => readonly AdvisorSession[];

const changeOne =
  (id: string, change: (session: AdvisorSession) => AdvisorSession): ChatChange =>
  (sessions) =>
    sessions.map((session) => (session.id === id ? change(session) : session));

export const renamed = (id: string, title: string): ChatChange =>
  changeOne(id, (session) => ({ ...session, title }));

export const cleared = (id: string): ChatChange =>
  changeOne(id, (session) => ({ ...session, turns: [], updatedAt: Date.now() }));

export const withFirst =
  (session: AdvisorSession): ChatChange =>
  (sessions) => [session, ...sessions.filter(({ id }) => id !== session.id)];

/** There is always one: `next` comes when the last one goes. */
export const without =
  (id: string, next: AdvisorSession): ChatChange =>
  (sessions) => {
    const left = sessions.filter((session) => session.id !== id);
    return left.length > 0 ? left : [next];
  };

/** A question with its answer. A session that was deleted meanwhile does not come back with what it held. */
export function withAnswer(
  target: AdvisorSession,
  question: string,
  answer: string,
  sources: TurnSources,
): ChatChange {
  const now = Date.now();
  const turns: ChatTurn[] = [
    { role: 'user', content: question, ...sources, at: now },
    { role: 'assistant', content: answer, ...sources, at: now },
  ];
  const append = changeOne(target.id, (session) => ({
    ...session,
    title: newTitles.has(session.title) ? advisorSessionTitle(question) : session.title,
    updatedAt: now,
    turns: [...session.turns, ...turns],
  }));
  return (sessions) => {
    const isThere = sessions.some(({ id }) => id === target.id);
    return append(isThere ? sessions : [{ ...target, turns: [] }, ...sessions]);
  };
}
