/*
 * Stands in for a signed-in page, so that messages can be queued, sent and acknowledged without
 * the user interface. Call signIn first, since queueText throws while the auth store has no user.
 * Queued texts go through the outbox, which connect flushes on each connection, and the socket's
 * answers then settle both the outbox item and the row in the message store.
 */
import { useAuthStore } from '@/account/authStore';
import type { CurrentUser } from '@/account/currentUser';
import { connectSocket, disconnectSocket, getSocket } from '@/api/socket';
import { createLocalMessage } from './localMessage';
import { useMessageStore } from './messageStore';
import {
  acknowledgeOutboxItem,
  enqueueOutgoingMessage,
  failOutboxItem,
  flushOutbox,
} from './outbox/outbox';
import type { ChatMessage } from './records';

export { cancelOutboxItem, flushOutbox, pendingOutboxMessages } from './outbox/outbox';

export function signIn(user: CurrentUser): void {
  useAuthStore.getState().setAuthenticated(user);
}

/** Connects the page that imports this, and does with the socket what the frame does for own messages. */
export async function connect(): Promise<void> {
  const store = useMessageStore.getState();
  const socket = getSocket();
  socket.on('connect', () => void flushOutbox());
  socket.on('message_ack', ({ tempId, message }: { tempId: string; message: ChatMessage }) => {
    void acknowledgeOutboxItem(tempId, message);
    store.reconcileAck(message.dialogId, tempId, message);
  });
  socket.on('new_message', (message: ChatMessage) => {
    // Own messages can come back this way too; the operationId is the key under which the outbox
    // holds them.
    if (message.operationId) void acknowledgeOutboxItem(message.operationId, message);
    store.upsertIncoming(message.dialogId, message);
  });
  socket.on('operation_failed', ({ operationId, retryable }) => {
    void failOutboxItem(operationId, retryable);
  });
  // Listens before connecting, or the event could pass unheard and the wait would not end.
  const connected = new Promise<void>((resolve) => socket.once('connect', () => resolve()));
  connectSocket();
  await connected;
}

export const disconnect = disconnectSocket;

/** Queues a text as it stands, which only channels take. */
export async function queueText(dialogId: number, content: string): Promise<string> {
  const { user, sessionVersion } = useAuthStore.getState();
  if (user === null) throw new Error('Nobody is signed in.');
  // One id for the row, the outbox item and the payload, so that an acknowledgement finds them
  // all.
  const tempId = crypto.randomUUID();
  const optimistic = createLocalMessage(user, tempId, { dialogId, type: 'text', content });
  useMessageStore.getState().addOptimistic(dialogId, optimistic);
  await enqueueOutgoingMessage({
    userId: user.id,
    sessionVersion,
    tempId,
    dialogId,
    dialogType: 'channel',
    payload: { dialogId, content, type: 'text', tempId },
    optimistic,
  });
  return tempId;
}
