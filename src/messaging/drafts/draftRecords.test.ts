import { expect, test } from 'vitest';
import { vaultRequest } from '@/storage/localVault';
import { keepClosingDrafts, takeClosingDrafts } from './closingDrafts';
import { clearComposerDrafts, loadComposerDrafts, persistComposerDraft } from './draftRecords';

test('a draft that is too long leaves its last shorter state in the vault', async () => {
  await persistComposerDraft(1, 5, 'short');
  // 16,001 letters of two bytes each.
  await expect(persistComposerDraft(1, 5, 'ب'.repeat(16_001))).rejects.toThrow('too large');
  expect(await loadComposerDrafts(1)).toEqual(new Map([[5, 'short']]));
  await persistComposerDraft(1, 5, '');
  expect(await loadComposerDrafts(1)).toEqual(new Map());
});

test('a record in the place of another draft is ignored', async () => {
  await persistComposerDraft(2, 5, 'mine');
  const record = await vaultRequest('composer-drafts', 'readonly', (store) => store.get('2:5'));
  await vaultRequest('composer-drafts', 'readwrite', (store) =>
    store.put({ ...record, id: '2:6', dialogId: 6 }),
  );
  await vaultRequest('composer-drafts', 'readwrite', (store) =>
    store.put({ ...record, id: '2:7', dialogId: 8 }),
  );
  expect(await loadComposerDrafts(2)).toEqual(new Map([[5, 'mine']]));
});

test('clearing one account leaves the drafts of others', async () => {
  await persistComposerDraft(3, 1, 'a');
  await persistComposerDraft(3, 2, 'b');
  await persistComposerDraft(30, 1, 'c');
  await clearComposerDrafts(3);
  expect((await loadComposerDrafts(3)).size).toBe(0);
  expect((await loadComposerDrafts(30)).size).toBe(1);
});

test('the last words of a closing page find their place, unless others were written since', async () => {
  await takeClosingDrafts(4);
  await persistComposerDraft(4, 1, 'last wor');
  await persistComposerDraft(4, 2, 'sent');
  keepClosingDrafts(4, [
    [1, 'last words'],
    [2, ''],
    [3, 'older'],
  ]);
  expect(JSON.stringify(localStorage)).not.toContain('last words');
  await new Promise((resolve) => setTimeout(resolve, 5));
  await persistComposerDraft(4, 3, 'newer');
  await takeClosingDrafts(4);
  const drafts = [
    [3, 'newer'],
    [1, 'last words'],
  ];
  expect([...(await loadComposerDrafts(4))].sort()).toEqual(drafts.sort());
  await persistComposerDraft(4, 1, '');
  await takeClosingDrafts(4);
  expect((await loadComposerDrafts(4)).has(1)).toBe(false);
});
