/*
 * Builds the device of an account with 1,000 conversations, and seals further messages to that
 * account on request. One real encrypted message serves as the model for the last message of each
 * conversation, and the readable text is written straight into the plaintext store. The dialog
 * list is fetched first and then updated message by message, with cache persistence running
 * throughout. What fillList gives is the reader that sealMessages expects.
 */
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { resolveKeyState } from '@/crypto/identity/keyService';
import { confirmPendingRecovery } from '@/crypto/identity/recovery';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { runInBatches } from '@/lib/batches';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { writeMessage } from '@/testing/encryptedMessages';
import { type Person, registerPerson, registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import type { TestMessages } from '../server/areas/messages/testRoutes';
import { toCurrentUser } from '../src/contract/users';
import { getMessage } from '../src/messaging/api/messages';
import { applyMessageToDialogList } from '../src/messaging/dialogs/dialogList';
import { dialogsQuery } from '../src/messaging/dialogs/dialogsQuery';
import { startCachePersistence } from '../src/messaging/store/persistedCaches';
import { useAuthStore } from '../src/session/authStore';

const CONVERSATIONS = 1000;

/**
 * Narrower than Person: the public key sits at the top level here, and sealMessages puts it back
 * under `identity`.
 */
type Reader = Pick<Person, 'userId' | 'pqPublicKeyB64'> & { publicKeyB64: string };

/**
 * Leaves the device of somebody with 1,000 conversations, each with an encrypted last message that was read here.
 * Gives who that is.
 */
export async function fillList(): Promise<Reader> {
  const [ada, bea] = [await registerPerson(), await registerPerson()];
  // As heavy as a real one, which it is.
  const sealed = await writeMessage(ada, bea, 'See you at the station then');

  const peers: number[] = [];
  for (let i = 0; i < CONVERSATIONS; i += 1) {
    peers.push((await registerTestAccount({ displayName: `Person ${i}` })).id);
  }
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  await resolveKeyState(user.id);
  await confirmPendingRecovery();
  const stop = startCachePersistence();
  const conversations: { dialogId: number; peerId: number; messageId: number }[] = [];
  for (const peerId of peers) {
    const dialogId = await createTestDialog(user.id, peerId);
    // Swaps the last 12 characters for ten digits and the closing `"}`, so the length stays the
    // same while the contents differ. Dialog 42 ends in `0000000042"}`. This relies on the sealed
    // content being JSON that ends in a string of at least ten characters.
    const content = `${sealed.content?.slice(0, -12)}${String(dialogId).padStart(10, '0')}"}`;
    const [messageId = 0] = await addTestMessages(dialogId, peerId, [{ ...sealed, content }]);
    conversations.push({ dialogId, peerId, messageId });
  }
  await controlServer({ actAs: user.id });
  // Puts the list into the query cache before the updates below, which build on what is there.
  await queryClient.fetchQuery(dialogsQuery());
  // Eight at a time, not a thousand requests at once. The text is stored before the list is
  // updated, so it is already there when the list changes.
  await runInBatches(conversations, 8, async ({ dialogId, peerId, messageId }) => {
    const message = await getMessage(messageId);
    const text = `What person ${peerId} wrote last`;
    await writePlaintext(user.id, dialogId, messageId, text, message.content, 1, peerId);
    queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
      applyMessageToDialogList(dialogs, message, user.id),
    );
  });
  // Time for persistence to write the last changes before it is stopped.
  await new Promise((resolve) => setTimeout(resolve, 1500));
  stop();
  const { publicKeyB64, pqPublicKeyB64 } = useE2eeStore.getState();
  if (!publicKeyB64 || !pqPublicKeyB64) throw new Error('The account has no keys.');
  return { userId: user.id, publicKeyB64, pqPublicKeyB64 };
}

/** Messages to the reader that only their device can open, as the server will store them. */
export async function sealMessages(reader: Reader, count: number): Promise<TestMessages> {
  const { userId, publicKeyB64, pqPublicKeyB64 } = reader;
  const writer = await registerPerson();
  const dialogId = await createTestDialog(userId, writer.userId);
  // Holds just these fields of a Person, so the cast is sound only while writeMessage reads no
  // others of the recipient.
  const to = { userId, identity: { publicKeyB64 }, pqPublicKeyB64 } as Person;
  const messages: TestMessages['messages'] = [];
  // One after the other, numbered from 0 by the length so far. A count of 0 gives an empty list.
  while (messages.length < count) {
    messages.push(await writeMessage(writer, to, `Message ${messages.length}`));
  }
  // Registering the writer is done by now, and the reader is the acting account again. The
  // messages are handed back and not added to the dialog here.
  await controlServer({ actAs: userId });
  return { dialogId, senderId: writer.userId, messages };
}
