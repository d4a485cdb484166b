import { openLocal, openLocalJson, requireVaultKey, sealLocal, sealLocalJson } from './localVault';
import { singleStore } from './singleStore';

/*
 * Files that exist on this device alone, each with what is known about it. Caches may be emptied at any time, and the
 * stores of the vault are fixed, so they have a database of their own.
 */

export interface FilePlace {
  userId: number;
  name: string;
}

const PURPOSE = 'kept-file';
/** In one piece, a film would take all the memory of a phone. */
const PIECE_BYTES = 4_194_304;
/** Stands before the pieces, and is written after them: without it, nothing is there. */
const ABOUT = 0;

const askStore = singleStore('osmire-files', 'pieces');

const keyOf = ({ userId, name }: FilePlace, piece: number) => [userId, name, piece];
// An array comes after every number and every text.
const allOf = (...start: (number | string)[]) => IDBKeyRange.bound(start, [...start, []]);
const contextOf = ({ name }: FilePlace, piece: number, count: number) =>
  `${name.length}:${name}\0piece:${piece}/${count}`;

/** Says something else about a file, or is the last step of storing one. */
export async function describeSealedFile(place: FilePlace, about: unknown): Promise<void> {
  const sealed = await sealLocalJson(place.userId, PURPOSE, contextOf(place, ABOUT, 0), about);
  await askStore('readwrite', (store) => store.put(sealed, keyOf(place, ABOUT)), 'strict');
}

/** Leaves nothing behind when it fails, which it does where there is no room. */
export async function writeSealedFile(
  place: FilePlace,
  about: unknown,
  file: Blob,
  signal: AbortSignal,
): Promise<void> {
  const count = Math.ceil(file.size / PIECE_BYTES);
  try {
    for (let piece = 1; piece <= count; piece += 1) {
      const part = file.slice((piece - 1) * PIECE_BYTES, piece * PIECE_BYTES);
      const bytes = new Uint8Array(await part.arrayBuffer());
      const sealed = await sealLocal(place.userId, PURPOSE, contextOf(place, piece, count), bytes);
      signal.throwIfAborted();
      await askStore('readwrite', (store) => store.put(sealed, keyOf(place, piece)));
    }
    signal.throwIfAborted();
    await describeSealedFile(place, about);
    signal.throwIfAborted();
  } catch (error) {
    await deleteSealedFile(place).catch(() => undefined);
    throw error;
  }
}

/** Rejects when a part of it is missing or damaged. */
export async function readSealedFile(place: FilePlace, type: string): Promise<Blob> {
  const range = IDBKeyRange.bound(keyOf(place, ABOUT + 1), [place.userId, place.name, []]);
  const keys = await askStore('readonly', (store) => store.getAllKeys(range));
  const parts: Blob[] = [];
  for (const [index, key] of keys.entries()) {
    const sealed = await askStore('readonly', (store) => store.get(key));
    const context = contextOf(place, index + 1, keys.length);
    // Browsers take what is in a blob out of the memory of the page.
    parts.push(new Blob([await openLocal(place.userId, PURPOSE, context, sealed)]));
  }
  return new Blob(parts, { type });
}

/** Undefined when it is not stored, or damaged. */
export async function readAboutFile(place: FilePlace): Promise<unknown> {
  // Without it every file would pass for a damaged one.
  await requireVaultKey(place.userId);
  const sealed = await askStore('readonly', (store) => store.get(keyOf(place, ABOUT)));
  if (sealed === undefined) return undefined;
  const context = contextOf(place, ABOUT, 0);
  const about = openLocalJson(place.userId, PURPOSE, context, sealed, 'A kept file is corrupt');
  return about.catch(() => undefined);
}

const readKeys = async (range?: IDBKeyRange) =>
  (await askStore('readonly', (store) => store.getAllKeys(range))) as [number, string, number][];

/** The names of all that an account has here, also of files that a closed page has not stored to their end. */
export async function sealedFileNames(userId: number): Promise<string[]> {
  return [...new Set((await readKeys(allOf(userId))).map(([, name]) => name))];
}

export async function deleteSealedFile({ userId, name }: FilePlace): Promise<void> {
  await askStore('readwrite', (store) => store.delete(allOf(userId, name)));
}

export async function deleteSealedFiles(userId: number): Promise<void> {
  await askStore('readwrite', (store) => store.delete(allOf(userId)));
}

export async function accountsWithSealedFiles(): Promise<number[]> {
  return [...new Set((await readKeys()).map(([userId]) => userId))];
}
