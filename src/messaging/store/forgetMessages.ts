import { listedDialog } from '@/api/listedDialog';
import type { DialogSummary } from '@/contract/dialogs';
import { forgetOpened } from '@/crypto/replay';
import { clearDialogPlaintext, deletePlaintexts } from '@/crypto/vault/plaintextStore';
import { timeOf } from '@/lib/timeOf';
import { dialogGone } from '@/messaging/api/dialogChanged';
import { audienceOf, noteReaders } from '@/messaging/guards/audience';
import { currentUserId } from '@/session/authStore';
import { deleteCachedMedia, purgeDialogMediaCache } from './mediaCache';
import { dialogEntry, useMessageStore } from './messageStore';

/** Texts that are already gone: every page that holds a deleted message tells of it again. */
const forgotten = new Set<string>();

const forgetters: ((userId: number, messageIds: readonly number[]) => void)[] = [];

/** For features that keep something of single messages: it goes when they are deleted. */
export function whenMessagesAreForgotten(forget: (typeof forgetters)[number]): void {
  forgetters.push(forget);
}

type ForgetHistory = (userId: number, dialogId: number, untilMessageId?: number) => void;

const historyForgetters: ForgetHistory[] = [];

/** The same for a whole conversation, or for all of it up to a message. */
export function whenHistoryIsForgotten(forget: ForgetHistory): void {
  historyForgetters.push(forget);
}

type ForgetCleared = (userId: number, dialogId: number, clearedAt: string) => void;

const clearedForgetters: ForgetCleared[] = [];

/** The same for histories that this person has cleared, also of conversations that no page has loaded. */
export function whenHistoryIsCleared(forget: ForgetCleared): void {
  clearedForgetters.push(forget);
}

/** Each reading of the list tells of all of them again. */
function tellOfCleared(dialogId: number, clearedAt: string): void {
  const userId = currentUserId();
  if (userId === null) return;
  for (const forget of clearedForgetters) forget(userId, dialogId, clearedAt);
}

/** The words and the file of a message go with it: a search would bring them back. */
export function forgetTexts(messageIds: readonly number[]): void {
  const userId = currentUserId();
  if (userId === null) return;
  const ids = messageIds.filter((id) => id > 0 && !forgotten.has(`${userId}:${id}`));
  if (ids.length === 0) return;
  for (const forget of forgetters) forget(userId, ids);
  void deleteCachedMedia(userId, ids);
  deletePlaintexts(userId, ids).then(
    () => {
      for (const id of ids) forgotten.add(`${userId}:${id}`);
    },
    // The next page tells of them again.
    () => undefined,
  );
}

/** Of a cleared history nothing stays up to this message. */
function forgetTextsUntil(dialogId: number, messageId: number): void {
  const userId = currentUserId();
  if (userId === null) return;
  for (const forget of historyForgetters) forget(userId, dialogId, messageId);
  void purgeDialogMediaCache(userId, dialogId, messageId);
  clearDialogPlaintext(userId, dialogId, messageId).catch(() => undefined);
}

/**
 * Takes a deleted conversation off this device. Its screen learns from the server that it is gone. Who could read it
 * stays noted: the server could bring it back as another one.
 */
export async function forgetConversation(userId: number, dialogId: number): Promise<void> {
  const row = listedDialog(dialogId);
  const noted = row && noteReaders(userId, audienceOf(row, userId)).catch(() => undefined);
  useMessageStore.getState().clearDialog(dialogId);
  for (const forget of historyForgetters) forget(userId, dialogId);
  dialogGone(dialogId);
  await noted;
  await purgeDialogMediaCache(userId, dialogId);
  await clearDialogPlaintext(userId, dialogId);
  await forgetOpened(userId, dialogId);
}

/** A history that was cleared, here or on another device, goes from the screen as well. */
export function forgetCleared(dialogs: readonly DialogSummary[]): void {
  for (const { dialogId, clearedAt } of dialogs) {
    if (clearedAt) tellOfCleared(dialogId, clearedAt);
    const until = timeOf(clearedAt);
    const cleared = new Set<number>();
    for (const { id, createdAt } of dialogEntry(dialogId).items) {
      if (Date.parse(createdAt) > until) break;
      if (id > 0) cleared.add(id);
    }
    if (cleared.size === 0) continue;
    useMessageStore.getState().removeMessages(dialogId, cleared);
    forgetTextsUntil(dialogId, Math.max(...cleared));
  }
}
