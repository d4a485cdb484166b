import { useState } from 'react';
import { text } from '@/i18n/text';
import { createDialogWithUserId, createDialogWithUsername } from '@/messaging/api/dialogs';
import { attempt } from '@/ui/overlays/attempt';

interface OpenDirectChat {
  /** Gives whether the conversation was opened; a failure has been reported by then. */
  open: (userId: number | null | undefined, username: string) => Promise<boolean>;
  openByUsername: (username: string) => Promise<boolean>;
  busy: boolean;
}

/** Opens the direct conversation with a person, which begins with that where there was none. */
export function useOpenDirectChat(onOpened: (dialogId: number) => void): OpenDirectChat {
  const [running, setRunning] = useState(0);

  async function open(userId: number | null | undefined, username: string): Promise<boolean> {
    setRunning((count) => count + 1);
    const isOpened = await attempt(text('Could not open the chat'), async () => {
      const { dialogId } = await (userId
        ? createDialogWithUserId(userId)
        : createDialogWithUsername(username));
      onOpened(dialogId);
    });
    setRunning((count) => count - 1);
    return isOpened;
  }
  return { open, openByUsername: (username) => open(null, username), busy: running > 0 };
}
