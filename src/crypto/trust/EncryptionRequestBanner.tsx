/**
 * Renders nothing for any props, so neither accepting nor dismissing is offered.
 */
interface EncryptionRequestBannerProps {
  dialogId: number;
  enabled: boolean;
  busy: boolean;
  onAccept: () => void;
  onDismiss: () => void;
}

export function EncryptionRequestBanner(_props: EncryptionRequestBannerProps) {
  return null;
}
