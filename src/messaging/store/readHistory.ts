import type { ChatMessage } from '@/contract/messages';

/** Message ids between which nothing is missing, both included; from 0 where the conversation begins. */
export interface Stretch {
  from: number;
  to: number;
}

/** Which part of a conversation this device has at hand. */
export interface ReadHistory {
  /** Whether the server holds messages before the newest stretch. */
  hasMore: boolean;
  /** The first message of the newest stretch, which reaches to the end. */
  nextBeforeId: number | null;
  /** Stretches before it, around messages that somebody has jumped to. */
  found?: readonly Stretch[];
}

const startOfNewest = ({ hasMore, nextBeforeId }: ReadHistory) =>
  hasMore ? (nextBeforeId ?? 0) : 0;

/** With one more stretch, joined to those that it meets, which makes it the last one. */
export function joinStretches(
  stretches: readonly Stretch[] = [],
  added: Stretch,
): readonly Stretch[] {
  let { from, to } = added;
  const apart = stretches.filter((other) => {
    const meets = other.from <= added.to + 1 && other.to >= added.from - 1;
    if (meets) {
      from = Math.min(from, other.from);
      to = Math.max(to, other.to);
    }
    return !meets;
  });
  return [...apart, { from, to }];
}

export function withStretch(history: ReadHistory, added: Stretch): ReadHistory {
  const start = startOfNewest(history);
  const found = joinStretches(history.found, added);
  const joined = found.at(-1) as Stretch;
  if (joined.to < start - 1) return { ...history, found };
  const first = Math.min(joined.from, start);
  return {
    hasMore: first > 0,
    nextBeforeId: first > 0 ? first : null,
    found: found.slice(0, -1),
  };
}

/** The stretches up to this message, the newest one among them: a newer one begins behind it. */
export function foundUntil(history: ReadHistory, lastId: number): readonly Stretch[] {
  const { found = [] } = history;
  const from = startOfNewest(history);
  return lastId > 0 && lastId >= from ? [...found, { from, to: lastId }] : found;
}

/** Whether a message, if there is one, is at hand with all that stands around it. */
export const hasRead = (history: ReadHistory, messageId: number): boolean =>
  messageId >= startOfNewest(history) ||
  (history.found ?? []).some(({ from, to }) => from <= messageId && messageId <= to);

/** What is left of the found stretches when all messages before this one are given back. */
export function foundSince(found: readonly Stretch[] = [], firstId: number): readonly Stretch[] {
  return found
    .filter(({ to }) => to >= firstId)
    .map(({ from, to }) => ({ from: Math.max(from, firstId), to }));
}

/** The messages, of those in order, before which others are missing that belong between or above them. */
export function findGaps(history: ReadHistory, messages: readonly ChatMessage[]): number[] {
  const start = startOfNewest(history);
  const gaps: number[] = [];
  let previous = 0;
  for (const { id } of messages) {
    if (id <= 0) continue;
    // From here on nothing is missing. What comes before the newest stretch is loaded by scrolling to it.
    if (previous >= start || (previous === 0 && id >= start)) break;
    const isJoined = history.found?.some(({ from, to }) => from <= previous && id <= to);
    if (!isJoined) gaps.push(id);
    previous = id;
  }
  return gaps;
}
