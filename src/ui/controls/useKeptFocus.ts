import { useLayoutEffect, useRef } from 'react';

/** A button that is disabled for the time of a change loses the focus; the keyboard goes on from there afterwards. */
export function useKeptFocus(isBusy: boolean): void {
  const pressed = useRef<HTMLElement | null>(null);
  useLayoutEffect(() => {
    if (isBusy) {
      const { activeElement } = document;
      // Whoever presses by touch would get the screen's keyboard.
      const isByKey =
        activeElement instanceof HTMLElement && activeElement.matches(':focus-visible');
      pressed.current = isByKey ? activeElement : null;
      return;
    }
    const button = pressed.current;
    pressed.current = null;
    if (button === null || document.activeElement !== document.body) return;
    // Once its words are sent, a button stays disabled; their field does not.
    const places = [button, button.closest('form')?.querySelector<HTMLElement>('input, textarea')];
    places.find((place) => place?.matches(':enabled'))?.focus({ preventScroll: true });
  }, [isBusy]);
}
