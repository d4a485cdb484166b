import type { DialogSummary } from '@/contract/dialogs';

/** A group or channel is its owner's to delete. All others leave it. */
export const mayDelete = ({ type, userRole }: Pick<DialogSummary, 'type' | 'userRole'>): boolean =>
  (type !== 'group' && type !== 'channel') || userRole === 'owner';
