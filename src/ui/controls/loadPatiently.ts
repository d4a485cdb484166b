/** After a moment: the first requests of a new connection still fail. */
const SETTLE = 1000;
const AGAIN_AFTER = [400, 1200, 3000];

const pass = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Fetches code. What did not get through is asked for a few times more, as long as there is a connection. */
export async function loadAgain<Part>(load: () => Promise<Part>): Promise<Part> {
  for (const ms of AGAIN_AFTER) {
    try {
      return await load();
    } catch (error) {
      if (!navigator.onLine) throw error;
      await pass(ms);
    }
  }
  return load();
}

/** The same, and without a connection it comes as soon as there is one. */
export async function loadPatiently<Part>(
  load: () => Promise<Part>,
  onWait?: () => void,
): Promise<Part> {
  for (;;) {
    try {
      return await loadAgain(load);
    } catch (error) {
      if (navigator.onLine) throw error;
      onWait?.();
      await new Promise((resolve) => window.addEventListener('online', resolve, { once: true }));
      await pass(SETTLE);
    }
  }
}
