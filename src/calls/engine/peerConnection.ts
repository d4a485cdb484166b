import { isSocketConnected } from '@/api/socket';
import { useCallStore } from '@/calls/callStore';
import { tuneOpusSdp } from '@/calls/media/callAudio';
import { watchNetwork } from '@/calls/media/networkQuality';
import { applyQuality } from '@/calls/media/senderQuality';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';
import {
  repeatMediaState,
  sendIceCandidate,
  sendSessionDescription,
  takeInOrder,
} from './callSignals';
import { callReference, endCall, type LiveCall } from './liveCall';

const CONNECT_WITHIN = 30_000;
const RECOVER_WITHIN = 20_000;
/** Most interruptions heal by themselves in this time. */
const GRACE = 4000;

const isConnected = ({ connection }: LiveCall) => connection?.connectionState === 'connected';

/** Runs from the own offer or answer, and so bounds the ringing too. */
export function startConnectTimer(call: LiveCall): void {
  clearTimeout(call.deadline);
  call.deadline = setTimeout(() => {
    if (isConnected(call)) return;
    toast.error(
      text('Could not connect'),
      text('The call could not reach the other device. Check your network or try again.'),
    );
    endCall();
  }, CONNECT_WITHIN);
}

function startLostTimer(call: LiveCall): void {
  call.deadline ??= setTimeout(() => {
    if (isConnected(call)) return;
    toast.error(text('Call lost'), text('The connection dropped and could not recover.'));
    endCall();
  }, RECOVER_WITHIN);
}

function startGraceTimer(call: LiveCall): void {
  call.grace ??= setTimeout(() => {
    call.grace = undefined;
    const state = call.connection?.connectionState;
    if (state === 'disconnected' || state === 'failed') recoverConnection(call);
  }, GRACE);
}

export async function applySenderQuality({ connection }: LiveCall): Promise<void> {
  if (connection !== null) await applyQuality(connection, useCallStore.getState());
}

function onConnected(call: LiveCall): void {
  clearTimeout(call.deadline);
  clearTimeout(call.grace);
  call.deadline = undefined;
  call.grace = undefined;
  const { startedAt, patch } = useCallStore.getState();
  patch({ everConnected: true, status: 'active', startedAt: startedAt ?? Date.now() });
  // What was turned off while it rang: the page that answered may not have been there to hear of it.
  if (startedAt === null) repeatMediaState(call);
  void applySenderQuality(call);
  call.stateRepetition ??= setInterval(() => {
    if (isSocketConnected()) repeatMediaState(call);
  }, GRACE);
  if (call.connection === null) return;
  call.stopWatchingNetwork ??= watchNetwork(call.connection, (netQuality) => {
    if (useCallStore.getState().netQuality !== netQuality) patch({ netQuality });
  });
}

function takeTrack(call: LiveCall, { track, streams }: RTCTrackEvent): void {
  track.enabled = true;
  call.remoteStream ??= new MediaStream();
  for (const arrived of streams[0]?.getTracks() ?? [track]) call.remoteStream.addTrack(arrived);
  const { remoteRev, patch } = useCallStore.getState();
  patch({ remoteStream: call.remoteStream, remoteRev: remoteRev + 1 });
  if (track.kind === 'video') patch({ callType: 'video', remoteVideoOff: false });
}

export function createPeerConnection(
  call: LiveCall,
  iceServers: RTCIceServer[],
): RTCPeerConnection {
  const connection = new RTCPeerConnection({
    iceServers,
    iceTransportPolicy: 'all',
    iceCandidatePoolSize: 4,
    bundlePolicy: 'max-bundle',
    rtcpMuxPolicy: 'require',
  });
  call.connection = connection;
  call.remoteStream = new MediaStream();
  connection.onicecandidate = ({ candidate }) => {
    if (!candidate?.candidate.trim()) return;
    if (callReference() === null) call.localCandidates.push(candidate.toJSON());
    else sendIceCandidate(call, candidate.toJSON());
  };
  connection.ontrack = (event) => takeTrack(call, event);
  connection.onconnectionstatechange = () => {
    const connState = connection.connectionState;
    useCallStore.getState().patch({ connState });
    if (connState === 'connected') onConnected(call);
    else if (connState === 'disconnected') startGraceTimer(call);
    else if (connState === 'failed') recoverConnection(call);
  };
  return connection;
}

export function flushLocalCandidates(call: LiveCall): void {
  for (const candidate of call.localCandidates.splice(0)) sendIceCandidate(call, candidate);
}

/** Gives the description as it was set. */
export async function setTunedLocalDescription(
  connection: RTCPeerConnection,
  description: RTCSessionDescriptionInit,
): Promise<RTCSessionDescriptionInit> {
  const { type, sdp } = description;
  if (sdp) {
    await connection
      .setLocalDescription({ type, sdp: tuneOpusSdp(sdp) })
      .catch(() => connection.setLocalDescription(description));
  } else {
    await connection.setLocalDescription(description);
  }
  return connection.localDescription ?? description;
}

