/*
 * Exercises the message texts kept on the device, through the cache in memory and the sealed rows
 * beneath it. As a text just written is also cached, a test that means to check the store calls
 * `forgetCache` first. Raw rows are read and put past the module where a test needs an old, moved
 * or forged one. The cache is state of the module and outlives a test, so it is emptied along with
 * the store before each.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import type { StoredPlaintextRow } from './plaintextRows';
import {
  clearDialogPlaintext,
  deletePlaintexts,
  protectLegacyPlaintextRows,
  readPlaintext,
  readPlaintextBatch,
  writePlaintext,
} from './plaintextStore';

const ME = 7;
const DIALOG = 42;
const STORE = vaultStores.messagePlaintext;

/**
 * The module listens for this event and answers it with `resetCache`, which also raises the
 * generation.
 */
const forgetCache = () => window.dispatchEvent(new Event('osmire:e2ee-epoch-changed'));
const readRow = (messageId: number): Promise<StoredPlaintextRow & { text?: string }> =>
  vaultRequest(STORE, 'readonly', (store) => store.get(`${ME}:${messageId}`));
const putRow = (row: object) => vaultRequest(STORE, 'readwrite', (store) => store.put(row));
const legacyRow = (messageId: number, text: string) => ({
  id: `${ME}:${messageId}`,
  userId: ME,
  dialogId: DIALOG,
  messageId,
  storedAt: 5,
  text,
});

/**
 * Counts `get` calls on the message store alone: `mock.contexts` holds the store that each call
 * was made on. A read answered from the cache adds nothing.
 */
function countReads(): () => number {
  const get = vi.spyOn(IDBObjectStore.prototype, 'get');
  return () => get.mock.contexts.filter((store) => (store as IDBObjectStore).name === STORE).length;
}

beforeEach(async () => {
  vi.restoreAllMocks();
  forgetCache();
  await vaultRequest(STORE, 'readwrite', (store) => store.clear());
});

test('a text is found for the content that it was sealed in, not for an edit of it', async () => {
  await writePlaintext(ME, DIALOG, 1, 'first', 'cipher-1');
  // The first round can answer from the cache, the second has to go to the store; both must tell
  // the two contents apart.
  for (const reset of [() => undefined, forgetCache]) {
    reset();
    expect(await readPlaintext(ME, 1, 'cipher-1')).toBe('first');
    expect(await readPlaintext(ME, 1, 'cipher-2', 2)).toBeUndefined();
    const batch = [{ id: 1, content: 'cipher-2', revision: 2 }];
    expect(await readPlaintextBatch(ME, batch)).toEqual(new Map());
  }
  await writePlaintext(ME, DIALOG, 1, 'second', 'cipher-2', 2);
  // A tab that has not heard of the edit decrypts the old content once more.
  await writePlaintext(ME, DIALOG, 1, 'first', 'cipher-1');
  forgetCache();
  expect(await readPlaintext(ME, 1, 'cipher-2', 2)).toBe('second');
});

test('of two revisions that are stored at once, the later one stays, whichever was read first', async () => {
  await writePlaintext(ME, DIALOG, 1, 'first', 'cipher-1');
  // The later revision is handed in first, so a store in which the last write wins would end with
  // 'second'.
  const edits = [
    { text: 'third', revision: 3 },
    { text: 'second', revision: 2 },
  ];
  await Promise.all(
    edits.map(({ text, revision }) =>
      writePlaintext(ME, DIALOG, 1, text, `cipher-${revision}`, revision),
    ),
  );
  forgetCache();
  expect(await readPlaintext(ME, 1, 'cipher-3', 3)).toBe('third');
});

test('texts are found between those of busier conversations', async () => {
  const ids = Array.from({ length: 40 }, (_, i) => i + 1);
  await Promise.all(ids.map((id) => writePlaintext(ME, DIALOG, id, `text ${id}`, 'cipher')));
  // Both ends of the range, a single id, one known beside one unknown, and two unknown, which must
  // give an empty map.
  for (const wanted of [[1, 40], [7], [7, 99], [41, 50]]) {
    forgetCache();
    const messages = wanted.map((id) => ({ id, content: 'cipher' }));
    const known = wanted.filter((id) => ids.includes(id));
    const texts = new Map(known.map((id) => [id, `text ${id}`]));
    expect(await readPlaintextBatch(ME, messages)).toEqual(texts);
  }
});

