import type { DataTag, QueryKey } from '@tanstack/react-query';
import type { AdvisorStatus } from '@/contract/ai';
import type { BotInboxEntry } from '@/contract/bots';
import type { ChatFolder, DialogDetail, DialogSummary } from '@/contract/dialogs';
import type { DialogSecurity, E2eeDevice, E2eeStatus, GroupSecurity } from '@/contract/encryption';
import type { GroupRoster, JoinRequest, MemberLogEntry } from '@/contract/groups';
import type { DialogMediaItem } from '@/contract/messages';
import type { Preferences } from '@/contract/preferences';
import type { AccountInfo, Contact, Profile, UserProfile } from '@/contract/users';
import type { DialogWallpaper } from '@/contract/wallpapers';

/** The key says what is kept under it: readers and writers of the cache need no types of their own. */
function key<Data>(...parts: QueryKey): DataTag<QueryKey, Data> {
  return parts as DataTag<QueryKey, Data>;
}

/** The keys of the query cache that modules share. Invalidating a shorter key reaches all longer ones that begin with it. */
export const queryKeys = {
  me: ['me'],
  dialogs: key<DialogSummary[]>('dialogs'),
  dialog: (dialogId: number) => key<DialogDetail>('dialog', dialogId),
  dialogInfo: (dialogId: number) => key<{ mediaCount: number }>('dialog', dialogId, 'info'),
  messages: (dialogId: number) => ['messages', dialogId],
  dialogMedia: (dialogId: number) => key<DialogMediaItem[]>('dialog', dialogId, 'media'),
  botInbox: (userId: number) => key<BotInboxEntry[]>('bot-inbox', userId),
  contacts: key<Contact[]>('contacts'),
  folders: key<ChatFolder[]>('folders'),
  groupMembers: (dialogId: number) => key<GroupRoster>('group', dialogId, 'members'),
  memberLog: (dialogId: number) => key<MemberLogEntry[]>('group', dialogId, 'members', 'log'),
  unsignedMembers: (dialogId: number) => key<number[]>('group', dialogId, 'members', 'unsigned'),
  joinRequests: (dialogId: number) => key<JoinRequest[]>('chat', 'join-requests', dialogId),
  profile: key<Profile>('profile'),
  userProfile: (userId: number) => key<UserProfile>('profile', userId),
  presence: ['presence'],
  preferences: key<Preferences>('preferences'),
  passkeys: ['passkeys'],
  googleLink: ['google', 'link'],
  googleConfig: ['google', 'config'],
  accountInfo: key<AccountInfo>('account-info'),
  e2eeStatus: key<E2eeStatus>('e2ee', 'status'),
  e2eeDevices: key<E2eeDevice[]>('e2ee', 'devices'),
  dialogKeys: (dialogId: number) => ['e2ee', 'dialog-keys', dialogId],
  publicKey: (userId: number) => ['e2ee', 'public-key', userId],
  dialogSecurity: (dialogId: number) => key<DialogSecurity>('e2ee', 'dialog-security', dialogId),
  groupSecurity: (dialogId: number) => key<GroupSecurity>('e2ee', 'group-key-state', dialogId),
  accountEncryptionMode: ['e2ee', 'account-mode'],
  notifications: ['notifications', 'status'],
  wallpaper: (dialogId: number) => key<DialogWallpaper>('wallpaper', dialogId),
  aiStatus: ['ai', 'status'],
  advisorStatus: key<AdvisorStatus>('advisor', 'status'),
  searchUsers: (query: string) => ['search', 'users', query],
  searchDialogs: (query: string) => ['search', 'dialogs', query],
} as const;
