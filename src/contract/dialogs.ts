import * as v from 'valibot';
import { count, flag, id, nullableText, optionalText, text } from './fields.ts';
import { groupRole, permissions } from './groups.ts';
import { encryptionFields, messageType } from './messages.ts';
import { platformRole } from './users.ts';

// Strict: nobody could show or protect a conversation of another kind.
export const dialogType = v.picklist(['direct', 'group', 'channel']);
export type DialogType = v.InferOutput<typeof dialogType>;

const securityLevel = v.picklist(['off', 'classic', 'hybrid', 'ratchet', 'senderkey']);
export type SecurityLevel = v.InferOutput<typeof securityLevel>;

// Without its copies and keys, which weigh ten times as much as all the rest of the list.
const lastMessage = v.object({
  e2eeEncrypted: encryptionFields.entries.e2eeEncrypted,
  e2eeProtocol: encryptionFields.entries.e2eeProtocol,
  content: text,
  type: messageType,
  createdAt: text,
  senderId: count,
  senderUsername: text,
  dialogId: id,
});

/** What only this device knows of a last message: the server does not say which message it is. */
interface LocalLastMessageFields {
  _id?: number;
  _revision?: number;
  _deliveredAt?: string | null;
  _seenAt?: string | null;
}
export interface DialogLastMessage
  extends v.InferOutput<typeof lastMessage>,
    LocalLastMessageFields {}

/**
 * Messages that show nothing here, though the server cannot tell them from others: reactions and the like, and what this
 * person has deleted for themselves.
 */
export interface HiddenEvents {
  /** Of those that the server counts as unread, with the calls that were declined or answered here. */
  unreadIds: readonly number[];
  /** What the list knows the latest one by. */
  latest: string;
  latestId?: number;
}

/** The other person of a direct conversation. */
const participant = v.object({
  id,
  username: text,
  displayName: text,
  avatarUrl: nullableText,
  publicKey: nullableText,
  pqPublicKey: nullableText,
  platformRole,
});

const dialog = v.object({
  dialogId: id,
  savedMessages: flag,
  title: nullableText,
  avatarUrl: nullableText,
  participantCount: count,
  userRole: groupRole,
});

export const dialogSummary = v.object({
  ...dialog.entries,
  type: v.optional(v.nullable(dialogType, 'direct')),
  participant: v.fallback(
    v.nullable(
      v.object({ ...participant.entries, contactName: optionalText, encryptionReady: flag }),
    ),
    null,
  ),
  lastMessage: v.fallback(v.nullable(lastMessage), null) as v.GenericSchema<
    unknown,
    DialogLastMessage | null
  >,
  pinnedAt: nullableText,
  unreadCount: count,
  createdAt: text,
  clearedAt: v.optional(nullableText),
  securityLevel: v.fallback(v.optional(securityLevel), undefined),
  encryptionRequestPending: flag,
  encryptionRequestFromMe: flag,
});
/** A conversation as the list has it. */
export interface DialogSummary extends v.InferOutput<typeof dialogSummary> {
  /** Only this device knows of them. */
  _events?: HiddenEvents;
  /** When the newest message was written of which the server knew as it counted the unread ones. */
  _countedUntil?: string;
  /** No message of it has ever come to this device, so that nobody knows which of the unread ones show anything. */
  _isNew?: boolean;
}

export const dialogDetail = v.object({
  ...dialog.entries,
  type: dialogType,
  description: nullableText,
  publicUsername: nullableText,
  isPublic: flag,
  participant: v.fallback(
    v.nullable(
      v.object({
        ...participant.entries,
        signingKey: nullableText,
        keyVersion: count,
        identityReady: flag,
        lastSeenAt: nullableText,
      }),
    ),
    null,
  ),
  participants: v.fallback(
    v.array(v.object({ userId: id, publicKey: nullableText, pqPublicKey: nullableText })),
    () => [],
  ),
  myPermissions: v.fallback(v.optional(v.partial(permissions)), undefined),
  canViewMembers: flag,
  pinnedMessageId: v.fallback(v.nullable(id), null),
  themeAccent: nullableText,
});
type FullDialogDetail = v.InferOutput<typeof dialogDetail>;
/** Missing while the details have not been read: the list does not know them. */
type UnlistedField =
  | 'description'
  | 'publicUsername'
  | 'isPublic'
  | 'participants'
  | 'canViewMembers'
  | 'pinnedMessageId'
  | 'themeAccent';
export interface DialogDetail
  extends Omit<FullDialogDetail, UnlistedField>,
    Partial<Pick<FullDialogDetail, UnlistedField>> {}

export type SmartFolderKey = 'personal' | 'groups' | 'channels';

export interface ChatFolder {
  id: number | 'all';
  name: string;
  type: 'all' | 'smart' | 'custom';
  smartKey?: SmartFolderKey;
  dialogIds?: number[];
}

export interface DialogInfoChange {
  title?: string;
  description?: string | null;
  publicUsername?: string | null;
  isPublic?: boolean;
  /** Null takes the picture away. */
  avatarUrl?: null;
}

export interface JoinAnswer {
  dialogId: number;
  /** An administrator has to approve first. */
  pending?: boolean;
}
