/**
 * Renders nothing for any props. Its props allow null for the peer's id, keys and key version.
 */
interface IdentityChangeBannerProps {
  myUserId: number | null;
  peerUserId: number | null;
  peerPublicKey: string | null;
  peerPqPublicKey: string | null;
  peerSigningKey: string | null;
  peerKeyVersion: number | null;
  peerIdentityReady: boolean;
  peerName: string;
}

export function IdentityChangeBanner(_props: IdentityChangeBannerProps) {
  return null;
}
