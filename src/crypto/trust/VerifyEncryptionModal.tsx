/**
 * Renders nothing for any props. A peer's keys may be null, while an unknown user id is 0.
 */
interface VerifyEncryptionModalProps {
  open: boolean;
  onClose: () => void;
  peerPublicKey: string | null;
  peerPqPublicKey: string | null;
  peerSigningKey: string | null;
  /** 0 when unknown. */
  peerUserId: number;
  peerName: string;
  onReconnected?: () => void;
}

export function VerifyEncryptionModal(_props: VerifyEncryptionModalProps) {
  return null;
}
