/*
 * Takes a message from a socket event into the table and on to the members of its conversation.
 * The operation id is looked up first: an unknown one is checked, stored, acknowledged and
 * announced, while a known one is only acknowledged again. A Refusal thrown by a check becomes an
 * operation_failed event for the sending socket. Storing and announcing are separate steps, so
 * server code can write rows without the checks made on client input and announce them itself.
 */
import {
  type MessageType,
  messageTypes,
  type SendMessagePayload,
} from '../../../src/contract/messages.ts';
import { Refusal, type Sent } from '../../http.ts';
import {
  type DialogRow,
  findMember,
  isManager,
  type Membership,
  membersOf,
  permissionsOf,
  requireMayWrite,
  requireMembership,
  saveMember,
} from '../../rows/conversations.ts';
import {
  findByOperation,
  type MessageRow,
  messageFor,
  messagesTable,
  type StoredEncryption,
  saveMessage,
  tellOfMessage,
} from '../../rows/messages.ts';
import type { SocketArea, SocketCall } from '../../sockets.ts';
import type { World } from '../../world.ts';
import { bindPoll } from '../polls/pollStore.ts';
import { shareFile } from './attachments.ts';
import { markDelivered } from './receipts.ts';

/**
 * Counted as String.length does, in UTF-16 units, and applied to each optional text by itself, not
 * to the message as a whole.
 */
const LONGEST_CONTENT = 1_000_000;

type Fields = Sent<SendMessagePayload>;

/**
 * Missing and null both give null, while an empty string is kept as a text. Another type or a
 * longer text is refused with 400 rather than cut.
 */
function optionalText(fields: Fields, name: keyof Fields): string | null {
  const value = fields[name];
  if (value === undefined || value === null) return null;
  if (typeof value === 'string' && value.length <= LONGEST_CONTENT) return value;
  throw new Refusal(400, `The field ${name} is not valid.`);
}

/** As the sender posted them: the texts are part of what was authenticated. */
export function readEncryptionFields(fields: Fields): StoredEncryption {
  // The cast does not check the name of the protocol. For sent messages requireProtocol does so
  // afterwards, against the type of the conversation.
  const protocol = optionalText(fields, 'e2eeProtocol');
  const iv = optionalText(fields, 'e2eeIv');
  return {
    e2eeEncrypted: protocol !== null || iv !== null,
    e2eeProtocol: protocol as StoredEncryption['e2eeProtocol'],
    e2eeIv: iv,
    e2eeHmac: optionalText(fields, 'e2eeHmac'),
    e2eePqEnvelope: optionalText(fields, 'e2eePqEnvelope'),
    e2eeSelfCopy: optionalText(fields, 'e2eeSelfCopy'),
    e2eeRecipientCopy: optionalText(fields, 'e2eeRecipientCopy'),
    e2eeSenderPublicKeyAtSend: optionalText(fields, 'e2eeSenderPublicKey'),
    e2eePeerPublicKeyAtSend: optionalText(fields, 'e2eePeerPublicKey'),
    e2eeSenderPqPublicKeyAtSend: optionalText(fields, 'e2eeSenderPqPublicKey'),
    e2eePeerPqPublicKeyAtSend: optionalText(fields, 'e2eePeerPqPublicKey'),
  };
}

/**
 * The null for channels is a rule too: their messages must come without a protocol.
 */
export const protocolOf = { direct: 'OMR1', group: 'OGS1', channel: null } as const;

export function requireProtocol(dialog: DialogRow, fields: StoredEncryption): void {
  // The match is exact in both directions. A direct message without a protocol gives null, not
  // 'OMR1', and fails; so does 'OMR1' in a channel, where null is expected.
  if (fields.e2eeProtocol === protocolOf[dialog.type]) return;
  throw new Refusal(403, 'Messages here must be end-to-end encrypted.', 'E2EE_REQUIRED');
}

function readType(value: unknown): MessageType {
  // Entries about calls are written by the server.
  const type = messageTypes.find((name) => name === value && name !== 'call');
  if (type === undefined) throw new Refusal(400, 'This kind of message is not known.');
  return type;
}

/**
 * The refusals that waiting does not cure come before slow mode, because the client is told to
 * retry only after a 429.
 */
function requireMaySend(world: World, membership: Membership, type: MessageType): void {
  requireMayWrite(world, membership);
  const { dialog, member } = membership;
  const { sendMedia } = permissionsOf(membership);
  if (type !== 'text' && !sendMedia) throw new Refusal(403, 'You cannot send media here.');
  const waited = world.now() - member.lastSentAt;
  // With slowModeSeconds 60 and the last message 45 seconds ago, 45000 < 60000 refuses; after a
  // full 60 seconds it passes. A setting of 0 holds nobody back.
  if (dialog.type === 'group' && !isManager(member) && waited < dialog.slowModeSeconds * 1000) {
    throw new Refusal(429, 'Slow mode is on. Please wait a little before the next message.');
  }
}

/** A reference leads only to what the sender can read, or it would give away the author. */
function readReference(world: World, value: unknown, senderId: number, dialogId?: number) {
  const message = world.table(messagesTable).get(Number(value));
  // Replies pass their dialogId and must stay inside that conversation; forwards leave it out and
  // may come from any conversation the sender belongs to. A reference that fails becomes null, and
  // the message is still sent without it.
  if (message === undefined || (dialogId ?? message.dialogId) !== message.dialogId) return null;
  return findMember(world, message.dialogId, senderId) === undefined ? null : message.id;
}

/**
 * Turns the client's fields into a row ready to store, or throws a Refusal. Membership comes first
 * because the later checks need the conversation and the member.
 */
