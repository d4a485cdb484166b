/*
 * Puts one identity banner in place for each other group member with a complete identity. Each
 * banner checks its own member and stays invisible unless a change is pending, so the full list is
 * mounted even when nothing has changed.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useIdentityChangeStore } from '@/crypto/identity/identityChangeStore';
import { groupSecurityQuery } from '@/crypto/securityQueries';
import { memberIdentity } from '@/crypto/verification/memberVerificationState';
import { isPositiveId } from '@/lib/ids';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { IdentityChangeBanner } from './IdentityChangeBanner';

interface GroupIdentityChangeBannersProps {
  dialogId: number;
  myUserId: number | null;
  enabled: boolean;
}

/** One notice for every member of a group whose new keys wait to be accepted. */
export function GroupIdentityChangeBanners({
  dialogId,
  myUserId,
  enabled,
}: GroupIdentityChangeBannersProps) {
  const peers = useIdentityChangeStore((state) => state.peers);
  const isActive = enabled && myUserId !== null && isPositiveId(dialogId);
  // The server is asked every 5 seconds while the store holds a pending peer, whether or not that
  // peer is in this group; with none, the interval is false and polling stops.
  const { data, refetch } = useQuery({
    ...groupSecurityQuery(dialogId),
    enabled: isActive,
    refetchInterval: peers.size > 0 && 5000,
  });

  // A change in the pending set fetches at once, without waiting for the next interval.
  useEffect(() => {
    if (isActive && peers.size > 0) void refetch();
  }, [isActive, peers, refetch]);

  // The cached answer may outlive isActive, hence both tests.
  if (!isActive || data?.level !== 'senderkey') return null;
  return data.members
    .filter((member) => member.id !== myUserId && memberIdentity(member) !== null)
    .map((member) => (
      <IdentityChangeBanner
        key={member.id}
        myUserId={myUserId}
        peerUserId={member.id}
        peerIdentity={memberIdentity(member)}
        peerKeyVersion={member.keyVersion}
        peerIdentityReady={member.ratchetReady}
        peerName={nameOfPerson(member.id, member)}
      />
    ));
}
