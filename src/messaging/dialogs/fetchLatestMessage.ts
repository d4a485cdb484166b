import { askAgain } from '@/api/askAgain';
import { listedDialog } from '@/api/listedDialog';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { TaskChains } from '@/lib/taskChains';
import { getMessages, type MessageQuery } from '@/messaging/api/messages';
import { readFirst, whenLineIsFree } from '@/messaging/api/readFirst';
import { runDecryptJob } from '@/messaging/decrypt/decryptQueue';
import { decryptMessageText, knownResult } from '@/messaging/decrypt/messageText';
import { isDeletedForMe } from '@/messaging/store/asShown';
import { whenAccountLeaves } from '@/session/accounts';
import { currentSession, type Session } from '@/session/session';
import {
  applyMessageToDialogList,
  discountTakenCall,
  hideEventInDialogList,
  type KnownMessages,
  type ListedMessage,
} from './dialogList';
import { hideEvent, mayBeEvent } from './dialogNews';
import { noteEvent } from './knownLastMessages';
import { useLatestMessages } from './latestMessages';

type Row = Pick<DialogSummary, 'dialogId' | 'type' | 'unreadCount' | '_isNew'>;

/** By conversation: the time of the message that was asked for. */
const asked = new Map<number, string>();
whenAccountLeaves(() => asked.clear());

/** So many are read at a time. */
const LINES = 4;
const lines = new TaskChains<number>();

/** Where the last message shows nothing, one of these does. */
const NEXT = 10;
/** Nobody minds whether 60 are unread or 58. */
const MOST = 50;

/** What has been read so far takes its place in the list, so that the next start finds it there too. */
function showInList(known: KnownMessages, shown: ChatMessage | undefined, me: number): void {
  if (shown) useLatestMessages.getState().note(shown);
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) => {
    let list = dialogs;
    for (const message of known.items) {
      if (known.isEvent(message)) {
        noteEvent(message);
        list = hideEventInDialogList(list, message, me, known);
      } else list = discountTakenCall(list, message, me);
    }
    return shown ? applyMessageToDialogList(list, shown) : list;
  });
}

/** Whether there may be events among the unread messages, which only two people send each other. */
export const hasUnknownUnread = ({ type, unreadCount, _isNew }: Row) =>
  _isNew === true && type === 'direct' && unreadCount > 0;

async function readLatest(row: Row, session: Session): Promise<void> {
  const { userId: me, ended } = session;
  const { dialogId, unreadCount } = row;
  const wanted = hasUnknownUnread(row) ? Math.min(MOST, unreadCount) : 1;
  const events = new Set<number>();
  const isEvent = (message: ChatMessage) => events.has(message.id) || isDeletedForMe(message);
  let items: ChatMessage[] = [];
  let shown: ChatMessage | undefined;
  let beforeId: number | null = 0;
  while (beforeId !== null && items.length < MOST && (!shown || items.length < wanted)) {
    const limit = items.length === 0 ? 1 : Math.max(NEXT, wanted - items.length);
    // Nobody waits for an exact number.
    if (shown) await whenLineIsFree();
    const query: MessageQuery = { limit, beforeId };
    const reading = askAgain(() => getMessages(dialogId, query, ended));
    const page = await (shown ? reading : readFirst(reading));
    for (const message of page.messages.toReversed()) {
      if (!mayBeEvent(message)) continue;
      const open = () => decryptMessageText(message, me);
      const { state } = knownResult(message, me) ?? (await runDecryptJob(open, ended));
      if (state === 'control') events.add(message.id);
    }
    if (ended.aborted) return;
    items = [...page.messages, ...items];
    beforeId = page.nextBeforeId;
    shown = items.findLast((message) => !message.isDeleted && !isEvent(message));
    const isWhole = beforeId === null;
    if (shown || isWhole) showInList({ items, isEvent, isWhole }, shown, me);
  }
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
    dialogs?.map((dialog) =>
      dialog.dialogId === dialogId && dialog._isNew ? { ...dialog, _isNew: false } : dialog,
    ),
  );
}

/**
 * A new device has the rows of the list without the messages in them. It reads those as they come into view: the last
 * one that shows something, and as many as are unread, since reactions count among these.
 */
export function fetchLatestMessage(row: Row, createdAt: string): void {
  const { dialogId } = row;
  const session = currentSession();
  if (session === null || asked.get(dialogId) === createdAt) return;
  asked.set(dialogId, createdAt);
  void lines.run(dialogId % LINES, async () => {
    if (session.ended.aborted) return;
    // Whoever sees the row again asks again.
    await readLatest(row, session).catch(() => asked.delete(dialogId));
  });
}

/**
 * After a start, the server may name a reaction as the last message, and nothing of the conversation is here yet. What
 * was said before it is read. The same goes for a message that somebody has deleted for themselves.
 */
export async function hideListedEvent(event: ListedMessage, me: number): Promise<void> {
  hideEvent(event, me);
  const session = currentSession(me);
  const row = listedDialog(event.dialogId);
  if (session !== null && row?.lastMessage?._id === event.id) await readLatest(row, session);
}
