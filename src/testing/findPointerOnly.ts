const reachable =
  'a[href], button, input, select, textarea, summary, label, [tabindex], [contenteditable], video[controls], audio[controls]';

const looksPressable = (element: Element) => getComputedStyle(element).cursor === 'pointer';

/** What invites to a press, but no key can reach: neither it nor anything around it takes the focus. */
export function findPointerOnly(): string[] {
  return [...document.body.querySelectorAll('*')]
    .filter(
      (element) =>
        looksPressable(element) &&
        element.checkVisibility({ visibilityProperty: true }) &&
        element.closest(reachable) === null &&
        !(element.parentElement && looksPressable(element.parentElement)),
    )
    .map((element) => element.outerHTML.slice(0, 200));
}
