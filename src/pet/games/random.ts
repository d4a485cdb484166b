/** Numbers from 0 up to, but not including, 1. */
export type Random = () => number;

/** One of 0 to count − 1. */
export const pickOne = (count: number, random: Random): number =>
  Math.min(count - 1, Math.floor(random() * count));

export function shuffle<T>(list: readonly T[], random: Random): T[] {
  const shuffled = [...list];
  for (let last = shuffled.length - 1; last > 0; last -= 1) {
    const other = pickOne(last + 1, random);
    [shuffled[last], shuffled[other]] = [shuffled[other] as T, shuffled[last] as T];
  }
  return shuffled;
}
