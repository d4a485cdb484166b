/*
 * Opens the lobby of a group's call once the address asks for it, then takes the request out of
 * the address.
 */
import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import { openLobby } from '@/calls/callScreens';
import { dropParameters } from '@/page/dropParameters';

/** A link with `room=1` leads into the room of the group. */
export function useRoomAddress(dialogId: number, title: string, isGroup: boolean): void {
  const [parameters, setParameters] = useSearchParams();
  const wantsRoom = isGroup && parameters.get('room') === '1';
  useEffect(() => {
    if (!wantsRoom) return;
    void openLobby(dialogId, title, 'group');
    // Left in place, it would open the lobby again when `title` changes.
    dropParameters(setParameters, 'room');
  }, [wantsRoom, dialogId, title, setParameters]);
}
