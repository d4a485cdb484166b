import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { meetPeople, part } from '@/testing/device';
import { openOtherTab } from '@/testing/otherTab';
import type { Person } from '@/testing/people';
import { bindDraftAccount } from './composerDrafts';
import { loadLeavingTexts } from './draftRecords';
import { endUnsavedEdit, findUnsavedEdits, keepUnsavedWords, unsavedWords } from './unsavedEdits';

const message = { id: 3, dialogId: 7, revision: 1 };

let ada: Person;
beforeEach(async () => {
  [ada] = await meetPeople();
  bindDraftAccount(ada.userId, () => undefined);
});
afterEach(part);

const stored = async () => (await loadLeavingTexts(ada.userId)).map(({ text }) => text);

async function openEdits() {
  const tab = openOtherTab();
  const device = await tab.load<typeof import('@/testing/device')>('/src/testing/device.ts');
  const edits = await tab.load<typeof import('./unsavedEdits')>(
    '/src/messaging/drafts/unsavedEdits.ts',
  );
  await tab.load('/src/app/features.ts');
  device.signIn({ id: ada.userId, username: ada.username } as CurrentUser);
  return { ...tab, ...edits };
}

test('of two tabs that edit the same message, one that ends leaves the words of the other', async () => {
  const other = await openEdits();
  other.keepUnsavedWords(message, 'theirs');
  await expect.poll(stored).toEqual(['theirs']);
  keepUnsavedWords(message, 'mine');
  await expect.poll(stored).toEqual(['mine']);
  other.endUnsavedEdit(message);
  // The words go with its edit, and come back as it lets go of them.
  await new Promise((resolve) => setTimeout(resolve, 600));
  await expect.poll(stored).toEqual(['mine']);
  endUnsavedEdit(message);
  await expect.poll(stored).toEqual([]);
  other.close();
});

test('an edit whose page is loaded again goes on there, and not in a tab that nobody sees', async () => {
  const before = await openEdits();
  before.keepUnsavedWords(message, 'words');
  await expect.poll(stored).toEqual(['words']);
  const behind = await openEdits();
  await behind.findUnsavedEdits();
  Object.defineProperty(behind.window.document, 'hidden', { value: true });
  before.close();
  await new Promise((resolve) => setTimeout(resolve, 300));
  await findUnsavedEdits();
  await expect.poll(() => unsavedWords(message)).toBe('words');
  expect(behind.unsavedWords(message)).toBeUndefined();
  behind.close();
});

test('an edit that could not be read is looked for again', async () => {
  const other = { ...message, id: 4 };
  const before = await openEdits();
  before.keepUnsavedWords(other, 'words');
  await expect.poll(stored).toEqual(['words']);
  before.close();
  const next = await openEdits();
  const reading = vi
    .spyOn(next.window.IDBDatabase.prototype, 'transaction')
    .mockImplementation(() => {
      throw new DOMException('Closing', 'InvalidStateError');
    });
  await expect(next.findUnsavedEdits()).rejects.toThrow();
  reading.mockRestore();
  await next.findUnsavedEdits();
  await expect.poll(() => next.unsavedWords(other)).toBe('words');
  next.close();
});
