/** Whether it stands in a strip that scrolls sideways, such as a row of filters, or on a map that a finger moves. */
function isScrolledInto(element: HTMLElement): boolean {
  const { parentElement: parent } = element;
  if (parent === null || parent === document.body) return false;
  const { overflowX, overflowY, touchAction } = getComputedStyle(parent);
  const isStrip = overflowX === 'auto' && overflowY === 'hidden';
  return isStrip || touchAction === 'none' || isScrolledInto(parent);
}

/** Colours and pictures behind something may reach beyond it: what stands around cuts them off. */
const isBackground = (element: HTMLElement) =>
  element.textContent.trim() === '' &&
  element.querySelector('button, a, input, textarea, img, video') === null &&
  !element.matches('button, a, input, textarea, img, video');

/** What is pushed out of the control that it names, or out of the page. */
export function findCutOff(): string[] {
  return [...document.querySelectorAll<HTMLElement>('body *')]
    .filter((element) => {
      if (element.closest('.sr-only, svg, i:empty') || isScrolledInto(element)) return false;
      if (!element.checkVisibility({ visibilityProperty: true })) return false;
      if (isBackground(element)) return false;
      const { left, right } = element.getBoundingClientRect();
      // An icon has nothing to cut off; what reaches beyond it is room for fingers.
      const isNamed = element.matches('button, a, label') && element.textContent.trim() !== '';
      const isTooNarrow = isNamed && element.scrollWidth > element.clientWidth + 1;
      return isTooNarrow || left < -1 || right > innerWidth + 1;
    })
    .map((element) => element.outerHTML.slice(0, 200));
}
