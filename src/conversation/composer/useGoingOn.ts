import { type RefObject, useCallback } from 'react';
import { dialogEntry } from '@/messaging/store/messageStore';
import { currentUserId } from '@/session/authStore';

/** The operation of the newest own message that was sent, or is about to be. */
const lastSent = (dialogId: number) =>
  dialogEntry(dialogId).items.findLast(
    ({ senderId, _status }) =>
      senderId === currentUserId() && (_status === 'sending' || _status === 'sent'),
  )?.operationId;

/**
 * Whoever has sent something from a dialog goes on writing. On the button that has opened it, their words would be lost,
 * and the first space would open it again.
 */
export function useGoingOn(dialogId: number, field: RefObject<HTMLElement | null>) {
  return useCallback(() => {
    const before = lastSent(dialogId);
    return () => {
      const isSent = lastSent(dialogId) !== before;
      // On a touch screen this would open the keyboard.
      return isSent && matchMedia('(pointer: fine)').matches ? field.current : null;
    };
  }, [dialogId, field]);
}
