/**
 * Follows a finger from `beginSwipe` through `moveSwipe` to `leadsBack`, which weighs distance and
 * smoothed speed. Each move returns a new value that must be passed to the next.
 */
export interface Swipe {
  startX: number;
  lastX: number;
  /** Milliseconds. */
  lastAt: number;
  /** Pixels a second, to the right. */
  velocity: number;
}

const FAR = 0.28;
const SHORTEST_FLICK = 24;
const FLICK_VELOCITY = 720;

export const beginSwipe = (x: number, at: number): Swipe => ({
  startX: x,
  lastX: x,
  lastAt: at,
  velocity: 0,
});

export function moveSwipe(swipe: Swipe, x: number, at: number): Swipe {
  const current = ((x - swipe.lastX) / Math.max(1, at - swipe.lastAt)) * 1000;
  const velocity = 0.55 * swipe.velocity + 0.45 * current;
  return { startX: swipe.startX, lastX: x, lastAt: at, velocity };
}

/** Only the way to the right counts, in either direction of writing. */
export const swipeDistance = ({ startX, lastX }: Swipe, width: number): number =>
  Math.min(width, Math.max(0, lastX - startX));

/**
 * On a width of 390, 25 pixels in 10 ms give 0.45 × 2500 = 1125, a flick; 20 pixels are too short
 * at any speed.
 */
export function leadsBack(swipe: Swipe, width: number): boolean {
  const distance = swipeDistance(swipe, width);
  const isFlick = distance > SHORTEST_FLICK && swipe.velocity > FLICK_VELOCITY;
  return distance > FAR * width || isFlick;
}
