import type { DialogType } from './dialogs.ts';

export interface RoomPerson {
  identity: string;
  userId: number;
  name: string;
  avatarUrl: string | null;
}

/** What the server tells of a conversation's room, also to those who are not in it. */
export interface RoomPresence {
  active: boolean;
  participantCount: number;
  participants: RoomPerson[];
  /** Epoch milliseconds. */
  startedAt: number | null;
}

export interface ActiveRoom extends RoomPresence {
  dialogId: number;
}

export interface RoomRecording {
  active: boolean;
  /** Epoch milliseconds. */
  startedAt: number;
}

export interface RoomDetail extends ActiveRoom {
  /** Only while one runs. */
  recording?: RoomRecording;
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

/** In standard Base64, with its place in the room's key ring. */
export interface RecordingKey {
  key: string;
  keyIndex: number;
}

/** `value` is `up` or `down` for a hand, the emoji for a reaction. */
export interface RoomSignal {
  dialogId: number;
  kind: 'hand' | 'reaction';
  value: string;
}

export interface RoomKeyShare {
  dialogId: number;
  toUserId: number;
  toIdentity: string;
  fromIdentity: string;
  sealed: string;
  keyIndex: number;
  epoch: number;
}

export interface RoomServerEvents {
  room_presence: (room: RoomDetail) => void;
  room_recording: (recording: RoomRecording & { dialogId: number }) => void;
  room_signal: (signal: RoomSignal & { fromIdentity: string }) => void;
  room_key_request: (request: {
    dialogId: number;
    fromIdentity: string;
    fromUserId: number;
  }) => void;
  room_key_share: (share: RoomKeyShare & { fromUserId: number }) => void;
}

export interface RoomClientEvents {
  room_signal: (signal: RoomSignal & { identity: string }) => void;
  room_key_request: (request: { dialogId: number; identity: string; toUserIds: number[] }) => void;
  room_key_share: (share: RoomKeyShare) => void;
  room_recording_key: (key: RecordingKey & { dialogId: number }) => void;
}
