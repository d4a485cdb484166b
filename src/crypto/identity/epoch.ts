import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { ChatMessage } from '@/contract/messages';
import { normalizePublicKeyText, type PublicIdentity } from '@/crypto/publicIdentity';
import { base64Decode } from '@/lib/bytes';
import { ownPartyKey } from '@/messaging/store/messageIdentity';
import { type MessagesByDialog, useMessageStore } from '@/messaging/store/messageStore';
import { isSignedIn } from '@/session/session';
import {
  deleteCacheFamilies,
  readCacheEntry,
  saveCacheEntry,
  saveMessageCache,
  validCacheValue,
} from '@/storage/persistedCaches';

const ENTRY = 'e2ee-epoch';

/** Under which keys the caches of this device were filled. */
type Epoch = Pick<PublicIdentity, 'p256' | 'mlKem'>;

/** Devices keep the byte values. Another text for the same keys would empty their caches. */
const epochText = ({ p256, mlKem }: Epoch) =>
  `p:${base64Decode(p256).join()}|q:${base64Decode(mlKem).join()}`;

/** Under which keys the memory of this page was filled; another tab may have saved newer ones already. */
let appliedHere: string | null = null;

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

/**
 * Drops what the account's current keys cannot open. Runs before the keys come into use, so that no
 * screen tries to read a message that was made for the keys before them.
 */
export async function applyEncryptionEpoch(
  userId: number,
  publicKeyB64: string,
  pqPublicKeyB64: string,
): Promise<void> {
  const epoch: Epoch = {
    p256: normalizePublicKeyText(publicKeyB64),
    mlKem: normalizePublicKeyText(pqPublicKeyB64),
  };
  const value = epochText(epoch);
  const saved = await readCacheEntry(ENTRY);
  if (!isSignedIn(userId)) return;
  const changed =
    validCacheValue(saved, userId) !== value || (appliedHere !== null && appliedHere !== value);
  appliedHere = value;
  // Saved again at every start: on a device in daily use the same keys never count as new ones.
  const saveEpoch = saveCacheEntry(ENTRY, () => value);
  const filtered = withoutUnreadable(userId, epoch);
  if (filtered !== null) useMessageStore.getState().hydrateCache(filtered);
  if (changed || filtered !== null) {
    // The list shows each conversation's last message.
    void queryClient.resetQueries({ queryKey: queryKeys.dialogs });
  }
  if (changed) window.dispatchEvent(new Event('osmire:e2ee-epoch-changed'));
  await Promise.all([
    saveEpoch,
    filtered !== null && saveMessageCache(),
    changed && deleteCacheFamilies(/^osmire-media-/),
  ]);
}
