/*
 * Checks how entries of localStorage are matched to an account, and that a promised erasure is
 * carried out on the vault and the remembered user. Account 22 is the control: its draft and
 * sealed text must survive what happens to 21.
 */
import { expect, test } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { readCachedUser, writeCachedUser } from '@/session/cachedUser';
import { isEntryOf } from './eraseAccount';
import { finishErasures, promiseErasure } from './erasures';
import { openLocalText, sealLocalText, vaultRequest, vaultStores } from './localVault';

// The first number after the version decides, so `7.21.3` belongs to 7, and 210 is not 21. A value
// counts only when it begins with `21:`.
test.each([
  ['osmire.last-route.user-21', '/chat/5', true],
  ['osmire.sync.cursor.v1.21', '7', true],
  ['osmire.voice-transcript.v1:21:5:a', '{}', true],
  ['osmire.outbox.changed', '21:0f3c', true],
  ['osmire.workspace.sent.7.21.3', '1', false],
  ['osmire.sync.cursor.v1.210', '21', false],
  ['osmire.hidden.v1', '[21]', false],
])('%s with %s is of account 21: %s', (key, value, expected) => {
  expect(isEntryOf(21, key, value)).toBe(expected);
});

test('a page that closes right after a deletion leaves the rest to the next start, which spares everybody else', async () => {
  const put = (userId: number) =>
    vaultRequest(vaultStores.composerDrafts, 'readwrite', (store) =>
      store.put({ id: `${userId}:5`, userId, text: 'private' }),
    );
  await Promise.all([put(21), put(22)]);
  const [gone, kept] = await Promise.all(
    [21, 22].map((userId) => sealLocalText(userId, 'test', 'place', 'private')),
  );
  writeCachedUser({ id: 21, username: 'mina' } as CurrentUser);
  // Only notes the debt; nothing is erased until `finishErasures` runs.
  promiseErasure(21);

  await finishErasures();
  expect(readCachedUser()).toBeNull();
  const drafts = await vaultRequest(vaultStores.composerDrafts, 'readonly', (store) =>
    store.getAllKeys(),
  );
  expect(drafts).toEqual(['22:5']);
  if (!gone || !kept) throw new Error('Nothing was sealed.');
  // The old key is gone, so opening makes a new one, which cannot authenticate this record.
  await expect(openLocalText(21, 'test', 'place', gone)).rejects.toThrow();
  expect(await openLocalText(22, 'test', 'place', kept)).toBe('private');
});
