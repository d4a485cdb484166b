import { takeRoomDetail } from '@/calls/rooms/roomEvents';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { getRoom } from '@/calls/rooms/roomsApi';
import type { DialogType } from '@/contract/dialogs';
import { currentSession } from '@/session/session';
import { closeRoomScreen, leaveRoom } from './leaveRoom';
import { liveRoom } from './liveRoom';
import { canEncryptMedia } from './media/mediaRoom';
import { refreshDevices, startLobbyPreview } from './preview';

/** Shows the lobby of a conversation's room. Brings the room back that this device is in already. */
export async function openLobby(
  dialogId: number,
  title: string,
  dialogType: DialogType,
): Promise<void> {
  const session = currentSession();
  if (session === null) return;
  const store = useRoomStore.getState();
  const isHere = liveRoom() !== null || store.status === 'connecting';
  if (isHere && store.dialogId === dialogId) {
    store.patch({ minimized: false });
    return;
  }
  if (store.status !== 'idle' && store.dialogId !== dialogId) {
    await leaveRoom();
    // The ended screen of the room before is not wanted, and its pin and panels belong to it.
    useRoomStore.getState().reset();
  }
  if (session.ended.aborted) return;
  session.ended.addEventListener('abort', closeRoomScreen, { once: true });
  store.patch({
    status: 'lobby',
    dialogId,
    title,
    dialogType,
    error: null,
    minimized: false,
    e2ee: canEncryptMedia() ? 'pending' : 'unsupported',
  });
  // People have to know that a room is recorded before they say anything in it.
  void getRoom(dialogId, true).then(
    (room) => {
      if (!session.ended.aborted) takeRoomDetail(room);
    },
    () => undefined,
  );
  await refreshDevices();
  if (useRoomStore.getState().status === 'lobby') await startLobbyPreview();
}

async function restartPreview(): Promise<void> {
  if (useRoomStore.getState().status === 'lobby') await startLobbyPreview();
}

export async function setLobbyMic(on: boolean): Promise<void> {
  useRoomStore.getState().patch({ micOn: on });
  await restartPreview();
}

export async function setLobbyCam(on: boolean): Promise<void> {
  useRoomStore.getState().patch({ camOn: on });
  await restartPreview();
}

export const cancelLobby = closeRoomScreen;
