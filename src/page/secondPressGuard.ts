const control = 'a, button, input, select, textarea, summary, [role="button"], [tabindex]';
const opener = '[aria-expanded="true"]';
/** They put the focus on their first entry as they open. */
const menu = '.menu';
const toggle = '[aria-pressed], [aria-expanded], [role="switch"]';

/** Phones may count each tap as a first one, and keys count none. */
const DOUBLE_TAP = { ms: 400, distance: 24 };

/** What somebody aims at, as they see it. */
interface Aim {
  element: Element;
  words: string;
  /** Those that say what it does, and not small beside them who is typing, or how far something is. */
  title: string;
}

const lettersOf = (words: string) => words.replace(/[^\p{L}]/gu, '');

function aimAt(target: Element): Aim {
  const element = target.closest('label')?.control ?? target.closest(control) ?? target;
  let words = '';
  let title = '';
  if (element instanceof HTMLTextAreaElement) {
    // Once an edit is saved, the field holds a message that is not sent.
    words = element.ariaLabel ?? '';
  } else if (element instanceof HTMLButtonElement && !element.matches(toggle)) {
    // Without its numbers, which may count the presses.
    words = element.value + lettersOf(element.textContent);
    title = words;
    for (const { textContent } of element.querySelectorAll('small')) {
      title = title.replace(lettersOf(textContent), '');
    }
  }
  return { element, words, title };
}

const isSame = (a: Aim, b: Aim) =>
  a.element === b.element && a.words === b.words && !a.element.matches('[data-once]');

type Press = Aim & { press: PointerEvent };

/** Two thumbs are quick, and what lies beside an untouched button was there for the first press as well. */
function isUntouched({ press, ...aim }: Press): boolean {
  const there = document.elementFromPoint(press.clientX, press.clientY);
  return there !== null && isSame(aim, aimAt(there)) && !aim.element.matches(opener);
}

function drop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * People press twice, and hold keys down. The second press was never meant for what the first one has brought, so it
 * reaches only what was there before: the same element, with the same words on it, for React keeps the element of a
 * button that does something else now. Toggles stay quick: a button that shows only a sign is taken for one, unless its
 * `value` says that it does something else. Marked with `data-once`, it does nothing again. Gives the way to end it.
 */
export function dropStrayPresses(): () => void {
  const stopped = new AbortController();
  const options = { capture: true, signal: stopped.signal };
  let before: Press | undefined;
  let last: Press | undefined;
  let held: Aim | undefined;
  let lastKey: { at: number; menus: readonly Element[]; focused?: Element } | undefined;

  function isSecond({ detail }: MouseEvent): boolean {
    if (detail !== 1 || !before || !last || last.press.pointerType === 'mouse') return detail > 1;
    const [from, to] = [before.press, last.press];
    return (
      to.timeStamp - from.timeStamp < DOUBLE_TAP.ms &&
      Math.hypot(to.clientX - from.clientX, to.clientY - from.clientY) < DOUBLE_TAP.distance
    );
  }

  /** Whether a key is pressed once more, on the entry that has the focus since the press before has opened its menu. */
  function isSecondKey({ key, timeStamp }: KeyboardEvent, target: Element): boolean {
    const previous = lastKey;
    lastKey = undefined;
    // Whoever has moved on with another key knows what is there.
    if (key !== 'Enter' && key !== ' ') return false;
    const isStray = previous?.focused === target && timeStamp - previous.at < DOUBLE_TAP.ms;
    lastKey = isStray ? previous : { at: timeStamp, menus: [...document.querySelectorAll(menu)] };
    return isStray;
  }

  function onClick(event: MouseEvent) {
    if (!last || event.detail === 0 || !(event.target instanceof Element)) return;
    const aim = aimAt(event.target);
    // News have come between pressing and letting go.
    if (last.element === aim.element && last.title !== aim.title) return drop(event);
    if (!before || !isSecond(event) || isSame(before, aim) || isUntouched(before)) return;
    // A third press is meant for the same as the first.
    last = { ...before, press: last.press };
    drop(event);
  }

  // Before any other listener of the page.
  window.addEventListener('click', onClick, options);
  window.addEventListener('dblclick', onClick, options);
  window.addEventListener(
    'pointerdown',
    (press) => {
      if (!(press.target instanceof Element)) return;
      before = last;
      lastKey = undefined;
      last = { ...aimAt(press.target), press };
    },
    options,
  );
  // Whoever has typed meanwhile knows what is there. A checkbox tells of its own press by a plain event.
  window.addEventListener(
    'input',
    (event) => {
      if (!(event instanceof InputEvent)) return;
      last = undefined;
      lastKey = undefined;
    },
    options,
  );
  window.addEventListener(
    'focusin',
    ({ target }) => {
      const around = target instanceof Element && target.closest(menu);
      if (lastKey && around && !lastKey.menus.includes(around)) lastKey.focused ??= target;
    },
    options,
  );
  // The finger has scrolled.
  window.addEventListener('pointercancel', () => (last = undefined), options);
  window.addEventListener(
    'keydown',
    (event) => {
      const { key, repeat, target } = event;
      if (!(target instanceof Element)) return;
      if (!repeat) {
        held = aimAt(target);
        if (isSecondKey(event, target)) drop(event);
      }
      // Other keys move through what there is, or erase.
      else if (key === 'Escape') drop(event);
      else if ((key === 'Enter' || key.length === 1) && held && !isSame(held, aimAt(target))) {
        drop(event);
      }
    },
    options,
  );
  return () => stopped.abort();
}