function readMessage(
  world: World,
  senderId: number,
  operationId: string,
  fields: Fields,
): NewMessage {
  const membership = requireMembership(world, Number(fields.dialogId), senderId);
  const { dialog } = membership;
  const type = readType(fields.type);
  const content = optionalText(fields, 'content') ?? '';
  const encryption = readEncryptionFields(fields);
  requireProtocol(dialog, encryption);
  requireMaySend(world, membership, type);
  const fileUrl = optionalText(fields, 'fileUrl');
  // Sharing waits for the protocol and permission checks, so a message they refuse does not share
  // its file.
  if (fileUrl !== null) shareFile(world, fileUrl, senderId, dialog.id);
  return {
    ...encryption,
    dialogId: dialog.id,
    senderId,
    content,
    type,
    fileUrl,
    fileName: optionalText(fields, 'fileName'),
    fileSize: typeof fields.fileSize === 'number' ? fields.fileSize : null,
    payload: optionalText(fields, 'payload'),
    replyToId: readReference(world, fields.replyToMessageId, senderId, dialog.id),
    forwardedFromId: readReference(world, fields.forwardedFromMessageId, senderId),
    operationId,
  };
}

/**
 * The omitted fields are set by storeMessage, not by the caller.
 */
export type NewMessage = Omit<
  MessageRow,
  | 'id'
  | 'createdAt'
  | 'updatedAt'
  | 'editedAt'
  | 'revision'
  | 'deliveredAt'
  | 'seenAt'
  | 'deletedAt'
  | 'reactions'
  | 'changedAt'
>;

/**
 * Checks no permissions: callers with client input go through readMessage first.
 */
export function storeMessage(world: World, message: NewMessage): MessageRow {
  const now = world.isoNow();
  const row: MessageRow = {
    ...message,
    id: world.table(messagesTable).nextId(),
    createdAt: now,
    updatedAt: now,
    editedAt: null,
    revision: 1,
    deliveredAt: null,
    seenAt: null,
    deletedAt: null,
    reactions: {},
    changedAt: now,
  };
  saveMessage(world, row);
  const sender = findMember(world, message.dialogId, message.senderId);
  if (sender !== undefined) {
    // This starts the waiting time for slow mode. It is a number in milliseconds, unlike the ISO
    // texts on the message, because requireMaySend subtracts it.
    sender.lastSentAt = world.now();
    saveMember(world, sender);
  }
  return row;
}

/** What the server itself writes into a conversation: it has no keys to encrypt it with. */
export function storePlainMessage(
  world: World,
  message: Pick<NewMessage, 'dialogId' | 'senderId' | 'type'> & Partial<NewMessage>,
): MessageRow {
  // The message is spread last so that its values win over these defaults. A key given explicitly
  // as undefined would replace its default as well.
  return storeMessage(world, {
    content: '',
    payload: null,
    fileUrl: null,
    fileName: null,
    fileSize: null,
    replyToId: null,
    forwardedFromId: null,
    operationId: null,
    e2eeEncrypted: false,
    e2eeProtocol: null,
    e2eeIv: null,
    e2eeHmac: null,
    e2eePqEnvelope: null,
    e2eeSelfCopy: null,
    e2eeRecipientCopy: null,
    e2eeSenderPublicKeyAtSend: null,
    e2eePeerPublicKeyAtSend: null,
    e2eeSenderPqPublicKeyAtSend: null,
    e2eePeerPqPublicKeyAtSend: null,
    ...message,
  });
}

export function announceMessage(world: World, message: MessageRow): void {
  const members = membersOf(world, message.dialogId);
  // Taken once, so the members who are sent the message are the same ones for whom it is then
  // marked as delivered.
  const online = members.filter((member) => world.hub.isOnline(member.userId));
  for (const member of online) {
    world.hub.toUser(member.userId, 'new_message', messageFor(world, message, member));
  }
  tellOfMessage(world, message, 'message.created');
  // Comes after the message itself, so that no receipt runs ahead of it. For the author's own
  // sockets markDelivered changes nothing.
  for (const member of online) markDelivered(world, [message], member.userId);
}

function sendMessage({ world, userId, socket }: SocketCall, fields: SendMessagePayload): void {
  const { tempId } = fields;
  try {
    // Checked before the lookup, which depends on it. Ids of 1 to 200 characters pass.
    if (typeof tempId !== 'string' || tempId === '' || tempId.length > 200) {
      throw new Refusal(400, 'The message has no operation id.');
    }
    // Clients send again after every reconnect and from every tab, also what they have long been told of.
    const stored = findByOperation(world, userId, tempId);
    // A repeat skips readMessage altogether, so it is acknowledged even if the sender has since
    // been muted or slow mode would apply.
    const message = stored ?? storeMessage(world, readMessage(world, userId, tempId, fields));
    // On a repeat the sender may no longer be a member; a viewer who has read nothing takes the
    // member's place.
    const viewer = findMember(world, message.dialogId, userId) ?? { userId, readUpTo: 0 };
    world.hub.send(socket, 'message_ack', { tempId, message: messageFor(world, message, viewer) });
    // Members were told when the message was first stored, so a repeat ends with its
    // acknowledgement.
    if (stored !== undefined) return;
    announceMessage(world, message);
    bindPoll(world, message);
  } catch (error) {
    // Other errors are not meant for the client and go on to the caller.
    if (!(error instanceof Refusal)) throw error;
    world.hub.send(socket, 'operation_failed', {
      operation: 'send_message',
      operationId: tempId,
      retryable: error.status === 429,
      message: error.message,
    });
  }
}

export const sendingSockets: SocketArea = { events: { send_message: sendMessage } };
