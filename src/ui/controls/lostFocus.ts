const focusable = ':is(a[href], button, input, select, textarea, [tabindex]):not(:disabled)';
const item = 'li, article';
const list = 'ul, ol, [role="log"]';
const area = 'main, aside, [aria-modal="true"]';

/** Each step of the Tab key is one. */
const MOST_PLACES = 200;
/** Whoever closes or deletes something may know better where to go on. */
const PATIENCE_MS = 80;
/** So often it is tried again while the next screen loads. */
const MOST_TRIES = 25;

/** Where the focus has been. Weakly held, or closed screens would stay in memory. */
interface Place {
  element: WeakRef<HTMLElement>;
  area: WeakRef<Element> | undefined;
  list: WeakRef<Element> | undefined;
  /** In the list. */
  index: number;
}

const weakly = <Held extends Element>(held: Held | null | undefined) =>
  held ? new WeakRef(held) : undefined;

function placeOf(element: HTMLElement): Place {
  const row = element.closest(item);
  const around = row?.parentElement?.closest(list);
  return {
    element: new WeakRef(element),
    area: weakly(element.closest(area)),
    list: weakly(around),
    index: around && row ? [...around.querySelectorAll(item)].indexOf(row) : -1,
  };
}

const canFocus = (element: Element): element is HTMLElement =>
  element.matches(focusable) &&
  element.isConnected &&
  element.checkVisibility({ visibilityProperty: true }) &&
  element.closest('[inert], [data-closing]') === null;

/** The same element, or the row that has moved up to where its row was. */
function findAgain({ element, list, index }: Place): HTMLElement | undefined {
  const before = element.deref();
  if (before && canFocus(before)) return before;
  const rows = [...(list?.deref()?.querySelectorAll(item) ?? [])];
  const row = rows[Math.min(index, rows.length - 1)];
  return row && [row, ...row.querySelectorAll(focusable)].find(canFocus);
}

/**
 * What has the focus may disappear: a deleted row, a bar that closes itself. The browser then focuses nothing, arrow keys
 * lead nowhere, and a screen reader begins at the top of the page. This leads back to where the focus came from, until
 * the returned function is called.
 */
export function watchForLostFocus(): () => void {
  let places: readonly Place[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  function leadBack(tries = MOST_TRIES) {
    if (document.activeElement !== document.body) return;
    const dialog = [...document.querySelectorAll('[aria-modal="true"]')].filter(canFocus).at(-1);
    const left = places.at(-1)?.area?.deref();
    const within = dialog ?? (left?.isConnected ? left : document.body);
    for (const place of places.toReversed()) {
      const target = findAgain(place);
      if (target && within.contains(target)) {
        target.focus({ preventScroll: true });
        return;
      }
    }
    // All of it is new, as after a press that leads to another screen.
    const first = dialog ?? [...within.querySelectorAll(focusable)].find(canFocus);
    if (first) first.focus({ preventScroll: true });
    else if (tries > 0) timer = setTimeout(leadBack, PATIENCE_MS, tries - 1);
  }

  // Removed elements send no event everywhere, but each of them leaves one of these ancestors.
  const observer = new MutationObserver(() => {
    if (places.at(-1)?.element.deref()?.isConnected !== false) return;
    observer.disconnect();
    clearTimeout(timer);
    timer = setTimeout(leadBack, PATIENCE_MS);
  });

  function onFocusIn({ target }: FocusEvent) {
    observer.disconnect();
    // A press with mouse or finger needs no focus to go on.
    if (!(target instanceof HTMLElement) || !target.matches(':focus-visible')) return;
    places = [...places, placeOf(target)].slice(-MOST_PLACES);
    for (let parent = target.parentElement; parent; parent = parent.parentElement) {
      observer.observe(parent, { childList: true });
    }
  }

  function onFocusOut({ target }: FocusEvent) {
    // Given up by a press beside it, and not by being removed.
    setTimeout(() => {
      const isLeft = document.activeElement === document.body;
      if (isLeft && target instanceof HTMLElement && target.isConnected) observer.disconnect();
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
