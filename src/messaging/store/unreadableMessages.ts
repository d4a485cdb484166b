import type { ChatMessage } from '@/contract/messages';
import type { Epoch } from '@/crypto/identity/e2eeStore';
import { isMadeForEpoch } from './messageIdentity';
import { type MessagesByDialog, useMessageStore } from './messageStore';

/** Whether a cached message can still be opened, or needs no key of this account at all. */
function isReadableInEpoch(message: ChatMessage, userId: number, epoch: Epoch): boolean {
  // Group messages are opened with sender keys, which do not follow the account's identity.
  const needsIdentity =
    message.e2eeEncrypted && message.type !== 'call' && message.e2eeProtocol !== 'OGS1';
  return !needsIdentity || Boolean(message._tempId) || isMadeForEpoch(message, userId, epoch);
}

/** The conversations without the messages that nobody can open any more, or null when all stay. */
function withoutUnreadable(userId: number, epoch: Epoch): MessagesByDialog | null {
  let dropped = false;
  const kept = Object.entries(useMessageStore.getState().byDialog).map(([dialogId, entry]) => {
    const items = entry.items.filter((message) => isReadableInEpoch(message, userId, epoch));
    if (items.length === entry.items.length) return [dialogId, entry];
    dropped = true;
    return [dialogId, { ...entry, items }];
  });
  return dropped ? Object.fromEntries(kept) : null;
}

export function dropUnreadableMessages(userId: number, epoch: Epoch): boolean {
  const kept = withoutUnreadable(userId, epoch);
  if (kept !== null) useMessageStore.getState().hydrateCache(kept);
  return kept !== null;
}
