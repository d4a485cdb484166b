import { listedDialog } from '@/api/listedDialog';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogDetail, DialogSummary, DialogType } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { getDialog } from '@/messaging/api/dialogs';
import { isGroupProtocolMessage } from '@/messaging/decrypt/messageKeys';
import { mayBePlain } from './downgrade';

type Conversation = DialogDetail | DialogSummary;

/** The conversation as screens show it; nothing while nobody has asked for it. */
function shownConversation(dialogId: number): Conversation | undefined {
  return queryClient.getQueryData(queryKeys.dialog(dialogId)) ?? listedDialog(dialogId);
}

export const isKnownConversation = (dialogId: number) => shownConversation(dialogId) !== undefined;

const peerIdIn = ({ savedMessages, participant }: Conversation, me: number) =>
  savedMessages ? me : participant?.id;

/** With whom the account `me` writes in a direct conversation. */
export async function findPeerId(dialogId: number, me: number): Promise<number | undefined> {
  return peerIdIn(shownConversation(dialogId) ?? (await getDialog(dialogId)), me);
}

/** Whether a message that says it was never encrypted may be believed. Calls are noted by the server. */
export function isGenuinePlain({ id, dialogId, type, createdAt }: ChatMessage): boolean {
  const dialog = shownConversation(dialogId);
  return id <= 0 || type === 'call' || !dialog || mayBePlain(dialog.type, createdAt);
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
  const isDirect = (dialog.type ?? 'direct') === 'direct';
  if (isGroupProtocolMessage(message)) return !isDirect;
  return isDirect && (senderId === me || senderId === (peerIdIn(dialog, me) ?? senderId));
}
