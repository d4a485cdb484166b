/** What has been read of one conversation. */
export interface ConversationMemory {
  dialogId: number;
  /** Its name. */
  dialog: string;
  type: string;
  status: MemoryStatus;
  /** How many of its messages could not be read. */
  unreadable: number;
  /** Lines for a question; none are kept. */
  recentMessages: string[];
  /** There are older messages than those that were read. */
  historyTruncated: boolean;
  /** When the newest message was sent that was read, whatever it was. */
  lastSeenAt?: string;
  memoryRecords?: MemoryRecord[];
  /** Tells whether the last message in the list is still the one that was read. */
  previewSignature?: string;
}

export const memoryStatuses = ['available', 'partial', 'unavailable', 'empty'] as const;
type MemoryStatus = (typeof memoryStatuses)[number];

/** One message that is remembered. It stays the same object until the message itself changes. */
export interface MemoryRecord {
  dialogId: number;
  messageId: number;
  sender: string;
  /** Missing for oneself, and in what was stored long ago. */
  username?: string;
  text: string;
  fileName?: string;
  createdAt: string;
  /** From Saved Messages. */
  saved: boolean;
  revision: number;
}
