/** One line of the table that `npm run bench` prints. */
export interface BenchmarkRow {
  name: string;
  value: number;
  unit: string;
  /** The value must not be above it. */
  limit?: number;
}

/** How long the page stands still at most until the returned function is called. */
export function watchPage(): () => number {
  let longest = 0;
  let last = performance.now();
  const timer = setInterval(() => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }, 4);
  return () => {
    clearInterval(timer);
    return longest;
  };
}

/** The longest task of the page until the returned function is called; 0 while all stay within 50 ms. */
export function watchTasks(): () => number {
  let longest = 0;
  const observer = new PerformanceObserver((tasks) => {
    for (const { duration } of tasks.getEntries()) longest = Math.max(longest, duration);
  });
  observer.observe({ type: 'longtask' });
  return () => {
    observer.disconnect();
    return longest;
  };
}
