export const OPEN_MENTION = 'osmire:open-mention';

export type OpenMentionEvent = CustomEvent<{ handle: string }>;

declare global {
  interface WindowEventMap {
    [OPEN_MENTION]: OpenMentionEvent;
  }
}

const HANDLE = /^[A-Za-z0-9_]{2,32}$/;

/** Opens what an @handle stands for, from any screen; a text that is no handle does nothing. */
export function openMention(text: string): void {
  const handle = text.trim().replace(/^@/, '');
  if (!HANDLE.test(handle)) return;
  window.dispatchEvent(new CustomEvent(OPEN_MENTION, { detail: { handle } }));
}
