import { selectionProblems } from '@/advisor/memory/sources/selectionProblems';
import { text } from '@/i18n/text';
import type { ContextLine, ConversationExcerpts } from './conversationExcerpts';
import { cutWords } from './cutWords';

interface PackingOptions {
  /** For the model to read. */
  recentMessageLimit: number;
  note: string;
}

const LONGEST_LINE = 500;
const SHORTEST_LINE = 12;

const sizeOf = (value: unknown) => JSON.stringify(value).length;

/** As much of a line as there is room for, with its source; null when no word of it fits. */
function fitLine({ words, source }: ContextLine, longest: number, room: number): string | null {
  let kept = cutWords(words, longest - source.length);
  while (kept !== '') {
    const line = `${kept}${source}`;
    const excess = sizeOf(line) + 1 - room;
    if (excess <= 0) return line;
    kept = cutWords(kept, kept.length - excess);
  }
  return null;
}

/**
 * The context of a question as JSON, no longer than `budget`: the newest line of every conversation first, then older
 * ones for as long as there is room.
 */
export function packAdvisorContext(
  base: object,
  conversations: readonly ConversationExcerpts[],
  budget: number,
  { recentMessageLimit, note }: PackingOptions,
): string {
  const isReadable = ({ status }: ConversationExcerpts) =>
    status === 'available' || status === 'partial';
  const coverage = {
    selected: conversations.length,
    available: conversations.filter(isReadable).length,
    recentMessageLimit,
    note,
  };
  const withEntries = (chosen: readonly ConversationExcerpts[]) => {
    const entries = chosen.map(({ lines, ...conversation }) => ({
      ...conversation,
      recentMessages: [] as string[],
      availableMessages: lines.length,
    }));
    const packed = { ...base, coverage, recentConversationsHistory: entries };
    return { entries, packed, size: sizeOf(packed) };
  };
  const quoted = conversations.filter(({ lines }) => lines.length > 0);
  const all = withEntries(conversations);
  const isTight = all.size > budget || budget - all.size < quoted.length * LONGEST_LINE;
  // Two hundred names fill the room that the answer needs; those without a line say nothing.
  const { entries, packed, size: emptySize } = isTight ? withEntries(quoted) : all;
  const excerpts = isTight ? quoted : conversations;
  let size = emptySize;
  if (size > budget) throw new Error(selectionProblems.notesTooLarge);
  const share = Math.floor((budget - size) / Math.max(1, quoted.length)) - 4;
  if (quoted.length > 0 && share < SHORTEST_LINE) {
    throw new Error(selectionProblems.tooManyToQuote);
  }

  const passes = Math.max(0, ...excerpts.map(({ lines }) => lines.length));
  let waiting = quoted.length;
  let isEmpty = true;
  for (let pass = 0; pass < passes; pass += 1) {
    for (const [place, { lines }] of excerpts.entries()) {
      const line = lines.at(-1 - pass);
      const entry = entries[place];
      if (line === undefined || entry === undefined) continue;
      const room = pass === 0 ? Math.floor((budget - size) / waiting) : budget - size;
      if (pass === 0) waiting -= 1;
      const fitted = fitLine(line, LONGEST_LINE, room);
      if (fitted === null) continue;
      size += sizeOf(fitted) + (entry.recentMessages.length > 0 ? 1 : 0);
      entry.recentMessages.unshift(fitted);
      isEmpty = false;
    }
  }
  if (quoted.length > 0 && isEmpty) {
    throw new Error(text('No conversation excerpts fit in this request.'));
  }
  return JSON.stringify(packed);
}
