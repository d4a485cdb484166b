/*
 * Defines what two devices tell each other about a call, and the checks that both sides apply.
 * Before sealing, the content is checked for its shape and then stamped with sender, receiver,
 * time and nonce. After opening, the stamp, the age and the shape are checked in that order, and
 * the signal is then compared with what the receiver expects. Nothing is encrypted here; the
 * exported checks throw a `CallSignalError`, while the small helpers answer true or false.
 */
import { clockAhead, signingTime } from '@/api/serverTime';
import type { CallType } from '@/contract/calls';
import { text } from '@/i18n/text';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';
import { CallSignalError } from './callSignalError';

/**
 * These bounds are inclusive and count UTF-16 units, as `length` does, not bytes.
 */
const LONGEST_SDP = 65_536;
const LONGEST_CANDIDATE = 8192;
const LONGEST_SEALED = 131_072;
const SHORTEST_SEALED = 32;
/** A ringing call may be delivered late, and clocks differ. */
const OLDEST = 5 * 60 * 60 * 1000;
/**
 * How far in the future a signal may seem to be stamped before it is refused.
 */
const MOST_AHEAD = 5 * 60 * 1000;

interface InDialog {
  dialogId: number;
}

/**
 * All kinds but the offer name their call; an offer that names one is refused.
 */
interface InCall extends InDialog {
  callId: string;
}

interface Described {
  description: RTCSessionDescriptionInit;
}

/** What two devices tell each other about their call. */
export type CallSignalContent =
  | ({ kind: 'offer'; callType: CallType } & InDialog & Described)
  | ({ kind: 'answer' | 'renegotiate_offer' | 'renegotiate_answer' } & InCall & Described)
  | ({ kind: 'candidate'; candidate: RTCIceCandidateInit } & InCall)
  | ({ kind: 'media_state'; audioMuted: boolean; videoMuted: boolean } & InCall)
  | ({ kind: 'screen_state'; sharing: boolean } & InCall);

export type CallSignalKind = CallSignalContent['kind'];

interface Stamp {
  version: 1;
  from: number;
  to: number;
  /** Epoch milliseconds of the sender's clock. */
  createdAt: number;
  nonce: string;
}

export type CallSignal = CallSignalContent & Stamp;

export type SignalOf<Kind extends CallSignalKind> = Extract<CallSignal, { kind: Kind }>;

/** What the receiver of a signal expects. */
export interface SignalContext<Kind extends CallSignalKind = CallSignalKind> {
  dialogId: number;
  /**
   * Compared only when it is given. An offer carries none, so its context must leave this out.
   */
  callId?: string;
  kind: Kind;
  /** The sender's classic public key, as the server delivers it with the event. */
  peerIdentityKey?: string | null;
}

/**
 * Serves for call ids, session ids and nonces. A UUID with its 36 characters fits.
 */
export function isIdentifier(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9._:-]{8,128}$/.test(value);
}

function isText(value: unknown, longest: number, shortest = 0): value is string {
  return typeof value === 'string' && value.length >= shortest && value.length <= longest;
}

/**
 * The inner `type` must agree with the kind of signal, so a renegotiation offer still needs
 * `offer` here. An SDP of 15 characters is refused, one of 16 passes.
 */
function isDescription(value: unknown, type: 'offer' | 'answer'): boolean {
  return isRecord(value) && value.type === type && isText(value.sdp, LONGEST_SDP, 16);
}

/**
 * An empty candidate string is refused, while `sdpMid` and the line index may both be missing or
 * null.
 */
function isCandidate(value: unknown): boolean {
  if (!isRecord(value)) return false;
  const { candidate, sdpMid, sdpMLineIndex } = value;
  // Makes a missing index and null the same, yet keeps 0, which is a valid first line.
  const hasLine = sdpMLineIndex ?? null;
  return (
    isText(candidate, LONGEST_CANDIDATE, 1) &&
    isText(sdpMid ?? '', 256) &&
    (hasLine === null || (Number.isInteger(hasLine) && Number(hasLine) >= 0))
  );
}

type Fields = Record<string, unknown>;

