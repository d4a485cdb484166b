import type { MessageReactions } from '@/messaging/records';

export interface PrivateReaction {
  dialogId: number;
  messageId: number;
  reactorId: number;
  emoji: string;
  active: boolean;
  at: number;
}

export interface PrivateReactionRecord {
  id: string;
  userId: number;
  dialogKey: string;
  version: 1;
  iv: Uint8Array;
  ciphertext: Uint8Array;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const storePrivateReaction: (
  event: PrivateReaction & { userId: number },
) => Promise<boolean> = notBuilt;
export const readPrivateReactions: (
  userId: number,
  dialogId: number,
) => Promise<Record<number, MessageReactions>> = notBuilt;
export const openPrivateReactionRecord: (
  record: PrivateReactionRecord,
) => Promise<PrivateReaction | null> = notBuilt;
export const readPrivateReactionRecord: (
  id: string,
  userId: number,
) => Promise<PrivateReaction | null> = notBuilt;
export const onPrivateReactionsChanged: (
  listener: (userId: number, dialogId: number) => void,
) => () => void = notBuilt;
export const notifyPrivateReactionsChanged: (userId: number, dialogId: number) => void = notBuilt;
