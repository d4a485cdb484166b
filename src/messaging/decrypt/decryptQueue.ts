const PARALLEL_JOBS = 3;

/** The starts of the waiting jobs, oldest first. */
const waiting = new Set<() => void>();
let running = 0;

const noLongerNeeded = () => new DOMException('Decryption was no longer needed.', 'AbortError');

function startNext(): void {
  for (const start of waiting) {
    if (running >= PARALLEL_JOBS) return;
    waiting.delete(start);
    running += 1;
    start();
  }
}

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
