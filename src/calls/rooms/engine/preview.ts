import { buildMicrophoneConstraints } from '@/calls/media/callAudio';
import { describeMediaError } from '@/calls/media/describeMediaError';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';

/** One that was unplugged since gives way to the one that the lobby shows in its place. */
const exactly = (deviceId: string | null, devices: readonly MediaDeviceInfo[]) =>
  deviceId !== null && devices.some((device) => device.deviceId === deviceId)
    ? { deviceId: { exact: deviceId } }
    : {};

export async function refreshDevices(): Promise<void> {
  const found = await navigator.mediaDevices.enumerateDevices().catch(() => null);
  if (found === null) return;
  const { devices, patch } = useRoomStore.getState();
  const ofKind = (kind: MediaDeviceKind) => found.filter((each) => each.kind === kind);
  patch({
    devices: {
      ...devices,
      audioInputs: ofKind('audioinput'),
      videoInputs: ofKind('videoinput'),
      audioOutputs: ofKind('audiooutput'),
    },
  });
}

/** A headset may be plugged in just before one joins. Ends with the returned function. */
export function followDevices(): () => void {
  const { mediaDevices } = navigator;
  const follow = () => void refreshDevices();
  mediaDevices.addEventListener('devicechange', follow);
  return () => mediaDevices.removeEventListener('devicechange', follow);
}

let preview: MediaStream | null = null;
/** Of the newest preview: cameras open in any order, some after one has left. */
let wanted = Symbol();

export function stopLobbyPreview(): void {
  wanted = Symbol();
  for (const track of preview?.getTracks() ?? []) track.stop();
  preview = null;
  useRoomStore.getState().patch({ lobbyPreview: null });
}

function openPreview(): Promise<MediaStream> {
  const { micOn, camOn, noiseSuppression, devices } = useRoomStore.getState();
  return navigator.mediaDevices.getUserMedia({
    video: camOn && {
      ...exactly(devices.videoInputId, devices.videoInputs),
      width: { ideal: 1280 },
      height: { ideal: 720 },
    },
    audio: micOn && {
      ...buildMicrophoneConstraints(noiseSuppression),
      ...exactly(devices.audioInputId, devices.audioInputs),
    },
  });
}

export async function startLobbyPreview(): Promise<void> {
  stopLobbyPreview();
  const own = wanted;
  const { micOn, camOn, patch } = useRoomStore.getState();
  if (!micOn && !camOn) return;
  try {
    const stream = await openPreview();
    if (own !== wanted) {
      for (const track of stream.getTracks()) track.stop();
      return;
    }
    preview = stream;
    for (const track of stream.getTracks()) {
      // Unplugged: the next one serves.
      track.onended = () => {
        if (useRoomStore.getState().status === 'lobby') void startLobbyPreview();
      };
    }
    patch({ lobbyPreview: stream });
    // Devices have names once one may use them.
    await refreshDevices();
  } catch (error) {
    if (own !== wanted) return;
    if (error instanceof DOMException && error.name === 'NotAllowedError') {
      toast.error(
        text('Camera or microphone blocked'),
        text('Allow access in your browser to use them in the room.'),
      );
      patch({ camOn: false, micOn: false });
    } else if (camOn) {
      patch({ camOn: false });
      await startLobbyPreview();
      const { status, micOn: isMicOn } = useRoomStore.getState();
      // Where the microphone is refused too, that has been told.
      const isCamera = status === 'lobby' && isMicOn === micOn;
      if (isCamera) toast.error(text('Camera unavailable'), describeMediaError(error));
    }
    // A microphone alone stays chosen: joining tries it again, and tells if that fails.
  }
}
