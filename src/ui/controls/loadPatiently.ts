/** After a moment: the first requests of a new connection still fail. */
const SETTLE = 1000;

/** Fetches code; without a connection, as soon as there is one. */
export async function loadPatiently<Part>(
  load: () => Promise<Part>,
  onWait?: () => void,
): Promise<Part> {
  for (;;) {
    try {
      return await load();
    } catch (error) {
      if (navigator.onLine) throw error;
      onWait?.();
      await new Promise((resolve) => window.addEventListener('online', resolve, { once: true }));
      await new Promise((resolve) => setTimeout(resolve, SETTLE));
    }
  }
}
