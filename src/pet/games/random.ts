/** One of 0 to count − 1. */
export const pickOne = (count: number): number => Math.floor(Math.random() * count);

/**
 * Works on a copy, so the list passed in keeps its order.
 */
export function shuffle<T>(list: readonly T[]): T[] {
  const shuffled = [...list];
  // Place 0 gets no turn, having nothing before it to swap with.
  for (let last = shuffled.length - 1; last > 0; last -= 1) {
    // The + 1 lets a card stay where it is.
    const other = pickOne(last + 1);
    [shuffled[last], shuffled[other]] = [shuffled[other] as T, shuffled[last] as T];
  }
  return shuffled;
}
