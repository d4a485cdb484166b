export type CallType = 'audio' | 'video';

export interface CallReference {
  /** Made by the server. */
  callId: string;
  dialogId: number;
}

export interface Caller {
  id: number;
  displayName: string;
  username: string;
  avatarUrl: string | null;
  publicKey: string | null;
  pqPublicKey: string | null;
}

// What two people tell each other is sealed twice: in their session (`…V2`) and with their keys alone. The server
// passes on what is there and reads neither.

export interface SealedOffer {
  sealedOffer?: string;
  sealedOfferV2?: string;
}

export interface SealedAnswer {
  sealedAnswer?: string;
  sealedAnswerV2?: string;
}

export interface SealedCandidate {
  sealedCandidate?: string;
  sealedCandidateV2?: string;
}

export interface SealedDescription {
  sealedDescription?: string;
  sealedDescriptionV2?: string;
}

/** Whether the microphone is muted, or the screen shared. */
export interface SealedState {
  sealedState?: string;
  sealedStateV2?: string;
}

export interface IncomingCall extends CallReference, SealedOffer {
  callType: CallType;
  groupCall?: boolean;
  roomTitle?: string;
  caller: Caller;
}

export interface AcceptedCall extends CallReference, SealedAnswer {
  accepter: { id: number; publicKey: string | null };
}

export interface EndedCall extends CallReference {
  /** `answered_elsewhere` ends the ringing only. */
  reason?: string;
}

/** The other side is busy, or the server refuses the call, which has no id then. */
export interface RefusedCall {
  callId?: string;
  dialogId: number;
  reason?: 'busy' | 'rate_limited' | 'forbidden' | 'not_direct' | 'no_recipient' | 'failed';
}

type FromPeer<Signal> = CallReference & Signal & { userId: number };
type ToPeer<Signal> = CallReference & Signal;

export interface CallServerEvents {
  call_initiated: (call: CallReference) => void;
  call_incoming: (call: IncomingCall) => void;
  call_accepted: (call: AcceptedCall) => void;
  call_answered_elsewhere: (call: CallReference) => void;
  call_rejected: (call: CallReference) => void;
  call_ended: (call: EndedCall) => void;
  call_busy_response: (call: RefusedCall) => void;
  ice_candidate: (signal: FromPeer<SealedCandidate>) => void;
  sdp_offer: (signal: FromPeer<SealedDescription>) => void;
  sdp_answer: (signal: FromPeer<SealedDescription>) => void;
  call_mute_update: (signal: FromPeer<SealedState>) => void;
  screen_share_update: (signal: FromPeer<SealedState>) => void;
}

export interface CallClientEvents {
  call_initiate: (call: { dialogId: number; callType: CallType } & SealedOffer) => void;
  /** The only event that is answered by a callback: nobody sends it a second time. */
  call_accept: (
    call: ToPeer<SealedAnswer>,
    confirm: (answer: { success: boolean }) => void,
  ) => void;
  call_reject: (call: CallReference & { reason: 'declined' | 'failed' }) => void;
  /** `duration` in whole seconds. */
  call_end: (call: CallReference & { duration?: number }) => void;
  call_busy: (call: CallReference) => void;
  /** Asks for a ringing call once more. */
  call_resume: (call: CallReference) => void;
  /** Moves the events of a call to this connection. */
  call_rebind: (call: CallReference) => void;
  ice_candidate: (signal: ToPeer<SealedCandidate>) => void;
  sdp_offer: (signal: ToPeer<SealedDescription>) => void;
  sdp_answer: (signal: ToPeer<SealedDescription>) => void;
  call_mute_toggle: (signal: ToPeer<SealedState>) => void;
  screen_share_toggle: (signal: ToPeer<SealedState>) => void;
}