export async function addRemoteCandidate(
  call: LiveCall,
  candidate: RTCIceCandidateInit,
): Promise<void> {
  try {
    if (!call.connection?.remoteDescription) throw new Error('No description yet');
    await call.connection.addIceCandidate(candidate);
  } catch {
    // It may belong to the description that comes next.
    call.remoteCandidates.push(candidate);
  }
}

export async function applyRemoteDescription(
  call: LiveCall,
  description: RTCSessionDescriptionInit,
): Promise<void> {
  if (call.connection === null) return;
  await call.connection.setRemoteDescription(description);
  for (const candidate of call.remoteCandidates.splice(0)) {
    if (call.isOver) return;
    await call.connection.addIceCandidate(candidate).catch(() => undefined);
  }
}

/** The line of one side may be broken before anybody notices: until there is an answer, the offer goes out again. */
function repeatUntilAnswered(call: LiveCall): void {
  clearTimeout(call.repetition);
  call.repetition = setTimeout(() => {
    const { connection } = call;
    if (connection?.signalingState !== 'have-local-offer') return;
    if (isSocketConnected()) repeatOffer(call, connection);
    else repeatUntilAnswered(call);
  }, GRACE);
}

function repeatOffer(call: LiveCall, { localDescription }: RTCPeerConnection): void {
  if (localDescription) sendSessionDescription(call, 'renegotiate_offer', localDescription);
  // The offer brings a picture that may be off by now.
  repeatMediaState(call);
  repeatUntilAnswered(call);
}

async function makeOffer(call: LiveCall, iceRestart: boolean): Promise<void> {
  const { connection } = call;
  if (connection === null) return;
  if (connection.signalingState !== 'stable') {
    call.owesOffer = true;
    return;
  }
  call.owesOffer = false;
  const offer = await connection.createOffer({ iceRestart });
  const description = await setTunedLocalDescription(connection, offer);
  sendSessionDescription(call, 'renegotiate_offer', description);
  repeatUntilAnswered(call);
}

/** After every change of what is sent. While the two agree on something else, the offer waits. */
export function renegotiate(call: LiveCall): void {
  takeInOrder(call, () => makeOffer(call, false));
}

/** Once an exchange is over, what it did not carry gets one of its own. */
export function offerWhatIsMissing(call: LiveCall): void {
  if (!call.owesOffer) return;
  call.owesOffer = false;
  const isMissing = call.connection
    ?.getTransceivers()
    .some(
      ({ sender, currentDirection }) =>
        sender.track !== null && !currentDirection?.startsWith('send'),
    );
  if (isMissing) renegotiate(call);
}

/** After an offer of its own was taken back, Chromium sends no voice and no picture until each is set anew. */
async function sendOn(connection: RTCPeerConnection): Promise<void> {
  const senders = connection.getSenders().filter(({ track }) => track !== null);
  await Promise.all(senders.map((sender) => sender.replaceTrack(sender.track)));
}

/** Browsers count here what each side offers and answers: by that, what arrives once more is known. */
const originOf = ({ sdp = '' }: RTCSessionDescriptionInit) => /^o=.*/m.exec(sdp)?.[0] ?? null;

/** Both may offer at once. Then the caller's offer counts, and the callee gives up its own. */
export async function takeOffer(
  call: LiveCall,
  description: RTCSessionDescriptionInit,
): Promise<void> {
  const { connection } = call;
  if (connection === null) return;
  const origin = originOf(description);
  if (origin !== null && call.answered?.origin === origin) {
    // Taken once more, it would undo what has been offered here since.
    sendSessionDescription(call, 'renegotiate_answer', call.answered.description);
    return;
  }
  const isCrossed = connection.signalingState === 'have-local-offer';
  if (isCrossed) {
    if (useCallStore.getState().isCaller) return;
    call.owesOffer = true;
    await connection.setLocalDescription({ type: 'rollback' });
  }
  await applyRemoteDescription(call, description);
  const answer = await connection.createAnswer();
  const described = await setTunedLocalDescription(connection, answer);
  if (isCrossed) await sendOn(connection);
  call.answered = { origin, description: described };
  sendSessionDescription(call, 'renegotiate_answer', described);
  offerWhatIsMissing(call);
}

export async function takeAnswer(
  call: LiveCall,
  description: RTCSessionDescriptionInit,
): Promise<void> {
  const origin = originOf(description);
  // An offer that was repeated is answered twice, and by then there may be another one.
  const isKnown = origin !== null && call.takenAnswer === origin;
  if (call.connection?.signalingState !== 'have-local-offer' || isKnown) return;
  call.takenAnswer = origin;
  await applyRemoteDescription(call, description);
  offerWhatIsMissing(call);
}

/** Looks for a new way to the peer. Only the caller offers one, so that two of them never cross. */
export function recoverConnection(call: LiveCall): void {
  if (call.connection === null || call.isOver) return;
  startLostTimer(call);
  startGraceTimer(call);
  if (callReference() === null) return;
  takeInOrder(call, async () => {
    const { connection } = call;
    if (connection === null) return;
    if (connection.signalingState === 'have-local-offer') repeatOffer(call, connection);
    // Nothing to offer is no reason to hang up: the timer decides.
    else if (useCallStore.getState().isCaller) await makeOffer(call, true).catch(() => undefined);
  });
}
