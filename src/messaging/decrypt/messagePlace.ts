import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { ChatMessage, DialogDetail, DialogSummary } from '@/messaging/records';
import { isGroupProtocolMessage } from './messageKeys';

/** The conversation as screens show it; nothing while nobody has asked for it. */
function shownConversation(dialogId: number): DialogDetail | DialogSummary | undefined {
  return (
    queryClient.getQueryData<DialogDetail>(queryKeys.dialog(dialogId)) ??
    queryClient
      .getQueryData<DialogSummary[]>(queryKeys.dialogs)
      ?.find((dialog) => dialog.dialogId === dialogId)
  );
}

/** Whom the account `me` writes with in a direct conversation. */
export function shownPeerId(dialogId: number, me: number): number | undefined {
  const dialog = shownConversation(dialogId);
  return dialog?.savedMessages ? me : dialog?.participant?.id;
}

/**
 * Whether an encrypted message may stand in the conversation that it is listed in. Direct messages don't say
 * where they belong: the server could show a private one to a whole group, or, since a direct conversation names
 * no senders, that of one contact as the words of another.
 */
export function isInItsPlace(message: ChatMessage, me: number): boolean {
  const { dialogId, senderId, e2eeEncrypted } = message;
  const dialog = shownConversation(dialogId);
  if (!e2eeEncrypted || dialog === undefined) return true;
  const isDirect = (dialog.type ?? 'direct') === 'direct';
  if (isGroupProtocolMessage(message)) return !isDirect;
  return isDirect && (senderId === me || senderId === (shownPeerId(dialogId, me) ?? senderId));
}
