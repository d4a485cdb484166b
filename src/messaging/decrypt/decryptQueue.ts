const PARALLEL_JOBS = 3;
/** How long jobs may follow each other before the page has its turn, in milliseconds. */
const LONGEST_TURN = 8;

/** The starts of the waiting jobs, oldest first. */
const waiting = new Set<() => void>();
let running = 0;

// Browsers often encrypt short texts at once. Then one job follows the other without an end of the task, and
// nothing could be drawn or typed until the last.
const pageTurn = new MessageChannel();
/** When the present turn of the jobs began; null once the page has had its own. */
let turnBegan: number | null = null;

pageTurn.port1.onmessage = () => {
  turnBegan = null;
  startNext();
};

function mayStart(): boolean {
  if (running >= PARALLEL_JOBS) return false;
  if (turnBegan !== null) return performance.now() - turnBegan < LONGEST_TURN;
  turnBegan = performance.now();
  pageTurn.port2.postMessage(null);
  return true;
}

function startNext(): void {
  for (const start of waiting) {
    if (!mayStart()) return;
    waiting.delete(start);
    running += 1;
    start();
  }
}

const noLongerNeeded = () => new DOMException('Decryption was no longer needed.', 'AbortError');

/**
 * Runs few decryptions at a time, in the order in which they were asked for. A job whose signal aborts
 * while it waits is withdrawn.
 */
export function runDecryptJob<T>(run: () => Promise<T>, signal?: AbortSignal): Promise<T> {
  return new Promise<T>((resolve, reject) => {
    if (signal?.aborted) {
      reject(noLongerNeeded());
      return;
    }
    const start = () => {
      signal?.removeEventListener('abort', withdraw);
      const end = () => {
        running -= 1;
        startNext();
      };
      run().then(resolve, reject).finally(end);
    };
    const withdraw = () => {
      if (waiting.delete(start)) reject(noLongerNeeded());
    };
    signal?.addEventListener('abort', withdraw, { once: true });
    waiting.add(start);
    startNext();
  });
}
