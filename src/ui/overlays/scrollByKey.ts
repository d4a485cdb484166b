/**
 * Turns arrow, page, Home and End keys into scrolling of the panel's `.dialog-body` while the
 * focus is outside that body; other events pass through untouched.
 */
const ARROW = 48;

const steps: Readonly<Record<string, (view: HTMLElement) => number>> = {
  ArrowUp: () => -ARROW,
  ArrowDown: () => ARROW,
  // A page keeps 48 pixels of what was read in sight: a height of 600 moves by 552.
  PageUp: ({ clientHeight }) => ARROW - clientHeight,
  PageDown: ({ clientHeight }) => clientHeight - ARROW,
  Home: ({ scrollHeight }) => -scrollHeight,
  End: ({ scrollHeight }) => scrollHeight,
};

/** Keys scroll what is around the focus, but a long text between two buttons never has it. */
export function scrollByKey(event: KeyboardEvent, panel: HTMLElement): void {
  const view = panel.querySelector<HTMLElement>('.dialog-body');
  const step = steps[event.key];
  const target = event.target as HTMLElement;
  // Fields and elements with a role may need these keys themselves, so only the panel and plain
  // buttons count.
  const isFree =
    target === panel || (target.matches('button:not([role])') && panel.contains(target));
  if (!view || !step || !isFree || view.contains(target) || event.defaultPrevented) return;
  if (event.ctrlKey || event.metaKey || event.altKey) return;
  event.preventDefault();
  view.scrollBy({ top: step(view) });
}
