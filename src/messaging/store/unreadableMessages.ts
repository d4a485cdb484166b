import type { ChatMessage } from '@/contract/messages';
import type { Epoch } from '@/crypto/identity/epoch';
import { normalizePublicKeyText } from '@/crypto/publicIdentity';
import { ownPartyKey } from './messageIdentity';
import { type MessagesByDialog, useMessageStore } from './messageStore';

function ownMlKemKey(message: ChatMessage, userId: number): string | null {
  return message.senderId === userId
    ? message.e2eeSenderPqPublicKeyAtSend
    : message.e2eePeerPqPublicKeyAtSend;
}

/** Whether a cached message can still be opened, or needs no key of this account at all. */
function isReadableInEpoch(message: ChatMessage, userId: number, epoch: Epoch): boolean {
  // Group messages are opened with sender keys, which do not follow the account's identity.
  const needsIdentity =
    message.e2eeEncrypted && message.type !== 'call' && message.e2eeProtocol !== 'OGS1';
  if (!needsIdentity || message._tempId) return true;
  const key = ownPartyKey(message, userId);
  if (!key || normalizePublicKeyText(key) !== epoch.p256) return false;
  if (!message.e2eePqEnvelope) return true;
  const pqKey = ownMlKemKey(message, userId);
  return Boolean(pqKey) && normalizePublicKeyText(pqKey ?? '') === epoch.mlKem;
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
