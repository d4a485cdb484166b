import { type DragEvent, useEffect, useRef, useState } from 'react';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { holdsFiles } from '@/page/fileDropGuard';

/** Browsers tell every 350 ms at least that something is held over the page. */
const STILL_THERE_MS = 500;

/**
 * Files dropped on a conversation wait for the field for writing. While `enabled` is false nothing is taken, and the
 * page refuses them.
 */
export function useFileDrop(enabled: boolean) {
  const [isOver, setOver] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  function isTaken(event: DragEvent<HTMLElement>): boolean {
    // Dialogs are told of here as well, though they lie elsewhere on the page.
    const isHere = event.currentTarget.contains(event.target as Node);
    if (!enabled || !isHere || !holdsFiles(event.nativeEvent)) return false;
    event.preventDefault();
    return true;
  }

  return {
    isOver: isOver && enabled,
    dropHandlers: {
      onDragOver(event: DragEvent<HTMLElement>) {
        if (!isTaken(event)) return;
        setOver(true);
        // No event tells reliably that a drag has ended somewhere else.
        clearTimeout(timer.current);
        timer.current = setTimeout(() => setOver(false), STILL_THERE_MS);
      },
      onDrop(event: DragEvent<HTMLElement>) {
        if (!isTaken(event)) return;
        setOver(false);
        const files = [...event.dataTransfer.files];
        if (files.length > 0) useChatUiStore.getState().setPendingMediaFiles(files);
      },
    },
  };
}
