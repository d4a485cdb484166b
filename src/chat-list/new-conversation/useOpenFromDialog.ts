import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { dialogListChanged } from '@/messaging/api/dialogChanged';
import { useOpenDirectChat } from '@/messaging/dialogs/useOpenDirectChat';

/** For dialogs that lead to a conversation, and close with that. */
export function useOpenFromDialog(open: boolean, onClose: () => void) {
  const navigate = useNavigate();
  const isOpen = useRef(false);
  const [openingId, setOpeningId] = useState<number | null>(null);
  useEffect(() => {
    isOpen.current = open;
    return () => {
      isOpen.current = false;
    };
  }, [open]);

  /** Whoever has closed the dialog meanwhile is somewhere else by now, and stays there. */
  function leaveFor(path: string): void {
    if (!isOpen.current) return;
    onClose();
    navigate(path);
  }

  const direct = useOpenDirectChat((dialogId) => {
    void dialogListChanged();
    leaveFor(`/chat/${dialogId}`);
  });

  async function openPerson({ id, username }: { id: number; username: string }): Promise<void> {
    setOpeningId(id);
    await direct.open(id, username);
    setOpeningId(null);
  }

  return { leaveFor, openPerson, openingId };
}
