/**
 * Runs the task one at a time. A call during a run brings exactly one more run after it, because what it is
 * about may have come too late for the run in progress. A failure ends its run quietly.
 */
export function repeatable(task: () => Promise<unknown>): () => Promise<void> {
  let isRunning = false;
  let isAskedAgain = false;
  return async () => {
    isAskedAgain = isRunning;
    if (isRunning) return;
    isRunning = true;
    do {
      isAskedAgain = false;
      await task().catch(() => undefined);
    } while (isAskedAgain);
    isRunning = false;
  };
}
