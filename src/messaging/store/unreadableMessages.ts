import type { ChatMessage } from '@/contract/messages';
import type { Epoch } from '@/crypto/identity/e2eeStore';
import { isMadeForEpoch } from './messageIdentity';
import { type DialogMessages, emptyDialogEntry, useMessageStore } from './messageStore';

/** Whether a cached message can still be opened, or needs no key of this account at all. */
function isReadableInEpoch(message: ChatMessage, userId: number, epoch: Epoch): boolean {
  // Group messages are opened with sender keys, which do not follow the account's identity.
  const needsIdentity =
    message.e2eeEncrypted && message.type !== 'call' && message.e2eeProtocol !== 'OGS1';
  return !needsIdentity || Boolean(message._tempId) || isMadeForEpoch(message, userId, epoch);
}

function withoutUnreadable(entry: DialogMessages, userId: number, epoch: Epoch): DialogMessages {
  const items = entry.items.filter((message) => isReadableInEpoch(message, userId, epoch));
  if (items.length === entry.items.length) return entry;
  // The server still has the others, and their rows say that nobody can read them.
  const isLoaded = items.some(({ id }) => id > 0);
  return isLoaded ? { ...entry, items, syncedAt: 0 } : { ...emptyDialogEntry, items };
}

/** Takes away what nobody can open any more. Those conversations want to be read from the server again. */
export function dropUnreadableMessages(userId: number, epoch: Epoch): void {
  const { byDialog, hydrateCache } = useMessageStore.getState();
  const kept = Object.entries(byDialog).map(([dialogId, entry]) => [
    dialogId,
    withoutUnreadable(entry, userId, epoch),
  ]);
  hydrateCache(Object.fromEntries(kept));
}
