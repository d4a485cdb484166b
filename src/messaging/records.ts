/*
 * Describes the data that messaging passes between the server, the outbox and the views, and
 * decides when two copies of a message are one. The interfaces exist for the compiler alone:
 * nothing here checks an answer at run time, so a null or a missing field has to be handled where
 * it is read. A message made on this device first carries a negative id and a temporary id. The
 * server's copy carries a positive id and an operation id, and the functions at the end join the
 * two copies. They also pick, by who wrote the message, which of its recorded keys belongs to
 * whom.
 */
import type { PlatformRole } from '@/account/currentUser';

export type MessageType =
  'text' | 'image' | 'video' | 'audio' | 'file' | 'voice' | 'video_message' | 'call';
export type DialogType = 'direct' | 'group' | 'channel';
export type GroupRole = 'owner' | 'admin' | 'member';
export type SecurityLevel = 'off' | 'classic' | 'hybrid' | 'ratchet' | 'senderkey';
export type SendStatus = 'sending' | 'failed' | 'sent';

/**
 * The fields ending in `AtSend` record the keys that a message was made with. They stay apart from
 * `sender.publicKey`, because an account may replace its key later while the old message still
 * depends on the earlier one.
 */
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
  /**
   * Takes the place of `operationId` in `operationKeyOf` for as long as that is empty, so a local
   * copy can be matched before the server has answered.
   */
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

/**
 * `tempId` comes back as the `operationId` of the server's message, which is how a sender
 * recognises its own echo. The outbox lays newly sealed fields over an existing payload, so a
 * field that the new seal leaves out keeps its old value.
 */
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
  /**
   * For a queued direct message the outbox compares this key and `e2eePeerPublicKey` with the keys
   * listed now, and seals the message anew if either was replaced.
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

/**
 * Has no id and no operation id, so it cannot be compared by `isSameMessage`.
 */
export interface DialogLastMessage extends EncryptionFields {
  content: string;
  type: MessageType;
  createdAt: string;
  senderId: number;
  senderUsername: string;
  dialogId: number;
}

export interface DialogSummary {
  dialogId: number;
  type?: DialogType;
  savedMessages: boolean;
  title: string | null;
  avatarUrl: string | null;
  participant: {
    id: number;
    username: string;
    displayName: string;
    contactName?: string;
    avatarUrl: string | null;
    publicKey: string | null;
    pqPublicKey: string | null;
    platformRole: PlatformRole;
    encryptionReady: boolean;
  } | null;
  lastMessage: DialogLastMessage | null;
  pinnedAt: string | null;
  unreadCount: number;
  createdAt: string;
  clearedAt?: string | null;
  securityLevel?: SecurityLevel;
  encryptionRequestPending: boolean;
  encryptionRequestFromMe: boolean;
  participantCount: number;
  userRole: GroupRole;
}

export type GroupPermission =
  'sendMessages' | 'sendMedia' | 'addMembers' | 'pinMessages' | 'changeInfo';

export interface DialogDetail {
  dialogId: number;
  type: DialogType;
  /**
   * When this is true, the outbox takes the account's own id as the reader instead of that of
   * `participant`.
   */
  savedMessages: boolean;
  title: string | null;
  avatarUrl: string | null;
  participantCount: number;
  userRole: GroupRole;
  description: string | null;
  publicUsername: string | null;
  isPublic: boolean;
  participant: {
    id: number;
    username: string;
    displayName: string;
    avatarUrl: string | null;
    publicKey: string | null;
    pqPublicKey: string | null;
    signingKey: string | null;
    keyVersion: number;
    identityReady: boolean;
    platformRole: PlatformRole;
    lastSeenAt: string | null;
  } | null;
  /**
   * Holds the account itself too in a direct dialog: the outbox finds its own entry by `userId` to
   * learn which key the server lists for it now.
   */
  participants: { userId: number; publicKey: string | null; pqPublicKey: string | null }[];
  /**
   * Both the whole and each single flag may be missing. A missing flag reads as undefined, which
   * is not the same statement as false.
   */
  myPermissions?: Partial<Record<GroupPermission, boolean>>;
  canViewMembers: boolean;
  pinnedMessageId: number | null;
  themeAccent: string | null;
}

/**
 * Mixes snake_case and camelCase names, so it cannot simply be spread into a `Contact`:
 * `display_name` and `avatar_url` have to be mapped.
 */
