import type { MemoryEvidence } from './memoryGraph';

/** Where evidence stands in the app; null for notes and the like. */
export function addressOf({ boardId, dialogId, messageId }: MemoryEvidence): string | null {
  if (boardId !== undefined) return `/chat/boards/${encodeURIComponent(boardId)}`;
  if (dialogId === null) return null;
  return `/chat/${dialogId}${messageId === null ? '' : `?message=${messageId}`}`;
}
