import { randomUUID } from 'node:crypto';
import type {
  CallServerEvents,
  CallType,
  SealedAnswer,
  SealedOffer,
} from '../../../src/contract/calls.ts';
import type { ClientSocket } from '../../hub.ts';
import type { World } from '../../world.ts';
import { announceMessage, storePlainMessage } from '../messages/sending.ts';

/** A page comes back within seconds, or not at all. */
const PATIENCE = 25_000;

export interface Call {
  id: string;
  dialogId: number;
  callType: CallType;
  callerId: number;
  calleeId: number;
  offer: SealedOffer;
  answer: SealedAnswer | null;
  /** The page that each side speaks with; the callee has none while all of its pages ring. */
  pages: Map<number, ClientSocket>;
  acceptedAt: number | null;
}

const callsByWorld = new WeakMap<World, Map<string, Call>>();

function callsOf(world: World): Map<string, Call> {
  let calls = callsByWorld.get(world);
  if (calls === undefined) {
    calls = new Map();
    callsByWorld.set(world, calls);
  }
  return calls;
}

/** Only for the two who take part. */
export function findCall(
  world: World,
  { callId, dialogId }: { callId?: unknown; dialogId?: unknown },
  userId: number,
): Call | undefined {
  const call = callsOf(world).get(String(callId));
  if (call?.dialogId !== dialogId) return;
  return call?.callerId === userId || call?.calleeId === userId ? call : undefined;
}

export function callsRingingAt(world: World, userId: number): Call[] {
  return [...callsOf(world).values()].filter(
    ({ calleeId, acceptedAt }) => calleeId === userId && acceptedAt === null,
  );
}

export function peerOf({ callerId, calleeId }: Call, userId: number): number {
  return userId === callerId ? calleeId : callerId;
}

type EventName = keyof CallServerEvents;

/** To the page that speaks, or to all pages of somebody whose devices ring. */
export function tell<Name extends EventName>(
  world: World,
  call: Call,
  userId: number,
  event: Name,
  ...payload: Parameters<CallServerEvents[Name]>
): void {
  const page = call.pages.get(userId);
  if (page !== undefined) world.hub.send<Name>(page, event, ...payload);
  else if (userId === call.calleeId) world.hub.toUser<Name>(userId, event, ...payload);
}

/** From now on this page is the account's end of the call. */
export function bindPage(world: World, call: Call, socket: ClientSocket): void {
  const { userId } = socket.data;
  if (call.pages.get(userId) === socket) return;
  call.pages.set(userId, socket);
  socket.once('disconnect', (reason) => {
    const leaveIfGone = () => {
      if (call.pages.get(userId) === socket) endCall(world, call, userId);
    };
    // Signing out closes the connection in so many words, and so does a ban; a lost one may come back.
    if (reason.endsWith('namespace disconnect')) leaveIfGone();
    else setTimeout(leaveIfGone, PATIENCE).unref();
  });
}

export function addCall(
  world: World,
  socket: ClientSocket,
  fields: Pick<Call, 'dialogId' | 'callType' | 'calleeId' | 'offer'>,
): Call {
  const call: Call = {
    ...fields,
    id: randomUUID(),
    callerId: socket.data.userId,
    answer: null,
    pages: new Map(),
    acceptedAt: null,
  };
  callsOf(world).set(call.id, call);
  bindPage(world, call, socket);
  return call;
}

/** Takes the call away and leaves its line in the conversation; false when it was over before. */
export function closeCall(world: World, call: Call, isDeclined = false): boolean {
  if (!callsOf(world).delete(call.id)) return false;
  const { acceptedAt, callType, dialogId, callerId } = call;
  const unanswered = isDeclined ? 'declined' : 'missed';
  const duration = acceptedAt === null ? 0 : Math.round((world.now() - acceptedAt) / 1000);
  const message = storePlainMessage(world, {
    dialogId,
    senderId: callerId,
    type: 'call',
    payload: JSON.stringify({
      callType,
      status: acceptedAt === null ? unanswered : 'ended',
      duration,
    }),
  });
  announceMessage(world, message);
  return true;
}

/** One side hangs up or is gone for good. */
export function endCall(world: World, call: Call, userId: number): void {
  const reference = { callId: call.id, dialogId: call.dialogId };
  if (closeCall(world, call)) tell(world, call, peerOf(call, userId), 'call_ended', reference);
}
