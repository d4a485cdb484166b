/*
 * Checks the folders that two people share, from the change on one device through sealing and the
 * server to what the other can open. Ada and Bea take turns on one device, so the query cache and
 * the key store are shared state that has to be emptied or put back between steps. Each test gets
 * a conversation without folders, and most expectations read the server's record afresh instead of
 * the cache. Faults and altered answers of the server stand for lost replies, other devices and
 * foreign keys.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { CategoriesRecord, CategoriesUpdate } from '@/contract/ai';
import type { JournalEvent } from '@/contract/journal';
import { observationOf, replacePeerIdentity } from '@/crypto/direct/peerPins';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { generateIdentity } from '@/crypto/protocol/envelopes/identityKeys';
import { encryptMessage } from '@/crypto/protocol/envelopes/staticEnvelope';
import { dialogChanged } from '@/messaging/api/dialogChanged';
import { useMessageStore } from '@/messaging/store/messageStore';
import { applySyncEvents } from '@/messaging/sync/applySyncEvents';
import { createTestDialog } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { testMessage } from '@/testing/messages';
import { requestLog, serve } from '@/testing/network';
import { actAs, type Person } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { showBranch, useActiveBranchStore } from './activeBranchStore';
import { categoriesQueryKey } from './cachedCategories';
import { getAiCategories, putAiCategories } from './categoriesApi';
import { createFolder, deleteFolder, fileMessages, putIntoFolder } from './categoryChanges';
import {
  categoriesQuery,
  clearCategories,
  fetchDialogCategories,
  nothingStored,
} from './storedCategories';

let ada: Person;
let bea: Person;
let dialogId: number;

/** Another person, on a device that knows nothing of the last one. */
async function sitDown(person: Person) {
  await actAs(person);
  // A cached dialog names the other person as its participant, so the one read for Ada could give
  // Bea her own keys as those of her contact.
  queryClient.clear();
}

beforeAll(async () => {
  [ada, bea] = await meetPeople();
  for (const [me, peer] of [
    [ada, bea],
    [bea, ada],
  ] as const) {
    // With a pinned contact and keys of one's own, sealing no longer depends on the security
    // level. The pin is also what a record's foreign key is compared with when it is opened, so
    // both directions are needed.
    await replacePeerIdentity(me.userId, peer.userId, observationOf(peer.publicIdentity));
  }
});
beforeEach(async () => {
  await sitDown(ada);
  dialogId = await createTestDialog(ada.userId, bea.userId);
  // Should the pair get the same conversation again, this also drops changes that still wait to be
  // repeated; otherwise a timer from the test before could bring its folders back.
  await clearCategories(dialogId);
});
afterAll(part);

/**
 * Reads from the server, past the query cache. A record that cannot be opened gives 'locked',
 * which keeps it apart from an empty list.
 */
const folders = async () => {
  const { document, locked } = await fetchDialogCategories(dialogId);
  return locked ? 'locked' : document.categories.map(({ name, messageIds }) => [name, messageIds]);
};
const path = () => `/api/ai/categories/${dialogId}`;
/** The server gives another record than it has. */
const serveRecord = (change: (record: CategoriesRecord) => Partial<CategoriesRecord>) =>
  serve(path(), ({ categories }: { categories: CategoriesRecord }) => ({
    categories: { ...categories, ...change(categories) },
  }));

test('both people make folders, and neither loses those of the other', async () => {
  await sitDown(bea);
  const trips = await createFolder(dialogId, { name: 'Trips', emoji: '✈️' });
  await sitDown(ada);
  // This device has read nothing since.
  queryClient.setQueryData(categoriesQueryKey(dialogId), nothingStored);
  // All three start from an outdated empty cache. They succeed only because each change reads the
  // stored list before it writes, and so finds Trips and what the others have added.
  await Promise.all([
    createFolder(dialogId, { name: 'Work', messageIds: [4] }),
    createFolder(dialogId, { name: 'Home' }),
    putIntoFolder(dialogId, trips, 4),
  ]);
  // Names are compared without regard to case, so this one clashes with Trips.
  await expect(createFolder(dialogId, { name: 'TRIPS' })).rejects.toThrow('There is already');
  const all = [
    ['Trips', [4]],
    ['Work', [4]],
    ['Home', []],
  ];
  // Message 4 is in two folders: putting it into one does not take it out of another.
  expect(await folders()).toEqual(all);
  await sitDown(bea);
  expect(await folders()).toEqual(all);
  showBranch(dialogId, trips);
  await deleteFolder(dialogId, trips);
  // A deleted folder must not stay the active branch, or new messages would be filed into
  // something that is gone.
  expect(useActiveBranchStore.getState().active[dialogId]).toBeNull();
  expect(await folders()).toEqual(all.slice(1));
});

