export interface GlobalSearchDialogProps {
  open: boolean;
  onClose: () => void;
}

export function GlobalSearchDialog(_props: GlobalSearchDialogProps) {
  return null;
}
