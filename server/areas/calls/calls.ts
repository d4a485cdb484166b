/*
 * Passes the signals of a call between the two people of a direct conversation and gives them a
 * STUN address over HTTP. A call is stored when it is initiated and rings at all pages of the
 * callee until one accepts; from then on that page alone is addressed. Rejecting, being busy or
 * hanging up closes it. The handlers look the call up through findCall, which yields nothing to
 * outsiders, and read from acceptedAt whether it still rings.
 */
import type { CallClientEvents, CallReference, RefusedCall } from '../../../src/contract/calls.ts';
import { type Api, answer, requireUserId } from '../../http.ts';
import { stunPort } from '../../media/stun.ts';
import { keysOf } from '../../rows/accountKeys.ts';
import { findDialog, findMember, peerIdOf } from '../../rows/conversations.ts';
import { avatarOf, displayNameOf, personOf } from '../../rows/people.ts';
import { findUser } from '../../rows/users.ts';
import type { SocketArea, SocketCall } from '../../sockets.ts';
import type { World } from '../../world.ts';
import {
  addCall,
  bindPage,
  type Call,
  callsRingingAt,
  closeCall,
  endCall,
  findCall,
  peerOf,
  tell,
} from './callStore.ts';

/**
 * Holds for each sealed text by itself, in characters.
 */
const LONGEST_SIGNAL = 131_072;

/** Those of the sealed texts that are there, as they are. */
function sealedTexts<Name extends string>(
  sent: unknown,
  ...names: Name[]
): Partial<Record<Name, string>> {
  const fields = sent as Record<string, unknown>;
  // The declared types do not bind what a client sends, so each field is checked here. One that is
  // missing, not a string or too long is dropped without an error: { a: 'x', b: 5 } leaves { a:
  // 'x' }.
  const present = names.filter((name) => {
    const value = fields[name];
    return typeof value === 'string' && value.length <= LONGEST_SIGNAL;
  });
  return Object.fromEntries(present.map((name) => [name, fields[name]])) as Partial<
    Record<Name, string>
  >;
}

const referenceTo = ({ id, dialogId }: Call): CallReference => ({ callId: id, dialogId });

/**
 * Built anew for each ring, so a page that connects later gets the names and keys of that moment,
 * with the offer kept in the call.
 */
function ringAt(world: World, call: Call) {
  const { callType, callerId, calleeId, offer } = call;
  const { publicKey, pqPublicKey } = keysOf(world, callerId);
  return {
    ...referenceTo(call),
    callType,
    caller: {
      id: callerId,
      displayName: displayNameOf(world, callerId),
      username: personOf(world, callerId).username,
      avatarUrl: avatarOf(world, callerId, calleeId),
      publicKey,
      pqPublicKey,
    },
    ...offer,
  };
}

/**
 * Membership comes first: an outsider hears "forbidden" and does not learn what type the
 * conversation has. Calling oneself, or an account that no longer exists, gives "no_recipient".
 */
function whyNot(
  world: World,
  dialogId: number,
  userId: number,
  calleeId: number | undefined,
): RefusedCall['reason'] | null {
  if (findMember(world, dialogId, userId) === undefined) return 'forbidden';
  if (findDialog(world, dialogId)?.type !== 'direct') return 'not_direct';
  const isThere = calleeId !== userId && findUser(world, calleeId ?? 0) !== undefined;
  return isThere ? null : 'no_recipient';
}

function initiate(
  { world, userId, socket }: SocketCall,
  sent: Parameters<CallClientEvents['call_initiate']>[0],
): void {
  const { dialogId } = sent;
  const calleeId = peerIdOf(world, dialogId, userId);
  const reason = whyNot(world, dialogId, userId, calleeId);
  // The second test also tells the compiler that there is a callee from here on.
  if (reason !== null || calleeId === undefined) {
    world.hub.send(socket, 'call_busy_response', { dialogId, reason: reason ?? 'failed' });
    return;
  }
  const offer = sealedTexts(sent, 'sealedOffer', 'sealedOfferV2');
  const callType = sent.callType === 'video' ? 'video' : 'audio';
  // This binds the caller's page. The callee has none yet, so what is told to that side goes to
  // all its pages.
  const call = addCall(world, socket, { dialogId, callType, calleeId, offer });
  world.hub.send(socket, 'call_initiated', referenceTo(call));
  world.hub.toUser(calleeId, 'call_incoming', ringAt(world, call));
}

/**
 * Between the check of acceptedAt and its setting nothing is awaited, so of two pages that accept
 * at once exactly one succeeds. The caller cannot accept, as only the callee passes the check.
 */
function accept(
  { world, userId, socket }: SocketCall,
  sent: Parameters<CallClientEvents['call_accept']>[0],
  confirm?: (answer: { success: boolean }) => void,
): void {
  const call = findCall(world, sent, userId);
  const isRinging = call?.calleeId === userId && call.acceptedAt === null;
  // A client may leave out the callback, so it is called only if it is a function.
  if (typeof confirm === 'function') confirm({ success: isRinging });
  if (!isRinging) {
    // Another device was quicker, or the caller has given up: nothing is left to take part in.
    const { callId, dialogId } = sent;
    // A page that already holds the call and accepts again gets success: false, but must not hear
    // that its call has ended.
    if (call?.pages.get(userId) !== socket) {
      world.hub.send(socket, 'call_ended', { callId, dialogId, reason: 'ended' });
    }
    return;
  }
  // Stops the ringing and starts the time from which closeCall counts the duration.
  call.acceptedAt = world.now();
  call.answer = sealedTexts(sent, 'sealedAnswer', 'sealedAnswerV2');
  bindPage(world, call, socket);
  world.hub.toOthersOf(socket, 'call_answered_elsewhere', referenceTo(call));
  tellAccepted(world, call);
}

