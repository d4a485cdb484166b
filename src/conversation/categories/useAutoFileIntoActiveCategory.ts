import { useEffect } from 'react';
import type { ChatMessage } from '@/contract/messages';
import { knownResult } from '@/messaging/decrypt/messageText';
import { useMessageStore } from '@/messaging/store/messageStore';
import { currentUserId } from '@/session/authStore';
import {
  type ActiveBranch,
  latestLoadedMessageId,
  useActiveBranchStore,
} from './activeBranchStore';
import { fileMessages } from './categoryChanges';

/** So long has nothing to arrive before messages are filed. */
const REST_MS = 900;

/** Reactions travel as messages that show nothing. */
export const isShown = (message: ChatMessage) =>
  !message.isDeleted && knownResult(message, currentUserId() ?? 0)?.state !== 'control';

const isOwn = ({ senderId }: ChatMessage) => senderId === currentUserId();

/**
 * Files what arrives while a branch is shown, until the returned function is called. The other person may have another
 * branch open: theirs come later, so that a message is filed where it was written.
 */
function fileArrivals(dialogId: number, { categoryId, since }: ActiveBranch): () => void {
  let newest = since;
  let timers: ReturnType<typeof setTimeout>[] = [];
  const stopWaiting = () => timers.forEach(clearTimeout);

  function file(isDue: (message: ChatMessage) => boolean = () => true) {
    const items = useMessageStore.getState().byDialog[dialogId]?.items ?? [];
    const arrived = items.filter((message) => message.id > since && isShown(message));
    const ids = arrived.filter(isDue).map(({ id }) => id);
    // Nobody has asked for it: the next message tries again.
    fileMessages(dialogId, categoryId, ids).catch(() => undefined);
  }
  function follow() {
    const latest = latestLoadedMessageId(dialogId);
    // Receipts and reactions must not put it off: the other device would be first.
    if (latest === newest) return;
    newest = latest;
    stopWaiting();
    timers = [setTimeout(file, REST_MS, isOwn), setTimeout(file, 2 * REST_MS)];
  }
  follow();
  const stopFollowing = useMessageStore.subscribe(follow);
  return () => {
    stopFollowing();
    stopWaiting();
    file();
  };
}

export function useAutoFileIntoActiveCategory(dialogId: number): void {
  const branch = useActiveBranchStore(({ active }) => active[dialogId]);
  useEffect(() => (branch ? fileArrivals(dialogId, branch) : undefined), [dialogId, branch]);
}
