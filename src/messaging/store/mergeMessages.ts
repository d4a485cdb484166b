import type { ChatMessage } from '@/contract/messages';
import { timeOf } from '@/lib/timeOf';
import { isSameMessage, operationKeyOf } from './messageIdentity';

function compareByTime(a: ChatMessage, b: ChatMessage): number {
  return timeOf(a.createdAt) - timeOf(b.createdAt) || a.id - b.id;
}

/** Oldest first; what has no server id yet stands before a stored message of the same instant. */
function sortMessagesByTime(messages: readonly ChatMessage[]): ChatMessage[] {
  return messages
    .map((message) => ({ message, time: timeOf(message.createdAt) }))
    .sort((a, b) => a.time - b.time || a.message.id - b.message.id)
    .map(({ message }) => message);
}

const isStored = ({ id }: ChatMessage) => id > 0;
const revisionOf = ({ revision }: ChatMessage) => revision ?? 1;

/** A live event changes `editedAt` alone; the next copy of the server moves `updatedAt` as well. */
function changeTimeOf({ updatedAt, editedAt, createdAt }: ChatMessage): number {
  return Math.max(timeOf(updatedAt), timeOf(editedAt)) || timeOf(createdAt);
}

/** Whether the server gave `a` later than `b`. Nothing comes after a deletion. */
function isNewer(a: ChatMessage, b: ChatMessage): boolean {
  const difference =
    Number(a.isDeleted) - Number(b.isDeleted) ||
    revisionOf(a) - revisionOf(b) ||
    changeTimeOf(a) - changeTimeOf(b);
  return difference > 0;
}

const hasSameText = (a: ChatMessage, b: ChatMessage) =>
  revisionOf(a) === revisionOf(b) && a.isDeleted === b.isDeleted;

/** Belong to one text of the message: after an edit those of the text before must not stay. */
const fieldsOfText = [
  'e2eeProtocol',
  'e2eeIv',
  'e2eeHmac',
  'e2eePqEnvelope',
  'e2eeSelfCopy',
  'e2eeRecipientCopy',
  'e2eeSenderPublicKeyAtSend',
  'e2eePeerPublicKeyAtSend',
  'e2eeSenderPqPublicKeyAtSend',
  'e2eePeerPqPublicKeyAtSend',
  '_plaintext',
  '_captionPlain',
] as const satisfies (keyof ChatMessage)[];

const fieldsOfUpload = [
  '_localPreviewUrl',
  '_uploadProgress',
] as const satisfies (keyof ChatMessage)[];

/** Each field as the first copy that knows it has it; null where the others know only that. */
function firstKnown<Field extends keyof ChatMessage>(
  copies: readonly ChatMessage[],
  fields: readonly Field[],
): Pick<ChatMessage, Field> {
  const known: Partial<Pick<ChatMessage, Field>> = {};
  for (const field of fields) {
    for (const copy of copies) {
      const value = copy[field];
      if (value !== undefined && known[field] === undefined) known[field] = value;
      if (value !== undefined && value !== null) {
        known[field] = value;
        break;
      }
    }
  }
  return known as Pick<ChatMessage, Field>;
}

/** One message out of its copies, of which `there` were shown before. */
function unite(arriving: ChatMessage, there: readonly ChatMessage[]): ChatMessage {
  const all = [arriving, ...there];
  const stored = all.filter(isStored);
  const newest = stored.reduce((a, b) => (isNewer(b, a) ? b : a), stored[0] ?? arriving);
  const copies = [newest, ...all.filter((copy) => copy !== newest)];
  const { _tempId, _status, ...fields } = newest;
  const united: ChatMessage = {
    ...fields,
    operationId: copies.map(operationKeyOf).find((key) => key !== null) ?? null,
    sender: {
      ...newest.sender,
      avatarUrl: copies.map(({ sender }) => sender?.avatarUrl).find(Boolean) ?? null,
      publicKey: copies.map(({ sender }) => sender?.publicKey).find(Boolean) ?? null,
    },
    ...firstKnown(
      copies.filter((copy) => hasSameText(copy, newest)),
      fieldsOfText,
    ),
    ...firstKnown(copies, fieldsOfUpload),
  };
  if (isStored(newest)) {
    // Receipts do not count as changes, so a copy made before them may be as new as one made after.
    const receipts = firstKnown(stored, ['deliveredAt', 'seenAt']);
    const isRead = stored.some((copy) => copy.isRead);
    return { ...united, ...receipts, isRead, _status: 'sent' };
  }
  const latest = all.reduce((a, b) => (timeOf(b.createdAt) > timeOf(a.createdAt) ? b : a));
  return {
    ...united,
    // It may have moved behind a message that the server has taken meanwhile.
    createdAt: latest.createdAt,
    // A queued message that is shown again must not look as if it were being sent after it has failed.
    ...firstKnown([...there, arriving], ['_tempId', '_status']),
  };
}

