import { isApiError } from '@/api/errors';
import { getSocket, isSocketConnected, renewConnection } from '@/api/socket';
import type { DialogType } from '@/contract/dialogs';
import type { ChatMessage, SendStatus } from '@/contract/messages';
import { isPositiveId } from '@/lib/ids';
import { TaskChains } from '@/lib/taskChains';
import { dialogListChanged } from '@/messaging/api/dialogChanged';
import { isUnanswered } from '@/messaging/send/sendError';
import { nextMoment } from '@/messaging/store/localMessage';
import { isSameMessage } from '@/messaging/store/messageIdentity';
import { useMessageStore } from '@/messaging/store/messageStore';
import { currentUserId, useAuthStore } from '@/session/authStore';
import { isSignedIn } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import type { OutboxItem } from './outboxItem';
import {
  addToQueue,
  dropAllQueued,
  dropQueued,
  ensureOutboxLoaded,
  findQueued,
  followOtherTabs,
  queuedItems,
  reloadOutbox,
  removeLegacyQueues,
  replaceQueued,
  saveQueued,
} from './outboxQueue';
import { accountsWithRecords } from './outboxRecords';
import { countMessageForZubi } from './zubiCounter';

const PATIENCE = 12_000;
/** A tab that stays open has stored and sent its message by then. */
const MOMENT = 1500;
const FIRST_PAUSE = 500;
const LONGEST_PAUSE = 16_000;

const requiredProtocol: Readonly<Record<DialogType, 'OMR1' | 'OGS1' | null>> = {
  direct: 'OMR1',
  group: 'OGS1',
  channel: null,
};

const failureTimers = new Map<string, ReturnType<typeof setTimeout>>();
/** The connection on which this page has sent an operation last: one that breaks may have taken nothing along. */
const sentOn = new Map<string, string | undefined>();
/** Operations that have had a new connection for themselves: a message that the server never answers gets one. */
const renewedFor = new Set<string>();
/** What the server has refused, by operation. Nobody sends it again but its author, until the page closes. */
const refusedItems = new Map<string, OutboxItem>();

function showStatus({ dialogId, tempId }: OutboxItem, status: SendStatus): void {
  useMessageStore.getState().setSendStatus(dialogId, tempId, status);
}

function stopFailureTimer(tempId: string): void {
  clearTimeout(failureTimers.get(tempId));
  failureTimers.delete(tempId);
}

async function showFailure(item: OutboxItem): Promise<void> {
  const { userId, tempId } = item;
  // Another tab may have heard of its arrival.
  await ensureOutboxLoaded(userId).catch(() => undefined);
  if (!isSignedIn(userId) || !findQueued(userId, tempId)) return;
  showStatus(item, 'failed');
  if (renewedFor.has(tempId)) return;
  renewedFor.add(tempId);
  renewConnection();
}

function armFailureTimer(item: OutboxItem): void {
  const { tempId } = item;
  stopFailureTimer(tempId);
  const timer = setTimeout(() => {
    failureTimers.delete(tempId);
    void showFailure(item);
  }, PATIENCE);
  failureTimers.set(tempId, timer);
}

const maySend = ({ userId }: OutboxItem) => isSignedIn(userId) && isSocketConnected();
const presentConnection = () => (isSocketConnected() ? getSocket().id : undefined);
const hasLeft = ({ tempId }: OutboxItem) =>
  sentOn.has(tempId) && sentOn.get(tempId) === presentConnection();

/** What a busy server or a slow network comes to. */
const isPassing = (error: unknown) =>
  isUnanswered(error) || (isApiError(error) && error.isRetryable);

/** Seals a message anew whose keys are out of use by now. */
async function renewSealed({ userId, tempId, dialogId }: OutboxItem): Promise<void> {
  const item = findQueued(userId, tempId);
  if (item === undefined) return;
  // The sign-in screen, which loads this file, has no use for encryption.
  const { sealedForToday } = await import('./renewSealed');
  const renewed = await sealedForToday(item);
  if (renewed === item || !isSignedIn(userId)) return;
  replaceQueued(renewed);
  const { byDialog, addOptimistic } = useMessageStore.getState();
  if (byDialog[dialogId]) addOptimistic(dialogId, renewed.optimistic);
}

/** Messages of one conversation leave one after the other: one that is sealed anew must not come last. */
const turns = new TaskChains<number>();

/** Sends a queued message if there is a connection; else the next connection does. */
function dispatchOutboxItem(item: OutboxItem): Promise<void> {
  const connection = presentConnection();
  return turns.run(item.dialogId, () => sendQueued(item, connection));
}

