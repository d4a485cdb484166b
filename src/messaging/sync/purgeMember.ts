/*
 * Carries out a purge from the journal on this device: messages and texts go first, then the
 * group's membership is adjusted, and last the page is told to read again. `removeDialog` decides
 * whether the whole conversation is forgotten or just one member's part.
 */
import type { JournalPayload } from '@/contract/journal';
import { handleGroupMembershipEvent } from '@/crypto/group/membershipEvents';
import { deleteAppSecret } from '@/crypto/vault/appSecrets';
import { deletePlaintexts } from '@/crypto/vault/plaintextStore';
import { isPositiveId } from '@/lib/ids';
import { sendPageEvent } from '@/lib/pageEvents';
import { refreshDialog } from '@/messaging/api/dialogChanged';
import { refreshPerson } from '@/messaging/api/personChanged';
import { forgetConversation } from '@/messaging/store/forgetMessages';
import { purgeDialogMediaCache } from '@/messaging/store/mediaCache';
import { useMessageStore } from '@/messaging/store/messageStore';

const MEMORY_GRAPH = 'advisor-memory-graph-v1';

/** Takes the loaded messages of a member away, and gives their ids. */
function removeMessagesOf(dialogId: number, senderId: number): number[] {
  const { byDialog, removeBySender } = useMessageStore.getState();
  const items = byDialog[dialogId]?.items ?? [];
  // The ids must be gathered before the removal, since the texts are deleted by them afterwards.
  // Ids that are not positive are left out.
  const ids = items.filter((message) => message.senderId === senderId).map(({ id }) => id);
  removeBySender(dialogId, senderId);
  return ids.filter(isPositiveId);
}

/** The server has deleted everything that a member wrote in a conversation: so does this device. */
export async function purgeMember(
  userId: number,
  { dialogId, purgedUserId, removeDialog }: JournalPayload,
): Promise<void> {
  if (!isPositiveId(dialogId) || !isPositiveId(purgedUserId)) return;
  let deletedTexts: Promise<void>;
  if (removeDialog === true) {
    deletedTexts = forgetConversation(userId, dialogId);
  } else {
    deletedTexts = deletePlaintexts(userId, removeMessagesOf(dialogId, purgedUserId));
  }
  // If one of these fails, the promise rejects and nothing below runs, neither the membership
  // change nor the refreshes.
  await Promise.all([
    deletedTexts,
    purgeDialogMediaCache(userId, dialogId),
    deleteAppSecret(userId, MEMORY_GRAPH),
  ]);
  // A conversation that is removed as a whole needs no membership change and no refresh of its
  // own.
  if (removeDialog !== true) {
    await handleGroupMembershipEvent(userId, {
      dialogId,
      action: 'removed',
      affectedUserId: purgedUserId,
    });
  }
  sendPageEvent('osmire:memory-graph-invalidated');
  if (removeDialog !== true) refreshDialog(dialogId);
  refreshPerson(purgedUserId);
}
