let holders: readonly string[] = [];
let overflowBefore = '';

/** Open dialogs hold the page's scrolling together; the last one to close gives it back. */
export function lockBodyScroll(id: string): void {
  if (holders.includes(id)) return;
  if (holders.length === 0) {
    overflowBefore = document.body.style.overflow;
    document.body.style.overflow = 'hidden';
  }
  holders = [...holders, id];
}

export function unlockBodyScroll(id: string): void {
  if (!holders.includes(id)) return;
  holders = holders.filter((holder) => holder !== id);
  if (holders.length > 0) return;
  document.body.style.overflow = overflowBefore;
  overflowBefore = '';
}

/** Only the dialog opened last answers keys. */
export function isTopmostDialog(id: string): boolean {
  return holders.at(-1) === id;
}
