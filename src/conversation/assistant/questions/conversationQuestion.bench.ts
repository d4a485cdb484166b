/*
 * Measures how long a question about a long, already decrypted conversation takes to leave the
 * device, and how long the page is blocked meanwhile. The setup fills a test dialog and stores a
 * plaintext for each message, so that no decryption is timed. The clock then runs from the start
 * of reading until `fetch` is called for the answer stream. The answer itself is awaited only
 * after both values are taken.
 */
import { createOwnWords } from '@/ai/privacy/ownWords';
import { readNameFinder } from '@/ai/privacy/readKnownNames';
import type { MessagePage } from '@/contract/messages';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { sendPageEvent } from '@/lib/pageEvents';
import { getMessages } from '@/messaging/api/messages';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { type BenchmarkRow, watchPage } from '@/testing/benchmark';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { writeMessage } from '@/testing/encryptedMessages';
import { actAs, registerPerson } from '@/testing/people';
import { streamConversationAnswer } from './conversationAnswer';
import { readEvidence } from './readEvidence';

/**
 * Also the most that an `ask` scans, so the whole conversation is read, in 20 pages of 150.
 */
const MESSAGES = 3000;
const TEXT = 'The train leaves at seven, and the upper trail is open. '.repeat(3);

/** Encrypted messages that this device has read before. */
async function prepareConversation() {
  const me = await registerPerson();
  const peer = await registerPerson();
  const dialogId = await createTestDialog(peer.userId, me.userId);
  // Encrypted once and then copied: the texts that are read later come from the plaintext store.
  const first = await writeMessage(peer, me, TEXT);
  const rows = Array.from({ length: 150 }, () => ({ ...first }));
  for (let sent = 0; sent < MESSAGES; sent += rows.length) {
    // The same 150 objects are sent in each of the 20 rounds, so they need new operation ids every
    // time.
    for (const row of rows) row.operationId = crypto.randomUUID();
    await addTestMessages(dialogId, peer.userId, rows);
  }
  await actAs(me);
  let beforeId: number | null = null;
  do {
    const page: MessagePage = await getMessages(dialogId, { limit: 150, beforeId });
    // The id in front makes each stored text different, although the encrypted content is the
    // same.
    const writes = page.messages.map(({ id, senderId, content }) =>
      writePlaintext(me.userId, dialogId, id, `${id}: ${TEXT}`, content ?? '', 1, senderId),
    );
    await Promise.all(writes);
    beforeId = page.nextBeforeId;
  } while (beforeId !== null);
  // What was just written is still in memory, as it is not on another day.
  sendPageEvent('osmire:e2ee-epoch-changed');
  return { userId: me.userId, dialogId };
}

/** When the question has left the device: the answer is not waited for. */
function whenAsked(): Promise<number> {
  const { fetch } = window;
  return new Promise((resolve) => {
    // Other requests pass through untouched. The awaited one puts the original `fetch` back, notes
    // the time and is still sent, so the answer can arrive as usual.
    window.fetch = (input, init) => {
      if (String(input).endsWith('/conversation/stream')) {
        window.fetch = fetch;
        resolve(performance.now());
      }
      return fetch(input, init);
    };
  });
}

/** A question about 3,000 messages that this device has read before. */
export async function benchConversationQuestion(): Promise<BenchmarkRow[]> {
  const { userId, dialogId } = await prepareConversation();
  useAiSettingsStore.getState().enableForDialog(dialogId);
  const question = { dialogId, mode: 'ask' as const, question: 'When does the train leave?' };
  const words = createOwnWords(await readNameFinder([dialogId]));
  const { signal } = new AbortController();
  await new Promise((resolve) => setTimeout(resolve, 500));

  // Has to be in place before the question is sent, or the call would be missed.
  const asked = whenAsked();
  const endWatch = watchPage();
  const start = performance.now();
  const evidence = await readEvidence(question, userId, 0, words, signal);
  // Not awaited here, as the time of sending is wanted first.
  const answer = streamConversationAnswer(
    { ...question, evidence, words },
    () => undefined,
    signal,
  );
  const duration = (await asked) - start;
  // Ends the watch as soon as the question is out, so that drawing the answer does not count.
  const longest = endWatch();
  await answer;
  // Every text mentions the train, so the choice fills up to its limit of 300 excerpts. Fewer
  // would mean that the times were taken on less work.
  if (evidence.scannedCount !== MESSAGES || evidence.messages.length !== 300) {
    throw new Error('Messages are missing.');
  }
  return [
    {
      name: 'A question about 3,000 messages: sent after',
      value: duration,
      unit: 'ms',
      limit: 1000,
    },
    { name: '… the page stands still for at most', value: longest, unit: 'ms', limit: 50 },
  ];
}
