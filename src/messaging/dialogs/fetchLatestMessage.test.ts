/*
 * Runs the reading of last messages against a test server, for somebody whose device has the list
 * but has not read the messages. In each test Ada writes, Bea takes over the device and loads the
 * list, and then the reading is set going, from the row or from messages handed to the list. No
 * promise comes back from that, so the outcome is polled from the cached row, as a pair of message
 * id and unread count.
 */
import { beforeEach, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { deleteMessageRest, getMessages } from '@/messaging/api/messages';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { reactionTo, writeMessage } from '@/testing/encryptedMessages';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { showInDialogList } from './dialogNews';
import { dialogsQuery } from './dialogsQuery';
import { fetchLatestMessage } from './fetchLatestMessage';

let ada: Person;
let bea: Person;
let talk: number;

beforeEach(async () => {
  queryClient.clear();
  [ada, bea] = [await registerPerson(), await registerPerson()];
  talk = await createTestDialog(ada.userId, bea.userId);
});

const row = () => queryClient.getQueryData(queryKeys.dialogs)?.find((it) => it.dialogId === talk);
const shown = () => [row()?.lastMessage?._id, row()?.unreadCount];

/** Words, two reactions to them and a call that was declined, for Bea, who has just come to this device. */
async function writeMuch(): Promise<number[]> {
  const words = await writeMessage(ada, bea, 'Hello');
  const [hello = 0] = await addTestMessages(talk, ada.userId, [words]);
  const declined = JSON.stringify({ callType: 'voice', status: 'declined' });
  const rest = [
    { type: 'call' as const, payload: declined, e2eeEncrypted: false },
    await writeMessage(ada, bea, reactionTo(hello)),
    await writeMessage(ada, bea, reactionTo(hello, '❤️')),
  ];
  const ids = await addTestMessages(talk, ada.userId, rest);
  await actAs(bea);
  await queryClient.fetchQuery(dialogsQuery());
  // The server counts all four, reactions included. The tests expect 1 in the end, so the two
  // reactions are not all that is taken off.
  expect(row()?.unreadCount).toBe(4);
  return [hello, ...ids];
}

test('a new device shows the last message that shows something, and counts nothing else', async () => {
  const [, call] = await writeMuch();
  const listed = row();
  if (listed) fetchLatestMessage(listed, listed.lastMessage?.createdAt ?? '');
  await expect.poll(shown).toEqual([call, 1]);
  // A staleTime of 0 has the list fetched anew, and the answer passes through
  // withKnownLastMessages: what was found out must outlast a fresh list.
  await queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
  expect(shown()).toEqual([call, 1]);
});

test('where the last message was deleted, the one before it is shown, also after a failed request', async () => {
  const texts = [await writeMessage(ada, bea, 'One'), await writeMessage(ada, bea, 'Two')];
  const [one, two = 0] = await addTestMessages(talk, ada.userId, texts);
  await deleteMessageRest(two);
  await actAs(bea);
  await queryClient.fetchQuery(dialogsQuery());
  const path = `/api/chat/dialogs/${talk}/messages`;
  // The row asks only once here, and a failure that got through would merely forget that it had
  // asked. So askAgain must get past this refusal within the one call.
  await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 503 } });
  const listed = row();
  if (listed) fetchLatestMessage(listed, listed.lastMessage?.createdAt ?? '');
  await expect.poll(shown).toEqual([one, 1]);
});

test('reactions of a night leave the count as the journal tells of them', async () => {
  const [, call] = await writeMuch();
  const { messages } = await getMessages(talk);
  for (const message of messages) showInDialogList(message);
  await expect.poll(shown).toEqual([call, 1]);
});
