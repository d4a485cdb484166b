import { apiGet } from '@/api/client';
import type { ChatMessage } from '@/contract/messages';
import type { DialogSearchHit, MentionTarget } from '@/contract/search';
import type { UserSearchHit } from '@/contract/users';
import { receivedMessage } from '@/messaging/guards/localFields';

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
