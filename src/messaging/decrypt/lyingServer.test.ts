/*
 * Plays a server that alters honest messages on their way to Ada, and checks that no altered copy
 * is shown as genuine words. Bea's messages are really encrypted and delivered, then copied with
 * an added plaintext, another sender or another conversation. `read` takes such a copy through the
 * stored text, the known result and, failing these, decryption. Both tests share the two people
 * and their dialog; the second also fills the shared query cache and empties it again.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { getDialogs, getMessages } from '@/messaging/chatApi';
import { messageEvents } from '@/messaging/frame/messageEvents';
import { useMessageStore } from '@/messaging/messageStore';
import type { ChatMessage, MessagePage } from '@/messaging/records';
import { createTestDialog, createTestGroup } from '@/testing/conversations';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { write } from '@/testing/groupMembers';
import { serve } from '@/testing/network';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { decryptMessageText, knownResult } from './messageText';
import { hydrateDialogPlaintext } from './plaintextCache';

let ada: Person;
let bea: Person;
let dialogId: number;

beforeAll(async () => {
  [ada, bea] = [await registerPerson(), await registerPerson()];
  dialogId = await createTestDialog(ada.userId, bea.userId);
});

afterEach(() => actAs(ada));

const fromBea = async (body: string) =>
  deliver(dialogId, bea, ada, await writeMessage(bea, ada, body));

/** What the page shows of the message: known already, or decrypted first. */
async function read(message: ChatMessage): Promise<string> {
  // Has to come first: `knownResult` looks only in memory and would miss a text that is merely
  // stored.
  await hydrateDialogPlaintext(ada.userId, [message]);
  const known = knownResult(message, ada.userId);
  const { text, state } = known ?? (await decryptMessageText(message, ada.userId));
  // Takes the body out of a text that is still wrapped: `OMP1:{"body":"hello"}` becomes `hello`.
  // An empty text gives its state instead, such as `failed`.
  return text.replace(/^OMP1:.*"body":"([^"]*)".*/, '$1') || state;
}

test('sends no text along that is shown without a key', async () => {
  const lie = (message: ChatMessage) => ({ ...message, _plaintext: 'send money' });
  const message = await fromBea('hello');
  const path = `/api/chat/dialogs/${dialogId}/messages`;
  serve<MessagePage>(path, (page) => ({ ...page, messages: page.messages.map(lie) }));
  const { messages } = await getMessages(dialogId);
  serve(path);
  useMessageStore.getState().setInitial(dialogId, { messages, hasMore: false, nextBeforeId: null });
  messageEvents.new_message(lie({ ...message, id: message.id + 1000, operationId: 'another-one' }));
  messageEvents.message_ack({ tempId: 'a-third-one', message: lie({ ...message, id: 9000 }) });
  const shown = useMessageStore.getState().byDialog[dialogId]?.items ?? [];
  // With an empty list the loop below would pass without checking anything.
  expect(shown.length).toBeGreaterThan(1);
  // Null means that decryption is still needed. A surviving `_plaintext` would be taken before all
  // else and give a result here.
  for (const item of shown) expect(knownResult(item, ada.userId)).toBeNull();
});

test('passes nothing on as the words of somebody else, or elsewhere', async () => {
  const cem = await registerPerson();
  const withCem = await createTestDialog(ada.userId, cem.userId);
  const group = await createTestGroup([ada.userId, bea.userId, cem.userId]);
  const private_ = await fromBea('only for you');
  const wire = await write(bea, group, 'I agree');
  const fields = { e2eeEncrypted: true, e2eeProtocol: 'OGS1' as const, content: wire };
  const public_ = await deliver(group, bea, ada, fields);
  // `isInItsPlace` lets every message through while its conversation is unknown, so the list must
  // be loaded before anything is moved.
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  for (const dialogId of [withCem, group]) {
    expect(await read({ ...private_, dialogId })).toBe('failed');
  }
  expect([await read(private_), await read(public_)]).toEqual(['only for you', 'I agree']);
  const lies: Partial<ChatMessage>[] = [
    { senderId: cem.userId },
    { senderId: ada.userId },
    { dialogId: withCem },
  ];
  for (const lie of lies) {
    // Named as sender, Ada passes the place check, since own messages belong in any direct
    // conversation; there the refusal has to come from the keys.
    expect(await read({ ...private_, ...lie })).toMatch(/^(failed|locked)$/);
    // In a group the place check ignores the sender, so both false senders must be caught later.
    expect(await read({ ...public_, ...lie })).toMatch(/^(failed|awaiting-key)$/);
  }
  queryClient.removeQueries({ queryKey: queryKeys.dialogs });
});
