import {
  compareListedIdentity,
  markPeerVerified,
  observationOf,
  observePeerIdentity,
} from '@/crypto/direct/peerPins';
import type { PublicIdentity } from '@/crypto/protocol/publicIdentity';
import { sendPageEvent } from '@/lib/pageEvents';

export type PeerVerification = 'none' | 'manual' | 'directory';

/**
 * Who has confirmed that these keys are the peer's. Pins them when they are seen for the first time, and
 * throws when others are pinned.
 */
export async function readPeerVerification(
  myUserId: number,
  peerUserId: number,
  identity: PublicIdentity,
  identityKeyVersion?: number | null,
): Promise<PeerVerification> {
  const listed = observationOf(identity, identityKeyVersion);
  const pin = await compareListedIdentity(myUserId, peerUserId, listed);
  if (!pin.verifiedAt) return 'none';
  return pin.verifiedVia === 'directory' ? 'directory' : 'manual';
}

/** The two people have compared the code of these keys. Throws when others have been pinned meanwhile. */
export async function confirmComparedKeys(
  myUserId: number,
  peerUserId: number,
  compared: PublicIdentity,
): Promise<void> {
  await observePeerIdentity(myUserId, peerUserId, observationOf(compared));
  await markPeerVerified(myUserId, peerUserId);
  // Everything that shows whether somebody is verified reads it anew.
  sendPageEvent('osmire:e2ee-epoch-changed');
}
