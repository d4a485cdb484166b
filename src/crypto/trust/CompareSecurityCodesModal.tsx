/**
 * Renders nothing, even when `open` is true, and calls no callback.
 */
interface CompareSecurityCodesModalProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
}

export function CompareSecurityCodesModal(_props: CompareSecurityCodesModalProps) {
  return null;
}
