import { listedDialog } from '@/api/listedDialog';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogDetail, DialogSummary, DialogType } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { safeStorage } from '@/lib/storage';
import { timeOf } from '@/lib/timeOf';
import { getDialog } from '@/messaging/api/dialogs';
import { isGroupProtocolMessage } from '@/messaging/decrypt/messageKeys';
import { audienceOf, canHold } from './audience';

const KEY = 'osmire.encrypted-since';

function readStart(): number {
  const known = Number(safeStorage.get(KEY));
  if (known > 0) return known;
  const now = Date.now();
  safeStorage.set(KEY, String(now));
  return now;
}

/** From here on this device believes no new message without encryption, except in channels. */
const encryptedSince = readStart();

/**
 * Whether a message without encryption can be genuine. Private conversations have such ones from long ago; today
 * nobody can send them, so that a new one is from the server itself, in somebody's name.
 */
export function mayBePlain(type: DialogType | undefined, createdAt: string): boolean {
  return type === 'channel' || timeOf(createdAt) < encryptedSince;
}

/** What the server has answered when it was asked for the conversation itself, and for all of them. */
const answersOn = (dialogId: number): (DialogDetail | DialogSummary)[] =>
  [queryClient.getQueryData(queryKeys.dialog(dialogId)), listedDialog(dialogId)].filter(
    (answer) => answer !== undefined,
  );

/** The conversation as screens show it; nothing while nobody has asked for it. */
const shownConversation = (dialogId: number) => answersOn(dialogId)[0];

/** Whether others may read along, and plain words are anybody's: not where one answer of the server says otherwise. */
export const isChannel = (dialogId: number) =>
  answersOn(dialogId).every(({ type }) => type === 'channel');

export const isKnownConversation = (dialogId: number) => shownConversation(dialogId) !== undefined;

/** With whom the account `me` writes in a direct conversation. */
export async function findPeerId(dialogId: number, me: number): Promise<number | undefined> {
  return audienceOf(shownConversation(dialogId) ?? (await getDialog(dialogId)), me).peerUserId;
}

/** Whether a message that says it was never encrypted may be believed. Calls are noted by the server. */
export function isGenuinePlain({ id, dialogId, type, createdAt }: ChatMessage): boolean {
  return id <= 0 || type === 'call' || isChannel(dialogId) || mayBePlain('direct', createdAt);
}

type Recorded = Pick<ChatMessage, 'id' | 'type' | 'e2eeEncrypted'>;

/**
 * Whether this is what the server itself has recorded in a group's room: nobody else can leave a voice message there
 * without encryption. Whose name it bears proves nothing.
 */
export const isRecordedIn = (dialogType: DialogType | undefined, message: Recorded): boolean =>
  message.type === 'voice' && !message.e2eeEncrypted && message.id > 0 && dialogType === 'group';

export function isRoomRecording(message: Recorded & Pick<ChatMessage, 'dialogId'>): boolean {
  // Most messages need no look at their conversation.
  return isRecordedIn('group', message) && shownConversation(message.dialogId)?.type === 'group';
}

/**
 * Whether a message may stand in the conversation that it is listed in. Encrypted direct messages don't say where they
 * belong: the server could show a private one to a whole group, or, since a direct conversation names no senders,
 * that of one contact as the words of another.
 */
export function isInItsPlace(message: ChatMessage, me: number): boolean {
  const { id, dialogId, senderId, e2eeEncrypted } = message;
  const dialog = shownConversation(dialogId);
  if (!e2eeEncrypted) return isGenuinePlain(message) || isRoomRecording(message);
  // Own words that are not sealed yet name no protocol. The server's messages have an id.
  if (dialog === undefined || id <= 0) return true;
  // Older envelopes, which name no protocol, are direct ones.
  const e2eeProtocol = isGroupProtocolMessage(message) ? 'OGS1' : 'OMR1';
  return canHold(audienceOf(dialog, me), { senderId, e2eeProtocol }, me);
}
