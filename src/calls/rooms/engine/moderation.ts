/*
 * Sends moderation requests for the live room to the API and shows the outcome as toasts; without
 * a live room both functions do nothing. Failures end in a toast here and are not thrown on to the
 * caller.
 */
import { describeApiError } from '@/api/errors';
import { moderateRoom, stopRoomRecording } from '@/calls/rooms/roomsApi';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';
import { liveRoom } from './liveRoom';

const reasonOf = (error: unknown) => (error instanceof Error ? describeApiError(error) : undefined);

/** Reports how it went. */
export async function moderateParticipant(
  identity: string,
  action: 'mute' | 'remove',
): Promise<void> {
  const room = liveRoom();
  if (room === null) return;
  try {
    if (action === 'mute') {
      // Muting names a track, not just a person. Somebody without a published microphone has no
      // sid, so nothing is sent or told.
      const trackSid = room.media.findTrack(identity, 'microphone')?.sid;
      if (!trackSid) return;
      await moderateRoom(room.dialogId, { action, identity, trackSid });
      toast.success(text('Muted for everyone'));
    } else {
      await moderateRoom(room.dialogId, { action, identity });
      toast.success(text('Removed from the room'));
    }
  } catch (error) {
    toast.error(text('Moderation failed'), reasonOf(error));
  }
}

/** Everybody, also this device, is told that the room was ended. */
export async function endRoomForAll(): Promise<void> {
  const room = liveRoom();
  if (room === null) return;
  try {
    // A recording that cannot be stopped must not keep the room from being ended.
    await stopRoomRecording(room.dialogId).catch(() => undefined);
    // The session may have ended during the wait above; then no `end` is sent.
    if (room.session.ended.aborted) return;
    await moderateRoom(room.dialogId, { action: 'end' });
  } catch (error) {
    toast.error(text('Could not end the room'), reasonOf(error));
  }
}
