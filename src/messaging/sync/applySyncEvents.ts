import { hashKey } from '@tanstack/react-query';
import { isApiError } from '@/api/errors';
import { inTime } from '@/api/inTime';
import { listedDialog } from '@/api/listedDialog';
import { queryKeys } from '@/api/queryKeys';
import type { JournalEvent } from '@/contract/journal';
import type { ChatMessage } from '@/contract/messages';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { prepareKeys } from '@/crypto/identity/prepareKeys';
import { getE2eeStatus } from '@/crypto/keyServer';
import { isPositiveId } from '@/lib/ids';
import { sendPageEvent } from '@/lib/pageEvents';
import { refreshDialog, refreshDialogList } from '@/messaging/api/dialogChanged';
import { getMessage, getMessages } from '@/messaging/api/messages';
import { refreshOwnProfile, refreshPerson } from '@/messaging/api/personChanged';
import { whenLineIsFree } from '@/messaging/api/readFirst';
import { refreshQueries } from '@/messaging/api/refreshQueries';
import { showReadInDialogList } from '@/messaging/dialogs/dialogNews';
import { confirmRead } from '@/messaging/dialogs/reportRead';
import { noteMissedMessage } from '@/messaging/notifications/missedMessages';
import { noticeOwnMessage } from '@/messaging/send/overtakenKeys';
import { dialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { getPreferences } from '@/preferences/preferencesApi';
import { receiveSettings } from '@/preferences/sync/keepInStep';
import { whenAccountLeaves } from '@/session/accounts';
import { useAuthStore } from '@/session/authStore';
import { fetchCurrentUser } from '@/session/fetchCurrentUser';
import { currentSession, requireSession } from '@/session/session';
import { applyByHandlers } from './journalHandlers';
import { takeEdits } from './takeEdits';
import { hasJustArrived, takeMessage } from './takeMessage';

/** Messages by id as they are after all events at hand; null for those that need no more work. */
type ReadMessages = Map<number, ChatMessage | null>;

const messageEntities = new Set(['message', 'message_reaction', 'message_receipt']);

/** The message that an event is about; null for every other kind of event. */
function changedMessageId({ entityType, entityId, payload }: JournalEvent): number | null {
  if (!messageEntities.has(entityType)) return null;
  const id = entityType === 'message' ? entityId : payload?.messageId;
  return isPositiveId(id) ? id : null;
}

/**
 * Somebody who was away for a day comes back to thousands of events: what has changed in one conversation is
 * read with one request, and one after the other: four at once left a slow line nothing for whoever opens a conversation.
 */
async function readTogether(
  userId: number,
  events: readonly JournalEvent[],
): Promise<ReadMessages> {
  const idsByDialog = new Map<number, Set<number>>();
  for (const event of events) {
    const id = changedMessageId(event);
    const dialogId = event.payload?.dialogId;
    if (id === null || !isPositiveId(dialogId)) continue;
    idsByDialog.set(dialogId, (idsByDialog.get(dialogId) ?? new Set()).add(id));
  }
  const messages = new Map<number, ChatMessage>();
  for (const [dialogId, ids] of idsByDialog) {
    if (ids.size === 1) continue;
    await whenLineIsFree();
    const query = { limit: ids.size, beforeId: Math.max(...ids) + 1 };
    // What is missing here is asked for by itself, and says then what is wrong with it.
    const page = await getMessages(dialogId, query, inTime()).catch(() => null);
    for (const message of page?.messages ?? []) messages.set(message.id, message);
  }
  await takeEdits(userId, [...messages.values()]);
  return messages;
}

async function applyMessageChange(
  userId: number,
  messageId: number,
  messages: ReadMessages,
): Promise<ChatMessage | null> {
  const known = messages.get(messageId);
  if (known === null) return null;
  const message = known ?? (await getMessage(messageId, inTime()));
  requireSession(userId);
  if (known === undefined) await takeEdits(userId, [message]);
  await noticeOwnMessage(userId, message);
  requireSession(userId);
  takeMessage(message);
  refreshQueries(queryKeys.dialogMedia(message.dialogId));
  messages.set(messageId, null);
  return message;
}

/** Another device may have replaced the keys: what is written with the old ones cannot be read there. */
async function noticeReplacedKeys(userId: number): Promise<void> {
  const { keyVersion } = await getE2eeStatus();
  const own = useE2eeStore.getState();
  if (own.status !== 'unlocked' || own.keyVersion >= keyVersion) return;
  // It names them for Saved Messages.
  refreshDialogList();
  // Not awaited: the journal goes on meanwhile.
  prepareKeys(userId).catch(() => undefined);
}

/** Name, picture and role in the staff. How the account is encrypted only changes with its keys. */
async function takeOwnProfile(userId: number): Promise<void> {
  const { encryptionMode: _, ...profile } = await fetchCurrentUser(inTime());
  const { user } = requireSession(userId);
  const changed = { ...user, ...profile };
  // Another tab may be signing somebody else in.
  const isNews = profile.id === userId && hashKey([changed]) !== hashKey([user]);
  if (!isNews) return;
  useAuthStore.getState().setUser(changed);
  refreshPerson(userId);
}

async function applyUserChange(userId: number, entityId: string | number): Promise<void> {
  if (Number(entityId) === userId) {
    sendPageEvent('osmire:own-account-changed');
    const [preferences] = await Promise.all([
      getPreferences(inTime()),
      takeOwnProfile(userId),
      noticeReplacedKeys(userId),
    ]);
    requireSession(userId);
    receiveSettings(preferences);
    // Each start sends settings, and the list shows nothing of the own account.
    refreshOwnProfile();
    return;
  }
  refreshPerson(Number(entityId));
}

/** Journal entries that were taken over as they came, by their numbers. */
const shownAtOnce = new Set<number>();
whenAccountLeaves(() => shownAtOnce.clear());

/**
 * What was read elsewhere counts up to the moment at which the server tells of it. Behind other entries, it would also
 * cover what has been written since.
 */
export function showReadAtOnce(userId: number, event: JournalEvent): void {
  const { eventType, payload, sequence } = event;
  if (eventType !== 'dialog.read' || !isPositiveId(payload?.dialogId)) return;
  const { dialogId } = payload;
  // A page that has only begun reads its list from the device first.
  if (listedDialog(dialogId) === undefined) return;
  shownAtOnce.add(sequence);
  // Whoever opens the conversation next finds no line above what they have read.
  const fromOthers = dialogEntry(dialogId).items.filter(({ senderId }) => senderId !== userId);
  useMessageStore.getState().markRead(dialogId, new Set(fromOthers.map(({ id }) => id)));
  showReadElsewhere(dialogId);
}

function showReadElsewhere(dialogId: number): void {
  confirmRead(dialogId);
  showReadInDialogList(dialogId);
}

async function applySyncEvent(
  userId: number,
  event: JournalEvent,
  messages: ReadMessages,
  readPeople: Set<string | number>,
): Promise<void> {
  if (await applyByHandlers(userId, event)) return;
  const { entityType, entityId, payload } = event;
  const messageId = changedMessageId(event);
  const isNew = event.eventType === 'message.created' && messageId !== null;
  if (isNew && (await hasJustArrived(messageId))) {
    refreshQueries(queryKeys.dialogMedia(payload?.dialogId ?? 0));
  } else if (messageId !== null) {
    const message = await applyMessageChange(userId, messageId, messages);
    if (isNew && message !== null) noteMissedMessage(message);
  } else if (event.eventType === 'dialog.read' && isPositiveId(payload?.dialogId)) {
    if (!shownAtOnce.delete(event.sequence)) showReadElsewhere(payload.dialogId);
  } else if (event.eventType === 'folder.updated') {
    refreshQueries(queryKeys.folders);
  } else if (isPositiveId(payload?.dialogId)) {
    const { dialogId } = payload;
    refreshDialog(dialogId);
    refreshQueries(queryKeys.wallpaper(dialogId), queryKeys.dialogSecurity(dialogId));
  } else if (entityType === 'user') {
    // Each saved setting is an event, and the first reading tells what all of them have come to.
    if (!readPeople.has(entityId)) await applyUserChange(userId, entityId);
    readPeople.add(entityId);
  } else {
    refreshQueries([]);
  }
}

/** A message that was taken from this account must not hold up everything after it. */
function isGone(error: unknown): boolean {
  return isApiError(error) && [403, 404, 410].includes(error.status);
}

const MOST_FAILURES = 3;
/** How often an event has failed, by account and number. */
const failures = new Map<string, number>();

/**
 * Whether an event fails whatever is done, such as that of a message which the server cannot read itself. Everything
 * behind it would stand still, and nothing encrypted leaves before this page has caught up.
 */
function isHopeless(userId: number, { sequence }: JournalEvent, error: unknown): boolean {
  const isBusy = isApiError(error) && error.isRetryable && error.status !== 500;
  if (isBusy) return false;
  const name = `${userId}:${sequence}`;
  const times = (failures.get(name) ?? 0) + 1;
  failures.set(name, times);
  return times >= MOST_FAILURES;
}

export async function applySyncEvents(
  events: readonly JournalEvent[],
  onApplied: (event: JournalEvent) => void,
): Promise<void> {
  const userId = currentSession()?.userId;
  if (userId === undefined) return;
  const messages = await readTogether(userId, events);
  const readPeople = new Set<string | number>();
  for (const event of events) {
    try {
      await applySyncEvent(userId, event, messages, readPeople);
    } catch (error) {
      requireSession(userId);
      if (!isGone(error) && !isHopeless(userId, event, error)) throw error;
      refreshDialogList();
    }
    requireSession(userId);
    onApplied(event);
  }
}
