import type { GroupPermission, GroupRole, GroupSettings } from './groups.ts';
import type { EncryptionFields, MessageType } from './messages.ts';
import type { PlatformRole } from './users.ts';

export type DialogType = 'direct' | 'group' | 'channel';

export type SecurityLevel = 'off' | 'classic' | 'hybrid' | 'ratchet' | 'senderkey';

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

export interface DialogDetail {
  dialogId: number;
  type: DialogType;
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
  participants: { userId: number; publicKey: string | null; pqPublicKey: string | null }[];
  myPermissions?: Partial<Record<GroupPermission, boolean>>;
  canViewMembers: boolean;
  pinnedMessageId: number | null;
  themeAccent: string | null;
}

export type SmartFolderKey = 'personal' | 'groups' | 'channels';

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
