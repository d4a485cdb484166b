import { type CallState, useCallStore } from '@/calls/callStore';
import { changeCamera, firstCamera, openCamera } from '@/calls/media/callCamera';
import { describeMediaError } from '@/calls/media/describeMediaError';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';
import { sendMediaState } from './callSignals';
import { type LiveCall, liveCall, stopTracks } from './liveCall';
import { replaceMicrophone, watchDevice } from './lostDevices';
import { applySenderQuality, renegotiate } from './peerConnection';

export function toggleAudio(): void {
  const { localStream, patch } = useCallStore.getState();
  const track = localStream?.getAudioTracks()[0];
  if (track === undefined) return;
  // It was unplugged.
  if (track.readyState === 'ended') return void replaceMicrophone(liveCall());
  track.enabled = !track.enabled;
  patch({ audioMuted: !track.enabled });
  sendMediaState(liveCall(), 'media_state');
}

/** One camera or screen at a time: a second press while the first one opens would leave one on for good. */
async function changePicture(change: (call: LiveCall) => Promise<void>): Promise<void> {
  const call = liveCall();
  if (call.connection === null || call.isChangingPicture) return;
  call.isChangingPicture = true;
  try {
    await change(call);
  } finally {
    call.isChangingPicture = false;
  }
}

/**
 * A line of its own, never that of the peer's picture: when both change something at once, the callee takes its offer
 * back, and Chromium draws nothing more of what arrives on a line that the offer had changed.
 */
function addPicture(
  connection: RTCPeerConnection,
  track: MediaStreamTrack,
  stream: MediaStream,
): RTCRtpSender {
  return connection.addTransceiver(track, { direction: 'sendonly', streams: [stream] }).sender;
}

/** Sends this track as the picture of the call, in the place of the one before. */
async function showTrack(call: LiveCall, track: MediaStreamTrack): Promise<void> {
  const { localStream } = useCallStore.getState();
  const { connection } = call;
  call.videoSender ??=
    connection?.getSenders().find((sender) => sender.track?.kind === 'video') ?? null;
  if (call.videoSender !== null) await call.videoSender.replaceTrack(track);
  else if (connection && localStream) call.videoSender = addPicture(connection, track, localStream);
}

async function addCamera(call: LiveCall): Promise<void> {
  const { localStream, patch } = useCallStore.getState();
  if (localStream === null) return;
  const track = await openCamera(firstCamera);
  if (track === null) return;
  if (call.isOver) track.stop();
  call.requireLive();
  // From here on it goes off with the call.
  call.cameraTrack = track;
  watchDevice(call, track);
  await showTrack(call, track);
  call.requireLive();
  patch({
    callType: 'video',
    videoOff: false,
    cameraFacing: 'user',
    // Another object, so that the preview sees the change.
    localStream: new MediaStream([...localStream.getTracks(), track]),
  });
  renegotiate(call);
  sendMediaState(call, 'media_state');
  await applySenderQuality(call);
}

export async function toggleVideo(): Promise<void> {
  const { sharing, localStream, patch } = useCallStore.getState();
  if (sharing) return;
  const track = localStream?.getVideoTracks()[0];
  if (track !== undefined) {
    track.enabled = !track.enabled;
    patch({ videoOff: !track.enabled });
    sendMediaState(liveCall(), 'media_state');
    return;
  }
  await changePicture(async (call) => {
    try {
      await addCamera(call);
    } catch (error) {
      if (!call.isOver) toast.error(text('Camera unavailable'), describeMediaError(error));
    }
  });
}

async function stopSharing(call: LiveCall): Promise<void> {
  const { cameraTrack, screenStream, videoSender } = call;
  if (screenStream === null) return;
  call.screenStream = null;
  stopTracks(screenStream);
  await videoSender?.replaceTrack(cameraTrack).catch(() => undefined);
  if (call.isOver) return;
  useCallStore.getState().patch({ sharing: false, videoOff: cameraTrack?.enabled !== true });
  await applySenderQuality(call);
}

/** Without the state of the picture, the peer would go on looking at the last one of the screen. */
function tellOfSharing(call: LiveCall): void {
  if (call.isOver) return;
  sendMediaState(call, 'media_state');
  sendMediaState(call, 'screen_state');
}

async function startSharing(call: LiveCall): Promise<void> {
  const video = { frameRate: { ideal: 30 } };
  const stream = await navigator.mediaDevices.getDisplayMedia({ video, audio: false });
  const track = stream.getVideoTracks()[0];
  if (call.isOver || track === undefined) {
    stopTracks(stream);
    return;
  }
  call.screenStream = stream;
  // The browser has a button of its own to stop it.
  track.onended = () => void stopSharing(call).then(() => tellOfSharing(call));
  await showTrack(call, track);
  if (call.isOver) return;
  useCallStore.getState().patch({ sharing: true, callType: 'video', videoOff: false });
  renegotiate(call);
  tellOfSharing(call);
  await applySenderQuality(call);
}

export async function toggleScreenShare(): Promise<void> {
  await changePicture(async (call) => {
    if (useCallStore.getState().sharing) {
      await stopSharing(call);
      tellOfSharing(call);
    } else {
      // Who changes their mind in the browser's own dialog needs no notice of it.
      await startSharing(call).catch(() => stopSharing(call));
    }
  });
}

export async function switchCamera(): Promise<void> {
  const { callType, sharing } = useCallStore.getState();
  if (callType !== 'video' || sharing) return;
  await changePicture(async (call) => {
    const { localStream, cameraFacing, patch } = useCallStore.getState();
    const before = call.cameraTrack;
    if (before === null || localStream === null) return;
    const changed = await changeCamera(before, cameraFacing);
    if (call.isOver) {
      changed?.track.stop();
      return;
    }
    before.stop();
    localStream.removeTrack(before);
    call.cameraTrack = changed?.track ?? null;
    if (changed === null) {
      await call.videoSender?.replaceTrack(null);
      patch({ videoOff: true });
      toast.error(text('Camera unavailable'), text('Could not access your camera or microphone.'));
      sendMediaState(call, 'media_state');
      return;
    }
    watchDevice(call, changed.track);
    changed.track.enabled = before.enabled;
    localStream.addTrack(changed.track);
    await showTrack(call, changed.track);
    if (call.isOver) return;
    patch({ cameraFacing: changed.facing });
    await applySenderQuality(call);
  });
}

type Presets = Pick<CallState, 'quality' | 'videoQuality' | 'audioQuality'>;

function setPreset(preset: Partial<Presets>): void {
  useCallStore.getState().patch(preset);
  void applySenderQuality(liveCall());
}

export const setCallQuality = (quality: Presets['quality']) => setPreset({ quality });
export const setCallVideoQuality = (videoQuality: Presets['videoQuality']) =>
  setPreset({ videoQuality });
export const setCallAudioQuality = (audioQuality: Presets['audioQuality']) =>
  setPreset({ audioQuality });