/** For each kind what it must hold, and what is said when it does not. */
const shapes: Readonly<Record<CallSignalKind, [(signal: Fields) => boolean, string]>> = {
  offer: [
    ({ callId, callType, description }) =>
      (callId ?? null) === null && Boolean(callType) && isDescription(description, 'offer'),
    text('The initial call offer is malformed.'),
  ],
  answer: [
    ({ callId, description }) => Boolean(callId) && isDescription(description, 'answer'),
    text('The call answer is malformed.'),
  ],
  renegotiate_offer: [
    ({ callId, description }) => Boolean(callId) && isDescription(description, 'offer'),
    text('The call renegotiation offer is malformed.'),
  ],
  renegotiate_answer: [
    ({ callId, description }) => Boolean(callId) && isDescription(description, 'answer'),
    text('The call renegotiation answer is malformed.'),
  ],
  candidate: [
    ({ callId, candidate }) => Boolean(callId) && isCandidate(candidate),
    text('The ICE candidate is malformed.'),
  ],
  media_state: [
    ({ callId, audioMuted, videoMuted }) =>
      Boolean(callId) && typeof audioMuted === 'boolean' && typeof videoMuted === 'boolean',
    text('The call media state is malformed.'),
  ],
  screen_state: [
    ({ callId, sharing }) => Boolean(callId) && typeof sharing === 'boolean',
    text('The screen-share state is malformed.'),
  ],
};

/**
 * Looks at own properties only; with `in`, an inherited name such as `toString` would pass as a
 * kind.
 */
const isKind = (value: unknown): value is CallSignalKind =>
  typeof value === 'string' && Object.hasOwn(shapes, value);

/**
 * Goes from the general to the particular: kind and dialog, then the identifiers, then the rule of
 * the kind. Missing and null are treated alike for `callId` and `callType`, and a wrong `callType`
 * is refused even on a kind that doesn't need one. Fields it doesn't know are let through.
 */
export function validateCallSignalShape(signal: object): void {
  const fields = signal as Fields;
  const { kind, dialogId, callId = null, callType = null } = fields;
  if (!isKind(kind) || !isPositiveId(dialogId)) {
    throw new CallSignalError(text('The call signal is malformed.'));
  }
  if (callId !== null && !isIdentifier(callId)) {
    throw new CallSignalError(text('The call identifier is malformed.'));
  }
  if (callType !== null && callType !== 'audio' && callType !== 'video') {
    throw new CallSignalError(text('The call type is malformed.'));
  }
  const [isWellFormed, failure] = shapes[kind];
  if (!isWellFormed(fields)) throw new CallSignalError(failure);
}

/** What every received signal passes before anything in it is believed. */
export function validateCallSignal(value: unknown): CallSignal {
  const isStamped =
    isRecord(value) &&
    value.version === 1 &&
    isKind(value.kind) &&
    [value.from, value.to, value.dialogId].every(isPositiveId) &&
    Number.isSafeInteger(value.createdAt) &&
    isIdentifier(value.nonce);
  if (!isStamped) throw new CallSignalError(text('The decrypted call signal is malformed.'));
  // Only a clock that is behind is corrected by the server's: it could otherwise let an old call ring again.
  const age = Date.now() - Math.min(clockAhead(), 0) - Number(value.createdAt);
  // Both limits are still valid: exactly 18,000,000 ms old passes and one more fails. If the
  // receiver's clock is an hour behind, `clockAhead()` is about minus one hour; subtracting it
  // adds the hour back, so a fresh signal has an age near 0 and isn't refused as an hour ahead.
  if (age > OLDEST || age < -MOST_AHEAD) {
    throw new CallSignalError(
      text('The call signal is outside its validity window.'),
      'CALL_SIGNAL_EXPIRED',
    );
  }
  // Comes after the age, so a signal that is both too old and malformed is reported as expired.
  validateCallSignalShape(value);
  return value as unknown as CallSignal;
}

/** Gives the signal once it is certain that it belongs to this call, these two people and this event. */
export function requireContext<Kind extends CallSignalKind>(
  signal: CallSignal,
  { dialogId, callId, kind }: SignalContext<Kind>,
  from: number,
  to: number,
): SignalOf<Kind> {
  // Once a `callId` is expected, a signal without one doesn't match either.
  const isMeant =
    signal.from === from &&
    signal.to === to &&
    signal.dialogId === dialogId &&
    (callId === undefined || ('callId' in signal && signal.callId === callId)) &&
    signal.kind === kind;
  if (isMeant) return signal as SignalOf<Kind>;
  throw new CallSignalError(
    text('The call signal context does not match this call.'),
    'CALL_SIGNAL_CONTEXT_MISMATCH',
  );
}

/** The signal as it is sealed, new at every call. */
export function stampSignal(content: CallSignalContent, from: number, to: number): string {
  const stamp = { from, to, createdAt: signingTime(), nonce: crypto.randomUUID() };
  // The stamp is spread after the content, so a field of the same name there can't replace the
  // sender, the receiver, the time or the nonce.
  return JSON.stringify({ version: 1, ...content, ...stamp });
}

/** Before anything is decrypted. */
export function requireSealedLength(sealed: string): void {
  if (isText(sealed, LONGEST_SEALED, SHORTEST_SEALED)) return;
  throw new CallSignalError(text('The encrypted call signal is malformed.'));
}
