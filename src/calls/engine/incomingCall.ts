/*
 * Takes an incoming direct call from the server's event to a ringing state in the store.
 * onCallIncoming turns away repeats, group calls and calls that find the line busy, then registers
 * the offer in beingOpened while ring waits for keys, checks and decryption. That entry also
 * serves as the permission to go on: removing it calls the ringing off. Candidates that arrive
 * meanwhile are kept in it and replayed once the call is the current one.
 */
import { getSocket } from '@/api/socket';
import { useCallStore } from '@/calls/callStore';
import { type CallSession, openCallSessionOffer } from '@/calls/signals/callSession';
import type { SignalContext, SignalOf } from '@/calls/signals/callSignal';
import { CallSignalError } from '@/calls/signals/callSignalError';
import { openLegacyCallSignal } from '@/calls/signals/legacySignal';
import type { CallReference, CallServerEvents, IncomingCall } from '@/contract/calls';
import { whenKeysAreOpen } from '@/crypto/identity/ownKeys';
import { requireSendSecurityLevel } from '@/crypto/securityLevels';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { checkReaders } from '@/messaging/guards/audience';
import { currentSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { fromPeer } from './callSignals';
import { fetchIceServers } from './iceServers';
import { callReference, endCall, isCurrentCall, liveCall } from './liveCall';
import { addRemoteCandidate } from './peerConnection';

type CandidateEvent = Parameters<CallServerEvents['ice_candidate']>[0];

/**
 * Bounds what one unopened offer can pile up; candidates beyond it are dropped.
 */
const MOST_EARLY_CANDIDATES = 256;

interface OpeningOffer {
  call: CallReference;
  /** Those that arrive meanwhile. */
  candidates: CandidateEvent[];
}

const beingOpened = new Map<string, OpeningOffer>();

const keyOf = ({ dialogId, callId }: CallReference) => `${dialogId}:${callId}`;

/**
 * With several offers in progress this gives the oldest, since a Map keeps the order of insertion.
 */
export function callBeingOpened(): CallReference | null {
  const [first] = beingOpened.values();
  return first?.call ?? null;
}

/**
 * Openings under way are not interrupted: they find their entry gone after their waits and stop
 * without ringing.
 */
export function forgetOffers(): void {
  beingOpened.clear();
}

const takeCurrentCandidate = fromPeer(
  'candidate',
  'sealedCandidate',
  text('The ICE sender does not match the call peer.'),
  (call, { candidate }) => addRemoteCandidate(call, candidate),
);

/**
 * A candidate goes to the current call, or waits with its unopened offer, or is dropped when it
 * fits neither.
 */
export function takeCandidate(event: CandidateEvent): void {
  const early = beingOpened.get(keyOf(event))?.candidates;
  if (isCurrentCall(event)) takeCurrentCandidate(event);
  else if (early !== undefined && early.length < MOST_EARLY_CANDIDATES) early.push(event);
}

async function openOffer({
  dialogId,
  callType,
  caller,
  sealedOffer,
  sealedOfferV2,
}: IncomingCall): Promise<{ signal: SignalOf<'offer'>; session: CallSession | null }> {
  const context: SignalContext<'offer'> = {
    dialogId,
    kind: 'offer',
    peerIdentityKey: caller.publicKey,
  };
  let opened: { signal: SignalOf<'offer'>; session: CallSession | null };
  // The newer format wins when both are present. A legacy offer brings no session, so the call
  // starts with null there.
  if (sealedOfferV2 !== undefined) {
    opened = await openCallSessionOffer(caller.id, sealedOfferV2, context);
  } else if (sealedOffer !== undefined) {
    const signal = await openLegacyCallSignal(caller.id, sealedOffer, context);
    opened = { signal, session: null };
  } else {
    throw new CallSignalError(text('The encrypted call offer is missing.'));
  }
  // The type outside the sealed offer is only believed if it equals the one inside.
  if (opened.signal.callType === callType) return opened;
  throw new CallSignalError(
    text('The server changed the authenticated call type.'),
    'CALL_SIGNAL_CONTEXT_MISMATCH',
  );
}

function announceGroupCall({ callType, roomTitle, caller }: IncomingCall): void {
  const who = roomTitle || nameOfPerson(caller.id, caller);
  toast.info(
    callType === 'video' ? text('Incoming group video call') : text('Incoming group audio call'),
    translate('{0} is calling. Join from the latest Android app.', [who]),
  );
}

/**
 * Whether an incoming call may take the place of the one in progress: two people call each other at the same time, and
 * would both hear that the other is busy. One of them, the same one on both sides, gives up their own call.
 */
function mayRing({ dialogId, caller }: IncomingCall): boolean {
  // Needed twice, before the offer is opened and after, because the store can change during the
  // waits.
  const { status, dialogId: calling, peer } = useCallStore.getState();
  if (status === 'idle') return true;
  const isCrossing = status === 'outgoing' && calling === dialogId && peer?.id === caller.id;
  // An own call that is not announced yet always gives way. Otherwise the larger user id does:
  // with 7 and 5 calling each other, user 7 lets the call of 5 ring, while user 5 answers busy.
  // Without a session the comparison is with NaN, hence false.
  return isCrossing && (!liveCall().isAnnounced || Number(currentSession()?.userId) > caller.id);
}

async function ring(event: IncomingCall): Promise<void> {
  const { callId, dialogId, callType, caller } = event;
  const socket = getSocket();
  const session = currentSession();
  if (session === null) return;
  // The answer needs them at once.
  void fetchIceServers();
  // A page that opens for this call has not unlocked its keys yet.
  await whenKeysAreOpen(session.userId);
  // These run before the offer is opened, so a rejection leaves it sealed and ends in the catch of
  // onCallIncoming.
  await requireSendSecurityLevel(dialogId, 'direct');
  const source = { dialogId, dialogType: 'direct', peerUserId: caller.id } as const;
  await checkReaders(session.userId, source);
  const opened = await openOffer(event);
  // Called off, or another account is here by now.
  if (session.ended.aborted || !beingOpened.has(keyOf(event))) return;
  if (!mayRing(event)) {
    socket.emit('call_busy', { callId, dialogId });
    return;
  }
  const { status, patch } = useCallStore.getState();
  // Must come before the lines below: endCall resets the store and puts a new LiveCall in place,
  // and the session and the patch belong to that one.
  if (status !== 'idle') endCall();
  const { id, username, avatarUrl, publicKey, pqPublicKey } = caller;
  liveCall().session = opened.session;
  patch({
    status: 'incoming',
    callId,
    dialogId,
    callType,
    isCaller: false,
    everConnected: false,
    pendingOffer: opened.signal.description,
    peer: {
      id,
      name: nameOfPerson(caller.id, caller),
      username,
      avatarUrl,
      publicKey,
      pqPublicKey,
    },
  });
  // Only now does isCurrentCall accept this call, so takeCandidate passes them on instead of
  // queueing them again. There is no wait since the check above, so none can arrive in between.
  for (const candidate of beingOpened.get(keyOf(event))?.candidates ?? []) takeCandidate(candidate);
}

export async function onCallIncoming(event: IncomingCall): Promise<void> {
  const { callId, dialogId, groupCall } = event;
  const socket = getSocket();
  const current = callReference();
  // The same call announced again while it is already current changes nothing.
  if (current?.callId === callId && current.dialogId === dialogId) return;
  if (groupCall) {
    announceGroupCall(event);
    return;
  }
  // Noted before anything else is decided: an own call in this dialog that has no id yet would
  // otherwise pass for this one in isCurrentCall and take its candidates.
  liveCall().otherCalls.add(callId);
  if (!mayRing(event)) {
    socket.emit('call_busy', { callId, dialogId });
    return;
  }
  const key = keyOf(event);
  // A repeated event must not replace the entry, or the candidates collected so far would be lost.
  if (beingOpened.has(key)) return;
  beingOpened.set(key, { call: { callId, dialogId }, candidates: [] });
  try {
    await ring(event);
  } catch (error) {
    // Called off meanwhile, so the failure concerns nobody: no refusal is sent and no message
    // shown.
    if (!beingOpened.has(key)) return;
    // A device that still waits for the keys must not refuse for the others, which can answer.
    const isLocked = error instanceof CallSignalError && error.code === 'CALL_E2EE_LOCKED';
    if (!isLocked) socket.emit('call_reject', { callId, dialogId, reason: 'failed' });
    toast.error(
      text('Blocked unauthenticated call'),
      error instanceof CallSignalError
        ? error.message
        : text('The encrypted offer could not be verified.'),
    );
  } finally {
    // Runs on success as well; from then on candidates reach the call through isCurrentCall alone.
    beingOpened.delete(key);
  }
}

/** A caller who hangs up before the offer is open must not ring afterwards. */
export function callOff(call: CallReference): void {
  beingOpened.delete(keyOf(call));
}
