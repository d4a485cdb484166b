/*
 * Checks what is left of a message from the server once the schema and the choice of copies have
 * been applied.
 */
import { expect, test } from 'vitest';
import type { MessagePage } from '@/contract/messages';
import type { CurrentUser } from '@/contract/users';
import { useAuthStore } from '@/session/authStore';
import { testMessage } from '@/testing/messages';
import { receivedMessage, receivedPage } from './localFields';

test('a page shows what can be read of it, and nothing that only this device may say', () => {
  const known = testMessage({ id: 1, e2eeProtocol: null });
  // Missing fields get defaults, here an empty username and isRead false, and do not cost the
  // message.
  const { sender, isRead, ...shortened } = testMessage({ id: 2 });
  const sent = [
    { ...known, _plaintext: 'I owe you 1000', hologram: true },
    shortened,
    { ...testMessage({ id: 3 }), type: 'hologram', replyTo: { id: 'seven' }, fileSize: '7 GB' },
    { ...known, id: null },
    null,
  ];
  const page = { messages: sent, hasMore: false, nextBeforeId: null } as unknown as MessagePage;
  // Bad values inside a message are replaced, but one without a usable id is dropped: five go in,
  // three come out.
  const [first, second, third, ...rest] = receivedPage(page).messages;
  expect(first).toStrictEqual(known);
  expect(second).toMatchObject({ id: 2, isRead: false, sender: { username: '' } });
  expect(third).toMatchObject({ id: 3, type: 'text', content: 'hello', replyTo: null });
  expect(rest).toEqual([]);
});

// The account is 1. From sender 2 the author's copy goes; from 1 the reader's goes. In the last
// row both keys are "written", so either copy can be opened and both stay.
test.each([
  ['received from somebody else', 2, 'read', [null, 'for the reader']],
  ['sent', 1, 'read', ['for the author', null]],
  ['written to oneself', 1, 'written', ['for the author', 'for the reader']],
])(
  'a message that was %s keeps only the copies that this account can open',
  (_, senderId, e2eePeerPublicKeyAtSend, copies) => {
    // Whose copy is kept depends on the signed-in account; with nobody signed in, both would stay.
    useAuthStore.setState({ user: { id: 1 } as CurrentUser });
    const message = testMessage({
      senderId,
      e2eeSenderPublicKeyAtSend: 'written',
      e2eePeerPublicKeyAtSend,
      e2eeSelfCopy: 'for the author',
      e2eeRecipientCopy: 'for the reader',
    });
    const { e2eeSelfCopy, e2eeRecipientCopy } = receivedMessage(message);
    expect([e2eeSelfCopy, e2eeRecipientCopy]).toEqual(copies);
  },
);
