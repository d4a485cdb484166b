import { queryClient } from '@/api/queryClient';
import { clearOutbox, enqueueOutgoingMessage } from '@/messaging/outbox/outbox';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { actAs, type Person, registerPerson } from './people';
import '@/app/liveFeatures';
import { connectSocket, disconnectSocket, getSocket } from '@/api/socket';
import type { CurrentUser } from '@/contract/users';
import { createLocalMessage } from '@/messaging/store/localMessage';
import { useMessageStore } from '@/messaging/store/messageStore';
import { followServer } from '@/messaging/sync/useRealtimeSync';
import { useAuthStore } from '@/session/authStore';
import { controlServer } from './world';

export { cancelOutboxItem, flushOutbox, pendingOutboxMessages } from '@/messaging/outbox/outbox';

export function signIn(user: CurrentUser): void {
  useAuthStore.getState().setAuthenticated(user);
}

let frame = new AbortController();

/** Connects the page that imports this, which follows the server as the app does. */
export async function connect(): Promise<void> {
  frame.abort();
  frame = new AbortController();
  followServer(frame.signal);
  const socket = connectSocket();
  if (socket.connected) return;
  await new Promise<void>((resolve) => socket.once('connect', () => resolve()));
}

/** The server asks from time to time whether this page is still there. */
export function hearFromServer(): void {
  const { engine } = getSocket().io;
  (engine as unknown as { emitReserved: (event: 'ping') => void }).emitReserved('ping');
}

export function disconnect(): void {
  frame.abort();
  disconnectSocket();
}

/** The server stores the next message, and this page does not hear of it. */
export async function loseNextAnswer(): Promise<void> {
  for (const event of ['message_ack', 'new_message', 'sync_event']) {
    await controlServer({ fault: { path: `socket:${event}`, times: 1, kind: 'lose-answer' } });
  }
}

/** Queues a text as it stands, which only channels take. */
export async function queueText(dialogId: number, content: string): Promise<string> {
  const { user, sessionVersion } = useAuthStore.getState();
  if (user === null) throw new Error('Nobody is signed in.');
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

/** What the page has told its person since the last meeting. */
export const notices: string[] = [];

/** Two people with keys, of whom the first one sits at this page. */
export async function meetPeople(): Promise<[Person, Person]> {
  const people: [Person, Person] = [await registerPerson(), await registerPerson()];
  await actAs(people[0]);
  await connect();
  notices.length = 0;
  setNoticeDisplay(({ title, description }) => notices.push(`${title}: ${description}`));
  return people;
}

export async function part(): Promise<void> {
  await clearOutbox();
  disconnect();
  queryClient.clear();
  await controlServer({ clear: true });
}
