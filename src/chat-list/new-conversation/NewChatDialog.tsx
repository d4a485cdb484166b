export interface NewChatDialogProps {
  open: boolean;
  onClose: () => void;
  onNewGroup?: () => void;
  onNewChannel?: () => void;
  onOpenContacts?: () => void;
}

export function NewChatDialog(_props: NewChatDialogProps) {
  return null;
}
