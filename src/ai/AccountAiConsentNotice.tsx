import type { ReactNode } from 'react';

export interface AccountAiConsentNoticeProps {
  accepted: boolean;
  onChange: (accepted: boolean) => void;
  /** Adds the account rules to the sentence that is agreed to. */
  signup?: boolean;
}

export function AccountAiConsentNotice(_props: AccountAiConsentNoticeProps): ReactNode {
  throw new Error('not built yet');
}
