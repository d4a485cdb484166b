import { type RefObject, useLayoutEffect } from 'react';

const changing = 'button[data-changes]';

/**
 * Disables the buttons that change the board while a change is on its way. Told to each card, that would draw all of
 * them again, twice a change.
 */
export function useBusyButtons(area: RefObject<HTMLElement | null>, isBusy: boolean): void {
  useLayoutEffect(() => {
    const lists = area.current;
    if (!isBusy || lists === null) return;
    const focused = document.activeElement;
    return () => {
      for (const button of lists.querySelectorAll<HTMLButtonElement>(changing)) {
        button.disabled = false;
      }
      // A disabled button loses the focus.
      const isLost = document.activeElement === document.body;
      if (isLost && focused instanceof HTMLElement && lists.contains(focused)) {
        focused.focus({ preventScroll: true });
      }
    };
  }, [area, isBusy]);

  // After each rendering, because a moved card has new buttons.
  useLayoutEffect(() => {
    if (!isBusy) return;
    const buttons = area.current?.querySelectorAll<HTMLButtonElement>(`${changing}:enabled`);
    for (const button of buttons ?? []) button.disabled = true;
  });
}
