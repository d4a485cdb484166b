import { queryClient } from '@/api/queryClient';
import {
  checkPeerIdentity,
  getPeerIdentityPin,
  markPeerVerified,
  type ObservedIdentity,
  observePeerIdentity,
} from '@/crypto/direct/peerPins';

/** A peer's three public keys, all there. */
export interface PeerKeys {
  p256PublicKey: string;
  signingPublicKey: string;
  mlKem768PublicKey: string;
}

export type PeerVerification = 'none' | 'manual' | 'directory';

export function completePeerKeys(
  p256PublicKey?: string | null,
  mlKem768PublicKey?: string | null,
  signingPublicKey?: string | null,
): PeerKeys | null {
  if (!p256PublicKey || !mlKem768PublicKey || !signingPublicKey) return null;
  return { p256PublicKey, signingPublicKey, mlKem768PublicKey };
}

/**
 * Who has confirmed that these keys are the peer's. Pins them when they are seen for the first time, and
 * throws when others are pinned.
 */
export async function readPeerVerification(
  myUserId: number,
  peerUserId: number,
  identity: ObservedIdentity,
): Promise<PeerVerification> {
  await observePeerIdentity(myUserId, peerUserId, identity);
  const pin = await getPeerIdentityPin(myUserId, peerUserId);
  if (!pin?.verifiedAt) return 'none';
  return pin.verifiedVia === 'directory' ? 'directory' : 'manual';
}

/** The two people have compared the code of these keys. Throws when others have been pinned meanwhile. */
export async function confirmComparedKeys(
  myUserId: number,
  peerUserId: number,
  compared: PeerKeys,
): Promise<void> {
  await checkPeerIdentity(myUserId, peerUserId, compared);
  await markPeerVerified(myUserId, peerUserId);
  // Everything that shows whether somebody is verified reads it anew.
  window.dispatchEvent(new Event('osmire:e2ee-epoch-changed'));
}

/** Conversations and groups show the peer's keys as the server gives them now. */
export function refreshPeerKeys(): Promise<unknown> {
  return Promise.all([
    queryClient.invalidateQueries({ queryKey: ['e2ee'] }),
    queryClient.invalidateQueries({ queryKey: ['dialog'] }),
  ]);
}
