/** Repeatable randomness: the same seed gives the same numbers from 0 (included) to 1 (excluded). */
export function seededRandom(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let value = Math.imul(state ^ (state >>> 15), state | 1);
    value ^= value + Math.imul(value ^ (value >>> 7), value | 61);
    return ((value ^ (value >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** Another one in every run; `VITE_SEED=123 npx vitest run …` repeats a run that failed. */
export function chooseSeed(): number {
  return Number(import.meta.env.VITE_SEED ?? Math.floor(Math.random() * 2 ** 32));
}
