/** Clocks that differ by less count as equal: answers take their time, and name theirs by the second. */
const STEP = 600_000;

let ahead = 0;

/** By the `Date` of an answer that has just come. */
export function noteServerTime(date: string | null): void {
  const time = Date.parse(date ?? '');
  if (!Number.isNaN(time)) ahead = Math.round((Date.now() - time) / STEP) * STEP;
}

/** How many milliseconds the clock of this device is ahead of the server's, in whole steps of ten minutes. */
export const clockAhead = () => ahead;

/** For what devices of one account compare: by their own clocks, one that is ahead would be right for days. */
export const sharedTime = () => Date.now() - ahead;

/**
 * For what is signed or sealed here and judged by its age elsewhere. Only a clock that is ahead is corrected: the server
 * must not be able to date anything later.
 */
export const signingTime = () => Date.now() - Math.max(ahead, 0);
