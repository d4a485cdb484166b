/*
 * Asks the server for mentions, users, dialogs and messages by typed text. Each function encodes
 * its text into a path below the same root and takes one named field out of the answer, and a
 * given abort signal goes on to the request. Messages alone pass through a further step before
 * they are handed out.
 */
import { answerField } from '@/api/answerField';
import { apiGet } from '@/api/client';
import type { ChatMessage } from '@/contract/messages';
import type { DialogSearchHit, MentionTarget } from '@/contract/search';
import type { UserSearchHit } from '@/contract/users';
import { receivedMessage } from '@/messaging/guards/localFields';

const SEARCH = '/api/search';

export function resolveMention(handle: string, signal?: AbortSignal): Promise<MentionTarget> {
  const name = encodeURIComponent(handle.replace(/^@/, ''));
  const path = `${SEARCH}/mention/${name}`;
  return answerField(apiGet(path, { signal }), 'target');
}

export function searchUserDirectory(query: string, signal?: AbortSignal): Promise<UserSearchHit[]> {
  const path = `${SEARCH}/users?q=${encodeURIComponent(query)}`;
  return answerField(apiGet(path, { signal }), 'users');
}

export function searchDialogDirectory(
  query: string,
  signal?: AbortSignal,
): Promise<DialogSearchHit[]> {
  const path = `${SEARCH}/dialogs?q=${encodeURIComponent(query)}`;
  return answerField(apiGet(path, { signal }), 'dialogs');
}

export async function searchDialogMessages(
  dialogId: number,
  query: string,
  signal?: AbortSignal,
): Promise<ChatMessage[]> {
  const path = `${SEARCH}/dialogs/${dialogId}/messages?q=${encodeURIComponent(query)}`;
  const messages = await answerField<ChatMessage[]>(apiGet(path, { signal }), 'messages');
  return messages.map(receivedMessage);
}
