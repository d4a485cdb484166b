/** Pixels per millisecond. */
const FAST = 1.1;
/**
 * After a longer pause, distance by time says nothing about the present speed.
 */
const LONGEST_STEP = 140;
const REST = 130;

const listeners = new Set<(isFast: boolean) => void>();
let isFast = false;
let last = { offset: 0, at: 0 };
let rest: ReturnType<typeof setTimeout> | undefined;

function setFast(next: boolean): void {
  if (isFast === next) return;
  isFast = next;
  // Goes through a copy, so listeners may come or go while they are called.
  for (const listener of [...listeners]) {
    try {
      listener(next);
    } catch (error) {
      reportError(error);
    }
  }
}

/** Called with every step of the message list: what flies past need not be loaded. */
export function reportScrollPosition(offset: number): void {
  const now = performance.now();
  const elapsed = now - last.at;
  const distance = Math.abs(offset - last.offset);
  last = { offset, at: now };
  // Only ever switches on: a slow step in between, as when a fling fades, leaves it fast until the
  // timer below runs out.
  if (elapsed > 0 && elapsed < LONGEST_STEP && distance / elapsed > FAST) setFast(true);
  clearTimeout(rest);
  // Each step starts the wait again, so it ends 130 ms after the last one.
  rest = setTimeout(setFast, REST, false);
}

export function isFastScrolling(): boolean {
  return isFast;
}

export function onFastScrollChange(listener: (isFast: boolean) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
