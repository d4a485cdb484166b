/**
 * Renders nothing whatever its props hold, so mounting it shows no dialog.
 */
interface ChatPrivacyModalProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
  peerName: string;
}

export function ChatPrivacyModal(_props: ChatPrivacyModalProps) {
  return null;
}