// The server stores the first PUT and only its answer is lost. The second try therefore meets a
// list that already has Home, and must neither add another nor fail because the name is taken.
test('a folder whose answer was lost is made, once', async () => {
  await controlServer({ fault: { path: path(), method: 'PUT', kind: 'lose-answer', times: 1 } });
  await createFolder(dialogId, { name: 'Home', messageIds: [4] });
  expect(await folders()).toEqual([['Home', [4]]]);
});

test('a folder comes back that another device has overwritten in the same instant', async () => {
  await createFolder(dialogId, { name: 'Home' });
  const older = await getAiCategories(dialogId);
  const work = await createFolder(dialogId, { name: 'Work' });
  await putIntoFolder(dialogId, work, 4);
  // Writes the list with Home alone straight to the server, as a device would that had read it
  // before Work was made.
  await putAiCategories(dialogId, {
    payload: older?.payload,
    ...older?.envelope,
  } as CategoriesUpdate);
  expect(await folders()).toEqual([['Home', []]]);
  // The repeat comes about a second after the first change and makes all three again in order:
  // Home is there already, Work is added, and message 4 is filed into it.
  await expect.poll(folders, { timeout: 5000 }).toEqual([
    ['Home', []],
    ['Work', [4]],
  ]);
  // The repeated folder needs its old id, because the filing that follows it names the folder by
  // that id.
  expect((await fetchDialogCategories(dialogId)).document.categories[1]?.id).toBe(work);
});

test('what others have changed while this device was away is read again', async () => {
  // Of this conversation no other news is on its way.
  const away = 987_654;
  // Only a query that exists can be marked as outdated, so the cache gets an entry first.
  queryClient.setQueryData(categoriesQueryKey(away), nothingStored);
  const event = { eventType: 'dialog_categories_updated', entityType: 'dialog', sequence: 1 };
  const entry = { ...event, entityId: away, payload: { dialogId: away } };
  await applySyncEvents([entry as JournalEvent], () => undefined);
  const state = () => queryClient.getQueryState(categoriesQueryKey(away));
  // Nothing on screen uses this query, so it is marked but not fetched again, and the mark stays
  // to be seen.
  await expect.poll(() => state()?.isInvalidated).toBe(true);
});

test('the server cannot read them, whatever level it names', async () => {
  // Level 'off' permits plain text only where sealing is impossible. Here the contact is pinned
  // and the keys are present, so the list is sealed all the same.
  queryClient.setQueryData(queryKeys.dialogSecurity(dialogId), { level: 'off' } as never);
  await createFolder(dialogId, { name: 'Surprise party' });
  const record = await getAiCategories(dialogId);
  expect(record).toMatchObject({ encrypted: true, envelope: { pqEnvelope: expect.any(String) } });
  expect(JSON.stringify(record)).not.toContain('Surprise');

  // Taken before the identity is locked, so this copy still holds the keys that are put back
  // further down.
  const { status, ...locked } = useE2eeStore.getState();
  locked.setLocked(ada.identity.publicKeyB64, true);
  expect(await folders()).toBe('locked');
  // A list that cannot be read must not be changed either: the whole list is written each time,
  // and the hidden folders would be lost.
  await expect(createFolder(dialogId, { name: 'Plain' })).rejects.toMatchObject({ code: 'LOCKED' });
  useE2eeStore.setState({ ...locked, status });
  expect(await folders()).toEqual([['Surprise party', []]]);
});

