import { describeApiError } from '@/api/errors';
import { useActiveBranchStore } from '@/conversation/categories/activeBranchStore';
import { dialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { toast } from '@/ui/overlays/toast';
import { findMessage } from './findMessage';

const FLASH_MS = 1100;

/** The list of messages on the screen, which draws only some of its rows. */
interface ShownList {
  dialogId: number;
  /** Draws the row of a message and brings it into view. False when it has none. */
  show: (messageId: number) => boolean;
  /** Whether a loaded message may still get a row: it has to be opened first. */
  mayShow: (messageId: number) => boolean;
}

let shownList: ShownList | null = null;
let jumps = 0;

export function setShownList(list: ShownList): () => void {
  shownList = list;
  return () => {
    if (shownList === list) shownList = null;
  };
}

export function flashRow(row: HTMLElement): void {
  const surface = row.querySelector('[data-message-surface]') ?? row;
  surface.classList.remove('flash-highlight');
  // A layout in between starts the animation again.
  surface.getBoundingClientRect();
  surface.classList.add('flash-highlight');
  setTimeout(() => surface.classList.remove('flash-highlight'), FLASH_MS);
}

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** Fails where nobody could say whether there is such a message. */
async function loadMessage(messageId: number, dialogId: number): Promise<boolean> {
  const known = dialogEntry(dialogId).items.find(({ id }) => id === messageId);
  const message = known ?? (await findMessage(messageId, dialogId));
  if (message === null) return false;
  const stretch = { from: messageId, to: messageId };
  useMessageStore.getState().addStretch(dialogId, [message], stretch);
  return true;
}

interface Jump {
  /** Only within the folder that is open, if there is one. */
  staysInFolder?: boolean;
}

/**
 * Brings any message of the open conversation into view. False when it is gone or stands elsewhere; of a lost connection
 * people have heard already.
 */
export async function jumpToMessage(
  messageId: number,
  dialogId: number,
  { staysInFolder = false }: Jump = {},
): Promise<boolean> {
  jumps += 1;
  const jump = jumps;
  // Whoever has gone elsewhere meanwhile is neither fetched back nor told anything.
  const isWanted = () => jump === jumps && shownList?.dialogId === dialogId;
  // An effect may ask for it, while React cannot draw anything else yet.
  await null;
  if (shownList?.dialogId !== dialogId) return false;
  if (shownList.show(messageId)) return true;
  try {
    if (!(await loadMessage(messageId, dialogId))) return !isWanted();
  } catch (error) {
    if (isWanted()) toast.error('Could not load the message', describeApiError(error));
    return true;
  }
  if (!isWanted()) return true;
  // The branch that is shown may not have it.
  const { active, setActive } = useActiveBranchStore.getState();
  if (active[dialogId] && !staysInFolder) setActive(dialogId);
  for (;;) {
    await nextFrame();
    if (!isWanted()) return true;
    if (shownList.show(messageId)) return true;
    if (!shownList.mayShow(messageId)) return false;
  }
}
