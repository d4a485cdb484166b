import type { TogetherItem } from '@/contract/together';

/** What the page of an item gives to the part that belongs to its kind. */
export interface DetailProps {
  item: TogetherItem;
  userId: number;
  /** When the item was last seen like this, by the server's clock. */
  seenAt: number;
  isBusy: boolean;
  /** Gives whether it has succeeded; a failure is told by then. */
  run: (action: () => Promise<unknown>) => Promise<boolean>;
  notify: (notice: string) => void;
  /** Leaves for a message of the conversation. */
  onShowMessage: (messageId: number) => void;
}
