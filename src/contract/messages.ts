/*
 * Describes a message on its way: sent as a payload, read back through `storedMessage`, edited, or
 * listed as media. Nearly every field of the stored form has a default, so that only a bad `id` or
 * `dialogId` rejects the record. The encryption fields are one shared schema, which other records
 * spread or extend.
 */
import * as v from 'valibot';
import { count, flag, id, nullableText, optionalText, text } from './fields.ts';
import { platformRole } from './users.ts';

/**
 * Both the type and the schema derive from this list, so a new kind is added here alone.
 */
export const messageTypes = [
  'text',
  'image',
  'video',
  'audio',
  'file',
  'voice',
  'video_message',
  'call',
] as const;
export type MessageType = (typeof messageTypes)[number];
export const messageType = v.fallback(v.picklist(messageTypes), 'text');

export type SendStatus = 'sending' | 'failed' | 'sent';

/**
 * An unknown protocol becomes null while `e2eeEncrypted` keeps its value, so a message can be
 * encrypted with no protocol named. The two copies differ from the rest: a missing one stays
 * absent, while a malformed one becomes null.
 */
export const encryptionFields = v.object({
  e2eeEncrypted: flag,
  e2eeProtocol: v.fallback(v.optional(v.nullable(v.picklist(['OMR1', 'OGS1']))), null),
  e2eeIv: nullableText,
  e2eeHmac: nullableText,
  e2eePqEnvelope: nullableText,
  e2eeSelfCopy: v.optional(nullableText),
  e2eeRecipientCopy: v.optional(nullableText),
  e2eeSenderPublicKeyAtSend: nullableText,
  e2eePeerPublicKeyAtSend: nullableText,
  e2eeSenderPqPublicKeyAtSend: nullableText,
  e2eePeerPqPublicKeyAtSend: nullableText,
});
export type EncryptionFields = v.InferOutput<typeof encryptionFields>;

/**
 * The `id` is strict: a reference without a valid one turns `replyTo` into null, and the message
 * itself survives.
 */
const replyReference = v.object({
  id,
  content: nullableText,
  type: messageType,
  senderUsername: nullableText,
});
export type ReplyReference = v.InferOutput<typeof replyReference>;

const forwardReference = v.object({ id, senderUsername: nullableText });
export type ForwardReference = v.InferOutput<typeof forwardReference>;

/**
 * Each field needs a default, because `storedMessage` parses an empty object when the sender
 * cannot be read; a strict field would make that parse throw.
 */
const messageSender = v.object({
  username: text,
  displayName: text,
  avatarUrl: nullableText,
  publicKey: nullableText,
  platformRole,
});
export type MessageSender = v.InferOutput<typeof messageSender>;

/**
 * Strict inside: one bad entry, such as `userIds` of [4, '7'], costs the message all its
 * reactions, which then become an empty object.
 */
const messageReactions = v.record(
  v.string(),
  v.object({ count: v.number(), userIds: v.array(v.number()) }),
);
export type MessageReactions = v.InferOutput<typeof messageReactions>;

/** Fields that only this device sets; none of them is ever sent to the server. */
export interface LocalMessageFields {
  _tempId?: string;
  _status?: SendStatus;
  _plaintext?: string;
  _localPreviewUrl?: string;
  _captionPlain?: string;
  _uploadProgress?: number;
}

/** A message as the server has it. */
export const storedMessage = v.object({
  ...encryptionFields.entries,
  id,
  dialogId: id,
  senderId: count,
  content: text,
  type: messageType,
  fileUrl: nullableText,
  fileName: nullableText,
  fileSize: v.fallback(v.nullable(v.number()), null),
  payload: nullableText,
  replyTo: v.fallback(v.nullable(replyReference), null),
  forwardedFrom: v.fallback(v.nullable(forwardReference), null),
  createdAt: text,
  updatedAt: optionalText,
  editedAt: nullableText,
  revision: v.fallback(v.optional(v.number()), undefined),
  operationId: nullableText,
  deliveredAt: nullableText,
  seenAt: nullableText,
  isRead: flag,
  isDeleted: flag,
  deletedAt: nullableText,
  sender: v.fallback(messageSender, () => v.parse(messageSender, {})),
  reactions: v.fallback(messageReactions, () => ({})),
});

/** Its id is negative while it exists on this device only. */
export interface ChatMessage extends v.InferOutput<typeof storedMessage>, LocalMessageFields {}

export interface MessagePage {
  /** Oldest first. */
  messages: ChatMessage[];
  /** Whether there are older messages. */
  hasMore: boolean;
  /** What `beforeId` asks for the next older page with. */
  nextBeforeId: number | null;
}

export interface SendMessagePayload {
  dialogId: number;
  content: string;
  type: MessageType;
  /**
   * Returns as `tempId` in `message_ack` and as `operationId` in `operation_failed`, which ties
   * either answer to this message.
   */
  tempId: string;
  payload?: string;
  replyToMessageId?: number;
  forwardedFromMessageId?: number;
  fileUrl?: string;
  fileName?: string;
  fileSize?: number;
  e2eeProtocol?: 'OMR1' | 'OGS1';
  /**
   * The stored form calls the four public keys by names ending in `AtSend`, so these fields cannot
   * simply be copied across.
   */
  e2eeSenderPublicKey?: string;
  e2eePeerPublicKey?: string;
  e2eeSelfCopy?: string;
  e2eeRecipientCopy?: string;
  e2eeIv?: string;
  e2eeHmac?: string;
  e2eePqEnvelope?: string;
  e2eeSenderPqPublicKey?: string;
  e2eePeerPqPublicKey?: string;
}

/** An attachment as the list of a conversation's media gives it. */
export interface DialogMediaItem extends EncryptionFields {
  id: number;
  dialogId: number;
  senderId: number;
  content: string;
  type: MessageType;
  /**
   * Here `url`, `filename` and `size` stand for what a stored message calls `fileUrl`, `fileName`
   * and `fileSize`.
   */
  url: string | null;
  filename: string | null;
  size: number | null;
  payload: string | null;
  createdAt: string;
  revision?: number;
  operationId: string | null;
  sender?: MessageSender;
  senderUsername: string;
}

/**
 * Picks the fields whose names start with `e2ee` and keeps them optional: `e2eeIv` stays,
 * `dialogId` maps to never and drops out.
 */
type EncryptionPayload = {
  [Field in keyof SendMessagePayload as Field extends `e2ee${string}`
    ? Field
    : never]: SendMessagePayload[Field];
};

export interface MessageEdit extends EncryptionPayload {
  content: string;
  /** The revision that was edited: the server refuses with 409 when there is a later one. */
  expectedRevision: number;
}

export interface UploadedFile {
  fileUrl: string;
  fileName: string;
  fileSize: number;
}
