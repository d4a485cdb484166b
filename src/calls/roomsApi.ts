import { apiGet, apiPost } from '@/api/client';
import type { DialogType } from '@/contract/dialogs';
import type { RoomPresence } from './roomStore';

const ROOMS = '/api/rooms';

export interface ActiveRoom extends RoomPresence {
  dialogId: number;
}

export interface RoomDetail extends ActiveRoom {
  /** Only while one runs. */
  recording?: RoomRecording;
}

export interface RoomRecording {
  active: boolean;
  /** Epoch milliseconds. */
  startedAt: number;
}

export interface RoomToken {
  url: string;
  token: string;
  identity: string;
  isModerator: boolean;
  maxParticipants: number;
  title: string;
  dialogType: DialogType;
}

export type RoomModeration =
  | { action: 'mute'; identity: string; trackSid: string }
  | { action: 'remove'; identity: string }
  | { action: 'end' };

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
  /** In standard Base64, with its place in the room's key ring. */
  recordingKey: { key: string; keyIndex: number },
): Promise<RoomRecording> {
  return apiPost(`${ROOMS}/${dialogId}/recording/start`, recordingKey);
}

/** `posted` is false when nothing was captured. */
export function stopRoomRecording(dialogId: number): Promise<{ posted: boolean }> {
  return apiPost(`${ROOMS}/${dialogId}/recording/stop`, {});
}
