import { useEffect } from 'react';
import { takeRoomDetail } from '@/calls/roomEvents';
import { useRoomStore } from '@/calls/roomStore';
import { getRoom } from '@/calls/roomsApi';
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
