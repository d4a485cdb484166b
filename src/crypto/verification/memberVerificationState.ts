import type { GroupSecurityMember } from '@/contract/encryption';
import { hasIdentityChanged, PeerIdentityContinuityError } from '@/crypto/direct/peerPins';
import { type PublicIdentity, readPublicIdentity } from '@/crypto/protocol/publicIdentity';
import { readPeerVerification } from './peerVerification';

export type MemberVerificationState = 'verified' | 'changed' | 'unverified' | 'not-ready';

/** Null until the member has set up encryption. */
export function memberIdentity(member: GroupSecurityMember): PublicIdentity | null {
  const { ratchetReady, identityKey: p256, pqPublicKey: mlKem, signingKey: signing } = member;
  return ratchetReady ? readPublicIdentity({ p256, mlKem, signing }) : null;
}

/** Pins the member's keys when they are seen for the first time. */
export async function memberVerificationState(
  myUserId: number,
  member: GroupSecurityMember,
): Promise<MemberVerificationState> {
  const identity = memberIdentity(member);
  if (identity === null) return 'not-ready';
  try {
    const { id, keyVersion } = member;
    const verification = await readPeerVerification(myUserId, id, identity, keyVersion);
    return verification === 'none' ? 'unverified' : 'verified';
  } catch (error) {
    // An old copy of the member list names keys that the member has since replaced: no news.
    return error instanceof PeerIdentityContinuityError &&
      hasIdentityChanged(error.previous, error.observed)
      ? 'changed'
      : 'unverified';
  }
}
