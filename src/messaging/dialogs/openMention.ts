import { sendPageEvent } from '@/lib/pageEvents';
import { typedUsername } from '@/lib/searchText';

const HANDLE = /^[A-Za-z0-9_]{2,32}$/;

/** Opens what an @handle stands for, from any screen; a text that is no handle does nothing. */
export function openMention(text: string): void {
  const handle = typedUsername(text);
  if (HANDLE.test(handle)) sendPageEvent('osmire:open-mention', { handle });
}
