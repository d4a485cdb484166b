import { isRecord } from '../../src/lib/isRecord.ts';
import { type Say, sentencesOf, shorten } from './language/text.ts';

/** Something that the app remembers. */
export interface Memory {
  /** The conversation, board or notes that it comes from. */
  place: string;
  text: string;
  /** Where it can be looked up; empty for notes. */
  url: string;
  /** Null for what is no message. */
  said: string | null;
}

/** A commitment, or an open card. */
export interface Duty {
  title: string;
  dueAt: string;
  isUrgent: boolean;
  url: string;
}

const LONGEST_QUOTE = 240;

const recordsOf = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

export function readContext(json: string): Record<string, unknown> {
  try {
    const context: unknown = JSON.parse(json);
    return isRecord(context) ? context : {};
  } catch {
    return {};
  }
}

/** "[time] sender: text [source: /chat/…]" */
function readLine(line: string, say: Say): Omit<Memory, 'place'> {
  const [, words = line, url = ''] = /^(.*?)(?: \[source: (\/chat\/.+)\])?$/su.exec(line) ?? [];
  const said = /^\[([^\]]*)\] /.exec(words)?.[1] ?? null;
  const spoken = words.replace(/^\[[^\]]*\] /, '').replace(/^You(?=: )/, say('You', 'شما'));
  return { text: shorten(spoken, LONGEST_QUOTE), url, said };
}

export function memoriesIn(context: Record<string, unknown>, say: Say): Memory[] {
  const notes = textOf(context.personalNotesAndDependencies).split('\n').filter(Boolean);
  const voice = isRecord(context.focusedVoiceSource) ? context.focusedVoiceSource : {};
  const quoted = (place: unknown, { excerpt, url }: Record<string, unknown>): Memory => ({
    place: textOf(place),
    text: shorten(textOf(excerpt), LONGEST_QUOTE),
    url: textOf(url),
    said: null,
  });
  const memories: Memory[] = [
    ...recordsOf(context.recentConversationsHistory).flatMap(({ dialog, recentMessages }) =>
      (Array.isArray(recentMessages) ? recentMessages : []).map((line) => ({
        place: textOf(dialog),
        ...readLine(textOf(line), say),
      })),
    ),
    ...[voice.minutes, voice.transcript]
      .flatMap((text) => sentencesOf(textOf(text)))
      .map((text) => ({
        place: say('Voice message', 'پیام صوتی'),
        text,
        url: textOf(voice.url),
        said: null,
      })),
    ...recordsOf(context.memoryGraphEvidence).map((item) => quoted(item.conversation, item)),
    ...recordsOf(context.boardMemories)
      // That something was added says less than the thing itself.
      .filter(({ source }) => source !== 'board_activity')
      .map((item) =>
        quoted(item.board, { ...item, excerpt: textOf(item.excerpt).split('; Status: ')[0] }),
      ),
    ...notes.map((text) => ({
      place: say('Your notes', 'یادداشت‌های شما'),
      text,
      url: '',
      said: null,
    })),
  ];
  // The same message may stand among the lines and among what the question is about.
  const known = new Set<string>();
  return memories.filter(({ text, url }) => {
    const key = url === '' || url.includes('/boards/') ? `${url} ${text}` : url;
    const isNew = text.trim() !== '' && !known.has(key);
    known.add(key);
    return isNew;
  });
}

/** Commitments and open cards, the earliest first. */
export function dutiesIn(context: Record<string, unknown>): Duty[] {
  const commitments = recordsOf(context.activeCommitments).map((item) => ({
    title: textOf(item.title),
    dueAt: textOf(item.dueAt),
    isUrgent: item.priority === 'urgent',
    url: '',
  }));
  const cards = recordsOf(context.boardMemories)
    .filter(({ source, isDone, dueAt }) => source === 'board_card' && !isDone && textOf(dueAt))
    .map((item) => ({
      // The title comes first, then what else the card holds.
      title: textOf(item.excerpt).split('; ')[0] ?? '',
      dueAt: textOf(item.dueAt),
      isUrgent: false,
      url: textOf(item.url),
    }));
  return [...commitments, ...cards]
    .filter(({ dueAt }) => !Number.isNaN(Date.parse(dueAt)))
    .sort((a, b) => Date.parse(a.dueAt) - Date.parse(b.dueAt));
}
