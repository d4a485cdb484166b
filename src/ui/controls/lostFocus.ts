import { isTextEntryElement } from '@/page/viewport';

const focusable = ':is(a[href], button, input, select, textarea, [tabindex]):not(:disabled)';
const item = 'li, article';
const list = 'ul, ol, [role="log"]';

/** Each step of the Tab key is one. */
const MOST_PLACES = 200;
/** Whoever closes or deletes something may know better where to go on. */
const PATIENCE_MS = 80;
/** A disabled button often rests only until the server has answered. */
const REST_MS = 1500;
/** So often it is tried again while the next screen loads. */
const MOST_TRIES = 25;

/** Where the focus has been. Weakly held, or closed screens would stay in memory. */
interface Place {
  element: WeakRef<HTMLElement>;
  list: WeakRef<Element> | undefined;
  /** In the list. */
  index: number;
}

function placeOf(element: HTMLElement): Place {
  const row = element.closest(item);
  const around = row?.parentElement?.closest(list);
  return {
    element: new WeakRef(element),
    list: around ? new WeakRef(around) : undefined,
    index: around && row ? [...around.querySelectorAll(item)].indexOf(row) : -1,
  };
}

const canFocus = (element: HTMLElement): boolean =>
  element.matches(focusable) &&
  element.isConnected &&
  element.checkVisibility({ visibilityProperty: true }) &&
  element.closest('[inert], [data-closing]') === null;

/** On a touch screen, a field would open the keyboard. */
const mayGetFocus = (element: HTMLElement): boolean =>
  canFocus(element) && (matchMedia('(pointer: fine)').matches || !isTextEntryElement(element));

/** The same element, or the row that has moved up to where its row was. */
function findAgain({ element, list, index }: Place): HTMLElement | undefined {
  const before = element.deref();
  if (before && mayGetFocus(before)) return before;
  const rows = [...(list?.deref()?.querySelectorAll<HTMLElement>(item) ?? [])];
  const row = rows[Math.min(index, rows.length - 1)];
  return row && [row, ...row.querySelectorAll<HTMLElement>(focusable)].find(mayGetFocus);
}

/**
 * What has the focus may disappear or be disabled: a deleted row, a bar that closes itself, a screen that leads to the next
 * one, the last step that can be undone. The browser then focuses nothing, arrow keys lead nowhere, and a screen reader
 * begins at the top of the page. This leads to where the focus was before, or to what has taken the place, until the
 * returned function is called.
 */
export function watchForLostFocus(): () => void {
  let places: readonly Place[] = [];
  /** What is around the focus, from the inside. */
  let around: readonly Element[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** What has the focus, or had it, is disabled. */
  let isResting = false;

  function findWithin(view: Element): HTMLElement | undefined {
    for (const place of places.toReversed()) {
      const known = findAgain(place);
      if (known && view.contains(known)) return known;
    }
    return [...view.querySelectorAll<HTMLElement>(focusable)].find(mayGetFocus);
  }

  function leadBack(tries = MOST_TRIES) {
    if (document.activeElement !== document.body) return;
    const dialog = [...document.querySelectorAll<HTMLElement>('[aria-modal="true"]')]
      .filter(canFocus)
      .at(-1);
    for (const view of dialog ? [dialog] : around.filter(({ isConnected }) => isConnected)) {
      const target = findWithin(view) ?? dialog;
      if (target) {
        target.focus({ preventScroll: true });
        // No further than needed: most often it can be seen, and nothing moves.
        target.scrollIntoView({ block: 'nearest', inline: 'nearest' });
        return;
      }
      if (tries > 0 && view.querySelector('[role="status"]')) {
        timer = setTimeout(leadBack, PATIENCE_MS, tries - 1);
        return;
      }
    }
  }

  // Removed elements send no event everywhere, but each of them leaves one of these.
  const observer = new MutationObserver(() => {
    const element = places.at(-1)?.element.deref();
    if (element === undefined) return;
    const isDisabled = element.matches(':disabled');
    if (element.isConnected && !isDisabled && !isResting) return;
    isResting = element.isConnected && isDisabled;
    if (!element.isConnected) observer.disconnect();
    clearTimeout(timer);
    timer = setTimeout(leadBack, isResting ? REST_MS : PATIENCE_MS);
  });

  function onFocusIn({ target }: FocusEvent) {
    observer.disconnect();
    around = [];
    isResting = false;
    // A press with mouse or finger needs no focus to go on.
    if (!(target instanceof HTMLElement) || !target.matches(':focus-visible')) return;
    places = [...places, placeOf(target)].slice(-MOST_PLACES);
    observer.observe(target, { attributes: true, attributeFilter: ['disabled'] });
    for (let parent = target.parentElement; parent; parent = parent.parentElement) {
      around = [...around, parent];
      observer.observe(parent, { childList: true });
    }
  }

  function onFocusOut({ target }: FocusEvent) {
    // Given up by a press beside it, and not by being removed.
    setTimeout(() => {
      const isLeft = document.activeElement === document.body;
      if (isLeft && target instanceof HTMLElement && canFocus(target)) observer.disconnect();
    });
  }

  document.addEventListener('focusin', onFocusIn);
  document.addEventListener('focusout', onFocusOut);
  return () => {
    document.removeEventListener('focusin', onFocusIn);
    document.removeEventListener('focusout', onFocusOut);
    observer.disconnect();
    clearTimeout(timer);
  };
}
