/*
 * Holds the room that this device is in, along with the live rooms of all conversations. The
 * engine and the view functions write fields of the own room through patch, room events write
 * presence through setPresence, and the screens subscribe to both. The two parts have different
 * lifetimes: reset clears the own room alone, while an account that leaves clears everything.
 */
import { create } from 'zustand';
import type { DialogType } from '@/contract/dialogs';
import type { RoomPresence } from '@/contract/rooms';
import { whenAccountLeaves } from '@/session/accounts';

/**
 * Recording can be toggled in 'connected' and 'reconnecting' only. In 'lobby', takeRoomDetail
 * fills in the recording fields instead.
 */
export type RoomStatus =
  'idle' | 'lobby' | 'connecting' | 'connected' | 'reconnecting' | 'ended' | 'error';

/** Somebody in the room that this device is in. */
export interface RoomParticipant {
  /**
   * Names a device and not just an account: '12.a' belongs to account 12.
   */
  identity: string;
  userId: number | null;
  name: string;
  avatarUrl: string | null;
  role: string;
  isLocal: boolean;
  isSpeaking: boolean;
  audioLevel: number;
  micOn: boolean;
  camOn: boolean;
  screenOn: boolean;
  quality: 'excellent' | 'good' | 'poor' | 'lost' | 'unknown';
  handRaised: boolean;
  /** Epoch milliseconds, like `joinedAt`. */
  handRaisedAt: number | null;
  joinedAt: number;
  encrypted: boolean;
}

export interface RoomReaction {
  id: string;
  identity: string;
  name: string;
  emoji: string;
  at: number;
}

export interface RoomDevices {
  audioInputs: MediaDeviceInfo[];
  videoInputs: MediaDeviceInfo[];
  audioOutputs: MediaDeviceInfo[];
  /**
   * May be null or name a device that is gone; the select then shows the first one of the list.
   */
  audioInputId: string | null;
  videoInputId: string | null;
  audioOutputId: string | null;
}

export interface RoomFields {
  status: RoomStatus;
  dialogId: number | null;
  title: string;
  dialogType: DialogType;
  isModerator: boolean;
  /** This device's name in the room. */
  identity: string | null;
  maxParticipants: number;
  participants: RoomParticipant[];
  activeSpeaker: string | null;
  /**
   * Pinning somebody also switches the layout to 'speaker'; letting go leaves the layout alone.
   */
  pinned: string | null;
  layout: 'auto' | 'speaker' | 'grid';
  /**
   * Counts from 0. A change of layout returns to it, and setPage raises negative numbers to it.
   */
  page: number;
  panel: 'none' | 'people' | 'settings' | 'info';
  micOn: boolean;
  camOn: boolean;
  sharing: boolean;
  handRaised: boolean;
  mirror: boolean;
  noiseSuppression: boolean;
  e2ee: 'pending' | 'ready' | 'rotating' | 'unsupported';
  keyIndex: number;
  reactions: RoomReaction[];
  /** Epoch milliseconds. */
  startedAt: number | null;
  /** Why the room could not be joined or is over, in English; null after leaving. For `translate`. */
  error: string | null;
  devices: RoomDevices;
  lobbyPreview: MediaStream | null;
  minimized: boolean;
  recording: boolean;
  recordingStartedAt: number | null;
  /**
   * True while a start or stop is under way. It blocks another toggle and keeps refreshRoomStatus
   * from applying its answer over it.
   */
  recordingSending: boolean;
}

export interface RoomState extends RoomFields {
  /** The live rooms, by conversation. */
  presence: Readonly<Record<number, RoomPresence>>;
  patch: (fields: Partial<RoomFields>) => void;
  setPresence: (dialogId: number, presence: RoomPresence) => void;
  /** Forgets the own room; what is live elsewhere stays. */
  reset: () => void;
}

const initialRoom: RoomFields = {
  status: 'idle',
  dialogId: null,
  title: '',
  dialogType: 'group',
  isModerator: false,
  identity: null,
  maxParticipants: 500,
  participants: [],
  activeSpeaker: null,
  pinned: null,
  layout: 'auto',
  page: 0,
  panel: 'none',
  micOn: true,
  camOn: false,
  sharing: false,
  handRaised: false,
  mirror: true,
  noiseSuppression: true,
  e2ee: 'pending',
  keyIndex: 0,
  reactions: [],
  startedAt: null,
  error: null,
  devices: {
    audioInputs: [],
    videoInputs: [],
    audioOutputs: [],
    audioInputId: null,
    videoInputId: null,
    audioOutputId: null,
  },
  lobbyPreview: null,
  minimized: false,
  recording: false,
  recordingStartedAt: null,
  recordingSending: false,
};

export const useRoomStore = create<RoomState>()((set) => ({
  ...initialRoom,
  presence: {},
  patch: (fields) => set(fields),
  // Only the entry of this conversation is replaced. loadRoomPresence relies on that: it compares
  // entries by reference to find out which ones changed while it waited.
  setPresence: (dialogId, presence) =>
    set((state) => ({ presence: { ...state.presence, [dialogId]: presence } })),
  // set merges, and initialRoom has no presence, so the live rooms survive.
  reset: () => set(initialRoom),
}));

// The initial state includes the empty presence, so the next account does not see the live rooms
// of the last one.
whenAccountLeaves(() => useRoomStore.setState(useRoomStore.getInitialState()));
