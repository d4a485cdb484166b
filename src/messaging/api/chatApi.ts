/*
 * Maps operations on conversations, messages, contacts, folders and groups onto REST requests,
 * under /api/chat save for the search of public rooms. Nothing is kept here between calls. Answers
 * that wrap their content in a named field are unwrapped by one helper, and messages then pass
 * through the guards receivedMessage and receivedPage before a caller sees them; other answers go
 * on as the client gave them. Signals and upload options, where a function takes them, are handed
 * through to the client.
 */
import {
  apiDelete,
  apiGet,
  apiPatch,
  apiPost,
  apiPut,
  apiUpload,
  type UploadOptions,
} from '@/api/client';
import type {
  ChatFolder,
  DialogDetail,
  DialogSummary,
  PublicRoomHit,
  SmartFolderKey,
} from '@/contract/dialogs';
import type {
  GroupPermission,
  GroupRole,
  GroupRoster,
  GroupSettings,
  JoinRequest,
  MemberLogEntry,
} from '@/contract/groups';
import type {
  ChatMessage,
  DialogMediaItem,
  MessagePage,
  SendMessagePayload,
} from '@/contract/messages';
import type { Contact, UserSearchHit } from '@/contract/users';
import { receivedMessage, receivedPage } from '@/messaging/guards/localFields';

const CHAT = '/api/chat';
const DIALOGS = `${CHAT}/dialogs`;

/** One field of the answer; undefined when the answer lacks it. */
async function field<T>(answer: Promise<Record<string, unknown> | undefined>, name: string) {
  // T comes from what the caller says it returns; nothing compares it with the answer. A refused
  // request rejects here unchanged.
  return (await answer)?.[name] as T;
}

// Conversations

export function getDialogs(signal?: AbortSignal): Promise<DialogSummary[]> {
  return field(apiGet(DIALOGS, { signal }), 'dialogs');
}

export function getDialog(dialogId: number, signal?: AbortSignal): Promise<DialogDetail> {
  return apiGet(`${DIALOGS}/${dialogId}`, { signal });
}

export function getDialogInfo(
  dialogId: number,
  signal?: AbortSignal,
): Promise<{ mediaCount: number }> {
  return field(apiGet(`${DIALOGS}/${dialogId}/info`, { signal }), 'info');
}

export interface DialogInfoChange {
  /**
   * A change names just the fields it is about. title and isPublic can be left out but not set to
   * null.
   */
  title?: string;
  description?: string | null;
  publicUsername?: string | null;
  isPublic?: boolean;
  /** Null takes the picture away. */
  avatarUrl?: null;
}

/**
 * Also the way to remove a picture, with avatarUrl null; a new one goes through
 * uploadDialogAvatar.
 */
export function updateDialogInfo(dialogId: number, body: DialogInfoChange): Promise<unknown> {
  return apiPatch(`${DIALOGS}/${dialogId}/info`, body);
}

export function uploadDialogAvatar(
  dialogId: number,
  file: Blob,
  options?: UploadOptions,
): Promise<unknown> {
  const form = new FormData();
  // A File keeps its own name in the form, while a bare Blob is sent under the name blob.
  form.append('file', file);
  return apiUpload(`${DIALOGS}/${dialogId}/avatar`, form, options);
}

export function setDialogTheme(dialogId: number, accent: string | null): Promise<unknown> {
  return apiPut(`${DIALOGS}/${dialogId}/theme`, { accent });
}

export function createDialogWithUsername(username: string): Promise<{ dialogId: number }> {
  return apiPost(DIALOGS, { username });
}

export function createDialogWithUserId(userId: number): Promise<{ dialogId: number }> {
  return apiPost(`${DIALOGS}/with/${userId}`);
}

export function createSavedMessages(): Promise<{ dialogId: number }> {
  return apiPost(`${DIALOGS}/saved`);
}

/** `self` clears the history for this account only. */
export function deleteDialog(dialogId: number, scope: 'self' | 'everyone'): Promise<unknown> {
  return apiDelete(`${DIALOGS}/${dialogId}`, { scope });
}

export function pinDialog(dialogId: number): Promise<unknown> {
  return apiPost(`${DIALOGS}/${dialogId}/pin`);
}

export function unpinDialog(dialogId: number): Promise<unknown> {
  return apiDelete(`${DIALOGS}/${dialogId}/pin`);
}

export interface JoinAnswer {
  dialogId: number;
  /** An administrator has to approve first. */
  pending?: boolean;
}

/**
 * Resolving does not mean being a member yet: with pending set, the request still waits in
 * getJoinRequests.
 */
export function joinDialog(dialogId: number): Promise<JoinAnswer> {
  return apiPost(`${DIALOGS}/${dialogId}/join`);
}

