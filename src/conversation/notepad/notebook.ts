import * as v from 'valibot';
import { withCryptoLock } from '@/crypto/cryptoLock';
import { getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { closedPages } from '@/crypto/vault/closedPages';
import { requireSession } from '@/session/session';

/** The notes of an account: one sealed record on this device, which every tab reads and writes. */

const NAME = 'notepad-v1';

const storedNotes = v.array(
  // A later version may keep more of a note.
  v.looseObject({
    id: v.string(),
    title: v.string(),
    body: v.string(),
    updatedAt: v.pipe(v.number(), v.finite()),
  }),
);

export interface NotepadNote {
  id: string;
  title: string;
  /** Markdown. */
  body: string;
  /** In milliseconds. */
  updatedAt: number;
}

/** By id; null for a note that is to go. */
type NoteChanges = ReadonlyMap<string, NotepadNote | null>;

/** New notes come first, the others keep their places. */
export function withChanges(notes: readonly NotepadNote[], changes: NoteChanges): NotepadNote[] {
  const known = new Set(notes.map(({ id }) => id));
  const added = [...changes.values()].filter((note) => note !== null && !known.has(note.id));
  const kept = notes.map((note) => {
    const change = changes.get(note.id);
    return change === undefined ? note : change;
  });
  return [...added.reverse(), ...kept].filter((note) => note !== null);
}

/** Fails for a notebook that cannot be read: taken for an empty one, it would be overwritten. */
async function load(userId: number): Promise<NotepadNote[]> {
  const stored = await getAppSecret(userId, NAME, true);
  return stored === null ? [] : v.parse(storedNotes, JSON.parse(stored));
}

const alone = <T>(userId: number, work: () => Promise<T>) =>
  withCryptoLock(`notepad:${userId}`, work);

/** Stores these changes and nothing else: other tabs may have changed other notes. */
export function changeNotebook(
  userId: number,
  changes: NoteChanges | ((notes: readonly NotepadNote[]) => NoteChanges),
): Promise<NotepadNote[]> {
  return alone(userId, async () => {
    const stored = await load(userId);
    const notes = withChanges(stored, typeof changes === 'function' ? changes(stored) : changes);
    requireSession(userId);
    await setAppSecret(userId, NAME, JSON.stringify(notes));
    return notes;
  });
}

let waiting: NoteChanges = new Map();

const closedNotebooks = closedPages<readonly (readonly [string, NotepadNote | null])[]>('notes', {
  unwritten: () => (waiting.size === 0 ? null : [...waiting]),
  async store(userId, left) {
    // Whoever went on in another tab has written what is newer.
    await changeNotebook(userId, (notes) => {
      const times = new Map(notes.map(({ id, updatedAt }) => [id, updatedAt]));
      return new Map(left.filter(([id, note]) => !note || note.updatedAt >= (times.get(id) ?? 0)));
    });
  },
});

/** What is in `changes` when the page closes is stored by the next one. */
export function keepFromClosing(changes: NoteChanges): Promise<void> {
  waiting = changes;
  return closedNotebooks.expect();
}

export async function readNotebook(userId: number): Promise<NotepadNote[]> {
  await closedNotebooks.take(userId);
  return alone(userId, () => load(userId));
}
