/**
 * A conversation that is shorter than its list stands at the end of it, and grows upwards. For a moment, this keeps what
 * there is in its place: what arrives waits below.
 */
export function holdStart(list: HTMLElement): void {
  const flow = list.firstElementChild;
  const first = flow?.firstElementChild;
  if (!(flow instanceof HTMLElement) || !first || list.scrollHeight > list.clientHeight) return;
  const room = first.getBoundingClientRect().top - flow.getBoundingClientRect().top;
  flow.style.paddingBlockStart = `${Math.floor(room)}px`;
}

export function letStartGo(list: HTMLElement): void {
  const flow = list.firstElementChild;
  if (flow instanceof HTMLElement) flow.style.paddingBlockStart = '';
}
