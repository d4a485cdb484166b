const TRIES = 3;

/** How long something takes when nothing else holds it up, in milliseconds: other tests keep the machine busy. */
export function quickest(run: () => unknown): number {
  const times = Array.from({ length: TRIES }, () => {
    const begun = performance.now();
    run();
    return performance.now() - begun;
  });
  return Math.min(...times);
}
