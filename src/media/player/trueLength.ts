/** Later than any end, which is where the element then stands. */
const BEYOND = 1e101;
const PATIENCE = 5000;

/**
 * The length of what an element plays, in seconds; 0 when there is none to find. Browsers give recordings that they made
 * themselves no length: only a look at the end tells it. The element must stand still, and is back where it was
 * afterwards.
 */
export async function findTrueLength(element: HTMLMediaElement): Promise<number> {
  const known = () => (Number.isFinite(element.duration) ? element.duration : 0);
  if (element.duration !== Number.POSITIVE_INFINITY || element.srcObject !== null) return known();
  const place = element.currentTime;
  const over = new AbortController();
  const next = (...names: string[]) =>
    new Promise<void>((resolve) => {
      const { signal } = over;
      if (signal.aborted) resolve();
      for (const name of [...names, 'error', 'emptied']) {
        element.addEventListener(name, () => resolve(), { signal });
      }
      signal.addEventListener('abort', () => resolve());
    });
  const timer = setTimeout(() => over.abort(), PATIENCE);
  const atEnd = next('seeked');
  element.currentTime = BEYOND;
  await atEnd;
  const length = known() || (element.currentTime < BEYOND ? element.currentTime : 0);
  const back = next('seeked');
  element.currentTime = place;
  await back;
  clearTimeout(timer);
  over.abort();
  return length;
}
