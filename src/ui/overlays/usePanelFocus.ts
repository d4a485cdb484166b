import { type RefObject, useEffect } from 'react';

/**
 * For what opens beside a screen without covering it: whoever works by keyboard goes on inside it, at its search if it
 * has one, and back to where they were. Begins anew when `shown` becomes another one; null is none.
 */
export function usePanelFocus(panel: RefObject<HTMLElement | null>, shown: string | null): void {
  useEffect(() => {
    const opener = document.activeElement;
    const element = panel.current;
    if (shown === null || element === null) return;
    if (!opener?.matches(':focus-visible') || element.contains(opener)) return;
    const screen = element.parentElement;
    const search = element.querySelector<HTMLElement>('[enterkeyhint="search"]');
    (search ?? element).focus({ preventScroll: true });
    return () => {
      const { activeElement, body } = document;
      if (activeElement !== body && !element.contains(activeElement)) return;
      // What opened it may have been deleted there.
      const next = opener.isConnected ? opener : screen?.querySelector('button');
      if (next instanceof HTMLElement) next.focus();
    };
  }, [panel, shown]);
}
