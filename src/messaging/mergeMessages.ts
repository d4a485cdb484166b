import type { ChatMessage } from './records';

/** Oldest first; what has no server id yet stands before a stored message of the same instant. */
export function sortMessagesByTime(_messages: readonly ChatMessage[]): ChatMessage[] {
  throw new Error('not built yet');
}

/** All messages once, oldest first, each as its newest copy knows it. */
export function mergeDialogMessages(
  _existing: readonly ChatMessage[],
  _incoming: readonly ChatMessage[],
): ChatMessage[] {
  throw new Error('not built yet');
}