/** The item as it may leave. What was written after it waits until the server can be asked: it must not arrive first. */
async function prepareQueued(
  item: OutboxItem,
  mayLeave: () => boolean,
): Promise<OutboxItem | null> {
  const { userId, tempId, dialogType } = item;
  for (let pause = FIRST_PAUSE; mayLeave(); pause = Math.min(2 * pause, LONGEST_PAUSE)) {
    try {
      if (requiredProtocol[dialogType] !== null) await renewSealed(item);
      return await saveQueued(userId, tempId);
    } catch (error) {
      if (!isPassing(error)) throw error;
    }
    if (!failureTimers.has(tempId)) armFailureTimer(item);
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
  return null;
}

async function sendQueued(item: OutboxItem, connection: string | undefined): Promise<void> {
  const { userId, tempId, dialogType, payload } = item;
  // A new connection sends everything that waits, in its order.
  const mayLeave = () => maySend(item) && getSocket().id === connection;
  if (!mayLeave()) return;
  const protocol = requiredProtocol[dialogType];
  if (protocol !== null && payload.e2eeProtocol !== protocol) {
    showStatus(item, 'failed');
    await dropQueued(userId, tempId);
    return;
  }
  let queued: OutboxItem | null;
  try {
    queued = await prepareQueued(item, mayLeave);
  } catch {
    if (isSignedIn(userId)) showStatus(item, 'failed');
    return;
  }
  if (queued === null || !mayLeave()) return;
  getSocket().emit('send_message', queued.payload);
  sentOn.set(tempId, connection);
  armFailureTimer(queued);
}

async function dispatchAll(userId: number, concerns: (item: OutboxItem) => boolean): Promise<void> {
  // What is in memory can go even if the records cannot be read.
  await ensureOutboxLoaded(userId).catch(() => undefined);
  await Promise.all(queuedItems(userId).filter(concerns).map(dispatchOutboxItem));
}

interface EnqueueRequest extends Omit<OutboxItem, 'queuedAt'> {
  /** Of `useAuthStore`, as the caller has just seen it: another one means another session, and nothing is queued. */
  sessionVersion: number;
}

function withoutUploadFields(message: ChatMessage): ChatMessage {
  const { _localPreviewUrl, _captionPlain, _uploadProgress, ...kept } = message;
  return { ...kept, _status: 'sending' };
}

/** Whether nothing is lost now when the page closes. */
async function storeAndSend(message: Omit<OutboxItem, 'queuedAt'>): Promise<boolean> {
  const item: OutboxItem = { ...message, queuedAt: nextMoment() };
  const { userId, tempId } = item;
  addToQueue(item);
  sentOn.delete(tempId);
  try {
    await saveQueued(userId, tempId);
  } catch {
    if (findQueued(userId, tempId) === undefined) return true;
    showStatus(item, 'failed');
    toast.error(
      'Message not delivered',
      'This device could not store it. Free some space, then try again.',
    );
    return false;
  }
  // What another tab, or the page before this one, has left in the conversation was written first.
  await reloadOutbox(userId).catch(() => undefined);
  await dispatchAll(userId, (queued) => queued.dialogId === item.dialogId && !hasLeft(queued));
  return true;
}

/** Stores a prepared message and sends it as soon as there is a connection. False when it could not be stored. */
export async function enqueueOutgoingMessage({
  sessionVersion,
  ...message
}: EnqueueRequest): Promise<boolean> {
  if (!isSignedIn(message.userId)) return false;
  if (useAuthStore.getState().sessionVersion !== sessionVersion) return false;
  return storeAndSend({
    ...message,
    optimistic: withoutUploadFields(message.optimistic),
  });
}

type Operation = Pick<OutboxItem, 'userId' | 'dialogId' | 'tempId'>;

function storedCopyOf({ userId, dialogId, tempId }: Operation): ChatMessage | undefined {
  return useMessageStore
    .getState()
    .byDialog[dialogId]?.items.findLast(
      ({ id, operationId, senderId }) => id > 0 && operationId === tempId && senderId === userId,
    );
}

/** Whether a message needs nobody any more who would put it into the queue, be it of another tab. */
export async function isQueuedOrSent(operation: Operation): Promise<boolean> {
  const { userId, tempId } = operation;
  await reloadOutbox(userId);
  return findQueued(userId, tempId) !== undefined || storedCopyOf(operation) !== undefined;
}

/** The server has the message: what was queued for it goes once its text is safe under the real id. */
export async function acknowledgeOutboxItem(
  tempId: string,
  serverMessage?: ChatMessage,
): Promise<void> {
  const userId = currentUserId();
  if (userId === null) return;
  stopFailureTimer(tempId);
  try {
    await ensureOutboxLoaded(userId);
    const item = findQueued(userId, tempId);
    if (item === undefined || !isSignedIn(userId)) return;
    const message = serverMessage ?? storedCopyOf(item);
    const isItsCopy =
      isPositiveId(message?.id) &&
      message.senderId === userId &&
      message.dialogId === item.dialogId;
    if (!isItsCopy) return;
    countMessageForZubi(userId, message.id);
    // The sign-in screen, which loads this file, has no use for decryption.
    const { keepOwnText } = await import('./ownText');
    if (await keepOwnText(item, message)) await dropQueued(userId, tempId);
  } catch {
    // The item stays; it is sent again on the next connection, and acknowledged again.
  }
}

/** Sends everything that waits, in its order. Called on every connection. */
export async function flushOutbox(): Promise<void> {
  const userId = currentUserId();
  if (userId === null) return;
  await reloadOutbox(userId).catch(() => undefined);
  await dispatchAll(userId, () => true);
}

/** The server has refused a message. False when it was not queued, or no longer. */
export async function failOutboxItem(tempId: string, retryable: boolean): Promise<boolean> {
  const userId = currentUserId();
  if (userId === null) return false;
  stopFailureTimer(tempId);
  await ensureOutboxLoaded(userId).catch(() => undefined);
  const item = findQueued(userId, tempId);
  if (item === undefined) return false;
  showStatus(item, 'failed');
  if (retryable) return true;
  refusedItems.set(tempId, item);
  await dropQueued(userId, tempId);
  // The sign-in screen, which loads this file, has no use for decryption.
  const { keepWordsOf } = await import('./ownText');
  await keepWordsOf(item).catch(() => undefined);
  return true;
}

/** Sends a message again that is queued or was refused; false when there is none under this id. */
export async function retryOutboxItem(tempId: string): Promise<boolean> {
  const userId = currentUserId();
  if (userId === null) return false;
  await ensureOutboxLoaded(userId);
  const queued = findQueued(userId, tempId);
  const item = queued ?? refusedItems.get(tempId);
  if (item?.userId !== userId) return false;
  refusedItems.delete(tempId);
  renewedFor.delete(tempId);
  showStatus(item, 'sending');
  await (queued === undefined ? storeAndSend(item) : dispatchOutboxItem(queued));
  return true;
}

/** Whether something was queued under this id and has been dropped. */
export async function cancelOutboxItem(tempId: string): Promise<boolean> {
  const userId = currentUserId();
  if (userId === null) return false;
  refusedItems.delete(tempId);
  await ensureOutboxLoaded(userId).catch(() => undefined);
  if (findQueued(userId, tempId) === undefined) return false;
  stopFailureTimer(tempId);
  await dropQueued(userId, tempId);
  // The list still shows it as the last message.
  void dialogListChanged();
  return true;
}

/** What the conversation shows for its queued messages. */
export async function pendingOutboxMessages(dialogId: number): Promise<ChatMessage[]> {
  const userId = currentUserId();
  if (userId === null) return [];
  await ensureOutboxLoaded(userId);
  return queuedItems(userId)
    .filter((item) => item.dialogId === dialogId)
    .map(({ optimistic }) => optimistic);
}

/** Drops what an account has queued; without an id, what the signed-in account has. */
export async function clearOutbox(userId = currentUserId()): Promise<void> {
  if (userId === null) return;
  for (const { tempId } of queuedItems(userId)) stopFailureTimer(tempId);
  for (const item of refusedItems.values()) {
    if (item.userId === userId) refusedItems.delete(item.tempId);
  }
  await dropAllQueued(userId);
}

/** Drops what accounts have queued that were signed in to this device before. */
export async function clearOtherOutboxes(userId: number): Promise<void> {
  for (const other of await accountsWithRecords()) {
    if (!isSignedIn(userId)) return;
    if (other !== userId) await clearOutbox(other);
  }
}

/** What the other tabs leave to this one when they have changed the queue, which held `before` until then. */
async function tidyAfterOtherTabs(userId: number, before: readonly OutboxItem[]): Promise<void> {
  if (!isSignedIn(userId)) return;
  await reloadOutbox(userId).catch(() => undefined);
  // The tab in which a message was written may have been closed before it could send it, and its clock ahead.
  await dispatchAll(
    userId,
    (queued) => !hasLeft(queued) && Math.abs(Date.now() - queued.queuedAt) >= PATIENCE,
  );
  // What has been taken back there would wait here for ever.
  for (const { dialogId, tempId } of before) {
    const isGone = findQueued(userId, tempId) === undefined && !refusedItems.has(tempId);
    if (isGone) useMessageStore.getState().removeOptimistic(dialogId, tempId);
  }
}

/** Whoever closes the tab in which they wrote finds their words in this one. */
async function showFromOtherTabs(userId: number): Promise<void> {
  await reloadOutbox(userId);
  if (!isSignedIn(userId)) return;
  const { byDialog, addOptimistic } = useMessageStore.getState();
  for (const { dialogId, optimistic } of queuedItems(userId)) {
    const rows = byDialog[dialogId]?.items;
    const isNew = rows?.every((row) => !isSameMessage(row, optimistic));
    if (isNew) addOptimistic(dialogId, optimistic);
  }
}

removeLegacyQueues();
let showing: ReturnType<typeof setTimeout> | undefined;
followOtherTabs((userId) => {
  setTimeout(tidyAfterOtherTabs, PATIENCE, userId, queuedItems(userId));
  const show = () => showFromOtherTabs(userId).catch(() => undefined);
  // With a connection the server tells of them, but not of what a tab has stored in its last moment.
  if (!isSocketConnected()) void show();
  clearTimeout(showing);
  showing = setTimeout(show, MOMENT);
});
