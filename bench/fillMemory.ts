/*
 * Signs in an account and stores a memory graph for its advisor, as if ten conversations had
 * already been read. The server gets a single short message per conversation; the 600 remembered
 * ones exist in the stored graph alone. The dialogs are fetched after those messages are added,
 * because the preview signatures are made from them. The finished graph is serialized and kept as
 * an app secret of the account.
 */
import { queryClient } from '@/api/queryClient';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import { resolveKeyState } from '@/crypto/identity/keyService';
import { confirmPendingRecovery } from '@/crypto/identity/recovery';
import { setAppSecret } from '@/crypto/vault/appSecrets';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { addTestMessages, createTestChannel, createTestDialog } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { rememberedConversation } from '@/testing/rememberedConversation';
import { controlServer } from '@/testing/world';
import { attachPreviewSignatures } from '../src/advisor/memory/record/deltaPlan';
import { serializeMemoryGraphCache } from '../src/advisor/memory/record/memoryCache';
import { toCurrentUser } from '../src/contract/users';
import { useAiSettingsStore } from '../src/preferences/aiSettingsStore';
import { useAuthStore } from '../src/session/authStore';

/**
 * Times MESSAGES this gives the 6,000 remembered messages. The saved dialog counts as one of the
 * ten, so nine channels are created.
 */
const CONVERSATIONS = 10;
const MESSAGES = 600;

const sentences = [
  'We decided to move the launch of project Atlas to May, thanks @sara',
  'Please send the report.pdf by Friday, the #budget needs it',
  'Lovely weather today, shall we walk along the river after lunch and talk it over?',
  'تصمیم گرفتیم جلسه را به فردا بیندازیم #برنامه',
  'See you at nine. I will bring tea, the map and something to eat for all of us.',
];

/**
 * The three remainders run at different lengths, so texts, senders and topics mix. Place 93 gets
 * sentence 3, `Person 2` and `#topic3`. Message ids repeat between conversations, and the dialog
 * id in the text keeps the texts apart.
 */
const remembered = (dialogId: number, now: string) =>
  rememberedConversation(dialogId, now, MESSAGES, (place) => ({
    // Far from those that the server gives.
    messageId: 1_000_000 + place,
    sender: `Person ${place % 7}`,
    text: `${sentences[place % sentences.length]} (${dialogId}, ${place}) #topic${place % 90}`,
  }));

/** Leaves the device of somebody whose advisor remembers 6,000 messages. `dialogId` is where others write. */
export async function fillMemory() {
  const { id: senderId } = await registerTestAccount();
  const user = toCurrentUser(await registerTestAccount({ aiConsentVersion: AI_CONSENT_VERSION }));
  useAuthStore.getState().setAuthenticated(user);
  await resolveKeyState(user.id);
  await confirmPendingRecovery();
  useAiSettingsStore.getState().grantAllE2eeConsent();
  const savedDialogId = await createTestDialog(user.id);
  // A conversation without a last message would count as emptied.
  await addTestMessages(savedDialogId, user.id, ['hello']);
  // The saved dialog has to stay first: the result takes the channels from index 1 on, and the
  // loop names them `Channel 1` to `Channel 9` by the length.
  const ids = [savedDialogId];
  while (ids.length < CONVERSATIONS) {
    const dialogId = await createTestChannel([senderId, user.id], `Channel ${ids.length}`);
    await addTestMessages(dialogId, senderId, ['hello']);
    ids.push(dialogId);
  }
  await controlServer({ actAs: user.id });
  // Goes through the query client, so the list is also left in its cache.
  const dialogs = await queryClient.fetchQuery(dialogsQuery());
  const now = new Date().toISOString();
  // The same `now` is passed for all ten conversations, so their times share one starting point.
  const stored = serializeMemoryGraphCache({
    sourceId: 'all',
    savedDialogId,
    conversations: attachPreviewSignatures(
      ids.map((dialogId) => remembered(dialogId, now)),
      dialogs,
    ),
  });
  await setAppSecret(user.id, 'advisor-memory-graph-v1', stored);
  // `dialogId` is the first channel, which also leads `channelIds`. Its fallback of 0 is not
  // reached while CONVERSATIONS is at least 2.
  return {
    userId: user.id,
    savedDialogId,
    dialogId: ids[1] ?? 0,
    channelIds: ids.slice(1),
    senderId,
  };
}
