/*
 * Checks that stored message texts leave the device when their message, history or conversation is
 * deleted. `read` creates a conversation and stores its words, the tests delete through the API,
 * and `kept` lists what the store still holds. Deletion reaches the store some time after the call
 * returns, so the results are polled. Both people are shared by the tests, so each test works in a
 * conversation of its own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { noteOpenedText } from '@/crypto/replay';
import { readDialogPlaintexts, writePlaintext } from '@/crypto/vault/plaintextStore';
import { deleteDialog } from '@/messaging/api/dialogs';
import { deleteMessageRest, getMessages } from '@/messaging/api/messages';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { connect, disconnect, meetPeople, part } from '@/testing/device';
import type { Person } from '@/testing/people';
import { useMessageStore } from './messageStore';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  [ada, bea] = await meetPeople();
});
afterAll(part);

const words = ['first', 'second', 'third'];

/** A conversation whose texts this device has read. */
async function read(): Promise<{ dialogId: number; ids: number[] }> {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const ids = await addTestMessages(dialogId, ada.userId, words);
  await Promise.all(
    ids.map((id, i) => writePlaintext(ada.userId, dialogId, id, words[i] ?? '', words[i] ?? '')),
  );
  return { dialogId, ids };
}

/**
 * Gathers the batches in the order the store yields them, newest message first.
 */
async function kept(dialogId: number): Promise<string[]> {
  const found: string[] = [];
  for await (const texts of readDialogPlaintexts(ada.userId, dialogId)) {
    found.push(...texts.map(({ text }) => text));
  }
  return found;
}

test('the words of a deleted message are gone, also when the device hears of it later', async () => {
  const { dialogId, ids } = await read();
  expect(await kept(dialogId)).toEqual(['third', 'second', 'first']);
  await deleteMessageRest(ids[1] ?? 0);
  await expect.poll(() => kept(dialogId)).toEqual(['third', 'first']);

  disconnect();
  await deleteMessageRest(ids[0] ?? 0);
  // Read once, without polling: while disconnected the device has not heard of the deletion, so
  // `first` is still there until `connect`.
  expect(await kept(dialogId)).toEqual(['third', 'first']);
  await connect();
  await expect.poll(() => kept(dialogId)).toEqual(['third']);

  // What has been said since then stays with a cleared history.
  useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
  // `forgetCleared` looks for cleared messages among the items in the store, which is why the page
  // was loaded before this.
  await deleteDialog(dialogId, 'self');
  const [later = 0] = await addTestMessages(dialogId, bea.userId, ['later']);
  await writePlaintext(ada.userId, dialogId, later, 'later', 'later');
  // A `staleTime` of 0 makes a cached list count as stale, so this one is fetched after the
  // clearing.
  await queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
  await expect.poll(() => kept(dialogId)).toEqual(['later']);
});

test('with a conversation goes everything that is known of its messages', async () => {
  const { dialogId, ids } = await read();
  const [id = 0] = ids;
  const opened = { userId: ada.userId, senderId: ada.userId, dialogId };
  const sealed = btoa('a ciphertext that was opened once');
  expect(await noteOpenedText({ ...opened, messageId: id }, sealed)).toBe(true);
  // The same ciphertext under another message id is refused as long as the first opening is noted.
  expect(await noteOpenedText({ ...opened, messageId: id + 1000 }, sealed)).toBe(false);
  await deleteDialog(dialogId, 'everyone');
  await expect.poll(() => kept(dialogId)).toEqual([]);
  // `forgetConversation` clears the texts before it calls `forgetOpened`, so an empty list does
  // not yet mean that the opening is forgotten.
  await expect.poll(() => noteOpenedText({ ...opened, messageId: id + 1000 }, sealed)).toBe(true);
});
