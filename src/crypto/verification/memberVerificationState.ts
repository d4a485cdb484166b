import type { GroupSecurityMember } from '@/contract/encryption';
import { hasIdentityChanged, PeerIdentityContinuityError } from '@/crypto/direct/peerPins';
import { completePeerKeys, readPeerVerification } from './peerVerification';

export type MemberVerificationState = 'verified' | 'changed' | 'unverified' | 'not-ready';

export function memberKeys(member: GroupSecurityMember) {
  if (!member.ratchetReady) return null;
  return completePeerKeys(member.identityKey, member.pqPublicKey, member.signingKey);
}

/** Pins the member's keys when they are seen for the first time. */
export async function memberVerificationState(
  myUserId: number,
  member: GroupSecurityMember,
): Promise<MemberVerificationState> {
  const keys = memberKeys(member);
  if (keys === null) return 'not-ready';
  try {
    const observed = { ...keys, identityKeyVersion: member.keyVersion };
    const verification = await readPeerVerification(myUserId, member.id, observed);
    return verification === 'none' ? 'unverified' : 'verified';
  } catch (error) {
    // An old copy of the member list names keys that the member has since replaced: no news.
    return error instanceof PeerIdentityContinuityError &&
      hasIdentityChanged(error.previous, error.observed)
      ? 'changed'
      : 'unverified';
  }
}
