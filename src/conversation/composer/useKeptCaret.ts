import { type RefObject, useEffect } from 'react';
import { isTextEntryElement } from '@/page/viewport';

/** A blank presses the button that has the focus. */
const isTyping = ({ key, ctrlKey, altKey, metaKey }: KeyboardEvent) =>
  key.length === 1 &&
  !(ctrlKey || altKey || metaKey) &&
  (key !== ' ' || document.activeElement === document.body);

/**
 * Somebody writes, presses a reaction or an empty spot with the mouse, and goes on writing: the letters belong into
 * the field. Nobody who moves by keyboard is taken there.
 */
export function useKeptCaret(field: RefObject<HTMLTextAreaElement | null>): void {
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    let isKept = false;
    const onPointerDown = ({ pointerType, target }: PointerEvent) => {
      const isOnField = target === field.current;
      const wasWriting = isKept || document.activeElement === field.current;
      isKept = !isOnField && pointerType === 'mouse' && wasWriting;
    };
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Tab' || isTextEntryElement(document.activeElement)) isKept = false;
      if (!isKept || !isTyping(event) || document.querySelector('[role="dialog"], [role="menu"]')) {
        return;
      }
      field.current?.focus({ preventScroll: true });
      isKept = false;
    };
    document.addEventListener('pointerdown', onPointerDown, { capture: true, signal });
    document.addEventListener('keydown', onKeyDown, { capture: true, signal });
    return () => listening.abort();
  }, [field]);
}
