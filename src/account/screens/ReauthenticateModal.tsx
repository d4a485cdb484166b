import type { ReactNode } from 'react';

export interface ReauthenticateModalProps {
  open: boolean;
  title?: string;
  description?: string;
  onCancel: () => void;
  /** The protected action; a failure of it is shown in the dialog, which stays open. */
  onVerified: () => void | Promise<void>;
}

export function ReauthenticateModal(_props: ReauthenticateModalProps): ReactNode {
  throw new Error('not built yet');
}
