import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { knownResult } from '@/messaging/decrypt/messageText';
import { isDeletedForMe } from '@/messaging/store/asShown';
import { useMessageStore } from '@/messaging/store/messageStore';
import { whenAccountLeaves } from '@/session/accounts';
import { currentUserId } from '@/session/authStore';
import { type KnownMessages, withKnownMessages } from './dialogList';
import { useLatestMessages } from './latestMessages';

/** By id: messages that were opened and show nothing. Their texts are not kept in memory. */
const events = new Set<number>();

export const noteEvent = ({ id }: Pick<ChatMessage, 'id'>) => events.add(id);

whenAccountLeaves(() => events.clear());

/** What this device can say without decrypting anything. */
export function knownMessagesOf(dialogId: number): KnownMessages {
  const me = currentUserId() ?? 0;
  const isEvent = (message: ChatMessage) =>
    events.has(message.id) ||
    isDeletedForMe(message) ||
    (message.e2eeEncrypted &&
      message.type === 'text' &&
      knownResult(message, me)?.state === 'control');
  const latest = useLatestMessages.getState().byDialog[dialogId];
  const items = useMessageStore.getState().byDialog[dialogId]?.items ?? (latest ? [latest] : []);
  return { items, isEvent };
}

/** The list as the server has it, without the reactions that it takes for messages. */
export function withKnownLastMessages(dialogs: readonly DialogSummary[]): DialogSummary[] {
  const before = new Map(
    queryClient.getQueryData(queryKeys.dialogs)?.map((dialog) => [dialog.dialogId, dialog]),
  );
  return dialogs.map((dialog) =>
    withKnownMessages(dialog, before.get(dialog.dialogId), knownMessagesOf(dialog.dialogId)),
  );
}
