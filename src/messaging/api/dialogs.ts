/*
 * Sends the requests about conversations: reading, opening, changing, joining and deleting them.
 * Changes are wrapped in a repeat for lost answers, except for clearing the history for oneself.
 * Opening a conversation by user id, or the saved messages, also notes who reads it before the id
 * is handed out. Nothing here touches the query cache, so whoever makes a change must have it read
 * again, for example with dialogChanged.
 */
import * as v from 'valibot';
import { answerField } from '@/api/answerField';
import { repeatIfLost, repeatRemoval } from '@/api/askAgain';
import {
  apiDelete,
  apiGet,
  apiPatch,
  apiPost,
  apiPut,
  apiUpload,
  type UploadOptions,
} from '@/api/client';
import {
  type DialogDetail,
  type DialogInfoChange,
  type DialogSummary,
  dialogDetail,
  dialogSummary,
  type JoinAnswer,
} from '@/contract/dialogs';
import { readable } from '@/contract/fields';
import type { DialogMediaItem } from '@/contract/messages';
import type { PublicRoomHit } from '@/contract/search';
import { noteReaders } from '@/messaging/guards/audience';
import { currentUserId } from '@/session/authStore';

const DIALOGS = '/api/chat/dialogs';

export async function getDialogs(signal?: AbortSignal): Promise<DialogSummary[]> {
  return readable(dialogSummary, await answerField(apiGet(DIALOGS, { signal }), 'dialogs'));
}

export async function getDialog(dialogId: number, signal?: AbortSignal): Promise<DialogDetail> {
  // An answer that does not fit the schema makes this throw, so the query fails instead of storing
  // it.
  return v.parse(dialogDetail, await apiGet(`${DIALOGS}/${dialogId}`, { signal }));
}

export function getDialogInfo(
  dialogId: number,
  signal?: AbortSignal,
): Promise<{ mediaCount: number }> {
  return answerField(apiGet(`${DIALOGS}/${dialogId}/info`, { signal }), 'info');
}

/**
 * The body holds the new values themselves, not steps from the old ones, so a repeat asks for the
 * same result.
 */
export function updateDialogInfo(dialogId: number, body: DialogInfoChange): Promise<unknown> {
  return repeatIfLost(() => apiPatch(`${DIALOGS}/${dialogId}/info`, body));
}

export function uploadDialogAvatar(
  dialogId: number,
  file: Blob,
  options?: UploadOptions,
): Promise<unknown> {
  // Built once outside the repeated function, so each try sends the same form.
  const form = new FormData();
  form.append('file', file);
  return repeatIfLost(() => apiUpload(`${DIALOGS}/${dialogId}/avatar`, form, options));
}

/**
 * A null accent is sent as a value of its own, not left out.
 */
export function setDialogTheme(dialogId: number, accent: string | null): Promise<unknown> {
  return repeatIfLost(() => apiPut(`${DIALOGS}/${dialogId}/theme`, { accent }));
}

/**
 * Only a name is known here and no user id, so unlike in beginDialog no readers are noted.
 */
export function createDialogWithUsername(username: string): Promise<{ dialogId: number }> {
  return repeatIfLost(() => apiPost(DIALOGS, { username }));
}

async function beginDialog(path: string, me: number | null, peerUserId: number | null) {
  const begun = await repeatIfLost(() => apiPost<{ dialogId: number }>(`${DIALOGS}/${path}`));
  // Awaited before the id is returned, so that no caller goes on with the conversation before its
  // readers are noted. If this fails, the caller gets the error although the server has already
  // opened the conversation. With no account signed in, nothing is noted.
  if (me !== null) await noteReaders(me, { ...begun, dialogType: 'direct', peerUserId });
  return begun;
}

export function createDialogWithUserId(userId: number): Promise<{ dialogId: number }> {
  // For user 7 this posts to /api/chat/dialogs/with/7 and notes 7 as the peer.
  return beginDialog(`with/${userId}`, currentUserId(), userId);
}

export function createSavedMessages(): Promise<{ dialogId: number }> {
  // Read once and used for both sides, since the peer of the saved messages is the account itself.
  const me = currentUserId();
  return beginDialog('saved', me, me);
}

/** `self` clears the history for this account only. */
export function deleteDialog(dialogId: number, scope: 'self' | 'everyone'): Promise<unknown> {
  const remove = () => apiDelete(`${DIALOGS}/${dialogId}`, { scope });
  // Cleared twice, the history would lose what has arrived meanwhile, which nobody has seen.
  return scope === 'self' ? remove() : repeatRemoval(remove);
}

export function pinDialog(dialogId: number): Promise<unknown> {
  return repeatIfLost(() => apiPost(`${DIALOGS}/${dialogId}/pin`));
}

export function unpinDialog(dialogId: number): Promise<unknown> {
  return repeatIfLost(() => apiDelete(`${DIALOGS}/${dialogId}/pin`));
}

export function joinDialog(dialogId: number): Promise<JoinAnswer> {
  return repeatIfLost(() => apiPost(`${DIALOGS}/${dialogId}/join`));
}

/**
 * One request both sets and clears the pinned message: null stands in the place of an id.
 */
export function setPinnedMessage(dialogId: number, messageId: number | null): Promise<unknown> {
  return repeatIfLost(() => apiPut(`${DIALOGS}/${dialogId}/pinned-message`, { messageId }));
}

export function getDialogMedia(dialogId: number, limit = 24): Promise<DialogMediaItem[]> {
  return answerField(apiGet(`${DIALOGS}/${dialogId}/media?limit=${limit}`), 'media');
}

export function searchPublicRooms(query: string, signal?: AbortSignal): Promise<PublicRoomHit[]> {
  // Encoded so that typed signs stay part of the search: "a&b" becomes "a%26b" and does not begin
  // another parameter.
  const path = `/api/search/public?q=${encodeURIComponent(query)}`;
  return answerField(apiGet(path, { signal }), 'results');
}
