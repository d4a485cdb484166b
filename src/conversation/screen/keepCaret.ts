const fields = 'input, textarea, select, [contenteditable]';

/**
 * Whoever writes and presses a button or an empty spot among the messages goes on writing. Words can still be
 * selected, and a finger still puts the keyboard away.
 */
export function keepCaret(event: MouseEvent, isMouse: boolean): void {
  const { activeElement } = document;
  const { target } = event;
  if (!isMouse || !(target instanceof Element) || !activeElement?.matches(fields)) return;
  const isText = target.closest('[data-message-surface]') && !target.closest('button');
  if (!isText && !target.closest(fields)) event.preventDefault();
}