export function setPinnedMessage(dialogId: number, messageId: number | null): Promise<unknown> {
  return apiPut(`${DIALOGS}/${dialogId}/pinned-message`, { messageId });
}

export function getDialogMedia(dialogId: number, limit = 24): Promise<DialogMediaItem[]> {
  return field(apiGet(`${DIALOGS}/${dialogId}/media?limit=${limit}`), 'media');
}

export function searchPublicRooms(query: string, signal?: AbortSignal): Promise<PublicRoomHit[]> {
  const path = `/api/search/public?q=${encodeURIComponent(query)}`;
  return field(apiGet(path, { signal }), 'results');
}

// Messages and uploads

export interface MessageQuery {
  limit?: number;
  beforeId?: number | null;
  /** An ISO time: only what is newer or has changed since. */
  since?: string;
}

/**
 * The nextBeforeId of one page goes in as the beforeId of the next, older one.
 */
export async function getMessages(
  dialogId: number,
  { limit, beforeId, since }: MessageQuery = {},
  signal?: AbortSignal,
): Promise<MessagePage> {
  const query = new URLSearchParams();
  // Falsy values are left out, so { limit: 2, beforeId: 0 } asks for ?limit=2, the newest page,
  // and no options at all give no suffix.
  if (limit) query.set('limit', String(limit));
  if (beforeId) query.set('beforeId', String(beforeId));
  // URLSearchParams encodes the time: the plus of an offset such as +02:00 becomes %2B and is not
  // read as a space.
  if (since) query.set('since', since);
  const suffix = query.size > 0 ? `?${query}` : '';
  return receivedPage(await apiGet(`${DIALOGS}/${dialogId}/messages${suffix}`, { signal }));
}

export async function getMessage(messageId: number, signal?: AbortSignal): Promise<ChatMessage> {
  return receivedMessage(
    await field(apiGet(`${CHAT}/messages/${messageId}`, { signal }), 'message'),
  );
}

/**
 * Picks the fields whose names begin with e2ee and drops the others by mapping them to never.
 * Optional fields stay optional, and an e2ee field added to SendMessagePayload later appears here
 * by itself.
 */
type EncryptionPayload = {
  [Field in keyof SendMessagePayload as Field extends `e2ee${string}`
    ? Field
    : never]: SendMessagePayload[Field];
};

export interface MessageEdit extends EncryptionPayload {
  /**
   * Must be given along with any e2ee fields; the type allows no edit of those alone.
   */
  content: string;
  /** The revision that was edited: the server refuses with 409 when there is a later one. */
  expectedRevision: number;
}

export async function editMessageRest(
  messageId: number,
  body: MessageEdit,
): Promise<{ message: ChatMessage }> {
  const path = `${CHAT}/messages/${messageId}`;
  // Unwrapped for the guard and wrapped again, so callers get the same shape as from
  // deleteMessageRest.
  return { message: receivedMessage(await field(apiPatch(path, body), 'message')) };
}

export async function deleteMessageRest(messageId: number): Promise<{ message: ChatMessage }> {
  const path = `${CHAT}/messages/${messageId}`;
  return { message: receivedMessage(await field(apiDelete(path), 'message')) };
}

/**
 * active says how it should be afterwards, true for set and false for taken back, so one PUT
 * serves both.
 */
export function setMessageReaction(
  messageId: number,
  emoji: string,
  active: boolean,
): Promise<unknown> {
  return apiPut(`${CHAT}/messages/${messageId}/reaction`, { emoji, active });
}

export interface UploadedFile {
  fileUrl: string;
  fileName: string;
  fileSize: number;
}

/**
 * The caller fills the form, whereas the avatar upload builds its own. The result can be null, so
 * check it before using fileUrl.
 */
export function uploadDialogFile(
  dialogId: number,
  form: FormData,
  options?: UploadOptions,
): Promise<UploadedFile | null> {
  return apiUpload(`${DIALOGS}/${dialogId}/upload`, form, options);
}

// People

export function searchUsers(query: string, signal?: AbortSignal): Promise<UserSearchHit[]> {
  // Ada & Co #1 goes out as Ada%20%26%20Co%20%231; raw, the # would end the query and lose the 1.
  const path = `${CHAT}/users/search?q=${encodeURIComponent(query)}`;
  return field(apiGet(path, { signal }), 'users');
}

export function getContacts(): Promise<Contact[]> {
  return field(apiGet(`${CHAT}/contacts`), 'contacts');
}

/** Adds a contact or gives it another name. */
export function saveContact(body: { userId: number; alias: string }): Promise<unknown> {
  return apiPost(`${CHAT}/contacts`, body);
}

export function deleteContact(contactId: number): Promise<unknown> {
  return apiDelete(`${CHAT}/contacts/${contactId}`);
}

