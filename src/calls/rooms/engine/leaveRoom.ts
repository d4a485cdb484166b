import { useCallStore } from '@/calls/callStore';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { beforeSignOut } from '@/session/accounts';
import { endStay } from './liveRoom';
import { startLobbyPreview, stopLobbyPreview } from './preview';

/** Leaves for the ended screen, or back to the app when one was not in the room yet. */
export async function leaveRoom(): Promise<void> {
  const { status, patch, reset } = useRoomStore.getState();
  stopLobbyPreview();
  const wasInRoom = status === 'connected' || status === 'reconnecting';
  const leaving = endStay();
  // At once: the kit takes its time to say goodbye.
  if (wasInRoom) patch({ status: 'ended', error: null });
  else reset();
  await leaving;
}

/** Leaves, if need be, and shows nothing of rooms any more. */
export function closeRoomScreen(): void {
  stopLobbyPreview();
  void endStay();
  useRoomStore.getState().reset();
}

// Nobody may be heard after they have signed out.
beforeSignOut(async () => closeRoomScreen());

useCallStore.subscribe(({ status }, before) => {
  if (before.status === status) return;
  const { status: stay, lobbyPreview } = useRoomStore.getState();
  if (stay === 'lobby') {
    // Many phones run one camera at a time.
    if (status === 'connecting') stopLobbyPreview();
    else if (status === 'idle' && lobbyPreview === null) void startLobbyPreview();
  } else if (status === 'connecting') {
    // The room would hear one half of a call between two.
    if (stay === 'connecting' || stay === 'connected' || stay === 'reconnecting') void leaveRoom();
  }
});
