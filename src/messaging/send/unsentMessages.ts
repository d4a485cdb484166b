import { isTextWaiting } from '@/messaging/drafts/unsentText';
import { queuedItems } from '@/messaging/outbox/outboxQueue';
import { uploadControllers, uploadRetryRequests } from '@/messaging/uploads/uploadRegistry';

/** Whether something that somebody has sent here is still on this device alone. */
export const hasUnsentMessages = (userId: number): boolean =>
  isTextWaiting() ||
  queuedItems(userId).length + uploadControllers.size + uploadRetryRequests.size > 0;
