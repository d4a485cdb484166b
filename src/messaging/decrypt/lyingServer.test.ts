import { afterEach, beforeAll, expect, test } from 'vitest';
import { getMessages } from '@/messaging/chatApi';
import { messageEvents } from '@/messaging/frame/messageEvents';
import { useMessageStore } from '@/messaging/messageStore';
import type { ChatMessage, MessagePage } from '@/messaging/records';
import { createTestDialog } from '@/testing/conversations';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { serve } from '@/testing/network';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { knownResult } from './messageText';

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
  expect(shown.length).toBeGreaterThan(1);
  for (const item of shown) expect(knownResult(item, ada.userId)).toBeNull();
});
