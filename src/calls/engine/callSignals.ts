import { getSocket } from '@/api/socket';
import { useCallStore } from '@/calls/callStore';
import type {
  CallSignalContent,
  CallSignalKind,
  SignalContext,
  SignalOf,
} from '@/calls/signals/callSignal';
import { CallSignalError } from '@/calls/signals/callSignalError';
import { openLegacyCallSignal, sealLegacyCallSignal } from '@/calls/signals/legacySignal';
import { openCallSignalV2, sealCallSignalV2 } from '@/calls/signals/sessionSignal';
import type { CallReference } from '@/contract/calls';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';
import { callReference, isCurrentCall, type LiveCall, liveCall, resetCall } from './liveCall';

function requirePeerId(): number {
  const { peer } = useCallStore.getState();
  if (peer !== null) return peer.id;
  throw new CallSignalError(text('The call peer is unavailable.'));
}

/** A signal that cannot be sealed or verified ends the call: what follows could come from anybody. */
export function failCall(error: unknown): void {
  const description =
    error instanceof CallSignalError
      ? error.message
      : text('The call signaling channel could not be verified.');
  toast.error(text('Call failed'), description);
  const reference = callReference();
  if (reference !== null) {
    const isRinging = useCallStore.getState().status === 'incoming';
    if (isRinging) getSocket().emit('call_reject', { ...reference, reason: 'failed' });
    else getSocket().emit('call_end', reference);
  }
  resetCall();
}

function after(call: LiveCall, before: Promise<void>, task: () => Promise<void>): Promise<void> {
  return before.then(async () => {
    if (call.isOver) return;
    try {
      await task();
    } catch (error) {
      if (!call.isOver) failCall(error);
    }
  });
}

/** Signals leave in the order of these calls, however long each takes to be sealed. */
export function sendInOrder(call: LiveCall, task: () => Promise<void>): void {
  call.outgoing = after(call, call.outgoing, task);
}

/** A candidate must not overtake its description, nor a new offer the answer to the last. */
export function takeInOrder(call: LiveCall, task: () => Promise<void>): void {
  call.incoming = after(call, call.incoming, task);
}

export interface SealedForms {
  legacy?: string;
  v2?: string;
}

/** Both forms where the peer may need both. Candidates are many, and go in one. */
export async function sealOutgoingSignal(
  call: LiveCall,
  signal: CallSignalContent,
  { forceLegacy = false } = {},
): Promise<SealedForms> {
  const peerId = requirePeerId();
  const { session } = call;
  const isCopied = call.sendLegacyCopies && signal.kind !== 'candidate';
  if (session === null) return { legacy: await sealLegacyCallSignal(peerId, signal) };
  const copy =
    forceLegacy || isCopied
      ? sealLegacyCallSignal(peerId, signal).catch(() => undefined)
      : undefined;
  const [v2, legacy] = await Promise.all([sealCallSignalV2(session, signal), copy]);
  return { v2, legacy };
}

/** `context` names the call; the forms are what the event brought. */
export async function openIncomingSignal<Kind extends CallSignalKind>(
  call: LiveCall,
  { legacy, v2 }: SealedForms,
  context: SignalContext<Kind>,
): Promise<SignalOf<Kind>> {
  if (v2 !== undefined && call.session !== null) {
    const signal = await openCallSignalV2(call.session, v2, context);
    call.sendLegacyCopies = false;
    return signal;
  }
  if (legacy === undefined) {
    throw v2 === undefined
      ? new CallSignalError(text('The encrypted call signal is missing.'))
      : new CallSignalError(
          text('The encrypted call session is unavailable.'),
          'CALL_SIGNAL_CONTEXT_MISMATCH',
        );
  }
  const signal = await openLegacyCallSignal(requirePeerId(), legacy, context);
  if (v2 === undefined) {
    call.session = null;
    call.sendLegacyCopies = true;
  }
  return signal;
}

export function requireFromPeer(userId: number, failure: string): void {
  if (userId !== useCallStore.getState().peer?.id) throw new CallSignalError(failure);
}

type SealedName = 'sealedCandidate' | 'sealedDescription' | 'sealedState';
type PeerEvent<Name extends SealedName> = CallReference & { userId: number } & {
  [Form in Name | `${Name}V2`]?: string;
};

/** Takes a signal of the peer that belongs to the current call, in its turn and once it has proved genuine. */
export function fromPeer<Kind extends CallSignalKind, Name extends SealedName>(
  kind: Kind,
  name: Name,
  wrongSender: string,
  take: (call: LiveCall, signal: SignalOf<Kind>) => unknown,
): (event: PeerEvent<Name>) => void {
  return (event) => {
    if (!isCurrentCall(event)) return;
    const { callId, dialogId, userId } = event;
    const call = liveCall();
    takeInOrder(call, async () => {
      requireFromPeer(userId, wrongSender);
      const forms = { legacy: event[name], v2: event[`${name}V2`] };
      const signal = await openIncomingSignal(call, forms, { dialogId, callId, kind });
      if (!call.isOver) await take(call, signal);
    });
  };
}

export function sendIceCandidate(call: LiveCall, candidate: RTCIceCandidateInit): void {
  sendInOrder(call, async () => {
    const reference = callReference();
    if (reference === null || !candidate.candidate?.trim()) return;
    const signal = { kind: 'candidate', ...reference, candidate } as const;
    const { legacy, v2 } = await sealOutgoingSignal(call, signal);
    if (call.isOver) return;
    getSocket().emit('ice_candidate', {
      ...reference,
      sealedCandidate: legacy,
      sealedCandidateV2: v2,
    });
  });
}

export function sendSessionDescription(
  call: LiveCall,
  kind: 'renegotiate_offer' | 'renegotiate_answer',
  { type, sdp }: RTCSessionDescriptionInit,
): void {
  sendInOrder(call, async () => {
    const reference = callReference();
    if (reference === null) return;
    const signal = { kind, ...reference, description: { type, sdp } } as const;
    const { legacy, v2 } = await sealOutgoingSignal(call, signal);
    if (call.isOver) return;
    const sealed = { ...reference, sealedDescription: legacy, sealedDescriptionV2: v2 };
    getSocket().emit(kind === 'renegotiate_offer' ? 'sdp_offer' : 'sdp_answer', sealed);
  });
}

/** Tells the peer what of microphone, picture and screen is on by now. */
export function sendMediaState(call: LiveCall, kind: 'media_state' | 'screen_state'): void {
  sendInOrder(call, async () => {
    const reference = callReference();
    if (reference === null) return;
    const { audioMuted, videoOff: videoMuted, sharing } = useCallStore.getState();
    const signal: CallSignalContent =
      kind === 'media_state'
        ? { kind, ...reference, audioMuted, videoMuted }
        : { kind, ...reference, sharing };
    const { legacy, v2 } = await sealOutgoingSignal(call, signal);
    if (call.isOver) return;
    const sealed = { ...reference, sealedState: legacy, sealedStateV2: v2 };
    getSocket().emit(kind === 'media_state' ? 'call_mute_toggle' : 'screen_share_toggle', sealed);
  });
}

/**
 * All of it, for a peer who may have missed a change. Nobody is told that the line of the other side was broken, so this
 * is said again and again.
 */
export function repeatMediaState(call: LiveCall): void {
  sendMediaState(call, 'media_state');
  sendMediaState(call, 'screen_state');
}
