/*
 * Stores a film in sealed pieces and checks that it returns byte for byte, that reading fails once
 * a piece is gone, and that deletion, account erasure and an aborted write leave none of its names
 * behind.
 */
import { expect, test } from 'vitest';
import { eraseAccount } from './eraseAccount';
import {
  accountsWithSealedFiles,
  deleteSealedFile,
  readSealedFile,
  sealedFileNames,
  writeSealedFile,
} from './sealedFiles';
import { singleStore } from './singleStore';

const place = { userId: 21, name: 'film' };
const { signal } = new AbortController();
/** Ends in the middle of its third piece. */
const film = new Blob(
  Array.from({ length: 9 }, (_, n) => new Uint8Array(1_048_577).fill(n)),
  { type: 'video/mp4' },
);
const digest = async (file: Blob) =>
  new Uint8Array(await crypto.subtle.digest('SHA-256', await file.arrayBuffer()));

test('a film comes back as it was, and not without all of its pieces', async () => {
  await writeSealedFile(place, {}, film, signal);
  const stored = await readSealedFile(place, 'video/mp4');
  expect([stored.size, stored.type]).toEqual([film.size, 'video/mp4']);
  expect(await digest(stored)).toEqual(await digest(film));

  // The film's 9,437,193 bytes make three pieces. Without the last, the reader finds two keys and
  // opens the first as 1/2, though it was sealed as 1/3.
  await singleStore('osmire-files', 'pieces')('readwrite', (store) =>
    store.delete([21, 'film', 3]),
  );
  await expect(readSealedFile(place, 'video/mp4')).rejects.toThrow();
  await deleteSealedFile(place);
  expect(await sealedFileNames(21)).toEqual([]);
});

test('files go with their account, and with whoever takes them back while they are stored', async () => {
  for (const userId of [21, 22]) await writeSealedFile({ ...place, userId }, {}, film, signal);
  await eraseAccount(21);
  expect(await accountsWithSealedFiles()).toEqual([22]);

  const storing = new AbortController();
  const stored = writeSealedFile(place, {}, film, storing.signal);
  // Names are listed from piece keys, so this one shows before the closing description is written.
  // Account 21 must be empty beforehand, or the poll would pass too early.
  await expect.poll(() => sealedFileNames(21)).toEqual(['film']);
  storing.abort();
  await expect(stored).rejects.toThrow();
  expect(await sealedFileNames(21)).toEqual([]);
});
