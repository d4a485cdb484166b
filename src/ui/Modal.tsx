import type { ReactNode } from 'react';

export interface ModalProps {
  open: boolean;
  /** The owner closes the dialog by setting `open` to false here. */
  onClose: () => void;
  title?: ReactNode;
  description?: ReactNode;
  /** Names a dialog without a title. */
  ariaLabel?: string;
  children?: ReactNode;
  footer?: ReactNode;
  size?: 'sm' | 'md' | 'lg';
  /** `adaptive` is a bottom sheet on phones and a centred panel elsewhere. */
  placement?: 'adaptive' | 'top';
  dismissable?: boolean;
  /** Only the children, without header, padding and footer. */
  bare?: boolean;
  initialFocus?: 'input' | 'panel';
  className?: string;
}

export function Modal(_props: ModalProps): ReactNode {
  throw new Error('not built yet');
}
