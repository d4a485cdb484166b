const GIVE_UP_AFTER = 120_000;
const LONGEST = 10_000;

/** Until the next attempt to find the room again, spread by `random` (0 to 1); null gives up. */
export function reconnectDelay(
  failedAttempts: number,
  elapsed: number,
  random = Math.random(),
): number | null {
  if (elapsed >= GIVE_UP_AFTER) return null;
  return Math.min(LONGEST, 500 * 2 ** Math.min(failedAttempts, 5)) + random * 500;
}
