/*
 * Checks who takes part in a call before anything is sealed or opened. The own account must be
 * signed in with its keys unlocked, and the other side must be another person whose key is known.
 * Missing keys end in a `CallSignalError` with a code, while `isSomebodyElse` just answers and
 * leaves the error to its caller.
 */
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { ownKeys } from '@/crypto/identity/ownKeys';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import { text } from '@/i18n/text';
import { isPositiveId } from '@/lib/ids';
import { currentSession } from '@/session/session';
import { CallSignalError } from './callSignalError';

interface CallIdentity {
  userId: number;
  keys: OwnIdentity;
}

interface HybridCallIdentity extends CallIdentity {
  pqPublicKeyB64: string;
  pqSecretKeyB64: string;
}

export function requireCallIdentity(): CallIdentity {
  const session = currentSession();
  const keys = ownKeys(session);
  if (session !== null && keys !== null) return { userId: session.userId, keys };
  throw new CallSignalError(
    text('Unlock encryption before starting or answering a call.'),
    'CALL_E2EE_LOCKED',
  );
}

/**
 * Builds on the classic check, so a locked classic identity is reported first. An empty
 * post-quantum key counts as locked, just as a missing one does.
 */
export function requireHybridIdentity(): HybridCallIdentity {
  const identity = requireCallIdentity();
  const { pqPublicKeyB64, pqSecretKeyB64 } = useE2eeStore.getState();
  if (pqPublicKeyB64 && pqSecretKeyB64) return { ...identity, pqPublicKeyB64, pqSecretKeyB64 };
  throw new CallSignalError(
    text('Unlock post-quantum encryption before starting or answering a call.'),
    'CALL_E2EE_LOCKED',
  );
}

export const isSomebodyElse = (peerUserId: number, userId: number) =>
  isPositiveId(peerUserId) && peerUserId !== userId;

/** Without the key that the server names with the event, anybody could speak for the sender. */
export function requireIdentityKey(peerIdentityKey: string | null | undefined): string {
  if (peerIdentityKey) return peerIdentityKey;
  throw new CallSignalError(
    text('The call sender has no verifiable identity snapshot.'),
    'CALL_IDENTITY_MISSING',
  );
}
