/** Waits for the work, but no longer than so many milliseconds, and whatever comes of it. */
export function settledWithin(patience: number, ...work: Promise<unknown>[]): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, patience);
    Promise.allSettled(work).then(() => {
      clearTimeout(timer);
      resolve();
    });
  });
}
