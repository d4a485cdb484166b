import type { DialogSummary } from '@/contract/dialogs';

/** In a channel only those write who run it. */
export const mayPost = ({ type, userRole }: DialogSummary): boolean =>
  type !== 'channel' || userRole === 'owner' || userRole === 'admin';
