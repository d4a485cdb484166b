import type { PlatformRole } from './users.ts';

export type MessageType =
  'text' | 'image' | 'video' | 'audio' | 'file' | 'voice' | 'video_message' | 'call';

export type SendStatus = 'sending' | 'failed' | 'sent';

export interface EncryptionFields {
  e2eeEncrypted: boolean;
  e2eeProtocol?: 'OMR1' | 'OGS1' | null;
  e2eeIv: string | null;
  e2eeHmac: string | null;
  e2eePqEnvelope: string | null;
  e2eeSelfCopy?: string | null;
  e2eeRecipientCopy?: string | null;
  e2eeSenderPublicKeyAtSend: string | null;
  e2eePeerPublicKeyAtSend: string | null;
  e2eeSenderPqPublicKeyAtSend: string | null;
  e2eePeerPqPublicKeyAtSend: string | null;
}

export interface ReplyReference {
  id: number;
  content: string | null;
  type: MessageType;
  senderUsername: string | null;
}

export interface ForwardReference {
  id: number;
  senderUsername: string | null;
}

export interface MessageSender {
  username: string;
  displayName: string;
  avatarUrl: string | null;
  publicKey: string | null;
  platformRole: PlatformRole;
}

export type MessageReactions = Record<string, { count: number; userIds: number[] }>;

/** Fields that only this device sets; none of them is ever sent to the server. */
export interface LocalMessageFields {
  _tempId?: string;
  _status?: SendStatus;
  _plaintext?: string;
  _localPreviewUrl?: string;
  _captionPlain?: string;
  _uploadProgress?: number;
}

export interface ChatMessage extends EncryptionFields, LocalMessageFields {
  /** Negative while the message exists on this device only. */
  id: number;
  dialogId: number;
  senderId: number;
  content: string;
  type: MessageType;
  fileUrl: string | null;
  fileName: string | null;
  fileSize: number | null;
  payload: string | null;
  replyTo: ReplyReference | null;
  forwardedFrom: ForwardReference | null;
  createdAt: string;
  updatedAt?: string;
  editedAt: string | null;
  revision?: number;
  operationId: string | null;
  deliveredAt: string | null;
  seenAt: string | null;
  isRead: boolean;
  isDeleted: boolean;
  deletedAt: string | null;
  sender: MessageSender;
  reactions: MessageReactions;
}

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
  tempId: string;
  payload?: string;
  replyToMessageId?: number;
  forwardedFromMessageId?: number;
  fileUrl?: string;
  fileName?: string;
  fileSize?: number;
  e2eeProtocol?: 'OMR1' | 'OGS1';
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
