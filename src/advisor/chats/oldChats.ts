import { safeStorage } from '@/lib/storage';

/** Earlier versions kept the chats there, for everybody to read who has the device. */
export const oldChatsKey = (userId: number) => `advisor-sessions-v2_${userId}`;

export const hasOldChats = (userId: number): boolean =>
  safeStorage.get(oldChatsKey(userId)) !== null;
