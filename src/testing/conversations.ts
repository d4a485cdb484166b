import { io, type Socket } from 'socket.io-client';
import { apiPost } from '@/api/client';
import type { AppSocket } from '@/api/sharedSocket';
import type { ServerEvents } from '@/contract/events';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import type { TestConversation, TestMessages } from '../../server/areas/messages/testRoutes';
import type { Person } from './people';
import { controlServer } from './world';

async function createConversation(conversation: TestConversation): Promise<number> {
  const path = '/api/_control/conversation';
  return (await apiPost<{ dialogId: number }>(path, conversation)).dialogId;
}

/** The direct conversation of two accounts (one: Saved Messages); encrypted once both have published keys. */
export function createTestDialog(userId: number, peerId = userId): Promise<number> {
  return createConversation({ type: 'direct', userIds: [userId, peerId] });
}

/** A group of these accounts, owned by the first one. */
export function createTestGroup(userIds: number[], title?: string): Promise<number> {
  return createConversation({ type: 'group', userIds, title });
}

/** A channel that these accounts follow, owned by the first one. */
export function createTestChannel(userIds: number[], title?: string): Promise<number> {
  return createConversation({ type: 'channel', userIds, title });
}

/** The same for two people, and as the ways of sending take them. */
type CreateTarget = (me: Person, peer: Person) => Promise<SendTarget>;

export const createDirect: CreateTarget = async (me, peer) => ({
  dialogId: await createTestDialog(me.userId, peer.userId),
  dialogType: 'direct',
  peerUserId: peer.userId,
  peerPublicKey: peer.identity.publicKeyB64,
  peerPqPublicKey: peer.pqPublicKeyB64,
});

export const createGroup: CreateTarget = async (me, peer) => ({
  dialogId: await createTestGroup([me.userId, peer.userId]),
  dialogType: 'group',
});

export const createChannel: CreateTarget = async (me, peer) => ({
  dialogId: await createTestChannel([me.userId, peer.userId]),
  dialogType: 'channel',
});

/** Thousands of stored messages in one call, given as contents or as rows; gives their ids. */
export async function addTestMessages(
  dialogId: number,
  senderId: number,
  messages: readonly (string | TestMessages['messages'][number])[],
): Promise<number[]> {
  const rows = messages.map((each) => (typeof each === 'string' ? { content: each } : each));
  const body: TestMessages = { dialogId, senderId, messages: rows };
  return (await apiPost<{ ids: number[] }>('/api/_control/messages', body)).ids;
}

/** A connected socket of any account, beside the page's own one. The test disconnects it. */
export async function connectTestSocket(userId: number): Promise<AppSocket> {
  const { token } = await controlServer({ tokenFor: userId });
  const socket: AppSocket = io({
    path: '/socket.io',
    transports: ['websocket'],
    auth: { token },
    forceNew: true,
  });
  await new Promise<void>((resolve, reject) => {
    socket.once('connect', resolve);
    socket.once('connect_error', reject);
  });
  return socket;
}

type Payload<Name extends keyof ServerEvents> = Parameters<ServerEvents[Name]>[0];

/** The next event of this name for which the test holds. */
export function nextEvent<Name extends keyof ServerEvents>(
  socket: AppSocket,
  event: Name,
  test: (payload: Payload<Name>) => boolean = () => true,
): Promise<Payload<Name>> {
  // The types of the library cannot follow a name that is a parameter.
  const untyped = socket as Socket;
  const name: string = event;
  return new Promise((resolve) => {
    const listen = (payload: Payload<Name>) => {
      if (!test(payload)) return;
      untyped.off(name, listen);
      resolve(payload);
    };
    untyped.on(name, listen);
  });
}
