export interface ContactsDialogProps {
  open: boolean;
  onClose: () => void;
  initialQuery?: string;
}

export function ContactsDialog(_props: ContactsDialogProps) {
  return null;
}
