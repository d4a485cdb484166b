import { useActiveBranchStore } from '@/conversation/categories/activeBranchStore';
import { getMessage } from '@/messaging/api/messages';
import { useMessageStore } from '@/messaging/store/messageStore';

const FLASH_MS = 1100;

/** Draws a loaded message whose row is not on the page, and brings it into view. */
type RowFinder = (messageId: number) => boolean;

let findFarRow: RowFinder | null = null;

/** The list on screen answers for the rows that it does not draw at the moment. */
export function setRowFinder(finder: RowFinder): () => void {
  findFarRow = finder;
  return () => {
    if (findFarRow === finder) findFarRow = null;
  };
}

function findRow(messageId: number): HTMLElement | null {
  return document.querySelector<HTMLElement>(`[data-mid="${messageId}"]`);
}

export function flashRow(row: HTMLElement): void {
  const surface = row.querySelector('[data-message-surface]') ?? row;
  surface.classList.remove('flash-highlight');
  // A layout in between starts the animation again.
  surface.getBoundingClientRect();
  surface.classList.add('flash-highlight');
  setTimeout(() => surface.classList.remove('flash-highlight'), FLASH_MS);
}

/** Answers whether the open conversation has the message loaded. */
function scrollToMessage(messageId: number): boolean {
  if (findFarRow?.(messageId)) return true;
  const row = findRow(messageId);
  if (row === null) return false;
  row.scrollIntoView({ block: 'center', behavior: 'smooth' });
  flashRow(row);
  return true;
}

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** Brings any message of the open conversation into view. False when it is gone or stands elsewhere. */
export async function jumpToMessage(messageId: number, dialogId: number): Promise<boolean> {
  // An effect may ask for it, while React cannot draw anything else yet.
  await null;
  if (scrollToMessage(messageId)) return true;
  try {
    const { mergeSearchPage, byDialog } = useMessageStore.getState();
    const { items = [], hasMore = false, nextBeforeId = null } = byDialog[dialogId] ?? {};
    if (!items.some(({ id }) => id === messageId)) {
      const message = await getMessage(messageId);
      if (message.dialogId !== dialogId) return false;
      mergeSearchPage(dialogId, { messages: [message], hasMore, nextBeforeId });
    }
    // The branch that is shown may not have it.
    const { active, setActive } = useActiveBranchStore.getState();
    if (active[dialogId]) setActive(dialogId);
    await nextFrame();
    await nextFrame();
    return scrollToMessage(messageId);
  } catch {
    return false;
  }
}
