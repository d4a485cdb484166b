import * as v from 'valibot';
import { withCryptoLock } from '@/crypto/cryptoLock';
import { getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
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

export const readNotebook = (userId: number) => alone(userId, () => load(userId));

/** Stores these changes and nothing else: other tabs may have changed other notes. */
export function changeNotebook(userId: number, changes: NoteChanges): Promise<NotepadNote[]> {
  return alone(userId, async () => {
    const notes = withChanges(await load(userId), changes);
    requireSession(userId);
    await setAppSecret(userId, NAME, JSON.stringify(notes));
    return notes;
  });
}
