import { useCallback, useRef, useState } from 'react';
import { describeApiError } from '@/api/errors';
import { toast } from '@/ui/toast';
import { createDialogWithUserId, createDialogWithUsername } from '../chatApi';

export interface OpenDirectChat {
  /** Gives whether the conversation was opened; a failure has been reported by then. */
  open: (userId: number | null | undefined, username: string) => Promise<boolean>;
  openByUsername: (username: string) => Promise<boolean>;
  busy: boolean;
}

/** Opens the direct conversation with a person, which begins with that where there was none. */
export function useOpenDirectChat(onOpened: (dialogId: number) => void): OpenDirectChat {
  const [running, setRunning] = useState(0);
  const opened = useRef(onOpened);
  opened.current = onOpened;

  const open = useCallback<OpenDirectChat['open']>(async (userId, username) => {
    setRunning((count) => count + 1);
    try {
      const { dialogId } = await (userId
        ? createDialogWithUserId(userId)
        : createDialogWithUsername(username));
      opened.current(dialogId);
      return true;
    } catch (error) {
      toast.error('Could not open the chat', describeApiError(error));
      return false;
    } finally {
      setRunning((count) => count - 1);
    }
  }, []);

  const openByUsername = useCallback((username: string) => open(null, username), [open]);
  return { open, openByUsername, busy: running > 0 };
}
