/*
 * Runs the drafts against the browser's own storage, from single records to what whole pages leave
 * behind. The first tests call the record functions directly; the later ones bind an account,
 * which takes sealed lines out of localStorage, brings them to the vault and hands the stored
 * drafts to `show`. The bound account is state of the module that all tests share, so those that
 * bind one release it at the end.
 */
import { expect, test, vi } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { closingCipher } from '@/crypto/vault/closingCipher';
import { useAuthStore } from '@/session/authStore';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { withFullDisk, withUnreadable } from '@/testing/disk';
import { openOtherTab } from '@/testing/otherTab';
import { type ClosingDrafts, storeClosingDrafts } from './closingDrafts';
import {
  bindDraftAccount,
  expectDrafts,
  recordDraftChange,
  releaseDraftAccount,
  type ShowDrafts,
} from './composerDrafts';
import {
  clearComposerDrafts,
  loadComposerDrafts,
  loadLeavingTexts,
  persistComposerDraft,
} from './draftRecords';

/** Binds no drafts, which the tests do themselves. */
const signIn = (id: number) => useAuthStore.setState({ user: { id } as CurrentUser });

/** Gives what seals the drafts of a page that closes. */
async function prepareClosingDrafts(userId: number) {
  // The cipher has to be awaited, but sealing does not: `at` is the moment at which `seal` is
  // called, and decides later whether the words are older than a record.
  const { seal } = await closingCipher(userId);
  return (texts: ClosingDrafts['texts']) => seal({ at: Date.now(), texts } satisfies ClosingDrafts);
}

/** Starts a page anew, and gives what its fields show. */
async function startPage(userId: number): Promise<Map<number, string>> {
  // Binding the account that is bound already does nothing, so another one comes between, and the
  // next call reads everything anew.
  bindDraftAccount(userId + 1000, vi.fn());
  const fields = new Map<number, string>();
  await new Promise<void>((resolve) => {
    const show: ShowDrafts = (_, stored) => {
      for (const [dialogId, text] of stored) fields.set(dialogId, text);
      resolve();
    };
    // Words of closed pages that find room arrive here and not in `show`: storing them sends a
    // message to this page too, the binding counts them as newer, and takes them out of what it
    // has read.
    bindDraftAccount(userId, show, ({ dialogId, text }) => {
      if (text === '') fields.delete(dialogId);
      else fields.set(dialogId, text);
    });
  });
  return fields;
}

test('a draft that is too long leaves its last shorter state in the vault', async () => {
  await persistComposerDraft(1, 5, 'short');
  // 16,001 letters of two bytes each.
  await expect(persistComposerDraft(1, 5, 'ب'.repeat(16_001))).rejects.toThrow('too large');
  expect(await loadComposerDrafts(1)).toEqual(new Map([[5, 'short']]));
  // An empty text removes the record, so the map has no key 5 rather than an empty draft.
  await persistComposerDraft(1, 5, '');
  expect(await loadComposerDrafts(1)).toEqual(new Map());
});

test('a long article outlives its page, and the next one once it is back in the field', async () => {
  const article = 'ب'.repeat(200_000);
  const place = { dialogId: 5, operationId: crypto.randomUUID(), leftAt: 1 };
  // Null leaves the draft alone; only the text that has left the field is written. It may be far
  // longer than the draft refused above.
  await persistComposerDraft(20, 5, null, { leaving: [{ ...place, text: article }] });
  expect(await loadLeavingTexts(20)).toMatchObject([{ text: article }]);
  // The text comes back: null ends the operation, and the same call stores the article as the
  // draft, although it has 400,000 bytes.
  await persistComposerDraft(20, 5, article, { leaving: [{ ...place, text: null }] });
  expect(await loadLeavingTexts(20)).toEqual([]);
  expect(await loadComposerDrafts(20)).toEqual(new Map([[5, article]]));
});

test('a record in the place of another draft is ignored', async () => {
  await persistComposerDraft(2, 5, 'mine');
  const record = await vaultRequest('composer-drafts', 'readonly', (store) => store.get('2:5'));
  // Key and `dialogId` agree here, so only the content can tell that it was written for 5.
  await vaultRequest('composer-drafts', 'readwrite', (store) =>
    store.put({ ...record, id: '2:6', dialogId: 6 }),
  );
  // Here they contradict each other: 7 in the key, 8 in the field.
  await vaultRequest('composer-drafts', 'readwrite', (store) =>
    store.put({ ...record, id: '2:7', dialogId: 8 }),
  );
  expect(await loadComposerDrafts(2)).toEqual(new Map([[5, 'mine']]));
});

