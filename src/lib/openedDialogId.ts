/** The conversation that the address names; 0 when it names none. */
export function openedDialogId(): number {
  return Number(/^\/chat\/(\d+)/.exec(location.pathname)?.[1] ?? 0);
}
