import { type RefObject, useLayoutEffect } from 'react';

/**
 * Shows a new step from its heading. The browser scrolls to the field that gets the focus: with large letters, past
 * the words that say what it is for. A dialog would stay where somebody has found the button that led on.
 */
export function useBeginAtTop(content: RefObject<HTMLElement | null>, step?: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another step begins anew
  useLayoutEffect(() => {
    content.current?.closest('.dialog-body, .app-viewport')?.scrollTo({ top: 0 });
  }, [content, step]);
}
