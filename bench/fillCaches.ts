/*
 * Signs in a new account, sets up its keys and fills 40 conversations into the message store while
 * cache persistence is running. The dialog list goes into the query cache last, once the
 * conversations exist, and then the message cache is saved explicitly.
 */
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import { resolveKeyState } from '@/crypto/identity/keyService';
import { confirmPendingRecovery } from '@/crypto/identity/recovery';
import { addTestMessages, createTestChannel } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { toCurrentUser } from '../src/contract/users';
import { getDialogs } from '../src/messaging/api/dialogs';
import { getMessages } from '../src/messaging/api/messages';
import { useMessageStore } from '../src/messaging/store/messageStore';
import { startCachePersistence } from '../src/messaging/store/persistedCaches';
import { saveMessageCache } from '../src/messaging/store/savedMessages';
import { useAuthStore } from '../src/session/authStore';

/** Leaves the device as somebody does who uses the app every day: 40 conversations of 180 messages. */
export async function fillCaches(): Promise<void> {
  const user = toCurrentUser(await registerTestAccount({ aiConsentVersion: AI_CONSENT_VERSION }));
  useAuthStore.getState().setAuthenticated(user);
  await resolveKeyState(user.id);
  await confirmPendingRecovery();
  const stop = startCachePersistence();
  for (let i = 0; i < 40; i += 1) {
    const dialogId = await createTestChannel([user.id], `Channel ${i}`);
    const texts = Array.from({ length: 180 }, (_, n) => `Message ${n} of ${i}`);
    // The limit equals the number of texts written, so one request covers the whole conversation
    // and no paging is needed.
    await addTestMessages(dialogId, user.id, texts);
    useMessageStore
      .getState()
      .setInitial(dialogId, await getMessages(dialogId, { limit: texts.length }));
  }
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  await saveMessageCache();
  // Persistence keeps running for another second before it is stopped, which gives writes that
  // were put off time to happen.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  stop();
}
