import { apiGet, apiPost } from '@/api/client';
import type {
  ActiveRoom,
  RecordingKey,
  RoomDetail,
  RoomModeration,
  RoomRecording,
  RoomToken,
} from '@/contract/rooms';

const ROOMS = '/api/rooms';

/** With `refresh` the server asks its media server anew. */
export function getRoom(dialogId: number, refresh = false): Promise<RoomDetail> {
  return apiGet(`${ROOMS}/${dialogId}${refresh ? '?refresh=1' : ''}`);
}

export function getActiveRooms(): Promise<{ rooms: ActiveRoom[] }> {
  return apiGet(`${ROOMS}/active`);
}

/** Refused with the server codes ROOM_FULL and ROOM_DISABLED. */
export function getRoomToken(dialogId: number, deviceTag: string): Promise<RoomToken> {
  return apiPost(`${ROOMS}/${dialogId}/token`, { deviceTag });
}

export async function moderateRoom(dialogId: number, moderation: RoomModeration): Promise<void> {
  await apiPost(`${ROOMS}/${dialogId}/moderate`, moderation);
}

export function startRoomRecording(
  dialogId: number,
  recordingKey: RecordingKey,
): Promise<RoomRecording> {
  return apiPost(`${ROOMS}/${dialogId}/recording/start`, recordingKey);
}

/** `posted` is false when nothing was captured. */
export function stopRoomRecording(dialogId: number): Promise<{ posted: boolean }> {
  return apiPost(`${ROOMS}/${dialogId}/recording/stop`, {});
}