test('clearing one account leaves the drafts of others', async () => {
  await persistComposerDraft(3, 1, 'a');
  await persistComposerDraft(3, 2, 'b');
  // 30 begins with the digit of 3: clearing by a bare prefix would take this record too.
  await persistComposerDraft(30, 1, 'c');
  await clearComposerDrafts(3);
  expect((await loadComposerDrafts(3)).size).toBe(0);
  expect((await loadComposerDrafts(30)).size).toBe(1);
});

test('the last words of a closing page find their place, unless others were written since', async () => {
  const seal = await prepareClosingDrafts(4);
  await persistComposerDraft(4, 1, 'last wor');
  await persistComposerDraft(4, 2, 'sent');
  const sealed = seal([
    [1, 'last words'],
    [2, ''],
    [3, 'older'],
  ]);
  // Times count in milliseconds. Without the pause 'newer' could carry the same one as the sealed
  // words, and nothing would show which came later.
  await new Promise((resolve) => setTimeout(resolve, 5));
  await persistComposerDraft(4, 3, 'newer');
  const { open } = await closingCipher(4);
  // 1 is replaced by the longer words, the empty text removes 2, and 3 keeps what was written
  // after the sealing.
  await storeClosingDrafts(4, open(sealed) as ClosingDrafts, new Set(), new Map(), vi.fn());
  expect(await loadComposerDrafts(4)).toEqual(
    new Map([
      [1, 'last words'],
      [3, 'newer'],
    ]),
  );
  const other = await closingCipher(5);
  expect(() => other.open(sealed)).toThrow();
});

test.each([vaultStores.appSecrets, vaultStores.composerDrafts])(
  'what a closed page has left waits while the device cannot read its %s',
  async (store) => {
    const entry = 'osmire.closing-drafts.4';
    const seal = await prepareClosingDrafts(4);
    // The first one is too long for the vault, and takes nothing from the other.
    const texts = [[8, 'ب'.repeat(16_001)] as const, [9, `kept from ${store}`] as const];
    localStorage.setItem(entry, seal(texts));
    async function start() {
      const show = vi.fn();
      bindDraftAccount(15, vi.fn());
      bindDraftAccount(4, show);
      await expect.poll(() => show.mock.calls.length).toBe(1);
      return localStorage.getItem(entry);
    }
    expect(await withUnreadable(store, start)).not.toBeNull();
    // The entry goes although draft 8 found no place: a text that is too long is passed over and
    // does not count as lack of room, which would keep the entry.
    expect(await start()).toBeNull();
    expect((await loadComposerDrafts(4)).get(9)).toBe(`kept from ${store}`);
    releaseDraftAccount(4);
  },
);

test('what is typed while the page closes is there at the next start', async () => {
  signIn(6);
  await startPage(6);
  recordDraftChange(1, 'a');
  await expect.poll(async () => (await loadComposerDrafts(6)).get(1)).toBe('a');
  await expectDrafts();
  recordDraftChange(1, 'a few last words');
  // It follows in the same task, before any write could begin, so the words are in no record yet
  // and go to localStorage, sealed.
  window.dispatchEvent(new PageTransitionEvent('pagehide'));
  expect(localStorage.getItem('osmire.closing-drafts.6')).not.toBeNull();
  expect(JSON.stringify(localStorage)).not.toContain('last words');
  // A later write to another conversation does not make the words for 1 outdated.
  await persistComposerDraft(6, 2, 'b');
  expect((await startPage(6)).get(1)).toBe('a few last words');
  expect(localStorage.getItem('osmire.closing-drafts.6')).toBeNull();
  releaseDraftAccount(6);
});

test('what a tab leaves that closes does not come back once another tab has sent it', async () => {
  signIn(11);
  const seal = await prepareClosingDrafts(11);
  const show = vi.fn();
  bindDraftAccount(11, show);
  await expect.poll(() => show.mock.calls.length).toBe(1);
  const tab = openOtherTab();
  tab.window.localStorage.setItem('osmire.closing-drafts.11', seal([[1, 'last words']]));
  tab.close();
  // No new start is needed: this page is bound, and the closing of the other tab makes it take
  // over the line.
  await expect.poll(() => loadComposerDrafts(11)).toEqual(new Map([[1, 'last words']]));
  // Stands for sending. The removal is queued before the next binding reads, so that one cannot
  // find the old words.
  recordDraftChange(1, '');
  bindDraftAccount(12, vi.fn());
  bindDraftAccount(11, show);
  await expect.poll(() => show.mock.calls.length).toBe(2);
  expect(show.mock.lastCall?.[1]).toEqual(new Map());
  releaseDraftAccount(11);
});

