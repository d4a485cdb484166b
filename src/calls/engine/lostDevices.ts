import { useCallStore } from '@/calls/callStore';
import { buildMicrophoneConstraints } from '@/calls/media/callAudio';
import { describeMediaError } from '@/calls/media/describeMediaError';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';
import { sendMediaState } from './callSignals';
import type { LiveCall } from './liveCall';

/* Devices that are unplugged in the middle of a call: without this, somebody would talk on unheard. */

async function openMicrophone(call: LiveCall): Promise<void> {
  const { mediaDevices } = navigator;
  const stream = await mediaDevices.getUserMedia({ audio: buildMicrophoneConstraints() });
  const [track] = stream.getAudioTracks();
  const { localStream, patch } = useCallStore.getState();
  if (call.isOver) track?.stop();
  if (call.isOver || track === undefined) return;
  for (const lost of localStream?.getAudioTracks() ?? []) localStream?.removeTrack(lost);
  // From here on it goes off with the call.
  localStream?.addTrack(track);
  watchDevice(call, track);
  const line = call.connection
    ?.getTransceivers()
    .find(({ receiver }) => receiver.track.kind === 'audio');
  await line?.sender.replaceTrack(track);
  if (!call.isOver) patch({ audioMuted: false });
}

/** Takes the microphone that the browser has now. Where there is none, both sides see that this one is silent. */
export async function replaceMicrophone(call: LiveCall): Promise<void> {
  if (call.isOpeningMicrophone) return;
  call.isOpeningMicrophone = true;
  try {
    await openMicrophone(call);
  } catch (error) {
    if (call.isOver) return;
    toast.error(text('Microphone unavailable'), describeMediaError(error));
    useCallStore.getState().patch({ audioMuted: true });
  } finally {
    call.isOpeningMicrophone = false;
  }
  if (!call.isOver) sendMediaState(call, 'media_state');
}

async function loseCamera(call: LiveCall): Promise<void> {
  const { sharing, videoOff, patch } = useCallStore.getState();
  call.cameraTrack = null;
  if (sharing) return;
  await call.videoSender?.replaceTrack(null);
  if (call.isOver || videoOff) return;
  patch({ videoOff: true });
  toast.error(text('Camera unavailable'));
  sendMediaState(call, 'media_state');
}

export function watchDevice(call: LiveCall, track: MediaStreamTrack): void {
  track.onended = () => {
    // Phones with one camera at a time end the first when the second opens.
    if (call.isOver || (track.kind === 'video' && call.isChangingPicture)) return;
    const { localStream, audioMuted } = useCallStore.getState();
    if (track.kind === 'video') {
      localStream?.removeTrack(track);
      void loseCamera(call);
    }
    // Who is muted gets another one with "Unmute".
    else if (!audioMuted) void replaceMicrophone(call);
  };
}
