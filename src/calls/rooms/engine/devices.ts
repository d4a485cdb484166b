import { type RoomDevices, useRoomStore } from '@/calls/rooms/roomStore';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';
import { liveRoom } from './liveRoom';
import { startLobbyPreview } from './preview';

const chosenOfKind = {
  audioinput: 'audioInputId',
  videoinput: 'videoInputId',
  audiooutput: 'audioOutputId',
} as const satisfies Record<MediaDeviceKind, keyof RoomDevices>;

/** In the lobby the preview opens anew, in a room the others hear or see the new device. */
export async function selectDevice(kind: MediaDeviceKind, deviceId: string): Promise<void> {
  const { devices, status, patch } = useRoomStore.getState();
  patch({ devices: { ...devices, [chosenOfKind[kind]]: deviceId } });
  const room = liveRoom();
  if (room !== null) {
    try {
      await room.media.switchDevice(kind, deviceId);
    } catch {
      toast.error(text('Could not switch device'));
    }
  } else if (status === 'lobby') {
    await startLobbyPreview();
  }
}