export interface GroupMember {
  id: number;
  username: string;
  display_name: string | null;
  avatar_url: string | null;
  role: GroupRole;
  platformRole: PlatformRole;
  joinedAt: string | null;
  muted: boolean;
  /**
   * Unlike the partial defaults in `GroupSettings`, this record must hold all five flags whenever
   * it is present.
   */
  permissions?: Record<GroupPermission, boolean>;
}

export interface GroupSettings {
  availablePermissions: GroupPermission[];
  defaultPermissions: Partial<Record<GroupPermission, boolean>>;
  slowModeSeconds: 0 | 10 | 30 | 60 | 300 | 3600;
  joinPolicy: 'open' | 'approval' | 'closed';
}

/**
 * Comes in two shapes, which `Array.isArray` tells apart. Settings can be read from the object
 * form only.
 */
export type GroupRoster = GroupMember[] | { members: GroupMember[]; settings: GroupSettings };

/** A user found by search, with the server's snake_case fields. */
export interface UserSearchHit {
  id: number;
  username: string;
  display_name: string | null;
  avatar_url: string | null;
  platform_role: PlatformRole;
  contact_alias: string | null;
}

export interface Contact {
  /** The id of the account. */
  id: number;
  username: string;
  alias: string;
  avatarUrl: string | null;
  platformRole: PlatformRole;
}

export type SmartFolderKey = 'personal' | 'groups' | 'channels';

/**
 * `smartKey` and `dialogIds` are optional whatever `type` says, so the compiler asks for a check
 * even after `type` has been compared.
 */
export interface ChatFolder {
  id: number | 'all';
  name: string;
  type: 'all' | 'smart' | 'custom';
  smartKey?: SmartFolderKey;
  dialogIds?: number[];
}

/** A public group or channel found by search. */
export interface PublicRoomHit {
  id: number;
  title: string;
  type: 'group' | 'channel';
  avatarUrl?: string | null;
  publicUsername?: string | null;
  memberCount: number;
  joinPolicy: GroupSettings['joinPolicy'];
  joinPending: boolean;
  isMember: boolean;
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

export interface MemberLogEntry {
  id: number;
  event: string;
  username: string;
  actorUsername?: string | null;
  createdAt: string;
}

export interface JoinRequest {
  /** The id of the account that asks. */
  id: number;
  username: string;
  displayName: string;
  avatarUrl: string | null;
}

/** The key of the account `me` that the message was made for. */
export function ownPartyKey(message: EncryptionFields & { senderId: number }, me: number) {
  // With `me` 7, a message from 7 gives the sender's key and one from 9 gives the peer's. An
  // absent key becomes null, so callers have one empty case to handle.
  return (
    (message.senderId === me
      ? message.e2eeSenderPublicKeyAtSend
      : message.e2eePeerPublicKeyAtSend) ?? null
  );
}

export function otherPartyKey(
  message: EncryptionFields & { senderId: number; sender?: { publicKey: string | null } },
  me: number,
) {
  // Own messages get no fallback: `message.sender` is then the account itself, and its key would
  // be taken for that of the other side.
  if (message.senderId === me) return message.e2eePeerPublicKeyAtSend ?? null;
  // The sender's listed key steps in only when none was recorded at sending. It may be newer than
  // the one the message was made with.
  return message.e2eeSenderPublicKeyAtSend ?? message.sender?.publicKey ?? null;
}

/**
 * `||` also passes over an empty string, which `??` would return as a key. Two messages with empty
 * ids would then look alike.
 */
export function operationKeyOf(message: Pick<ChatMessage, 'operationId' | '_tempId'>) {
  return message.operationId || message._tempId || null;
}

export function isSameMessage(a: ChatMessage, b: ChatMessage): boolean {
  // The operation key is compared only within one dialog and one sender, so an equal key elsewhere
  // joins nothing.
  if (a.dialogId !== b.dialogId || a.senderId !== b.senderId) return false;
  // The server gives an operation one message. A second one would take the place of the first.
  if (a.id > 0 && b.id > 0) return a.id === b.id;
  // Reached when at least one copy has no server id yet. A local copy with id -5 and `_tempId` 'a'
  // matches the server's copy with id 120 and `operationId` 'a'. Without a key the answer is
  // false, even for two copies with the same negative id; otherwise all messages without keys
  // would count as one.
  const key = operationKeyOf(a);
  return key !== null && key === operationKeyOf(b);
}
