import { settledWithin } from '@/lib/settledWithin';
import { loadLeavingTexts } from '@/messaging/drafts/draftRecords';
import { isEdit, useUnsavedTexts } from '@/messaging/drafts/unsavedTexts';
import { queuedItems, reloadOutbox } from '@/messaging/outbox/outboxQueue';
import {
  filesAreTakenUp,
  uploadControllers,
  uploadRetryRequests,
} from '@/messaging/uploads/uploadRegistry';

/** A storage that another page blocks must not keep anybody from signing out. */
const PATIENCE = 2000;

/** Texts that wait for keys, of other tabs too. */
async function areTextsLeaving(userId: number): Promise<boolean> {
  const texts = await loadLeavingTexts(userId);
  return texts.some(({ operationId }) => !isEdit(operationId));
}

/** Whether something that somebody has sent here is still on this device alone. */
export async function hasUnsentMessages(userId: number): Promise<boolean> {
  // Without a connection, this page may not have read yet what an earlier one has left.
  let isTextStored = false;
  const reading = areTextsLeaving(userId).then((isStored) => {
    isTextStored = isStored;
  });
  await settledWithin(PATIENCE, reloadOutbox(userId), filesAreTakenUp(), reading);
  return (
    !Object.keys(useUnsavedTexts.getState()).every(isEdit) ||
    isTextStored ||
    queuedItems(userId).length + uploadControllers.size + uploadRetryRequests.size > 0
  );
}
