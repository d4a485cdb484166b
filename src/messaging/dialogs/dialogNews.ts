import { listedDialog } from '@/api/listedDialog';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { settledWithin } from '@/lib/settledWithin';
import { TaskChains } from '@/lib/taskChains';
import { refreshDialogList, refreshDialogListWhenQuiet } from '@/messaging/api/dialogChanged';
import { runDecryptJob } from '@/messaging/decrypt/decryptQueue';
import { isDirectProtocolMessage, noteKeysInUse } from '@/messaging/decrypt/messageKeys';
import { decryptMessageText, knownResult } from '@/messaging/decrypt/messageText';
import { rememberPlaintext } from '@/messaging/decrypt/plaintextCache';
import { withdrawNotifications } from '@/messaging/notifications/systemNotifications';
import { isDeletedForMe } from '@/messaging/store/asShown';
import { currentSession } from '@/session/session';
import {
  applyMessageToDialogList,
  discountDeleted,
  discountTakenCall,
  hideEventInDialogList,
  isMissingInCount,
  type ListedMessage,
  markDialogRead,
} from './dialogList';
import { knownMessagesOf, noteEvent } from './knownLastMessages';
import { useLatestMessages } from './latestMessages';

/** A message that takes longer to open is shown as one that cannot be read yet. */
const PATIENCE = 2000;

function changeList(change: (dialogs: DialogSummary[]) => DialogSummary[]): void {
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) => dialogs && change(dialogs));
  refreshDialogListWhenQuiet();
}

function showMessage(message: ChatMessage, me: number): void {
  useLatestMessages.getState().note(message);
  changeList((dialogs) =>
    discountTakenCall(applyMessageToDialogList(dialogs, message, me), message, me),
  );
  if (isMissingInCount(listedDialog(message.dialogId), message, me)) refreshDialogList();
}

export function hideEvent(event: ListedMessage, me: number, wasShown = false): void {
  noteEvent(event);
  const known = knownMessagesOf(event.dialogId);
  changeList((dialogs) => hideEventInDialogList(dialogs, event, me, known, wasShown));
}

export const mayBeEvent = (message: ChatMessage) =>
  isDirectProtocolMessage(message) && message.type === 'text' && message.id > 0;

/**
 * Whether the message shows nothing, such as a reaction. Only opening it tells; where that takes too long, `foundLate` runs
 * once it turns out to be one after all.
 */
export async function isEvent(
  message: ChatMessage,
  me: number,
  foundLate = () => {},
): Promise<boolean> {
  let isHidden = false;
  let isAnswered = false;
  const areKeysInUse = noteKeysInUse();
  const reading = runDecryptJob(() => decryptMessageText(message, me)).then(({ text, state }) => {
    isHidden = state === 'control';
    if (state === 'ok' && areKeysInUse()) rememberPlaintext(message, text);
    if (isHidden && isAnswered) foundLate();
  });
  await settledWithin(PATIENCE, reading);
  isAnswered = true;
  return isHidden;
}

/** Where the conversation is open, a message may have been read before it was opened for the list. */
function asRead(message: ChatMessage, me: number): ChatMessage {
  const { items } = knownMessagesOf(message.dialogId);
  const isReadNow =
    message.senderId !== me && items.findLast(({ id }) => id === message.id)?.isRead === true;
  return isReadNow ? { ...message, isRead: true } : message;
}

/** Messages that are being opened hold up those behind them: a later one must not overtake and hide them. */
const arrivals = new TaskChains<number>();
const opening = new Map<number, number>();

/** Gives a conversation its new place in the list, with the message itself: the server is not asked. */
export function showInDialogList(message: ChatMessage): void {
  const session = currentSession();
  if (session === null) return;
  const { userId: me, ended } = session;
  const { dialogId } = message;
  const isListed = listedDialog(dialogId) !== undefined;
  if (message.isDeleted || !isListed) {
    if (!isListed) refreshDialogList();
    else showDeletionInDialogList(dialogId, message.id);
    return;
  }
  const isUnsure = mayBeEvent(message);
  const known = isUnsure ? knownResult(message, me) : null;
  const show = (isHidden: boolean) => {
    const now = asRead(message, me);
    if (isHidden || isDeletedForMe(message)) hideEvent(now, me);
    else showMessage(now, me);
  };
  const foundLate = () => {
    if (!ended.aborted) hideEvent(asRead(message, me), me, true);
  };
  const isOpen = !isUnsure || known !== null;
  if (isOpen && !opening.has(dialogId)) {
    show(known?.state === 'control');
    return;
  }

  opening.set(dialogId, (opening.get(dialogId) ?? 0) + 1);
  void arrivals.run(dialogId, async () => {
    const isHidden = isOpen ? known?.state === 'control' : await isEvent(message, me, foundLate);
    const left = (opening.get(dialogId) ?? 1) - 1;
    if (left > 0) opening.set(dialogId, left);
    else opening.delete(dialogId);
    if (!ended.aborted) show(isHidden);
  });
}

/** For news of the author, before the message itself is emptied: it leaves the count at once. */
export function discountDeletion(dialogId: number, messageId: number): void {
  const session = currentSession();
  const known = knownMessagesOf(dialogId);
  const message = known.items.find(({ id }) => id === messageId);
  if (session === null || message === undefined || known.isEvent(message)) return;
  // One that is still being opened counts only then.
  void arrivals.run(dialogId, async () => {
    if (session.ended.aborted) return;
    changeList((dialogs) => discountDeleted(dialogs, message, session.userId));
  });
}

/** Only where the last message has gone, the server has to say which one was before. */
export function showDeletionInDialogList(dialogId: number, messageId: number): void {
  const shown = listedDialog(dialogId)?.lastMessage;
  if (shown?._id === undefined || shown._id === messageId) refreshDialogList();
  else refreshDialogListWhenQuiet();
}

/** After news of the server, or as this person reads here. */
export function showReadInDialogList(dialogId: number): void {
  const session = currentSession();
  withdrawNotifications(dialogId).catch(() => undefined);
  const show = () => changeList((dialogs) => markDialogRead(dialogs, dialogId));
  show();
  if (!opening.has(dialogId)) return;
  // What is still being opened was read with the rest, and would count as soon as it is open.
  void arrivals.run(dialogId, async () => {
    if (session?.ended.aborted === false) show();
  });
}
