import type { ChatMessage } from '@/contract/messages';
import { whenAccountLeaves } from '@/session/accounts';
import { currentSession, type Session } from '@/session/session';
import { messagePreviewText } from './messagePreview';
import { notifyIncomingMessage } from './notifyIncomingMessage';

/** What was missed comes in pages: so long after the last one, it is told. */
const QUIET = 1000;

/** By conversation, oldest first. */
const missed = new Map<number, ChatMessage[]>();
let timer: ReturnType<typeof setTimeout> | undefined;

async function tellOfNewest(messages: readonly ChatMessage[], { ended }: Session): Promise<void> {
  for (const message of messages.toReversed()) {
    // Reactions travel as messages, too.
    const isEvent = (await messagePreviewText(message)) === null;
    if (ended.aborted) return;
    if (!isEvent) return notifyIncomingMessage(message);
  }
}

function tell(session: Session): void {
  const conversations = [...missed.values()];
  missed.clear();
  if (session.ended.aborted || document.visibilityState === 'visible') return;
  for (const messages of conversations) void tellOfNewest(messages, session);
}

whenAccountLeaves(() => missed.clear());

/**
 * For a message that came while the line was down. Nobody would hear of it at a desk where another window is in front;
 * whoever looks at the app sees it in the list.
 */
export function noteMissedMessage(message: ChatMessage): void {
  const session = currentSession();
  if (session === null || document.visibilityState === 'visible') return;
  const { dialogId, senderId, type, isRead, isDeleted } = message;
  if (senderId === session.userId || type === 'call' || isRead || isDeleted) return;
  missed.set(dialogId, [...(missed.get(dialogId) ?? []), message].slice(-20));
  clearTimeout(timer);
  timer = setTimeout(tell, QUIET, session);
}
