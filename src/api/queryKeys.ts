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

/**
 * Of some things the app keeps several entries, and one function that refreshes them all. `queryClient` takes none of
 * their keys to refresh by itself, and names that function instead.
 */
export interface RefreshedBy<Name extends string> {
  readonly refreshedBy: Name;
}
const dialogKey = <Data>(...parts: QueryKey) =>
  key<Data>(...parts) as DataTag<QueryKey, Data> & RefreshedBy<'dialogChanged'>;
const personKey = <Data>(...parts: QueryKey) =>
  key<Data>(...parts) as DataTag<QueryKey, Data> & RefreshedBy<'personChanged'>;
/** The key of something that stands under no other. */
export type SingleKey = QueryKey & { readonly refreshedBy?: never };
/** Holds a key that is written out, such as `['dialog']`, to the same: `Key & Single<Key>`. */
export type Single<Key> = Key extends readonly ['dialog' | 'dialogs', ...unknown[]]
  ? RefreshedBy<'dialogChanged'>
  : Key extends readonly ['contacts' | 'profile', ...unknown[]]
    ? RefreshedBy<'personChanged'>
    : unknown;

/** The keys of the query cache that modules share. Invalidating a shorter key reaches all longer ones that begin with it. */
export const queryKeys = {
  me: ['me'],
  dialogs: dialogKey<DialogSummary[]>('dialogs'),
  dialog: (dialogId: number) => dialogKey<DialogDetail>('dialog', dialogId),
  dialogInfo: (dialogId: number) => dialogKey<{ mediaCount: number }>('dialog', dialogId, 'info'),
  messages: (dialogId: number) => ['messages', dialogId],
  dialogMedia: (dialogId: number) => key<DialogMediaItem[]>('dialog', dialogId, 'media'),
  botInbox: (userId: number) => key<BotInboxEntry[]>('bot-inbox', userId),
  contacts: personKey<Contact[]>('contacts'),
  folders: key<ChatFolder[]>('folders'),
  groupMembers: (dialogId: number) => dialogKey<GroupRoster>('group', dialogId, 'members'),
  memberLog: (dialogId: number) => key<MemberLogEntry[]>('group', dialogId, 'members', 'log'),
  unsignedMembers: (dialogId: number) => key<number[]>('group', dialogId, 'members', 'unsigned'),
  joinRequests: (dialogId: number) => dialogKey<JoinRequest[]>('chat', 'join-requests', dialogId),
  profile: personKey<Profile>('profile'),
  userProfile: (userId: number) => personKey<UserProfile>('profile', userId),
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
