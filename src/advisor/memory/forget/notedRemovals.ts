import { safeStorage } from '@/lib/storage';
import type { Removal } from './withoutForgotten';

// The page may be closed before something deleted has left what is stored: until then it is noted here, by ids alone.

const keyOf = (userId: number) => `osmire.advisor.removals.${userId}`;

const WITHDRAWN = 'consent';

function notesOf(removal: Removal | null): string[] {
  if (removal === null) return [WITHDRAWN];
  if ('messageIds' in removal) return Array.from(removal.messageIds, String);
  // Of cleared histories the list of conversations tells each time.
  return removal.until === undefined ? [`${removal.dialogId}:${removal.untilId ?? ''}`] : [];
}

export const readNotes = (userId: number): string[] =>
  (safeStorage.get(keyOf(userId)) ?? '').split(' ').filter(Boolean);

function write(userId: number, notes: readonly string[]): void {
  if (notes.length === 0) safeStorage.remove(keyOf(userId));
  else safeStorage.set(keyOf(userId), notes.join(' '));
}

export function noteRemoval(userId: number, removal: Removal | null): void {
  const notes = notesOf(removal);
  if (notes.length > 0) write(userId, [...new Set([...readNotes(userId), ...notes])]);
}

/** Other tabs may have noted more since. */
export function dropNotes(userId: number, done: readonly string[]): void {
  const gone = new Set(done);
  write(
    userId,
    readNotes(userId).filter((note) => !gone.has(note)),
  );
}

export function removalsIn(notes: readonly string[]): (Removal | null)[] {
  const messages = notes.filter((note) => /^\d+$/.test(note));
  const histories = notes.flatMap((note) => {
    const [, dialogId, untilId] = /^(\d+):(\d*)$/.exec(note) ?? [];
    if (dialogId === undefined) return [];
    return { dialogId: Number(dialogId), ...(untilId && { untilId: Number(untilId) }) };
  });
  return [
    ...(messages.length > 0 ? [{ messageIds: new Set(messages.map(Number)) }] : []),
    ...histories,
    ...(notes.includes(WITHDRAWN) ? [null] : []),
  ];
}
