import type { CallClientEvents, CallServerEvents } from './calls.ts';
import type { DialogSecurity, SenderKeyRequest } from './encryption.ts';
import type { JournalEvent } from './journal.ts';
import type { ChatMessage, EncryptionFields, SendMessagePayload } from './messages.ts';
import type { RoomClientEvents, RoomServerEvents } from './rooms.ts';
import type { Presence } from './users.ts';

export interface DialogReference {
  dialogId: number;
}

export interface MessageAck {
  tempId: string;
  message: ChatMessage;
}

/** A refusal of what a client sent. */
export interface OperationFailure {
  operation: 'send_message';
  /** The `tempId` of the message. */
  operationId: string;
  /** False when sending it again can never help. */
  retryable: boolean;
  message: string;
}

export interface RealtimeError {
  message: string;
  code?: string;
  /** Then an `operation_failed` tells of it too. */
  operationId?: string;
}

export interface EditedMessage extends EncryptionFields {
  dialogId: number;
  messageId: number;
  content: string;
  payload: string | null;
  editedAt: string | null;
  revision: number;
}

export interface DeletedMessage {
  dialogId: number;
  messageId: number;
  deletedAt: string;
}

export interface SeenMessages {
  dialogId: number;
  messageIds: number[];
  seenAt: string;
}

export interface ReactionChange {
  messageId: number;
  emoji: string;
  /** 0 when nobody reacts so any more. */
  count: number;
  userIds: number[];
}

export interface TypingChange {
  dialogId: number;
  userId: number;
  username: string;
  isTyping: boolean;
}

export interface MembershipChange {
  dialogId: number;
  participantCount: number;
  action: 'added' | 'joined' | 'removed' | 'left';
  affectedUserId: number;
}

export interface KeyRotation {
  userId: number;
  username: string;
  keyVersion: number;
  newPublicKey: string;
  newPqPublicKey: string | null;
  newSigningKey: string | null;
}

export interface VoiceResultChange {
  messageId: number;
  dialogId: number;
  kind: 'transcript' | 'minutes';
}

/** What the server tells over the socket. */
export interface ServerEvents extends CallServerEvents, RoomServerEvents {
  message_ack: (ack: MessageAck) => void;
  operation_failed: (failure: OperationFailure) => void;
  error: (error: RealtimeError) => void;

  new_message: (message: ChatMessage) => void;
  message_edited: (edit: EditedMessage) => void;
  message_deleted: (deletion: DeletedMessage) => void;
  messages_seen: (seen: SeenMessages) => void;
  reaction_updated: (change: ReactionChange) => void;
  voice_result_updated: (change: VoiceResultChange) => void;

  user_typing: (change: TypingChange) => void;
  presence_update: (presence: Presence) => void;

  // These mean that the list of conversations has changed; not all of them say where.
  new_group: (dialog?: DialogReference) => void;
  added_to_group: (dialog?: DialogReference) => void;
  removed_from_group: (dialog?: DialogReference) => void;
  dialog_updated: (dialog?: DialogReference) => void;

  dialog_deleted: (dialog: DialogReference) => void;
  dialog_theme_updated: (dialog: DialogReference) => void;
  dialog_categories_updated: (dialog: DialogReference) => void;
  message_pinned: (dialog: DialogReference) => void;
  wallpaper_updated: (dialog: DialogReference) => void;
  group_membership_changed: (change: MembershipChange) => void;

  dialog_security_changed: (security: DialogSecurity) => void;
  e2ee_peer_key_rotated: (rotation: KeyRotation) => void;
  group_sender_key_requested: (request: SenderKeyRequest) => void;
  group_sender_key_available: (news: { dialogId: number; senderId: number }) => void;

  sync_event: (event: JournalEvent) => void;
}

/**
 * What clients tell the server. Answers are events of their own (`message_ack`, `operation_failed`): a client sends
 * again after a lost connection, with which a callback would be lost too.
 */
export interface ClientEvents extends CallClientEvents, RoomClientEvents {
  send_message: (message: SendMessagePayload) => void;
  mark_read: (dialog: DialogReference) => void;
  messages_seen: (seen: { dialogId: number; messageIds: number[] }) => void;
  typing: (change: { dialogId: number; isTyping: boolean }) => void;
  join_dialog: (dialog: DialogReference) => void;
  leave_dialog: (dialog: DialogReference) => void;
}
