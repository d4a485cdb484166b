const focusable =
  ':is(a[href], button, textarea, input, select, [tabindex]:not([tabindex="-1"])):not(:disabled)';

/** What the Tab key visits in it, in this order. */
export function tabStops(panel: HTMLElement): HTMLElement[] {
  return [...panel.querySelectorAll<HTMLElement>(focusable)].filter(
    (element) => element.tabIndex >= 0 && element.checkVisibility(),
  );
}

/** Keeps Tab inside the panel, whose own focus counts as standing before everything in it. */
export function wrapTab(
  event: Pick<KeyboardEvent, 'shiftKey' | 'preventDefault'>,
  panel: HTMLElement,
): void {
  const stops = tabStops(panel);
  const [first, last] = [stops[0], stops.at(-1)];
  if (!first || !last) return;
  const { activeElement } = document;
  const isInside = panel.contains(activeElement) && activeElement !== panel;
  const leaves = event.shiftKey
    ? !isInside || activeElement === first
    : !isInside || activeElement === last;
  if (!leaves) return;
  event.preventDefault();
  (event.shiftKey ? last : first).focus();
}