/**
 * Works from the answer kept in the call, so it can be repeated for a caller who was away when the
 * call was accepted.
 */
function tellAccepted(world: World, call: Call): void {
  const { callerId, calleeId } = call;
  const accepter = { id: calleeId, publicKey: keysOf(world, calleeId).publicKey };
  tell(world, call, callerId, 'call_accepted', { ...referenceTo(call), accepter, ...call.answer });
}

type Relayed =
  'ice_candidate' | 'sdp_offer' | 'sdp_answer' | 'call_mute_update' | 'screen_share_update';

/** Passes on what only the other side can read. */
function relay(event: Relayed, name: 'sealedCandidate' | 'sealedDescription' | 'sealedState') {
  // Makes the handler for one event: with "sealedState" it passes on sealedState and
  // sealedStateV2, whichever are there. The userId is that of the socket, not one the sender
  // names. While the call rings, a signal from the caller reaches all pages of the callee.
  return ({ world, userId }: SocketCall, sent: CallReference): void => {
    const call = findCall(world, sent, userId);
    if (call === undefined) return;
    const signal = { ...referenceTo(call), userId, ...sealedTexts(sent, name, `${name}V2`) };
    tell(world, call, peerOf(call, userId), event, signal);
  };
}

export const callSockets: SocketArea = {
  /** Whose line was broken as the call began would never hear of it, and the caller would wait in vain. */
  onConnect({ world, userId, socket }) {
    for (const call of callsRingingAt(world, userId)) {
      world.hub.send(socket, 'call_incoming', ringAt(world, call));
    }
  },

  events: {
    call_initiate: initiate,
    call_accept: accept,

    call_reject: ({ world, userId, socket }, sent) => {
      const call = findCall(world, sent, userId);
      if (call?.calleeId !== userId || call.acceptedAt !== null) return;
      // With true, the line in the conversation says "declined" instead of "missed". The call
      // object keeps its pages after it is closed, so the caller can still be told.
      if (!closeCall(world, call, true)) return;
      tell(world, call, call.callerId, 'call_rejected', referenceTo(call));
      world.hub.toOthersOf(socket, 'call_ended', referenceTo(call));
    },

    // While it rings the callee has no page bound, so a call_end from any of the callee's pages
    // ends the call.
    call_end: ({ world, userId, socket }, sent) => {
      const call = findCall(world, sent, userId);
      const page = call?.pages.get(userId);
      // A page that came too late to answer ends nothing for the one that did. One that hung up without a line says
      // so on its next one.
      const isOthers = page !== undefined && page !== socket && page.connected;
      if (call !== undefined && !isOthers) endCall(world, call, userId);
    },

    call_busy: ({ world, userId, socket }, sent) => {
      const call = findCall(world, sent, userId);
      // Closing stands last because it already acts: it must not run unless the other checks pass.
      // Without the third argument the line says "missed".
      if (call?.calleeId !== userId || call.acceptedAt !== null || !closeCall(world, call)) return;
      tell(world, call, call.callerId, 'call_busy_response', {
        ...referenceTo(call),
        reason: 'busy',
      });
      world.hub.toOthersOf(socket, 'call_ended', referenceTo(call));
    },

    // Rings again only for the callee of an unanswered call; otherwise the page hears that it is
    // over. The ids are taken from the request, since there may be no call to read them from.
    call_resume: ({ world, userId, socket }, sent) => {
      const call = findCall(world, sent, userId);
      if (call?.calleeId === userId && call.acceptedAt === null) {
        world.hub.send(socket, 'call_incoming', ringAt(world, call));
      } else {
        const { callId, dialogId } = sent;
        world.hub.send(socket, 'call_ended', { callId, dialogId });
      }
    },

    // Binding has to come before tellAccepted, which sends to the bound page and would otherwise
    // address the lost one.
    call_rebind: ({ world, userId, socket }, sent) => {
      const call = findCall(world, sent, userId);
      if (call === undefined) {
        const { callId, dialogId } = sent;
        world.hub.send(socket, 'call_ended', { callId, dialogId });
        return;
      }
      // As long as it rings, all pages of the callee are meant.
      if (userId === call.callerId || call.acceptedAt !== null) bindPage(world, call, socket);
      // It may have been answered while the caller's line was down.
      if (userId === call.callerId && call.answer !== null) tellAccepted(world, call);
    },

    ice_candidate: relay('ice_candidate', 'sealedCandidate'),
    sdp_offer: relay('sdp_offer', 'sealedDescription'),
    sdp_answer: relay('sdp_answer', 'sealedDescription'),
    call_mute_toggle: relay('call_mute_update', 'sealedState'),
    screen_share_toggle: relay('screen_share_update', 'sealedState'),
  },
};

export function addCallsArea(api: Api): void {
  api.get('/api/p2p/ice', async (call) => {
    requireUserId(call);
    const { hostname } = new URL(call.req.url);
    // Browsers may look up IPv6 first, where nobody listens.
    const host = hostname === 'localhost' ? '127.0.0.1' : hostname;
    return answer(call, { iceServers: [{ urls: `stun:${host}:${await stunPort()}` }] });
  });
}
