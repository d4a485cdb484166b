/*
 * Signs in a new account, sets up its keys and fills one channel with messages of four different
 * lengths. The caller gets the channel's id and can open it as that account.
 */
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import { resolveKeyState } from '@/crypto/identity/keyService';
import { confirmPendingRecovery } from '@/crypto/identity/recovery';
import { addTestMessages, createTestChannel } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { toCurrentUser } from '../src/contract/users';
import { useAuthStore } from '../src/session/authStore';

/** A conversation of so many messages, in which the signed-in account may write. Gives its id. */
export async function fillConversation(count: number): Promise<number> {
  const user = toCurrentUser(await registerTestAccount({ aiConsentVersion: AI_CONSENT_VERSION }));
  useAuthStore.getState().setAuthenticated(user);
  await resolveKeyState(user.id);
  await confirmPendingRecovery();
  const dialogId = await createTestChannel([user.id], 'A long one');
  // Message 5 has its sentence twice, message 99 four times. The number is repeated with it, so a
  // search for `Message 99:` finds several places in one message.
  const texts = Array.from({ length: count }, (_, n) =>
    `Message ${n}: the train leaves at seven, and the **upper trail** is open. `.repeat(
      1 + (n % 4),
    ),
  );
  await addTestMessages(dialogId, user.id, texts);
  return dialogId;
}
