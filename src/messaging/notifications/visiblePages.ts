const LOCK = 'osmire.visible-page';

/** Lets the other tabs know while somebody looks at this one, until the signal. */
export function shareVisibility(signal: AbortSignal): void {
  let release = () => {};
  function follow(): void {
    release();
    if (signal.aborted || document.visibilityState !== 'visible') return;
    const isOver = new Promise<void>((resolve) => {
      release = resolve;
    });
    void navigator.locks.request(LOCK, { mode: 'shared' }, () => isOver);
  }
  document.addEventListener('visibilitychange', follow, { signal });
  signal.addEventListener('abort', follow);
  follow();
}

/** Whether somebody looks at the app in another tab, which a hidden one then leaves the talking to. */
export async function isSeenElsewhere(): Promise<boolean> {
  const { held = [] } = await navigator.locks.query();
  return held.some(({ name }) => name === LOCK);
}

/** By then every tab has heard of it. */
const HEARD_BY_ALL = 10_000;

/** Hidden tabs all hear of the same message, and each would sound. Whether this is the one that tells of it. */
export function isFirstToTell(messageId: number): Promise<boolean> {
  return new Promise((resolve) => {
    void navigator.locks.request(`osmire.told.${messageId}`, { ifAvailable: true }, (lock) => {
      resolve(lock !== null);
      return lock && new Promise((release) => setTimeout(release, HEARD_BY_ALL));
    });
  });
}
