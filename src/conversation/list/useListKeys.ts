import { type FocusEvent, type KeyboardEvent, useRef } from 'react';

const ROW = '[data-message-row]';
const controls = 'button, a[href], input, [role="button"]';

const isField = (target: EventTarget) =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;

/**
 * The list is one stop for the Tab key. Up and down go from message to message, left and right through what can be
 * pressed in one.
 */
export function useListKeys(onUp: () => void, goToEnd: () => void) {
  /** Where the focus was last, so that it comes back there. */
  const current = useRef<HTMLElement | null>(null);
  const end = useRef<HTMLSpanElement>(null);
  const isLeaving = useRef(false);

  function rowsOf(list: HTMLElement) {
    return [...list.querySelectorAll<HTMLElement>(ROW)];
  }

  function focusRow(list: HTMLElement, row: HTMLElement | null | undefined) {
    if (!row) return;
    current.current = row;
    row.focus({ preventScroll: true });
    // Below the last row there is some room, without which the list would not follow what comes.
    if (row === rowsOf(list).at(-1)) goToEnd();
    else row.scrollIntoView({ block: 'nearest' });
  }

  function onFocus({ target, currentTarget: list, relatedTarget }: FocusEvent<HTMLElement>) {
    // Dialogs that a row has opened are its children to React, not to the page.
    if (!list.contains(target)) return;
    const row = target.closest<HTMLElement>(ROW);
    const cameFromInside = relatedTarget instanceof Node && list.contains(relatedTarget);
    // A dialog that has closed gives it back to the button that opened it.
    const isGivenBack = relatedTarget === null && row !== null;
    if (cameFromInside || isGivenBack || isLeaving.current || !target.matches(':focus-visible')) {
      if (row) current.current = row;
      return;
    }
    focusRow(list, current.current?.isConnected ? current.current : rowsOf(list).at(-1));
  }

  /** The browser goes on from where the focus is: at an edge of the list, past all that is in it. */
  function leave(list: HTMLElement, backwards: boolean) {
    isLeaving.current = true;
    (backwards ? list : end.current)?.focus({ preventScroll: true });
    setTimeout(() => {
      isLeaving.current = false;
    });
  }

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const { key, target, currentTarget: list } = event;
    if (!(target instanceof HTMLElement) || !list.contains(target) || isField(target)) return;
    if (event.ctrlKey || event.altKey || event.metaKey) return;
    if (key === 'Tab') {
      leave(list, event.shiftKey);
      return;
    }
    if (key === 'ArrowUp' || key === 'PageUp' || key === 'Home') onUp();
    const row = target.closest<HTMLElement>(ROW);
    if (row === null) return;
    const rows = rowsOf(list);
    const inside = [row, ...row.querySelectorAll<HTMLElement>(controls)].filter((element) =>
      element.checkVisibility(),
    );
    const isRtl = getComputedStyle(list).direction === 'rtl';
    const along = (by: number) => inside[inside.indexOf(target) + by];
    const here = rows.indexOf(row);
    const topOf = (element: HTMLElement) => element.getBoundingClientRect().top;
    const pageUp = () => {
      const top = topOf(row) - list.clientHeight;
      return rows.slice(0, here).find((other) => topOf(other) > top);
    };
    const pageDown = () => {
      const top = topOf(row) + list.clientHeight;
      return rows.slice(here + 1).findLast((other) => topOf(other) < top);
    };
    const moves: Record<string, () => HTMLElement | undefined> = {
      ArrowUp: () => rows[here - 1],
      ArrowDown: () => rows[here + 1],
      PageUp: pageUp,
      PageDown: pageDown,
      Home: () => rows[0],
      End: () => rows.at(-1),
      ArrowRight: () => along(isRtl ? -1 : 1),
      ArrowLeft: () => along(isRtl ? 1 : -1),
    };
    const move = moves[key];
    if (move === undefined) return;
    event.preventDefault();
    const next = move();
    if (next?.matches(ROW)) focusRow(list, next);
    else next?.focus();
  }

  /** For whoever jumps to the end by keyboard: the button that leads there disappears. */
  function focusLast(list: HTMLElement | null) {
    if (list) focusRow(list, rowsOf(list).at(-1));
  }

  return { onFocus, onKeyDown, focusLast, end };
}
