/*
 * Keeps chat messages in one table and turns its rows into what a given member receives. Lookups
 * run through indexes on the dialog, the sender, and the sender with an operation id; a member's
 * `clearedUpTo` then hides what that member has cleared. `messageFor` joins a row with its sender
 * and with the messages it refers to. `saveMessage` and `tellOfMessage` do not call each other, so
 * a change that clients must hear of needs both. Cleanups of other areas wait in a set shared by
 * the whole module until messages go.
 */
import type {
  ChatMessage,
  EncryptionFields,
  ForwardReference,
  MessageSender,
  MessageType,
  ReplyReference,
} from '../../src/contract/messages.ts';
import { Refusal } from '../http.ts';
import { addToJournal } from '../journal.ts';
import { defineTable, type Index } from '../tables.ts';
import type { World } from '../world.ts';
import { keysOf } from './accountKeys.ts';
import {
  type MemberRow,
  type Membership,
  memberIdsOf,
  requireMembership,
} from './conversations.ts';
import { avatarOf, displayNameOf, personOf } from './people.ts';

/** Every field is there, null when the message has none. */
export type StoredEncryption = Required<EncryptionFields>;

/**
 * `replyToId` and `forwardedFromId` name rows of this same table, which may be gone by the time
 * they are looked up. A row with `deletedAt` set is still a row here. `reactions` maps an emoji to
 * the ids of the users who chose it.
 */
export interface MessageRow extends StoredEncryption {
  id: number;
  dialogId: number;
  senderId: number;
  content: string;
  type: MessageType;
  fileUrl: string | null;
  fileName: string | null;
  fileSize: number | null;
  payload: string | null;
  replyToId: number | null;
  forwardedFromId: number | null;
  createdAt: string;
  updatedAt: string;
  editedAt: string | null;
  revision: number;
  operationId: string | null;
  deliveredAt: string | null;
  seenAt: string | null;
  deletedAt: string | null;
  reactions: Record<string, number[]>;
  /** Moves with every change that a client must hear of, reactions and receipts included. */
  changedAt: string;
}

export const messagesTable = defineTable<MessageRow>('messages');
const byDialog: Index<MessageRow> = (message) => message.dialogId;
const bySender: Index<MessageRow> = (message) => message.senderId;
/**
 * The sender is part of the key, so the same operation id from two senders stays two messages:
 * sender 7 with "a" gives "7:a".
 */
const byOperation: Index<MessageRow> = ({ senderId, operationId }) => `${senderId}:${operationId}`;

/** By rising id. */
export function messagesOf(world: World, dialogId: number): readonly MessageRow[] {
  return world.table(messagesTable).where(byDialog, dialogId);
}

export function messagesSentBy(world: World, userId: number): readonly MessageRow[] {
  return world.table(messagesTable).where(bySender, userId);
}

export function findByOperation(
  world: World,
  senderId: number,
  operationId: string,
): MessageRow | undefined {
  // Must be spelled exactly as `byOperation` spells its key, or nothing is ever found.
  return world.table(messagesTable).where(byOperation, `${senderId}:${operationId}`)[0];
}

export function saveMessage(world: World, message: MessageRow): void {
  // Stamps the caller's own object, not a copy. `updatedAt` and `editedAt` stay as the caller set
  // them.
  message.changedAt = world.isoNow();
  world.table(messagesTable).set(message.id, message);
}

type DeletedMessage = Pick<MessageRow, 'id' | 'fileUrl'>;
type MessageCleanup = (world: World, deleted: readonly DeletedMessage[]) => void;
/**
 * A set, so registering the same function twice still runs it once. Cleanups run in the order in
 * which they were added.
 */
const cleanups = new Set<MessageCleanup>();

/** An area that keeps something about messages says here how it goes with them. */
export function whenMessagesDeleted(cleanup: MessageCleanup): void {
  cleanups.add(cleanup);
}

/** To be called when the messages hold nothing any more. */
export function forgetMessages(world: World, deleted: readonly DeletedMessage[]): void {
  for (const cleanup of cleanups) cleanup(world, deleted);
}

/** Without a trace, where `emptyMessage` leaves one. */
export function removeMessages(world: World, test: (message: MessageRow) => boolean): void {
  const table = world.table(messagesTable);
  // Collected before the deletion, because the cleanups need ids and file addresses that the table
  // can no longer give afterwards. The test is used twice, so it must answer the same both times.
  const deleted = table.filter(test);
  table.deleteWhere(test);
  forgetMessages(world, deleted);
}

