import { getSocket } from '@/api/socket';
import { type CallPeer, type CallType, useCallStore } from '@/calls/callStore';
import { tuneOpusSdp } from '@/calls/media/callAudio';
import { describeMediaError } from '@/calls/media/describeMediaError';
import { sealCallSessionOffer } from '@/calls/signals/callSession';
import type { CallSignalContent } from '@/calls/signals/callSignal';
import { CallSignalError } from '@/calls/signals/callSignalError';
import { sealLegacyCallSignal } from '@/calls/signals/legacySignal';
import type { SealedOffer } from '@/contract/calls';
import { requireSendSecurityLevel } from '@/crypto/securityLevels';
import { text } from '@/i18n/text';
import { requireSameReaders } from '@/messaging/guards/audience';
import { currentUserId } from '@/session/authStore';
import { toast } from '@/ui/overlays/toast';
import { sealOutgoingSignal, takeInOrder } from './callSignals';
import { fetchIceServers } from './iceServers';
import { callReference, type LiveCall, liveCall, resetCall, stopTracks } from './liveCall';
import { watchDevice } from './lostDevices';
import { acquireCallMedia } from './openMedia';
import {
  applyRemoteDescription,
  applySenderQuality,
  createPeerConnection,
  offerWhatIsMissing,
  setTunedLocalDescription,
  startConnectTimer,
} from './peerConnection';

const CONFIRM_WITHIN = 15_000;
/** The caller gives up after half a minute: what the server did not hear is said again long before. */
const SAY_AGAIN_AFTER = 4000;

async function openConnection(call: LiveCall, type: CallType): Promise<RTCPeerConnection> {
  const [stream, iceServers] = await Promise.all([acquireCallMedia(call, type), fetchIceServers()]);
  if (call.isOver) stopTracks(stream);
  call.requireLive();
  const hasCamera = stream.getVideoTracks().length > 0;
  useCallStore.getState().patch({ localStream: stream, videoOff: !hasCamera });
  const connection = createPeerConnection(call, iceServers);
  for (const track of stream.getTracks()) {
    watchDevice(call, track);
    const sender = connection.addTrack(track, stream);
    if (track.kind === 'video') {
      call.cameraTrack = track;
      call.videoSender = sender;
    }
  }
  return connection;
}

/** For the peer's app of today and for the one before, whichever of them rings. */
async function sealOffer(
  call: LiveCall,
  peer: CallPeer,
  offer: CallSignalContent,
): Promise<SealedOffer> {
  const legacy = sealLegacyCallSignal(peer.id, offer);
  if (!peer.publicKey || !peer.pqPublicKey) return { sealedOffer: await legacy };
  const copy = legacy.catch(() => undefined);
  const { wire, session } = await sealCallSessionOffer(peer.id, peer, offer);
  call.session = session;
  return { sealedOffer: await copy, sealedOfferV2: wire };
}

/** What is said without a line leaves with the next one, and would ring when nobody calls any more. */
function whenConnected(): Promise<void> {
  const socket = getSocket();
  return new Promise((resolve) => {
    if (socket.connected) resolve();
    else socket.once('connect', resolve);
  });
}

export async function startCall(
  dialogId: number,
  callType: CallType,
  peer: CallPeer,
): Promise<void> {
  const { status, patch } = useCallStore.getState();
  if (status !== 'idle') return;
  patch({
    status: 'outgoing',
    dialogId,
    callType,
    isCaller: true,
    peer,
    audioMuted: false,
    videoOff: callType === 'audio',
    everConnected: false,
  });
  const call = liveCall();
  try {
    await requireSendSecurityLevel(dialogId, 'direct');
    const target = { dialogId, dialogType: 'direct', peerUserId: peer.id } as const;
    await requireSameReaders(currentUserId() ?? 0, target);
    call.requireLive();
    const connection = await openConnection(call, callType);
    if (callType === 'video' && call.cameraTrack === null) {
      // The other's picture needs a line in the offer.
      connection.addTransceiver('video', { direction: 'recvonly' });
    }
    const created = await connection.createOffer();
    const { type, sdp } = await setTunedLocalDescription(connection, created);
    call.requireLive();
    void applySenderQuality(call);
    startConnectTimer(call);
    const offer = { kind: 'offer', dialogId, callType, description: { type, sdp } } as const;
    const sealed = await sealOffer(call, peer, offer);
    await whenConnected();
    call.requireLive();
    call.isAnnounced = true;
    getSocket().emit('call_initiate', { dialogId, callType, ...sealed });
  } catch (error) {
    if (call.isOver) return;
    toast.error(text('Could not start call'), describeMediaError(error));
    resetCall();
  }
}

