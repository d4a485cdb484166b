/*
 * Measures how long a device needs to fetch, decrypt and store a backlog of encrypted messages,
 * and how well the page keeps up meanwhile. The conversations are prepared first, outside the
 * measured time. Then each phase runs over all of them before the next begins: fetching fills the
 * message store, reading takes its messages from there, and the last phase waits until the vault
 * holds every text. Frames and long tasks are watched throughout, memory is compared before and
 * after.
 */
import { decryptDirectMessage, encryptDirectMessage } from '@/crypto/direct/directMessages';
import { loadSession, withPairLock } from '@/crypto/direct/sessionStore';
import { encodePrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { runInBatches } from '@/lib/batches';
import { base64Decode, base64Encode, randomBytes } from '@/lib/bytes';
import { getMessages } from '@/messaging/api/messages';
import { useMessageStore } from '@/messaging/store/messageStore';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import type { BenchmarkRow } from '@/testing/benchmark';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { writeMessage } from '@/testing/encryptedMessages';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { SessionEnd } from '@/testing/ratchetSessions';
import { runDecryptJob } from './decryptQueue';
import { decryptDirectMessageText } from './directText';
import { hydrateDialogPlaintext } from './plaintextCache';

/**
 * 20 × 250 makes the 5,000 that the name of the first result states in words, so these numbers and
 * that name change together.
 */
const CONVERSATIONS = 20;
const MESSAGES = 250;
/**
 * Each conversation takes 250 / 50 = 5 pages.
 */
const PAGE = 50;
const TEXT = 'The quick brown fox jumps over the lazy dog. '.repeat(4);

/** Both have written before, and the peer has written on while this device was away. */
async function prepareConversation(me: Person): Promise<number> {
  const peer = await registerPerson();
  const dialogId = await createTestDialog(peer.userId, me.userId);
  const first = await writeMessage(peer, me, 'hello');
  await actAs(me);
  // The first message, the answer to it and its opening by the peer come before the session is
  // loaded, so the backlog goes on from a state in which both sides have written.
  await decryptDirectMessage(me.identity, me.userId, peer.userId, first.content ?? '');
  const answer = await encryptDirectMessage(me.identity, me.userId, peer.userId, TEXT);
  await decryptDirectMessage(peer.identity, peer.userId, me.userId, answer.wire);
  // Under the lock of the pair, the session is not read in the middle of another change to it.
  const session = await withPairLock(peer.userId, me.userId, () =>
    loadSession(peer.userId, me.userId),
  );
  if (session === undefined) throw new Error('The peer has no session.');
  const end = new SessionEnd(session.state);
  const text = encodePrivateTextPayload({ body: TEXT });
  const copy = JSON.parse(first.e2eeRecipientCopy ?? '');
  const copySize = base64Decode(copy.content).length;
  const waiting: (typeof first)[] = [];
  while (waiting.length < MESSAGES) {
    // Awaited one by one: each message moves the session on, and the next is written from there.
    const content = JSON.stringify(await end.write(text));
    // Copies are not opened here, but the device notes each: any bytes of the right size serve.
    const otherCopy = { ...copy, content: base64Encode(randomBytes(copySize)) };
    const e2eeRecipientCopy = JSON.stringify(otherCopy);
    // The other fields are those of the first message, but the operation id must be new, or all
    // 250 would share one.
    waiting.push({ ...first, content, e2eeRecipientCopy, operationId: crypto.randomUUID() });
  }
  await addTestMessages(dialogId, peer.userId, waiting);
  return dialogId;
}

async function fetchConversation(me: number, dialogId: number): Promise<void> {
  const { setInitial, prependOlder } = useMessageStore.getState();
  let page = await getMessages(dialogId, { limit: PAGE });
  // Runs before the page enters the store, here and in the loop, so that texts already kept on
  // this device are looked up first.
  await hydrateDialogPlaintext(me, page.messages);
  setInitial(dialogId, page);
  while (page.nextBeforeId !== null) {
    page = await getMessages(dialogId, { limit: PAGE, beforeId: page.nextBeforeId });
    await hydrateDialogPlaintext(me, page.messages);
    prependOlder(dialogId, page);
  }
}

async function readConversation(me: number, dialogId: number): Promise<void> {
  const messages = useMessageStore.getState().byDialog[dialogId]?.items ?? [];
  // All messages go to the queue at once; how many of them run together is left to it.
  const read = messages.map((message) =>
    runDecryptJob(() => decryptDirectMessageText(message, me)),
  );
  const unread = (await Promise.all(read)).filter(({ state }) => state !== 'ok');
  // The count matters too: a conversation absent from the store gives an empty list, in which
  // nothing is unread. The opening exchange was not added to the dialog, so exactly 250 are
  // expected.
  if (unread.length > 0 || read.length !== MESSAGES) throw new Error('Messages are missing.');
}

async function whenStored(me: number): Promise<void> {
  // Beside the texts there are notes of what was opened, whose keys go on in letters.
  const texts = IDBKeyRange.bound(`${me}:0`, `${me}:a`);
  const count = () =>
    vaultRequest(vaultStores.messagePlaintext, 'readonly', (store) => store.count(texts));
  // Reading resolves before all texts are in the vault, so this asks every 10 ms until 5,000 are
  // there. The measured end can be late by about one such pause.
  while ((await count()) < CONVERSATIONS * MESSAGES) {
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
}

/** Watches whether the page can answer. The result tells its longest task and its longest still picture. */
function watchPage(): () => { longestTask: number; longestFrame: number } {
  let longestTask = 0;
  let longestFrame = 0;
  let last = performance.now();
  // Hears of tasks above 50 ms only.
  const observer = new PerformanceObserver((tasks) => {
    for (const { duration } of tasks.getEntries()) longestTask = Math.max(longestTask, duration);
  });
  observer.observe({ type: 'longtask' });
  const draw = () => {
    const now = performance.now();
    // Frames at 0, 16 and 116 ms give 100: the page stood still that long.
    longestFrame = Math.max(longestFrame, now - last);
    last = now;
    frame = requestAnimationFrame(draw);
  };
  // The first call of draw comes after this assignment, so it may set the variable declared here.
  // Each frame replaces the id, and the end cancels the one still pending.
  let frame = requestAnimationFrame(draw);
  return () => {
    observer.disconnect();
    cancelAnimationFrame(frame);
    return { longestTask, longestFrame };
  };
}

/** Megabytes that the page holds once everything unused is gone. */
function heldMemory(): number {
  // Neither is standard: gc exists only if the browser was started with it exposed, and memory
  // only in browsers built on Chromium.
  const { gc, performance } = globalThis as typeof globalThis & {
    gc?: () => void;
    performance: { memory?: { usedJSHeapSize: number } };
  };
  gc?.();
  // Without a reading the result is NaN, which cannot be mistaken for zero megabytes.
  return (performance.memory?.usedJSHeapSize ?? Number.NaN) / 2 ** 20;
}

/** 5,000 messages of 20 conversations that came while this device was away. */
export async function benchBacklog(): Promise<BenchmarkRow[]> {
  const me = await registerPerson();
  const dialogIds: number[] = [];
  while (dialogIds.length < CONVERSATIONS) dialogIds.push(await prepareConversation(me));
  await actAs(me);
  const heldBefore = heldMemory();

  // What was done before must not count as a task of the reading.
  await new Promise((resolve) => setTimeout(resolve, 100));
  const endWatch = watchPage();
  const start = performance.now();
  // Four conversations at a time, in the reading as well.
  await runInBatches(dialogIds, 4, (dialogId) => fetchConversation(me.userId, dialogId));
  const fetched = performance.now();
  await runInBatches(dialogIds, 4, (dialogId) => readConversation(me.userId, dialogId));
  const read = performance.now();
  await whenStored(me.userId);
  const stored = performance.now();
  // The watch ends before memory is measured, as collecting garbage may block the page and would
  // count as a long task.
  const { longestTask, longestFrame } = endWatch();
  const held = heldMemory() - heldBefore;
  // Cleared only now: emptied earlier, the store would be missing from the memory just measured.
  useMessageStore.getState().clearAll();
  // The first row is the sum of the three phases after it. Rows without a limit are there to show
  // where the time goes.
  return [
    { name: 'Waiting messages: 5,000 read', value: stored - start, unit: 'ms', limit: 1000 },
    { name: '… fetched', value: fetched - start, unit: 'ms' },
    { name: '… decrypted', value: read - fetched, unit: 'ms' },
    { name: '… the rest stored', value: stored - read, unit: 'ms' },
    { name: '… longest task (0: all within 50 ms)', value: longestTask, unit: 'ms', limit: 50 },
    { name: '… longest time between two frames', value: longestFrame, unit: 'ms' },
    { name: '… memory held by messages and texts', value: held, unit: 'MB', limit: 40 },
  ];
}
