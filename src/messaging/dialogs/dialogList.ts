import type { DialogLastMessage, DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { sortDialogs } from '@/messaging/store/sortDialogs';
import { isTakenCall } from './callEvent';

function lastMessageOf(message: ChatMessage): DialogLastMessage {
  return {
    content: message.content,
    type: message.type,
    createdAt: message.createdAt,
    senderId: message.senderId,
    senderUsername: message.sender.username,
    dialogId: message.dialogId,
    e2eeEncrypted: message.e2eeEncrypted,
    e2eeProtocol: message.e2eeProtocol ?? null,
    _id: message.id,
    _revision: message.revision,
    _deliveredAt: message.deliveredAt,
    _seenAt: message.seenAt,
  };
}

/** What tells a message from the last one of its row. */
export type ListedMessage = Pick<
  ChatMessage,
  'id' | 'dialogId' | 'senderId' | 'content' | 'createdAt' | 'e2eeEncrypted' | 'isRead'
>;

type Place = 'older' | 'same' | 'newer';

function placeOf(message: ListedMessage, last: DialogLastMessage | null): Place {
  if (last === null) return 'newer';
  const { _id: lastId = 0 } = last;
  if (message.id > 0 && lastId > 0) {
    if (message.id === lastId) return 'same';
    return message.id < lastId ? 'older' : 'newer';
  }
  if (message.senderId === last.senderId && message.content === last.content) return 'same';
  // The own clock dates a message until the server has: that must not keep it from the top.
  if (message.id <= 0) return 'newer';
  return Date.parse(message.createdAt) < Date.parse(last.createdAt) ? 'older' : 'newer';
}

/** Whether the server knew of the message as it counted the unread ones. */
const isCounted = ({ _countedUntil = '' }: DialogSummary, { createdAt }: ListedMessage) =>
  createdAt <= _countedUntil;

const isEqual = (a: DialogLastMessage, b: DialogLastMessage) =>
  (Object.keys(a) as (keyof DialogLastMessage)[]).every((field) => a[field] === b[field]);

function replaceRow(
  list: readonly DialogSummary[],
  before: DialogSummary,
  after: DialogSummary,
): DialogSummary[] {
  return list.map((dialog) => (dialog === before ? after : dialog));
}

/**
 * The list with this message as the last one of its conversation; the same list when nothing changes. A
 * reaction or a receipt brings old messages here again, which must not replace a later one. With the account
 * `me`, what others have written since raises the count of unread messages.
 */
export function applyMessageToDialogList<List extends DialogSummary[] | undefined>(
  list: List,
  message: ChatMessage,
  me?: number,
): List | DialogSummary[] {
  const shown = list?.find(({ dialogId }) => dialogId === message.dialogId);
  if (list === undefined || shown === undefined) return list;
  const place = placeOf(message, shown.lastMessage);
  if (place === 'older') return list;
  const lastMessage = lastMessageOf(message);
  const isFromOthers = me !== undefined && message.senderId !== me;
  const isNews = place === 'newer' && isFromOthers && !message.isRead && !isCounted(shown, message);
  // Whoever has read the last message, on another device, has read them all.
  const isAllRead = isFromOthers && message.isRead;
  const unreadCount = isAllRead ? 0 : shown.unreadCount + Number(isNews);
  const isSame = shown.lastMessage !== null && isEqual(lastMessage, shown.lastMessage);
  if (isSame && unreadCount === shown.unreadCount) return list;
  return sortDialogs(replaceRow(list, shown, { ...shown, lastMessage, unreadCount }));
}

export function markDialogRead<List extends DialogSummary[] | undefined>(
  list: List,
  dialogId: number,
): List | DialogSummary[] {
  const shown = list?.find((dialog) => dialog.dialogId === dialogId);
  if (list === undefined || shown === undefined) return list;
  const { _events } = shown;
  if (shown.unreadCount === 0 && !_events?.unreadIds.length) return list;
  const events = _events && { ..._events, unreadIds: [] };
  return replaceRow(list, shown, { ...shown, unreadCount: 0, _events: events });
}

/**
 * Whether the last message is unread though nothing is counted. A device that was away reads the list first, and hears
 * only then that an earlier message was read elsewhere.
 */
export function isMissingInCount(
  shown: DialogSummary | undefined,
  message: ChatMessage,
  me: number,
): boolean {
  const isLast = shown?.lastMessage?._id === message.id;
  const isUnread = message.senderId !== me && !message.isRead && !isTakenCall(message);
  return isLast && isUnread && shown.unreadCount === 0;
}

/** What this device knows of the messages of a conversation, oldest first. */
export interface KnownMessages {
  items: readonly ChatMessage[];
  /** Whether it is one that shows nothing, such as a reaction. */
  isEvent: (message: ChatMessage) => boolean;
  /** Whether there are no others. */
  isWhole?: boolean;
}

/** Far enough for every event that could stand behind the last message. */
const LOOKED_THROUGH = 200;

type ServedMessage = Pick<DialogLastMessage, 'e2eeEncrypted' | 'content' | 'createdAt'>;

/** No two sealed messages have the same content, but plain ones do, and all calls. */
const servedName = ({ e2eeEncrypted, content, createdAt }: ServedMessage): string =>
  e2eeEncrypted ? content : `${createdAt} ${content}`;

/** Whether the server, which does not say its id, means this message. */
export const isServedAs = (last: ServedMessage, message: ServedMessage): boolean =>
  servedName(last) === servedName(message);

/** `event` is the name of one that has been opened before, and whose text may be forgotten by now. */
function lastShown(
  { items, isEvent }: KnownMessages,
  event: string | undefined,
  end = items.length - 1,
): ChatMessage | undefined {
  return items.findLast(
    (message, place) =>
      place <= end && !message.isDeleted && servedName(message) !== event && !isEvent(message),
  );
}

/** With the events that were opened before a start, and whose texts are not in memory again yet. */
function withNotedEvents(known: KnownMessages, unreadIds: readonly number[]): KnownMessages {
  const isEvent = (message: ChatMessage) =>
    (message.type !== 'call' && unreadIds.includes(message.id)) || known.isEvent(message);
  return { ...known, isEvent };
}

/**
 * Keeps a message that shows nothing out of the row of its conversation, though the server may have put it there
 * already. `wasShown` says that it has counted as an unread message until now.
 */
export function hideEventInDialogList<List extends DialogSummary[] | undefined>(
  list: List,
  event: ListedMessage,
  me: number,
  known: KnownMessages,
  wasShown = false,
): List | DialogSummary[] {
  const shown = list?.find(({ dialogId }) => dialogId === event.dialogId);
  if (list === undefined || shown === undefined) return list;
  const { unreadIds = [], latest = '', latestId = 0 } = shown._events ?? {};
  const name = servedName(event);
  const isUnread = event.senderId !== me && !event.isRead;
  const isNoted = unreadIds.includes(event.id) || (!isUnread && latest === name);
  const isInPlace = placeOf(event, shown.lastMessage) === 'same';
  if (isNoted && !isInPlace) return list;
  const _events = {
    unreadIds: isUnread && !isNoted ? [...unreadIds, event.id] : unreadIds,
    ...(event.id < latestId ? { latest, latestId } : { latest: name, latestId: event.id }),
  };
  const wasCounted = isInPlace || wasShown || isCounted(shown, event);
  const hasCounted = isUnread && !isNoted && wasCounted;
  const unreadCount = Math.max(0, shown.unreadCount - Number(hasCounted));
  if (!isInPlace) return replaceRow(list, shown, { ...shown, _events, unreadCount });
  const before = lastShown(withNotedEvents(known, _events.unreadIds), name);
  const otherwise = known.isWhole ? null : shown.lastMessage;
  return sortDialogs(
    replaceRow(list, shown, {
      ...shown,
      _events,
      lastMessage: before ? lastMessageOf(before) : otherwise,
      unreadCount,
    }),
  );
}

/** The list without a message that its author has deleted among the unread ones. */
export function discountDeleted<List extends DialogSummary[] | undefined>(
  list: List,
  message: ChatMessage,
  me: number,
): List | DialogSummary[] {
  const shown = list?.find(({ dialogId }) => dialogId === message.dialogId);
  const isUnread = message.senderId !== me && !message.isRead && !message.isDeleted;
  if (list === undefined || shown === undefined || !isUnread) return list;
  if (shown.unreadCount === 0 || shown._events?.unreadIds.includes(message.id)) return list;
  return replaceRow(list, shown, { ...shown, unreadCount: shown.unreadCount - 1 });
}

/** The list without a taken call among the unread messages: it is no news to whoever has taken it. */
export function discountTakenCall<List extends DialogSummary[] | undefined>(
  list: List,
  call: ChatMessage,
  me: number,
): List | DialogSummary[] {
  const shown = list?.find(({ dialogId }) => dialogId === call.dialogId);
  if (list === undefined || shown?.type !== 'direct') return list;
  const { unreadIds = [] } = shown._events ?? {};
  const isUnread = call.senderId !== me && !call.isRead && !unreadIds.includes(call.id);
  if (!isUnread || !isTakenCall(call)) return list;
  return replaceRow(list, shown, {
    ...shown,
    unreadCount: Math.max(0, shown.unreadCount - 1),
    _events: { latest: '', ...shown._events, unreadIds: [...unreadIds, call.id] },
  });
}

/** A conversation as the server has it, with what only this device knows of its last messages. */
export function withKnownMessages(
  dialog: DialogSummary,
  before: DialogSummary | undefined,
  messages: KnownMessages,
): DialogSummary {
  const { lastMessage: last, unreadCount } = dialog;
  if (last === null) return dialog;
  const _events = before?._events;
  const known = withNotedEvents(messages, _events?.unreadIds ?? []);
  const name = servedName(last);
  const isKnownEvent = name === _events?.latest;
  const event = isKnownEvent ? name : undefined;
  const recent = known.items.slice(-LOOKED_THROUGH);
  const end = known.items.length - recent.length;
  const found = recent.findLastIndex((message) => isServedAs(last, message));
  const inStore = found < 0 ? undefined : lastShown(known, event, end + found);

  // What stood before the event may have been deleted since.
  const isGone = recent.some(({ id, isDeleted }) => isDeleted && id === before?.lastMessage?._id);
  const remaining = isKnownEvent && isGone ? lastShown(known, event) : undefined;

  let lastMessage: DialogLastMessage | null = last;
  if (isKnownEvent && before?.lastMessage && !isGone) lastMessage = before.lastMessage;
  else if (inStore !== undefined) lastMessage = lastMessageOf(inStore);
  else if (remaining !== undefined) lastMessage = lastMessageOf(remaining);
  else if (before && isKnownEvent) lastMessage = before.lastMessage;
  else if (before?.lastMessage && isServedAs(last, before.lastMessage)) {
    lastMessage = before.lastMessage;
  }

  // Events are sent between two people only.
  const received = recent
    .slice(0, found + 1)
    .filter(({ senderId }) => senderId === dialog.participant?.id);
  const events = unreadCount > 0 ? received.slice(-unreadCount).filter(known.isEvent) : [];
  const hidden = new Set([...events.map(({ id }) => id), ...(_events?.unreadIds ?? [])]);
  return {
    ...dialog,
    lastMessage,
    unreadCount: Math.max(0, unreadCount - hidden.size),
    _countedUntil: last.createdAt,
    _isNew: unreadCount > 0 && (before === undefined || before._isNew === true),
    ...(_events && {
      _events: unreadCount === 0 ? { ..._events, unreadIds: [] } : _events,
    }),
  };
}