/** `lost`: the line broke, and there is another one. Nobody answers there what was said on the first. */
function confirmed(
  send: (confirm: (answer: { success: boolean }) => void) => void,
): Promise<'yes' | 'no' | 'lost'> {
  const socket = getSocket();
  return new Promise((resolve) => {
    const settle = (outcome: 'yes' | 'no' | 'lost') => {
      clearTimeout(timer);
      clearInterval(repetition);
      socket.off('disconnect', onBreak).off('connect', onNextLine);
      resolve(outcome);
    };
    const onNextLine = () => settle('lost');
    const onBreak = () => {
      clearInterval(repetition);
      socket.on('connect', onNextLine);
    };
    const say = () => send((answer) => settle(answer?.success === true ? 'yes' : 'no'));
    const timer = setTimeout(() => settle('no'), CONFIRM_WITHIN);
    const repetition = setInterval(say, SAY_AGAIN_AFTER);
    socket.on('disconnect', onBreak);
    say();
  });
}

/** Answers the ringing call; a second press answers nothing. */
export async function acceptCall(): Promise<void> {
  const { status, pendingOffer, callType, patch } = useCallStore.getState();
  const reference = callReference();
  if (status !== 'incoming' || pendingOffer === null || reference === null) return;
  const call = liveCall();
  const socket = getSocket();
  let settle: () => void = () => undefined;
  const isSettled = new Promise<void>((resolve) => {
    settle = resolve;
  });
  patch({ status: 'connecting', everConnected: false, videoOff: callType === 'audio' });
  try {
    const connection = await openConnection(call, callType);
    await applyRemoteDescription(call, pendingOffer);
    const created = await connection.createAnswer();
    const { type, sdp = '' } = created;
    const description = { type, sdp: tuneOpusSdp(sdp) };
    call.requireLive();
    startConnectTimer(call);
    const answer = { kind: 'answer', ...reference, description } as const;
    const { legacy, v2 } = await sealOutgoingSignal(call, answer, { forceLegacy: true });
    call.requireLive();
    call.isAnnounced = true;
    // What the caller changes next belongs behind this answer.
    takeInOrder(call, () => isSettled);
    const accept = () =>
      confirmed((confirm) =>
        socket.emit(
          'call_accept',
          { ...reference, sealedAnswer: legacy, sealedAnswerV2: v2 },
          confirm,
        ),
      );
    let outcome = await accept();
    while (outcome === 'lost') {
      call.requireLive();
      // The server may not have heard it. If it has, it says no, and the call goes on all the same.
      outcome = await accept();
    }
    call.requireLive();
    if (outcome === 'no' && !socket.connected) {
      throw new CallSignalError(
        text('The call state could not be confirmed.'),
        'CALL_ACCEPT_NOT_CONFIRMED',
      );
    }
    call.isAnswered = true;
    // Not before: this begins to talk to the caller. Where another device was quicker, the caller's line would take up the
    // encryption with this one, and fail for both.
    await setTunedLocalDescription(connection, created);
    call.requireLive();
    // A camera that was turned on meanwhile.
    offerWhatIsMissing(call);
    void applySenderQuality(call);
    patch({ pendingOffer: null });
  } catch (error) {
    if (call.isOver) return;
    toast.error(text('Could not join call'), describeMediaError(error));
    if (call.isAnnounced) socket.emit('call_end', { ...reference, duration: 0 });
    else socket.emit('call_reject', { ...reference, reason: 'failed' });
    resetCall();
  } finally {
    settle();
  }
}

export function rejectCall(): void {
  const reference = callReference();
  if (reference !== null) getSocket().emit('call_reject', { ...reference, reason: 'declined' });
  resetCall();
}
