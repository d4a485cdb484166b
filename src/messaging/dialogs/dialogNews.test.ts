/*
 * Follows encrypted messages from delivery to the cached conversation list, with Ada writing and
 * Bea reading. A test first loads the list, since news for a conversation that is not listed only
 * asks for a refresh, and then hands messages to showInDialogList. Opening them takes time and
 * runs in order within a conversation, so results are polled for rather than read at once. The
 * query cache and message store are shared modules, and every test gets new people and
 * conversations.
 */
import { beforeEach, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { runDecryptJob } from '@/messaging/decrypt/decryptQueue';
import { useMessageStore } from '@/messaging/store/messageStore';
import { messageEvents } from '@/messaging/sync/messageEvents';
import { createTestDialog } from '@/testing/conversations';
import { deliver, reactionTo, writeMessage } from '@/testing/encryptedMessages';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { applyMessageToDialogList } from './dialogList';
import { showInDialogList, showReadInDialogList } from './dialogNews';
import { dialogsQuery } from './dialogsQuery';
import { hideListedEvent } from './fetchLatestMessage';
import { reportRead } from './reportRead';

let ada: Person;
let bea: Person;
let quiet: number;
let talk: number;

// Bea has to be the acting person at the end, because showInDialogList takes the reader from the
// current session.
beforeEach(async () => {
  queryClient.clear();
  [ada, bea] = [await registerPerson(), await registerPerson()];
  talk = await createTestDialog(ada.userId, bea.userId);
  quiet = await createTestDialog(bea.userId);
  await actAs(bea);
});

/**
 * The id is known only where this device has matched the last message with one of its own, so it
 * also shows that the row was not merely copied from the server.
 */
const rows = () =>
  queryClient
    .getQueryData(queryKeys.dialogs)
    ?.map(({ dialogId, unreadCount, lastMessage }) => [dialogId, unreadCount, lastMessage?._id]);

test('an encrypted message takes its place at once; a reaction stays out, also when the list is read again', async () => {
  await queryClient.fetchQuery(dialogsQuery());
  const hello = await deliver(talk, ada, bea, await writeMessage(ada, bea, 'Hello'));
  showInDialogList(hello);
  await expect.poll(rows).toContainEqual([talk, 1, hello.id]);

  const event = await deliver(talk, ada, bea, await writeMessage(ada, bea, reactionTo(hello.id)));
  // Written before: it makes this page Ada's for a while, which ends what Bea's is opening.
  const more = await deliver(talk, ada, bea, await writeMessage(ada, bea, 'More'));
  // Both calls are made without waiting between them, so the second arrives while the first is
  // still being opened.
  showInDialogList(event);
  // One that comes right behind it must not be overtaken.
  showInDialogList(more);
  await expect.poll(rows).toContainEqual([talk, 2, more.id]);

  // A `staleTime` of 0 forces a new reading. The noted id of the reaction is then subtracted from
  // the server's count, leaving hello and the later message.
  await queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
  expect(rows()).toContainEqual([talk, 2, more.id]);
  expect(rows()).toContainEqual([quiet, 0, undefined]);
});

test('a reaction that takes too long to open is taken out of the list again', async () => {
  await queryClient.fetchQuery(dialogsQuery());
  const hello = await deliver(talk, ada, bea, await writeMessage(ada, bea, 'Hello'));
  showInDialogList(hello);
  await expect.poll(rows).toContainEqual([talk, 1, hello.id]);
  const event = await deliver(talk, ada, bea, await writeMessage(ada, bea, reactionTo(hello.id)));
  const more = await deliver(talk, ada, bea, await writeMessage(ada, bea, 'More'));
  // The promise assigns its resolver at once, so the placeholder is replaced before anything can
  // call it.
  let endOtherWork = () => {};
  const otherWork = new Promise<void>((resolve) => {
    endOtherWork = resolve;
  });
  // These jobs stay pending and hold up the queue, so opening the reaction outlasts the 2000 ms of
  // `PATIENCE`.
  for (let job = 0; job < 3; job += 1) void runDecryptJob(() => otherWork);
  showInDialogList(event);
  // After the wait the reaction is treated as an ordinary message and counted.
  await expect.poll(rows).toContainEqual([talk, 2, event.id]);
  showInDialogList(more);
  await expect.poll(rows).toContainEqual([talk, 3, more.id]);
  endOtherWork();
  // The late finding lowers 3 to 2 although the reaction is no longer the last message: hideEvent
  // is told that it had been shown.
  await expect.poll(rows).toContainEqual([talk, 2, more.id]);
});

test('after a start, reactions of the meantime do not stand in for what was said before them', async () => {
  const hello = await deliver(talk, ada, bea, await writeMessage(ada, bea, 'Hello'));
  await deliver(talk, ada, bea, await writeMessage(ada, bea, reactionTo(hello.id)));
  // On another device of the same account.
  await deliver(talk, bea, ada, await writeMessage(bea, ada, reactionTo(hello.id, '🎉')));
  const last = await deliver(
    talk,
    bea,
    ada,
    await writeMessage(bea, ada, reactionTo(hello.id, '🔥')),
  );
  await actAs(bea);
  await queryClient.fetchQuery(dialogsQuery());
  // No account is passed, so the count stays as served; the step only gives the last message its
  // id.
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) => applyMessageToDialogList(dialogs, last));
  expect(rows()).toContainEqual([talk, 2, last.id]);

  // The search has to pass all three reactions to reach hello. Only Ada's was in the count, so 2
  // becomes 1.
  await hideListedEvent(last, bea.userId);
  expect(rows()).toContainEqual([talk, 1, hello.id]);
  await queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
  expect(rows()).toContainEqual([talk, 1, hello.id]);
});

