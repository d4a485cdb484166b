/*
 * Reads, edits, deletes and uploads for messages over plain requests. Whole messages pass through
 * receivedMessage or receivedPage on their way in, so callers do not get the raw answer; a new
 * function that returns messages has to do the same. Deleting and reacting are repeated when an
 * answer is lost, editing and uploading are not.
 */
import { answerField } from '@/api/answerField';
import { repeatIfLost } from '@/api/askAgain';
import { apiDelete, apiGet, apiPatch, apiPut, apiUpload, type UploadOptions } from '@/api/client';
import type { ChatMessage, MessageEdit, MessagePage, UploadedFile } from '@/contract/messages';
import { receivedMessage, receivedPage } from '@/messaging/guards/localFields';

const CHAT = '/api/chat';
const DIALOGS = `${CHAT}/dialogs`;

export interface MessageQuery {
  limit?: number;
  beforeId?: number | null;
  /** An ISO time: only what is newer or has changed since. */
  since?: string;
}

export async function getMessages(
  dialogId: number,
  { limit, beforeId, since }: MessageQuery = {},
  signal?: AbortSignal,
): Promise<MessagePage> {
  // Values that are zero, null or empty are left out. A limit of 50 before message 900 gives
  // "?limit=50&beforeId=900", and with nothing set the path has no question mark.
  const query = new URLSearchParams();
  if (limit) query.set('limit', String(limit));
  if (beforeId) query.set('beforeId', String(beforeId));
  if (since) query.set('since', since);
  const suffix = query.size > 0 ? `?${query}` : '';
  return receivedPage(await apiGet(`${DIALOGS}/${dialogId}/messages${suffix}`, { signal }));
}

export async function getMessage(messageId: number, signal?: AbortSignal): Promise<ChatMessage> {
  return receivedMessage(
    await answerField(apiGet(`${CHAT}/messages/${messageId}`, { signal }), 'message'),
  );
}

export async function editMessageRest(
  messageId: number,
  body: MessageEdit,
): Promise<{ message: ChatMessage }> {
  const path = `${CHAT}/messages/${messageId}`;
  return { message: receivedMessage(await answerField(apiPatch(path, body), 'message')) };
}

export async function deleteMessageRest(messageId: number): Promise<{ message: ChatMessage }> {
  const path = `${CHAT}/messages/${messageId}`;
  // The server answers a deletion with the message, so the field is taken out within the repeated
  // step and the result is handled like an edited message.
  const remove = () => answerField<ChatMessage>(apiDelete(path), 'message');
  return { message: receivedMessage(await repeatIfLost(remove)) };
}

/**
 * Tells the wanted state instead of switching it, so a repeat cannot undo the first try.
 */
export function setMessageReaction(
  messageId: number,
  emoji: string,
  active: boolean,
): Promise<unknown> {
  return repeatIfLost(() => apiPut(`${CHAT}/messages/${messageId}/reaction`, { emoji, active }));
}

export function uploadDialogFile(
  dialogId: number,
  form: FormData,
  options?: UploadOptions,
): Promise<UploadedFile | null> {
  return apiUpload(`${DIALOGS}/${dialogId}/upload`, form, options);
}
