/**
 * For a button that cannot be pressed for a while. `disabled` would take the keyboard's focus from it, for good: it
 * would go on from the top of the page.
 */
export function pressable(isClosed: boolean, press: () => void) {
  return { 'aria-disabled': isClosed || undefined, onClick: isClosed ? undefined : press };
}