test('what a page leaves that closes while another one starts is there at the next start', async () => {
  const seal = await prepareClosingDrafts(8);
  const entry = 'osmire.closing-drafts.8';
  // Fifty lines keep the start busy long enough for another page to close in the middle of it.
  const before = Array.from({ length: 50 }, (_, i) => seal([[i + 1, 'closed before']]));
  localStorage.setItem(entry, before.join('\n'));
  const started = startPage(8);
  await expect.poll(() => loadComposerDrafts(8)).not.toEqual(new Map());
  const left = localStorage.getItem(entry);
  // Adds a line as a closing page would. If the entry is gone by now, `flat` drops the empty array
  // and the new line stands alone.
  localStorage.setItem(entry, [left ?? [], seal([[99, 'closed later']])].flat().join('\n'));
  await started;
  // The first start may have missed 99, but must not have removed it along with the lines that it
  // had read.
  expect((await startPage(8)).get(99)).toBe('closed later');
  releaseDraftAccount(8);
});

test('what another tab writes while a slow device still reads is not replaced by what it finds', async () => {
  await persistComposerDraft(10, 1, 'begun');
  const seal = await prepareClosingDrafts(10);
  const lines = Array.from({ length: 50 }, () => seal([[2, 'closed before']]));
  localStorage.setItem('osmire.closing-drafts.10', lines.join('\n'));
  const [show, follow] = [vi.fn(), vi.fn()];
  bindDraftAccount(10, show, follow);
  // A channel does not hear its own messages, but a second one of the same name in this page
  // reaches the first like another tab.
  const otherTab = new BroadcastChannel('osmire-drafts');
  otherTab.postMessage({ account: 10, dialogId: 1, text: 'begun, and more' });
  await expect.poll(() => show.mock.calls.length).toBe(1);
  // `follow` is also called for conversation 2, from the closed pages, so the call for 1 is looked
  // up.
  const at = follow.mock.calls.findIndex(([{ dialogId }]) => dialogId === 1);
  expect(follow.mock.invocationCallOrder[at]).toBeLessThan(show.mock.invocationCallOrder[0] ?? 0);
  // The vault had 'begun' for 1; handing it over now would replace the longer text that `follow`
  // has just given.
  expect(show.mock.lastCall?.[1].has(1)).toBe(false);
  otherTab.close();
  releaseDraftAccount(10);
});

test('the last words of a closed page outlast a start without room, and go once they are deleted', async () => {
  signIn(13);
  const seal = await prepareClosingDrafts(13);
  const entry = 'osmire.closing-drafts.13';
  localStorage.setItem(entry, seal([[1, 'last words']]));
  await withFullDisk(async () => {
    // Nothing could be stored, so the words come from what the closed pages still hold, and the
    // second start finds them there again.
    expect(await startPage(13)).toEqual(new Map([[1, 'last words']]));
    expect(await startPage(13)).toEqual(new Map([[1, 'last words']]));
  });
  expect(await startPage(13)).toEqual(new Map([[1, 'last words']]));
  expect(localStorage.getItem(entry)).toBeNull();

  localStorage.setItem(entry, seal([[1, 'last words again']]));
  await withFullDisk(async () => {
    expect(await startPage(13)).toEqual(new Map([[1, 'last words again']]));
    await expectDrafts();
    recordDraftChange(1, '');
    await expect.poll(() => loadComposerDrafts(13)).toEqual(new Map());
    // The deletion is still noted as unwritten, because older words for 1 wait without room.
    // Closing adds the empty text behind them, and the next start lets it win.
    window.dispatchEvent(new PageTransitionEvent('pagehide'));
    expect(await startPage(13)).toEqual(new Map());
  });
  // With room again the outcome must be the same: the old words may be stored now, but the empty
  // text that follows removes them.
  expect(await startPage(13)).toEqual(new Map());
  releaseDraftAccount(13);
});
