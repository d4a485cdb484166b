import { useEffect } from 'react';
import { takeRoomDetail } from '@/calls/rooms/roomEvents';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { getRoom } from '@/calls/rooms/roomsApi';
import type { RoomPresence } from '@/contract/rooms';
import { isPositiveId } from '@/lib/ids';

async function loadRoom(dialogId: number, signal: AbortSignal): Promise<void> {
  const room = await getRoom(dialogId).catch(() => null);
  if (room === null || signal.aborted) return;
  takeRoomDetail(room);
}

/** The live room of a conversation. It is asked for once; from then on the server tells of changes. */
export function useRoomPresence(dialogId: number, enabled: boolean): RoomPresence | undefined {
  useEffect(() => {
    if (!enabled || !isPositiveId(dialogId)) return;
    const leaving = new AbortController();
    void loadRoom(dialogId, leaving.signal);
    return () => leaving.abort();
  }, [dialogId, enabled]);
  return useRoomStore(({ presence }) => presence[dialogId]);
}
