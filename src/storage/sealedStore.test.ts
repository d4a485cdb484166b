/*
 * Runs a sealed store with small note rows against the vault's composer drafts store, and checks
 * how it treats altered rows, a disk that gives no answer, and the durability a write asks for.
 * Notes are written through the store itself; the first test then puts altered copies in raw with
 * `vaultRequest`, beneath the sealing.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { withUnreadable } from '@/testing/disk';
import { vaultRequest, vaultStores } from './localVault';
import { sealedStore } from './sealedStore';

interface NoteRow {
  userId: number;
  dialogId: number;
}

const notes = sealedStore<NoteRow, { text: string }, 'dialogId'>({
  store: vaultStores.composerDrafts,
  purpose: 'note',
  id: ({ userId, dialogId }) => `${userId}:${dialogId}`,
  context: ({ dialogId }) => `${dialogId}`,
  isValid: (value): value is { text: string } => typeof value === 'object',
});

afterEach(() => {
  vi.restoreAllMocks();
});

test('a damaged row is an error for who asks for it, and a gap among the others', async () => {
  for (const dialogId of [1, 2, 3]) await notes.write({ userId: 7, dialogId }, { text: 'hi' });
  const [first] = await vaultRequest(vaultStores.composerDrafts, 'readonly', (store) =>
    store.getAll(),
  );
  // Row 2 gets the sealed part of row 1 under an id that fits its fields: the place check passes,
  // but the context is now `2` where `1` was sealed.
  await vaultRequest(vaultStores.composerDrafts, 'readwrite', (store) =>
    store.put({ ...first, id: '7:2', dialogId: 2 }),
  );
  // Only the id differs here: the fields still say dialog 1, so `7:3` is compared with `7:1` and
  // refused before anything is opened.
  await vaultRequest(vaultStores.composerDrafts, 'readwrite', (store) =>
    store.put({ ...first, id: '7:3' }),
  );
  await expect(notes.read({ userId: 7, dialogId: 2 })).rejects.toThrow('authentication failed');
  await expect(notes.read({ userId: 7, dialogId: 3 })).rejects.toThrow('binding is invalid');
  const sound = [1, 2, 3, 4].map((dialogId) => notes.readSound({ userId: 7, dialogId }));
  expect(await Promise.all(sound)).toEqual([{ text: 'hi' }, undefined, undefined, undefined]);
  const entries = await notes.readAll(7);
  expect(entries.map(({ row, value }) => [row.dialogId, value.text])).toEqual([[1, 'hi']]);
  expect(await notes.read({ userId: 7, dialogId: 4 })).toBeUndefined();
});

test('what a device cannot read for a moment is not taken for damaged, nor for absent', async () => {
  await notes.write({ userId: 7, dialogId: 1 }, { text: 'hi' });
  const read = () => notes.readSound({ userId: 7, dialogId: 1 });
  await expect(withUnreadable(vaultStores.composerDrafts, read)).rejects.toThrow('is lost');
  expect(await read()).toEqual({ text: 'hi' });
});

test('a write waits for the disk when it is asked to', async () => {
  // The spy calls through, so its results are the real transactions. The list below must match
  // whole, which also holds each write to one transaction.
  const begin = vi.spyOn(IDBDatabase.prototype, 'transaction');
  await notes.write(
    { userId: 7, dialogId: 1 },
    { text: 'published next' },
    { durability: 'strict' },
  );
  await notes.write({ userId: 7, dialogId: 1 }, { text: 'kept here' });
  const durabilities = begin.mock.results.map(({ value }) => value.durability);
  expect(durabilities).toEqual(['strict', 'default']);
});
