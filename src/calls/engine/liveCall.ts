import { getSocket } from '@/api/socket';
import { useCallStore } from '@/calls/callStore';
import { stopNativeCallSession } from '@/calls/media/nativeCallSession';
import type { CallSession } from '@/calls/signals/callSession';
import type { CallReference } from '@/contract/calls';
import { setBusy } from '@/page/busy';

type Timer = ReturnType<typeof setTimeout>;

/** What belongs to one call besides its record in the store, from the first step to the last. */
export class LiveCall {
  isOver = false;
  connection: RTCPeerConnection | null = null;
  remoteStream: MediaStream | null = null;
  /** Of the peer, waiting for the description that they belong to. */
  remoteCandidates: RTCIceCandidateInit[] = [];
  /** Own ones, waiting for the id of the call. */
  localCandidates: RTCIceCandidateInit[] = [];
  cameraTrack: MediaStreamTrack | null = null;
  videoSender: RTCRtpSender | null = null;
  screenStream: MediaStream | null = null;
  /** While a camera or the screen is being opened. */
  isChangingPicture = false;
  isOpeningMicrophone = false;
  session: CallSession | null = null;
  /** Until the peer has shown that it reads what is sealed in the session. */
  sendLegacyCopies = true;
  nativeSession: string | null = null;
  /** An own offer that had to wait, or that was given up for the peer's. */
  owesOffer = false;
  /** Sends an open offer again. */
  repetition: Timer | undefined;
  /** The last offer of the peer that was taken, and what it was answered. */
  answered: { origin: string | null; description: RTCSessionDescriptionInit } | null = null;
  takenAnswer: string | null = null;
  /** The offer or the answer of this page is on its way to the server. */
  isAnnounced = false;
  /** The server has given the call to this page, of all those where it rang. */
  isAnswered = false;
  /** Ids of calls that came meanwhile, maybe from the same person: nothing of them is meant for this one. */
  readonly otherCalls = new Set<string>();
  /** Runs out when the call does not connect, or does not recover. */
  deadline: Timer | undefined;
  grace: Timer | undefined;
  stopWatchingNetwork: (() => void) | null = null;
  stateRepetition: Timer | undefined;
  /** What leaves, in this order. */
  outgoing: Promise<void> = Promise.resolve();
  /** What arrives, and every change of the connection. */
  incoming: Promise<void> = Promise.resolve();

  /** For steps that find their call over after a wait. */
  requireLive(): void {
    if (this.isOver) throw new DOMException('Call ended', 'AbortError');
  }

  close(): void {
    this.isOver = true;
    if (this.nativeSession !== null) stopNativeCallSession(this.nativeSession);
    clearTimeout(this.deadline);
    clearTimeout(this.grace);
    clearTimeout(this.repetition);
    clearInterval(this.stateRepetition);
    this.stopWatchingNetwork?.();
    stopTracks(this.screenStream);
    this.cameraTrack?.stop();
    if (this.connection === null) return;
    this.connection.onicecandidate = null;
    this.connection.ontrack = null;
    this.connection.onconnectionstatechange = null;
    this.connection.close();
  }
}

export function stopTracks(stream: MediaStream | null): void {
  for (const track of stream?.getTracks() ?? []) {
    track.onended = null;
    track.stop();
  }
}

let live = new LiveCall();

export const liveCall = () => live;

/** Null until the server has named the call. */
export function callReference(): CallReference | null {
  const { callId, dialogId } = useCallStore.getState();
  return callId !== null && dialogId !== null ? { callId, dialogId } : null;
}

/** Also true of an own call that the server has not named yet. */
export function isCurrentCall({ callId, dialogId }: CallReference): boolean {
  const current = useCallStore.getState();
  const hasName =
    current.callId === null ? !live.otherCalls.has(callId) : current.callId === callId;
  return current.status !== 'idle' && current.dialogId === dialogId && hasName;
}

/** Conversations with a call that was hung up before the server had named it: it rings until somebody ends it. */
let unnamed: readonly number[] = [];

/** Whether this name, or refusal, is for a call that is over; each is answered once. */
export function takeUnnamed(dialogId: number): boolean {
  const place = unnamed.indexOf(dialogId);
  if (place >= 0) unnamed = unnamed.toSpliced(place, 1);
  return place >= 0;
}

export function forgetUnnamed(): void {
  unnamed = [];
}

/** Nothing of the call survives this: microphone and camera go off, its key is dropped. */
export function resetCall(): void {
  const { localStream, callId, dialogId, reset } = useCallStore.getState();
  if (live.isAnnounced && callId === null && dialogId !== null) unnamed = [...unnamed, dialogId];
  live.close();
  live = new LiveCall();
  stopTracks(localStream);
  reset();
}

/** Hangs up. The peer hears how long the call has lasted. */
export function endCall(): void {
  const reference = callReference();
  const { startedAt } = useCallStore.getState();
  const duration = startedAt === null ? 0 : Math.round((Date.now() - startedAt) / 1000);
  if (reference !== null) getSocket().emit('call_end', { ...reference, duration });
  resetCall();
}

// A new version of the app would reload the page, and the line would be gone.
useCallStore.subscribe(({ status }) => setBusy('call', status !== 'idle'));
