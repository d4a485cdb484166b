import { bindServerEvents, getSocket, type SocketHandlers } from '@/api/socket';
import { useCallStore } from '@/calls/callStore';
import type { AcceptedCall, CallReference, RefusedCall } from '@/contract/calls';
import { text } from '@/i18n/text';
import { isPositiveId } from '@/lib/ids';
import { beforeSignOut } from '@/session/accounts';
import { currentSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import {
  fromPeer,
  openIncomingSignal,
  repeatMediaState,
  requireFromPeer,
  takeInOrder,
} from './callSignals';
import { callOff, forgetOffers, onCallIncoming, takeCandidate } from './incomingCall';
import {
  callReference,
  endCall,
  forgetUnnamed,
  isCurrentCall,
  liveCall,
  resetCall,
  takeUnnamed,
} from './liveCall';
import {
  flushLocalCandidates,
  recoverConnection,
  startConnectTimer,
  takeAnswer,
  takeOffer,
} from './peerConnection';
import { ringWithOtherTabs } from './ringingTabs';

async function takeAcceptance(event: AcceptedCall): Promise<void> {
  const { callId, dialogId, accepter, sealedAnswer, sealedAnswerV2 } = event;
  const call = liveCall();
  const { status, patch } = useCallStore.getState();
  if (status !== 'outgoing' || !isCurrentCall(event)) return;
  requireFromPeer(accepter.id, text('The answering identity does not match the recipient.'));
  const { description } = await openIncomingSignal(
    call,
    { legacy: sealedAnswer, v2: sealedAnswerV2 },
    { dialogId, callId, kind: 'answer', peerIdentityKey: accepter.publicKey },
  );
  if (call.isOver) return;
  patch({ status: 'connecting', callId });
  flushLocalCandidates(call);
  // The first one ran while it rang: whoever answers late still has time to connect.
  startConnectTimer(call);
  await takeAnswer(call, description);
}

const refusals: Readonly<Record<NonNullable<RefusedCall['reason']>, [string, string]>> = {
  rate_limited: [text('Too many call attempts'), text('Try again shortly.')],
  forbidden: [text('Call unavailable'), text('You can no longer call from this conversation.')],
  not_direct: [text('Call unavailable'), text('Calls are available only in private chats.')],
  no_recipient: [
    text('Nobody to call'),
    text('There is no callable participant in this conversation.'),
  ],
  failed: [text('Could not start call'), text('Osmire could not start the call. Try again.')],
  busy: [text('User is busy'), text('They are already on another call.')],
};

function onRefused({ callId, dialogId, reason = 'busy' }: RefusedCall): void {
  if (callId === undefined && takeUnnamed(dialogId)) return;
  const { status, dialogId: calling } = useCallStore.getState();
  const isOwn = callId !== undefined && isCurrentCall({ callId, dialogId });
  if (!isOwn && !(status === 'outgoing' && calling === dialogId)) return;
  toast.info(...(refusals[reason] ?? refusals.busy));
  liveCall().isAnnounced = false;
  resetCall();
}

/** Until the server has answered, it is not certain that there is a call at all. */
function onInterrupted(): void {
  const { status, callId, everConnected } = useCallStore.getState();
  const reference = callReference();
  const socket = getSocket();
  if (status === 'idle') return;
  if (reference === null) {
    if (status !== 'outgoing' || callId !== null || !liveCall().isAnnounced) return;
    toast.error(
      text('Call interrupted'),
      text('The signaling connection dropped before the call was created.'),
    );
    liveCall().isAnnounced = false;
    resetCall();
  } else if (status === 'incoming') {
    socket.emit('call_resume', reference);
  } else {
    socket.emit('call_rebind', reference);
    if (status === 'outgoing' && !everConnected) return;
    repeatMediaState(liveCall());
    recoverConnection(liveCall());
  }
}

function endIfCurrent(call: CallReference, mayEnd: boolean): void {
  callOff(call);
  if (mayEnd && isCurrentCall(call)) resetCall();
}

/**
 * Also after "Accept", until the server has confirmed it. Of devices that accept at the same time, each hears of the
 * first one in the same order: that one its confirmation, the others that the call was answered elsewhere.
 */
function isRinging(): boolean {
  const { status, isCaller } = useCallStore.getState();
  return status === 'incoming' || (status === 'connecting' && !isCaller && !liveCall().isAnswered);
}

const wrongNegotiator = text('The renegotiation sender does not match the call peer.');

function makeHandlers(): SocketHandlers {
  let hasDropped = false;
  return {
    disconnect: () => {
      hasDropped = true;
      forgetUnnamed();
    },
    connect: () => {
      if (hasDropped) onInterrupted();
      hasDropped = false;
    },
    call_incoming: (event) => void onCallIncoming(event),
    call_initiated: ({ callId, dialogId }) => {
      if (takeUnnamed(dialogId)) {
        getSocket().emit('call_end', { callId, dialogId, duration: 0 });
        return;
      }
      const { status, callId: known, dialogId: calling, patch } = useCallStore.getState();
      if (status !== 'outgoing' || known !== null || calling !== dialogId) return;
      patch({ callId });
      flushLocalCandidates(liveCall());
    },
    call_accepted: (event) => takeInOrder(liveCall(), () => takeAcceptance(event)),
    call_rejected: (event) => {
      if (!isCurrentCall(event)) return;
      toast.info(text('Call declined'));
      resetCall();
    },
    call_answered_elsewhere: (event) => endIfCurrent(event, isRinging()),
    call_ended: (event) =>
      endIfCurrent(event, isRinging() || event.reason !== 'answered_elsewhere'),
    call_busy_response: onRefused,
    ice_candidate: takeCandidate,
    sdp_offer: fromPeer(
      'renegotiate_offer',
      'sealedDescription',
      wrongNegotiator,
      (call, { description }) => takeOffer(call, description),
    ),
    sdp_answer: fromPeer(
      'renegotiate_answer',
      'sealedDescription',
      wrongNegotiator,
      (call, { description }) => takeAnswer(call, description),
    ),
    call_mute_update: fromPeer(
      'media_state',
      'sealedState',
      text('The media-state sender does not match the call peer.'),
      (_, { audioMuted, videoMuted }) =>
        useCallStore.getState().patch({ remoteAudioMuted: audioMuted, remoteVideoOff: videoMuted }),
    ),
    screen_share_update: fromPeer(
      'screen_state',
      'sealedState',
      text('The screen-state sender does not match the call peer.'),
      (_, { sharing }) => useCallStore.getState().patch({ remoteSharing: sharing }),
    ),
  };
}

/** A notification of a call opens the conversation with the call in its address. */
function resumeFromAddress(signal: AbortSignal): void {
  const address = new URL(location.href);
  const callId = address.searchParams.get('incomingCall');
  const dialogId = Number(/^\/chat\/(\d+)$/.exec(address.pathname)?.[1]);
  if (callId === null || callId.length < 8 || callId.length > 128 || !isPositiveId(dialogId)) {
    return;
  }
  const socket = getSocket();
  const resume = () => socket.emit('call_resume', { callId, dialogId });
  if (socket.connected) resume();
  else {
    socket.once('connect', resume);
    signal.addEventListener('abort', () => socket.off('connect', resume));
  }
  address.searchParams.delete('incomingCall');
  history.replaceState(history.state, '', address);
}

/** The microphone must not stay on for somebody who has left, nor the call ring for the next account. */
function leaveCall(): void {
  forgetOffers();
  const { status } = useCallStore.getState();
  if (status === 'incoming') resetCall();
  else if (status !== 'idle') endCall();
}

beforeSignOut(async () => leaveCall());

/** No page comes back to its call. Without a word of it, the other side would wait, or ring, for half a minute. */
function leaveWithPage(): void {
  const { status } = useCallStore.getState();
  // What rings here rings again in a page that is loaded anew.
  if (status !== 'idle' && status !== 'incoming') endCall();
}

/**
 * Follows the calls of the account that is signed in, until the returned function is called. `missed` began to ring
 * before.
 */
export function initCallEngine(missed: CallReference | null = null): () => void {
  const listening = new AbortController();
  resumeFromAddress(listening.signal);
  bindServerEvents(makeHandlers(), listening.signal);
  if (missed !== null) getSocket().emit('call_resume', missed);
  ringWithOtherTabs(listening.signal);
  window.addEventListener('pagehide', leaveWithPage, { signal: listening.signal });
  // Comes while the server can still be told, whoever ended the session.
  currentSession()?.ended.addEventListener('abort', leaveCall);
  return () => listening.abort();
}