/** Every message once, in no particular order. */
function uniteCopies(copies: readonly ChatMessage[]): ChatMessage[] {
  const rows = new Set<ChatMessage>();
  const rowsById = new Map<number, ChatMessage>();
  const rowsByOperation = new Map<string, ChatMessage>();
  const operationOf = (message: ChatMessage) => {
    const key = operationKeyOf(message);
    return key === null ? null : `${message.senderId}:${key}`;
  };
  const find = (message: ChatMessage, row: ChatMessage | undefined) =>
    row !== undefined && rows.has(row) && isSameMessage(row, message) ? row : null;

  for (const message of copies) {
    const byId = find(message, rowsById.get(message.id));
    const byOperation = find(message, rowsByOperation.get(operationOf(message) ?? ''));
    const there = [byId, byOperation === byId ? null : byOperation].filter((row) => row !== null);
    for (const row of there) rows.delete(row);
    const row = there.length === 0 ? message : unite(message, there);
    rows.add(row);
    if (isStored(row)) rowsById.set(row.id, row);
    const operation = operationOf(row);
    if (operation !== null) rowsByOperation.set(operation, row);
  }
  return [...rows];
}

/** Both lists in order give one list in order. */
function insertInOrder(items: ChatMessage[], added: readonly ChatMessage[]): ChatMessage[] {
  if (items.length === 0) return [...added];
  const parts: ChatMessage[][] = [];
  let start = 0;
  for (const message of added) {
    let place = start;
    let end = items.length;
    while (place < end) {
      const middle = (place + end) >> 1;
      if (compareByTime(items[middle] as ChatMessage, message) <= 0) place = middle + 1;
      else end = middle;
    }
    parts.push(items.slice(start, place), [message]);
    start = place;
  }
  parts.push(items.slice(start));
  return parts.flat();
}

/**
 * A message that the server has taken bears the server's time. What was written after it and is still on its way has to
 * stay below it: gives those rows with later times.
 */
function movedBehind(
  taken: readonly ChatMessage[],
  before: readonly ChatMessage[],
  others: readonly ChatMessage[],
): Map<ChatMessage, ChatMessage> {
  const moved = new Map<ChatMessage, ChatMessage>();
  for (const local of before) {
    const stored = isStored(local) ? undefined : taken.find((copy) => isSameMessage(copy, local));
    if (stored === undefined || !isStored(stored)) continue;
    let latest = timeOf(stored.createdAt);
    const waiting = others.filter(({ id, _status }) => id < local.id && _status === 'sending');
    for (const row of waiting.sort((a, b) => b.id - a.id)) {
      const shown = moved.get(row) ?? row;
      const time = timeOf(shown.createdAt);
      latest = Math.max(time, latest + 1);
      if (latest > time) moved.set(row, { ...shown, createdAt: new Date(latest).toISOString() });
    }
  }
  return moved;
}

/**
 * Takes copies into a list that came from here: oldest first, each message once. Only what they belong to
 * is looked at closely, so that one message costs next to nothing in a conversation of 100,000.
 */
export function mergeIntoItems(
  items: readonly ChatMessage[],
  incoming: readonly ChatMessage[],
): ChatMessage[] {
  const ids = new Set(incoming.filter(isStored).map(({ id }) => id));
  const keys = new Set<string | null>(incoming.map(operationKeyOf));
  keys.delete(null);
  const concerned: ChatMessage[] = [];
  const others: ChatMessage[] = [];
  for (const item of items) {
    const isConcerned = ids.has(item.id) || keys.has(operationKeyOf(item));
    (isConcerned ? concerned : others).push(item);
  }
  const changed = uniteCopies([...concerned, ...incoming]);
  const moved = movedBehind(changed, concerned, others);
  const unmoved = moved.size === 0 ? others : others.filter((row) => !moved.has(row));
  return insertInOrder(unmoved, sortMessagesByTime([...changed, ...moved.values()]));
}

/** All messages of both lists once, oldest first, whatever order their copies arrive in. */
export function mergeDialogMessages(
  existing: readonly ChatMessage[],
  incoming: readonly ChatMessage[],
): ChatMessage[] {
  return mergeIntoItems(mergeIntoItems([], existing), incoming);
}
