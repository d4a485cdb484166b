import { create } from 'zustand';
import { whenAccountLeaves } from '@/session/accounts';

/** The other person of a one-to-one call. */
export interface CallPeer {
  id: number;
  name: string;
  username: string;
  avatarUrl: string | null;
  publicKey: string | null;
  pqPublicKey: string | null;
}

export type CallStatus = 'idle' | 'outgoing' | 'incoming' | 'connecting' | 'active';
export type CallType = 'audio' | 'video';

interface CallFields {
  status: CallStatus;
  /** Null for an outgoing call that the server has not named yet. */
  callId: string | null;
  dialogId: number | null;
  /** Becomes `video` when either side adds a camera. */
  callType: CallType;
  isCaller: boolean;
  peer: CallPeer | null;
  /** Another object whenever a camera is added. */
  localStream: MediaStream | null;
  /** The same object for the whole call; `remoteRev` tells of new tracks in it. */
  remoteStream: MediaStream | null;
  remoteRev: number;
  /** Of an incoming call that rings. */
  pendingOffer: RTCSessionDescriptionInit | null;
  audioMuted: boolean;
  /** Also on when there is no camera. */
  videoOff: boolean;
  sharing: boolean;
  cameraFacing: 'user' | 'environment';
  remoteAudioMuted: boolean;
  remoteVideoOff: boolean;
  /** The peer's picture is their screen, of which nothing may be cut off. */
  remoteSharing: boolean;
  quality: 'low' | 'auto' | 'high';
  videoQuality: 'auto' | '360p' | '480p' | '720p' | '1080p';
  audioQuality: 'auto' | '64k' | '96k' | '128k' | '192k' | '320k';
  connState: RTCPeerConnectionState;
  everConnected: boolean;
  netQuality: 'good' | 'fair' | 'poor';
  /** Epoch milliseconds of the first moment that the call was connected. */
  startedAt: number | null;
}

export interface CallState extends CallFields {
  patch: (fields: Partial<CallFields>) => void;
  reset: () => void;
}

const noCall: CallFields = {
  status: 'idle',
  callId: null,
  dialogId: null,
  callType: 'audio',
  isCaller: false,
  peer: null,
  localStream: null,
  remoteStream: null,
  remoteRev: 0,
  pendingOffer: null,
  audioMuted: false,
  videoOff: false,
  sharing: false,
  cameraFacing: 'user',
  remoteAudioMuted: false,
  remoteVideoOff: false,
  remoteSharing: false,
  quality: 'auto',
  videoQuality: 'auto',
  audioQuality: 'auto',
  connState: 'new',
  everConnected: false,
  netQuality: 'good',
  startedAt: null,
};

/** The one-to-one call in progress. Only the call engine writes here. */
export const useCallStore = create<CallState>()((set) => ({
  ...noCall,
  patch: (fields) => set(fields),
  reset: () => set(noCall),
}));

whenAccountLeaves(() => useCallStore.getState().reset());
