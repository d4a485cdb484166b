/**
 * Renders nothing, enabled or not, and never calls `onOpen`.
 */
interface EncryptionStatusBannerProps {
  dialogId: number;
  enabled: boolean;
  onOpen: () => void;
}

export function EncryptionStatusBanner(_props: EncryptionStatusBannerProps) {
  return null;
}