// Folders

export function getFolders(): Promise<ChatFolder[]> {
  return field(apiGet(`${CHAT}/folders`), 'folders');
}

/**
 * Custom and smart folders are made at one address; type tells them apart, and only a custom one
 * brings a name.
 */
export function createCustomFolder(name: string): Promise<{ folder: ChatFolder }> {
  return apiPost(`${CHAT}/folders`, { type: 'custom', name });
}

export function createSmartFolder(smartKey: SmartFolderKey): Promise<{ folder: ChatFolder }> {
  return apiPost(`${CHAT}/folders`, { type: 'smart', smartKey });
}

export function renameFolder(folderId: number, name: string): Promise<unknown> {
  return apiPatch(`${CHAT}/folders/${folderId}`, { name });
}

export function deleteFolder(folderId: number): Promise<unknown> {
  return apiDelete(`${CHAT}/folders/${folderId}`);
}

export function addDialogToFolder(folderId: number, dialogId: number): Promise<unknown> {
  return apiPost(`${CHAT}/folders/${folderId}/dialogs`, { dialogId });
}

export function removeDialogFromFolder(folderId: number, dialogId: number): Promise<unknown> {
  return apiDelete(`${CHAT}/folders/${folderId}/dialogs/${dialogId}`);
}

// Groups and channels

export interface NewGroup {
  title: string;
  description?: string;
  participantUsernames: string[];
  publicUsername?: string;
  isPublic: boolean;
}

export function createGroup(body: NewGroup): Promise<{ id: number }> {
  return apiPost(`${CHAT}/groups`, body);
}

export interface NewChannel {
  title: string;
  description?: string;
  /**
   * Named publicUsername in NewGroup. Both bodies are sent as they are, so neither name can change
   * without the server.
   */
  username?: string;
  isPublic: boolean;
}

export function createChannel(body: NewChannel): Promise<{ id: number }> {
  return apiPost(`${CHAT}/channels`, body);
}

export function joinChannel(dialogId: number): Promise<JoinAnswer> {
  return apiPost(`${CHAT}/channels/${dialogId}/join`);
}

/**
 * The result may lack members, so test for the field before reading it, as the tests do.
 */
export function getGroupRoster(dialogId: number): Promise<GroupRoster> {
  return apiGet(`${CHAT}/groups/${dialogId}/members`);
}

export function addGroupMember(
  dialogId: number,
  body: { username: string },
): Promise<{ participantCount: number }> {
  return apiPost(`${CHAT}/groups/${dialogId}/members`, body);
}

/** Removing oneself leaves the group. */
export function removeGroupMember(dialogId: number, userId: number): Promise<unknown> {
  return apiDelete(`${CHAT}/groups/${dialogId}/members/${userId}`);
}

/**
 * owner is shut out by the type: ownership cannot be handed over with this call.
 */
export function changeMemberRole(
  dialogId: number,
  userId: number,
  role: Exclude<GroupRole, 'owner'>,
): Promise<unknown> {
  return apiPatch(`${CHAT}/groups/${dialogId}/members/${userId}`, { role });
}

/** `muteSeconds` 0 lifts a mute. */
export type MemberRestrictions =
  { muteSeconds: number } | { permissions: Partial<Record<GroupPermission, boolean>> };

/**
 * A mute and permissions go to the same address; { muteSeconds: 60 } mutes for a minute.
 */
export function updateMemberRestrictions(
  dialogId: number,
  userId: number,
  body: MemberRestrictions,
): Promise<unknown> {
  return apiPatch(`${CHAT}/groups/${dialogId}/members/${userId}/restrictions`, body);
}

/**
 * availablePermissions is part of what is read but cannot be sent. The other settings can be
 * changed one at a time.
 */
export function updateGroupSettings(
  dialogId: number,
  body: Partial<Omit<GroupSettings, 'availablePermissions'>>,
): Promise<unknown> {
  return apiPatch(`${CHAT}/groups/${dialogId}/settings`, body);
}

export function getMemberLog(dialogId: number, limit = 100): Promise<MemberLogEntry[]> {
  return field(apiGet(`${DIALOGS}/${dialogId}/member-log?limit=${limit}`), 'entries');
}

export function getJoinRequests(dialogId: number): Promise<JoinRequest[]> {
  return field(apiGet(`${DIALOGS}/${dialogId}/join-requests`), 'requests');
}

/**
 * requestId is the id of an entry from getJoinRequests, and one call settles one request.
 */
export function reviewJoinRequest(
  dialogId: number,
  requestId: number,
  action: 'approve' | 'reject',
): Promise<unknown> {
  return apiPatch(`${DIALOGS}/${dialogId}/join-requests/${requestId}`, { action });
}
