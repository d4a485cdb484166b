import { sendPageEvent } from '@/lib/pageEvents';
import { typedUsername } from '@/lib/searchText';
import { currentUserId } from '@/session/authStore';

const HANDLE = /^[A-Za-z0-9_]{2,32}$/;

/** Pressed while the page still started, when nobody could follow it. */
let waiting: { handle: string; userId: number | null } | null = null;

/** Opens what an @handle stands for, from any screen; a text that is no handle does nothing. */
export function openMention(text: string): void {
  const handle = typedUsername(text);
  if (!HANDLE.test(handle)) return;
  waiting = { handle, userId: currentUserId() };
  sendPageEvent('osmire:open-mention', { handle });
}

/** For whoever follows the handles: what was pressed before. After this it waits no longer. */
export function takeWaitingMention(): string | null {
  const taken = waiting;
  waiting = null;
  return taken !== null && taken.userId === currentUserId() ? taken.handle : null;
}