test.each([
  { by: 'a worker', sealsHere: false },
  { by: 'the page where no worker starts', sealsHere: true },
])('many texts at once are stored by $by', async ({ sealsHere }) => {
  // `new Worker` then throws, and the writer falls back to sealing on the page.
  if (sealsHere) vi.stubGlobal('Worker', null);
  const seal = vi.spyOn(crypto.subtle, 'encrypt');
  // Revision 2 is stored before the loop writes message 1 once more as revision 1, so 'edited' has
  // to survive on either path.
  await writePlaintext(ME, DIALOG, 1, 'edited', 'cipher-2', 2);
  const ids = Array.from({ length: 200 }, (_, i) => i + 1);
  await Promise.all(ids.map((id) => writePlaintext(ME, DIALOG, id, `text ${id}`, 'cipher')));
  const sealedHere = seal.mock.calls.length;
  // Comes before the checks, so that one that fails cannot leave the stub to later tests.
  vi.unstubAllGlobals();
  // The spy sees the page's own `encrypt` calls, not the worker's. The count is not zero even with
  // a worker, since the single text written first is below the 64 that call for one; hence a
  // threshold.
  expect(sealedHere > 100).toBe(sealsHere);
  forgetCache();
  const texts = await readPlaintextBatch(ME, [
    { id: 1, content: 'cipher-2', revision: 2 },
    ...ids.slice(1).map((id) => ({ id, content: 'cipher' })),
  ]);
  expect(texts).toEqual(new Map(ids.map((id) => [id, id === 1 ? 'edited' : `text ${id}`])));
});

test('rows of earlier versions serve the first revision, and are sealed where they are read', async () => {
  await putRow(legacyRow(1, 'in the clear'));
  // A row without `wire` cannot say which content it came from, so it counts as revision 1 and is
  // refused for 2.
  expect(await readPlaintext(ME, 1, 'edited', 2)).toBeUndefined();
  const messages = [{ id: 1, content: 'cipher' }];
  expect(await readPlaintextBatch(ME, messages)).toEqual(new Map([[1, 'in the clear']]));
  // The batch has cached the text. Without a reset the next read would stop there and never reach
  // `protect`, which seals the row.
  forgetCache();
  expect(await readPlaintext(ME, 1, 'cipher')).toBe('in the clear');
  expect(await readRow(1)).toMatchObject({ dialogId: DIALOG, storedAt: 5, version: 1 });
  expect((await readRow(1)).text).toBeUndefined();
  forgetCache();
  expect(await readPlaintext(ME, 1, 'cipher')).toBe('in the clear');
});

test('the scan seals every readable row, and deletes what cannot be sealed', async () => {
  const ids = Array.from({ length: 300 }, (_, i) => i + 1);
  await Promise.all(ids.map((id) => putRow(legacyRow(id, `text ${id}`))));
  // No account has this id, so there is no key to seal it with.
  await putRow({ ...legacyRow(1, 'nobody'), id: '0:1', userId: 0 });
  // The scan reports the row of account 0 but must not stop at it: the 300 others are sealed, and
  // that one is gone.
  await expect(protectLegacyPlaintextRows()).rejects.toThrow('Invalid local-vault account');
  const rows: object[] = await vaultRequest(STORE, 'readonly', (store) => store.getAll());
  expect(rows.filter((row) => 'text' in row)).toEqual([]);
  const texts = await readPlaintextBatch(
    ME,
    ids.map((id) => ({ id, content: 'cipher' })),
  );
  // Rows are opened side by side, so the order of the map is not fixed; both lists are sorted
  // alike.
  expect([...texts.values()].sort()).toEqual(ids.map((id) => `text ${id}`).sort());
});

