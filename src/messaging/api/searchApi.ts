import { apiGet } from '@/api/client';
import type { DialogType } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import type { PlatformRole, UserSearchHit } from '@/contract/users';
import { receivedMessage } from '@/messaging/guards/localFields';

/** What an @handle stands for. */
export type MentionTarget =
  { kind: 'user'; id: number; username: string } | { kind: 'channel'; id: number };

/** A conversation found by search. */
export interface DialogSearchHit {
  dialogId: number;
  type: DialogType;
  title?: string | null;
  participant?: {
    avatarUrl: string | null;
    username: string;
    platformRole: PlatformRole;
  } | null;
  publicUsername?: string | null;
  /** A public channel that the account has not joined yet. */
  discoverable?: boolean;
  lastMessage?: string | null;
}

const SEARCH = '/api/search';

export async function resolveMention(handle: string, signal?: AbortSignal): Promise<MentionTarget> {
  const name = encodeURIComponent(handle.replace(/^@/, ''));
  const path = `${SEARCH}/mention/${name}`;
  return (await apiGet<{ target: MentionTarget }>(path, { signal })).target;
}

export async function searchUserDirectory(
  query: string,
  signal?: AbortSignal,
): Promise<UserSearchHit[]> {
  const path = `${SEARCH}/users?q=${encodeURIComponent(query)}`;
  return (await apiGet<{ users: UserSearchHit[] }>(path, { signal })).users;
}

export async function searchDialogDirectory(
  query: string,
  signal?: AbortSignal,
): Promise<DialogSearchHit[]> {
  const path = `${SEARCH}/dialogs?q=${encodeURIComponent(query)}`;
  return (await apiGet<{ dialogs: DialogSearchHit[] }>(path, { signal })).dialogs;
}

export async function searchDialogMessages(
  dialogId: number,
  query: string,
  signal?: AbortSignal,
): Promise<ChatMessage[]> {
  const path = `${SEARCH}/dialogs/${dialogId}/messages?q=${encodeURIComponent(query)}`;
  const { messages } = await apiGet<{ messages: ChatMessage[] }>(path, { signal });
  return messages.map(receivedMessage);
}