/** Where the first message above this id stands. */
export function placeAfter(messages: readonly MessageRow[], id: number): number {
  // Halves the range, so the messages must be sorted by rising id. With ids 3, 5, 9 and id 5: the
  // middle 5 is not above 5, so `low` becomes 2; then 9 is above, so `high` becomes 2, and 2 is
  // returned. An empty list gives 0, and an id above all others gives the length.
  let low = 0;
  let high = messages.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((messages[middle] as MessageRow).id > id) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** What the member has not cleared. */
export function visibleMessages(world: World, member: MemberRow): readonly MessageRow[] {
  const messages = messagesOf(world, member.dialogId);
  // Zero means that nothing was cleared, so the list is passed on without a search or a slice.
  return member.clearedUpTo === 0
    ? messages
    : messages.slice(placeAfter(messages, member.clearedUpTo));
}

export function requireMessage(
  world: World,
  messageId: number,
  userId: number,
): Membership & { message: MessageRow } {
  const message = world.table(messagesTable).get(messageId);
  if (message !== undefined) {
    const membership = requireMembership(world, message.dialogId, userId);
    // The bound itself counts as cleared, as in `placeAfter`: with `clearedUpTo` 40, message 40 is
    // refused and 41 is given. A cleared message ends in the same 404 as an unknown one.
    if (message.id > membership.member.clearedUpTo) return { message, ...membership };
  }
  throw new Refusal(404, 'This message was not found.');
}

export function encryptionFieldsOf(message: StoredEncryption): StoredEncryption {
  // Named one by one because a whole `MessageRow` also fits the parameter, and its other fields
  // must not come along.
  return {
    e2eeEncrypted: message.e2eeEncrypted,
    e2eeProtocol: message.e2eeProtocol,
    e2eeIv: message.e2eeIv,
    e2eeHmac: message.e2eeHmac,
    e2eePqEnvelope: message.e2eePqEnvelope,
    e2eeSelfCopy: message.e2eeSelfCopy,
    e2eeRecipientCopy: message.e2eeRecipientCopy,
    e2eeSenderPublicKeyAtSend: message.e2eeSenderPublicKeyAtSend,
    e2eePeerPublicKeyAtSend: message.e2eePeerPublicKeyAtSend,
    e2eeSenderPqPublicKeyAtSend: message.e2eeSenderPqPublicKeyAtSend,
    e2eePeerPqPublicKeyAtSend: message.e2eePeerPqPublicKeyAtSend,
  };
}

function replyReference(world: World, messageId: number | null): ReplyReference | null {
  // No reference and a reference to a removed row both end as null.
  const message = messageId === null ? undefined : world.table(messagesTable).get(messageId);
  if (message === undefined) return null;
  return {
    id: message.id,
    content: message.e2eeEncrypted ? null : message.content,
    type: message.type,
    senderUsername: personOf(world, message.senderId).username,
  };
}

function forwardReference(world: World, messageId: number | null): ForwardReference | null {
  const message = messageId === null ? undefined : world.table(messagesTable).get(messageId);
  if (message === undefined) return null;
  return { id: message.id, senderUsername: personOf(world, message.senderId).username };
}

export function senderFor(world: World, senderId: number, viewerId: number): MessageSender {
  const { username, platformRole } = personOf(world, senderId);
  return {
    username,
    displayName: displayNameOf(world, senderId),
    avatarUrl: avatarOf(world, senderId, viewerId),
    publicKey: keysOf(world, senderId).publicKey,
    platformRole,
  };
}

type Viewer = Pick<MemberRow, 'userId' | 'readUpTo'>;

/** The message as this member gets it. */
export function messageFor(world: World, message: MessageRow, viewer: Viewer): ChatMessage {
  // Whatever is not taken out here reaches clients through `fields`, so a new private column of
  // `MessageRow` must be added to this list. `changedAt` is dropped; the other three return below
  // in another form.
  const { replyToId, forwardedFromId, changedAt: _, reactions, ...fields } = message;
  // For another's message, a viewer with `readUpTo` 12 gets 12 as read and 13 as unread. Reactions
  // of users 4 and 9 under one emoji become a count of 2 with both ids.
  return {
    ...fields,
    isDeleted: message.deletedAt !== null,
    // Reading without a receipt shows nothing to the author.
    isRead:
      message.senderId === viewer.userId ? message.seenAt !== null : message.id <= viewer.readUpTo,
    replyTo: replyReference(world, replyToId),
    forwardedFrom: forwardReference(world, forwardedFromId),
    sender: senderFor(world, message.senderId, viewer.userId),
    reactions: Object.fromEntries(
      Object.entries(reactions).map(([emoji, userIds]) => [
        emoji,
        { count: userIds.length, userIds },
      ]),
    ),
  };
}

type MessageChangeType = `message.${'created' | 'edited' | 'deleted' | 'reaction'}`;

/** Clients then read the whole message again. */
export function tellOfMessage(
  world: World,
  message: MessageRow,
  eventType: MessageChangeType,
): void {
  const { id, dialogId } = message;
  // A reaction also carries the id of its message, so either kind of entry leads a client to the
  // same row.
  const entry = { entityId: id, payload: { dialogId, messageId: id } };
  addToJournal(
    world,
    memberIdsOf(world, dialogId),
    eventType === 'message.reaction'
      ? { eventType, entityType: 'message_reaction', ...entry }
      : { eventType, entityType: 'message', ...entry },
  );
}