test('what is read on another device while the list still opens it does not count as unread', async () => {
  await queryClient.fetchQuery(dialogsQuery());
  const hello = await deliver(talk, ada, bea, await writeMessage(ada, bea, 'Hello'));
  showInDialogList(hello);
  // Called before the message is open, when there is nothing to clear yet. The second clearing,
  // queued behind the opening, is the one that brings the count back to 0.
  showReadInDialogList(talk);
  // Waits for the id alone, because the count may be 1 for a moment before that queued step runs.
  await expect.poll(() => rows()?.find(([id]) => id === talk)?.[2]).toBe(hello.id);
  await expect.poll(rows).toContainEqual([talk, 0, hello.id]);
});

test('what is read in the open conversation before the list has opened it does not count as unread', async () => {
  await queryClient.fetchQuery(dialogsQuery());
  const hello = await deliver(talk, ada, bea, await writeMessage(ada, bea, 'Hello'));
  useMessageStore
    .getState()
    .setInitial(talk, { messages: [hello], hasMore: false, nextBeforeId: null });
  showInDialogList(hello);
  // The mark is set after the message was handed over. It still takes effect, because asRead looks
  // up the known messages only when the opened message is shown.
  useMessageStore.getState().markRead(talk, new Set([hello.id]));
  reportRead(talk);
  await expect.poll(rows).toContainEqual([talk, 0, hello.id]);
});

test('what its author deletes before anybody has read it no longer counts, and counts down once', async () => {
  await queryClient.fetchQuery(dialogsQuery());
  const messages = [];
  for (const text of ['One', 'Two', 'Three']) {
    messages.push(await deliver(talk, ada, bea, await writeMessage(ada, bea, text)));
  }
  // The deletion carries only an id, so the message must be known here to tell whether it was
  // unread.
  useMessageStore.getState().setInitial(talk, { messages, hasMore: false, nextBeforeId: null });
  for (const message of messages) showInDialogList(message);
  const [one, two, three] = messages.map(({ id }) => id);
  await expect.poll(rows).toContainEqual([talk, 3, three]);
  const deletedAt = new Date().toISOString();
  // The first message is reported twice but may be subtracted only once: 3 - 1 - 1 = 1. The third
  // stays, so the row keeps its last message.
  for (const messageId of [one, two, one]) {
    if (messageId) messageEvents.message_deleted({ dialogId: talk, messageId, deletedAt });
  }
  await expect.poll(rows).toContainEqual([talk, 1, three]);
});
