/**
 * An input method turns several keys into one word. Some browsers report the Enter or Escape that ends a word only by
 * this code, after the word is closed.
 */
const belongsToWord = ({ isComposing, keyCode }: KeyboardEvent) => isComposing || keyCode === 229;

function keepFromPage(event: KeyboardEvent): void {
  if (!belongsToWord(event)) return;
  event.stopImmediatePropagation();
  // Forms send themselves by it, without a listener.
  if (event.key === 'Enter' && event.target instanceof HTMLInputElement) event.preventDefault();
}

/** No field has to know that a word is being written: its keys are no keys for the page. Gives the way to end it. */
export function keepWordKeys(): () => void {
  // Before any other listener of the page.
  window.addEventListener('keydown', keepFromPage, true);
  return () => window.removeEventListener('keydown', keepFromPage, true);
}