test('nothing is sealed for keys that the server has put in the place of theirs', async () => {
  const { publicKeyB64, pqPublicKeyB64 } = await generateIdentity();
  const detail = `/api/chat/dialogs/${dialogId}`;
  // Each contact has two public keys. They are exchanged one at a time, since either of them alone
  // has to stop the sealing.
  for (const keys of [{ publicKey: publicKeyB64 }, { pqPublicKey: pqPublicKeyB64 }]) {
    serve(detail, (dialog: { participant: object }) => ({
      ...dialog,
      participant: { ...dialog.participant, ...keys },
    }));
    // Has the dialog read again, so that the sealing meets the exchanged key and not the cached
    // one.
    await dialogChanged(dialogId);
    await expect(createFolder(dialogId, { name: 'Ours' })).rejects.toMatchObject({
      code: 'PEER_IDENTITY_CHANGED',
    });
  }
  serve(detail);
  await dialogChanged(dialogId);
  // The refused attempts have left nothing behind, not even a plain list.
  expect(await getAiCategories(dialogId)).toBeNull();
});

test('a list that neither of them has sealed is not opened', async () => {
  await createFolder(dialogId, { name: 'Ours' });
  const stranger = await generateIdentity();
  const json = '{"categories":[{"name":"Forged"}]}';
  // Made with Ada's real public key, so her private key could open it. Only the comparison of the
  // stranger's key with Bea's pin keeps it shut.
  const forged = await encryptMessage(json, stranger.privateKey, ada.identity.publicKeyB64);
  const envelope = {
    iv: forged.iv,
    hmac: forged.hmac,
    senderPublicKey: stranger.publicKeyB64,
    peerPublicKey: ada.identity.publicKeyB64,
    pqEnvelope: null,
  };
  serveRecord(() => ({ payload: forged.content, generatedBy: bea.userId, envelope }));
  expect(await folders()).toBe('locked');
  // The same in one's own name.
  const { senderPublicKey, peerPublicKey } = envelope;
  // The record now counts as Ada's own, where the sender's key is hers and the other key is the
  // contact's. The two are swapped so that the stranger's key again lands where the pin is
  // checked.
  serveRecord(() => ({
    payload: forged.content,
    envelope: { ...envelope, senderPublicKey: peerPublicKey, peerPublicKey: senderPublicKey },
  }));
  expect(await folders()).toBe('locked');
  // A record that is marked as encrypted but has no envelope is not read as plain text.
  serveRecord(() => ({ envelope: null }));
  expect(await folders()).toBe('locked');
  serve(path());
  expect(await folders()).toEqual([['Ours', []]]);
});

test('lists from before they were sealed are read, and sealed with the next change', async () => {
  const old = { version: 2, categories: [{ id: 'c_old', name: 'Old', messageIds: [7] }] };
  await putAiCategories(dialogId, {
    payload: JSON.stringify(old),
    coveredTo: 40,
    messageCount: 12,
  });
  expect(await folders()).toEqual([['Old', [7]]]);
  await putIntoFolder(dialogId, 'c_old', 9);
  // A change by hand passes on how far AI had read, 40 and 12 here; otherwise moving one message
  // would erase it.
  expect(await getAiCategories(dialogId)).toMatchObject({
    encrypted: true,
    coveredTo: 40,
    messageCount: 12,
  });
  expect(await folders()).toEqual([['Old', [7, 9]]]);
});

test('only messages without a folder are filed, and only then is the server asked', async () => {
  const work = await createFolder(dialogId, { name: 'Work', messageIds: [1] });
  const home = await createFolder(dialogId, { name: 'Home' });
  // Brings the cached list up to date before requests are counted, so that a late read does not
  // spoil the count.
  await queryClient.fetchQuery({ ...categoriesQuery(dialogId), staleTime: 0 });
  const before = requestLog.length;
  // Message 1 already lies in Work and -4 has no lasting id, so nothing is left to file.
  await fileMessages(dialogId, home, [1, -4]);
  expect(requestLog.length).toBe(before);
  await fileMessages(dialogId, home, [1, 2]);
  expect(await folders()).toEqual([
    ['Work', [1]],
    ['Home', [2]],
  ]);
  useMessageStore.getState().setInitial(dialogId, {
    messages: [testMessage({ id: 40, dialogId })],
    hasMore: false,
    nextBeforeId: null,
  });
  showBranch(dialogId, work);
  // The branch remembers the newest message loaded when it was opened. Automatic filing takes only
  // higher ids, so 40 itself stays where it is and 41 would be the first to go in.
  expect(useActiveBranchStore.getState().active[dialogId]).toEqual({ categoryId: work, since: 40 });
});