test('one read serves all who ask at once, and a reset keeps older work out of the cache', async () => {
  await writePlaintext(ME, DIALOG, 1, 'hello', 'cipher');
  forgetCache();
  const reads = countReads();
  // The second call finds the first one's promise in `readsInFlight`, and the third read below is
  // served by the cache: one `get` for three answers.
  const running = Promise.all([readPlaintext(ME, 1, 'cipher'), readPlaintext(ME, 1, 'cipher')]);
  expect(await running).toEqual(['hello', 'hello']);
  expect(await readPlaintext(ME, 1, 'cipher')).toBe('hello');
  expect(reads()).toBe(1);

  forgetCache();
  const late = readPlaintext(ME, 1, 'cipher');
  // The late read began in the previous generation. It still returns its text but may not cache
  // it, so the read after it goes to the store: 1 + 1 + 1 = 3.
  forgetCache();
  expect(await late).toBe('hello');
  await readPlaintext(ME, 1, 'cipher');
  expect(reads()).toBe(3);
});

test('the cache holds 1,024 texts and nothing beyond 4 Mi characters', async () => {
  // Above the limit of 4,194,304 characters, so neither writing nor reading caches it.
  const long = 'x'.repeat(5_000_000);
  await writePlaintext(ME, DIALOG, 1, long, 'long');
  const reads = countReads();
  expect(await readPlaintext(ME, 1, 'long')).toBe(long);
  expect(reads()).toBe(1);

  const ids = Array.from({ length: 1024 }, (_, i) => i + 1);
  await Promise.all(ids.map((id) => writePlaintext(ME, DIALOG, id, `${id}`, `${id}`)));
  // Moves message 1 to the recent end. The 1,025th text then pushes out message 2, now the least
  // recently used, which the last read shows by one more `get`.
  await readPlaintext(ME, 1, '1');
  await writePlaintext(ME, DIALOG, 1025, '1025', '1025');
  const before = reads();
  await readPlaintext(ME, 1, '1');
  expect(reads()).toBe(before);
  await readPlaintext(ME, 2, '2');
  expect(reads()).toBe(before + 1);
});

test('a row in the wrong place is an error, and in a batch only a gap', async () => {
  await writePlaintext(ME, DIALOG, 1, 'one', 'cipher');
  await writePlaintext(ME, DIALOG, 3, 'three', 'cipher');
  const moved = { ...(await readRow(1)), id: `${ME}:2` };
  await putRow(moved);
  // Takes the place of the row just put. It now claims to be message 2 in every field, but was
  // sealed for message 1, so opening it fails.
  await putRow({ ...moved, messageId: 2 });
  // Here the row still names message 3 while lying under 4, which is refused as a wrong binding.
  await putRow({ ...(await readRow(3)), id: `${ME}:4`, messageId: 3 });
  forgetCache();
  await expect(readPlaintext(ME, 2, 'cipher')).rejects.toThrow('Local-vault authentication failed');
  await expect(readPlaintext(ME, 4, 'cipher')).rejects.toThrow('binding is invalid');
  // A repeated id gives one entry, the two bad rows are left out, and 0, -1 and 2.5 are no ids at
  // all.
  const messages = [3, 3, 2, 4, 0, -1, 2.5].map((id) => ({ id, content: 'cipher' }));
  expect(await readPlaintextBatch(ME, messages)).toEqual(new Map([[3, 'three']]));
});

test('deleted texts are gone from the device and from memory', async () => {
  await writePlaintext(ME, DIALOG, 1, 'one', 'cipher');
  await writePlaintext(ME, DIALOG, 2, 'two', 'cipher');
  await writePlaintext(ME, 43, 3, 'elsewhere', 'cipher');
  await writePlaintext(8, DIALOG, 1, 'somebody else', 'cipher');
  // Not awaited on purpose: `deletePlaintexts` has to wait for writes under way, or this text
  // would land after its own deletion.
  const underWay = writePlaintext(ME, DIALOG, 4, 'just decrypted', 'cipher');
  await deletePlaintexts(ME, [1, 4]);
  await underWay;
  expect(await readPlaintext(ME, 1, 'cipher')).toBeUndefined();
  expect(await readPlaintext(ME, 4, 'cipher')).toBeUndefined();
  expect(await readPlaintext(ME, 2, 'cipher')).toBe('two');
  // The index finds rows by conversation across accounts; the prefix '7:' keeps the row of account
  // 8 out of it.
  await clearDialogPlaintext(ME, DIALOG);
  expect(await readPlaintext(ME, 2, 'cipher')).toBeUndefined();
  expect(await readPlaintext(ME, 3, 'cipher')).toBe('elsewhere');
  expect(await readPlaintext(8, 1, 'cipher')).toBe('somebody else');
});
